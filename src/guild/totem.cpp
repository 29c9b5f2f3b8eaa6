// The gang's totem: whoever prays to it has a blessing for a day.
#include "common/gate.hpp"
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "guild/land.hpp"
#include "player.hpp"

namespace {
struct Pray {
    static constexpr int id = 2962;
    struct Request { u8 way; static constexpr Keys keys{"BuildTeamId"}; };
    struct Reply { i16 blessing; i32 contribution, spiritStones; };
};
enum : u8 { ordinary = 1, sincere };
constexpr int prayerCosts = 10, sincerePrayerCosts = 1000;          // contribution, and spirit stones
Table<Named> blessings{"GuildBuff", {"ID", "Describe"}};

Routine prayOrdinarily() {
    co_await UseItemPasswordSure(Text{"普通祈福获得属性类型和属性大小都为随机，你确定要花费{0}帮贡进行普通祈福吗？",
        "Pray for {0} gang contribution? What you get, and how much of it, is left to chance."}(prayerCosts));
    if (home<Purse>().BangGong < prayerCosts) co_return Msg(Phrase::lacksContribution);
    co_await net().ask<Pray>({ordinary});
}
Routine praySincerely() {
    co_await UseItemPasswordSure(Text{"诚心祈福获得属性类型随机，必定获得最大属性，你确定要花费{0}灵石进行诚心祈福吗？",
        "Pray with all your heart for {0} Spirit Stones? What you get is left to chance, but you get the most of it."}(sincerePrayerCosts));
    if (home<Purse>().Lingshi < sincerePrayerCosts) co_await Refuse({"灵石不足", "Not enough Spirit Stones"});
    co_await net().ask<Pray>({sincere});
}
void TalkToTotem() {
    net().ask<GangMembers>({{i32(home().RoleId)}}, Wait::quiet);            // what one has earned since one came
    Say({"帮派成员每天可以向帮派图腾祈福，普通祈福花费10帮贡，诚心祈福花费1000灵石，祈福后获得持续24小时的随机增益状态，同时最多获得1个增益状态，可以通过反复祈福来重新获取增益状态。",
            "Pray to the totem each day for a blessing of 24 hours: a plain prayer costs 10 gang contribution, a heartfelt one 1000 Spirit Stones. A new blessing replaces the old one."},
        {{{"普通祈福", "Plain prayer"}, prayOrdinarily}, {{"诚心祈福", "Heartfelt prayer"}, praySincerely}, {{"以后再说", "Not now"}}});
}
void blessed(const Pray::Reply& now) {
    home<Purse>().BangGong = now.contribution;
    home<Purse>().Lingshi = now.spiritStones;
    Say(Text{"恭喜你获得增益效果：{0}", "You are blessed with {0}"}(blessings[now.blessing].name), {{understood}});
}

struct Blessed { int blessing = 0; std::chrono::sys_seconds ends = {}; };
constexpr int sizes = 3;                                // of each blessing; the last is the greatest
const Share<Role> blessingOfTheTotem{[](const Role& role, Strength& sum) {
    auto& [blessing, ends] = role.get<Blessed>();
    if (platform().now() >= ends) return;
    int percent = blessing % 10 * 2;
    i32* more[] = {&sum.percent.HP, &sum.percent.Attack, &sum.percent.Defense, &sum.percent.Speed, &sum.percent.MP};
    if (blessing >= 10 && blessing < 60) *more[blessing / 10 - 1] += percent;
}};

// The practice world

Pray::Reply pray(const Pray::Request& asked, Role& role) {
    ClanOf(role);
    if (asked.way != ordinary && asked.way != sincere) throw Refusal{{"没有这种祈福", "Nobody prays like that"}};
    asked.way == ordinary ? Pay(role, Currency::contribution, prayerCosts) : Pay(role, Currency::spiritStones, sincerePrayerCosts);
    int blessing = 10 * (1 + Any(5)) + (asked.way == sincere ? sizes : 1 + Any(sizes));
    role.get<Blessed>() = {blessing, RightNow() + std::chrono::hours(24)};
    TellRoleInfo(role);
    return {i16(blessing), Balance(Currency::contribution, role), Balance(Currency::spiritStones, role)};
}
}

void gangTotem(Feature& f) {
    f.door("GangTalk5", TalkToTotem);
    f.on<Pray>([](auto& now) { blessed(now); });
    f.practice<Pray>(pray);
}
