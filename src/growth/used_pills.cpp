// What the server says has come of books, scrolls and pills that were used.
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/reward.hpp"
#include "common/role_level.hpp"
#include "core/conductor.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "player.hpp"

namespace {
struct ExperienceBook {
    static constexpr int id = 1567;
    struct Reply { i32 gain, exp; u8 level; i32 item; u16 count; };
};
struct EnergyPill {
    static constexpr int id = 1573;
    struct Reply { u16 count; i32 gain, energy; };
};
constexpr int energyPill = 12239, energyOfOne = 50, experienceScroll = 12237, experienceOfOne = 15;         // for each level of the role
}

void usedPills(Feature& f) {
    f.on<ExperienceBook>([](auto& used) {
        home().CurExp = used.exp;
        SetRoleLv(used.level);
        Report().won([used](i64 times) {
            return Text{"使用了{0}个{1}，获得{2}经验", "Used {0} {1}{s}, gained {2} experience"}(times * used.count, items[used.item].name, times * used.gain);
        }).tell();
    });
    f.on<EnergyPill>([](auto& used) {
        MsgLatest(Text{"使用了{0}个{3}，获得{1}精力，当前精力{2}", "Used {0} {3}{s}, gained {1} energy, current energy {2}"}(
            used.count, used.gain, used.energy, items[energyPill].name));
    });
    practice().used.push_back([](Role& role, int item, int count) {
        if (item == energyPill) {
            AddEnergy(role, energyOfOne * count);
            role.tell<EnergyPill>({u16(count), energyOfOne * count, EnergyLeft(role)});
        }
        if (item == experienceScroll) {
            i64 gain = WithBonuses(role, i64(count) * experienceOfOne * role.level);
            i32 now = Gain(role, Currency::experience, gain);
            role.tell<ExperienceBook>({i32(gain), now, u8(role.level), item, u16(count)});
        }
    });
}
