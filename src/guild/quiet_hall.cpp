// Experience for sitting still: in the hall of quiet while one is away, and in the blessed land.
#include "common/gain.hpp"
#include "common/messages.hpp"
#include "common/role_level.hpp"
#include "core/clock.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "guild/activities.hpp"
#include "guild/blessing.hpp"
#include "guild/buildings.hpp"
#include "guild/clan.hpp"
#include "guild/land.hpp"
#include "practice/limits.hpp"
#include "service/setting.hpp"
#include "ui/dialogs.hpp"

#include <algorithm>

namespace {
struct QuietHall {
    static constexpr int id = 2949;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { u16 minutes; i32 exp; };             // today
};
struct SitWhileAway {
    static constexpr int id = 2948;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
constexpr int minutesADay = 30;

Routine sit() {
    co_await CreateMakeSure({"挂机下线会退出游戏然后持续获得角色经验，是否确定现在挂机下线？", "Go offline and sit here for experience?"});
    co_await net().ask<SitWhileAway>();
    OnQuitAction();
}
Routine quit() {
    co_await CreateMakeSure({"今天累计挂机时间已达上限，是否继续退出游戏？", "You have sat here as long as counts today. Leave the game all the same?"});
    Quit();
}
void tell(const QuietHall::Reply& today) {
    Say(Text{"今天累计挂机时间：{0}分钟。今天累计获得挂机经验：{1}。帮派成员下线时可以进入静心殿闭关，下次上线可获得闭关经验，每天最多闭关30分钟。静心殿等级越高，挂机获得经验倍数越高。",
            "{0} minute{s} today, {1} experience. Sit here offline, and you find experience at the next login, for up to 30 minutes a day."}(today.minutes, today.exp),
        {{{"挂机下线", "Go offline and sit here"}, today.minutes < minutesADay ? sit : quit}, {{"以后再说", "Not now"}}});
}

// The practice world

using std::chrono::minutes, std::chrono::sys_seconds;

struct Sitting { sys_seconds away = {}, blessed = {}; };           // since when
constexpr int perMinute = 3, blessedMinutes = 60;       // experience for each level

void gain(Role& role, int exp) {
    Gain(role, Currency::experience, exp);
    TellGains(role);
}

void comeBack(Role& role) {
    auto since = std::exchange(role.get<Sitting>().away, {});
    if (since == sys_seconds() || !role.get<Clan>().gang) return;
    int& used = role.get<Limits>().today("quiet minutes");
    int sat = std::min(int((RightNow() - since) / minutes(1)), minutesADay - used);
    if (sat < 1) return;
    int times = buildingLevels[BuildingLevel::row(meditationHall, ClanOf(role).buildings[meditationHall])].times, exp = sat * role.level * times;
    used += sat;
    role.get<Limits>().today("quiet exp") += exp;
    gain(role, exp);
    role.tell<Notice>({Text{"你在静心殿坐了{0}分钟，获得{1}经验。", "You sat in the Meditation Hall for {0} minute{s} and gained {1} experience."}(sat, exp).str()});
}

BlessingSoFar::Reply blessedSoFar(Role& role) {
    auto since = role.get<Sitting>().blessed;
    int left = blessedMinutes - role.get<Limits>().thisWeek("blessed minutes");
    int sat = since == sys_seconds() ? 0 : std::clamp(int((RightNow() - since) / minutes(1)), 0, left);         // clocks are set back, too
    return {sat * perMinute * role.level, i16(left - sat)};
}
SettleBlessing::Reply settle(const SettleBlessing::Request&, Role& role) {
    auto so = blessedSoFar(role);
    role.get<Limits>().thisWeek("blessed minutes") = blessedMinutes - so.minutesLeft;
    role.get<Sitting>().blessed = {};
    if (so.exp) gain(role, so.exp);
    return {role.exp, role.level, so.exp};
}

Routine watch() {                                       // who comes back, and who has left without a word
    std::set<int> here;
    for (;; co_await wait(1))
        for (auto& visit : practice().visits) {
            if (!visit.role) continue;
            if (here.insert(visit.number).second) comeBack(*visit.role);
            if (visit.role->map != MapId::guildLand && visit.role->get<Sitting>().blessed != sys_seconds()) settle({}, *visit.role);
        }
}
}

void quietHallOfTheGang(Feature& f) {
    f.door("GangTalk7", [] { net().ask<QuietHall>({}, [](auto& today) { tell(today); }); });
    f.practice<QuietHall>([](auto&, Role& role) {
        ClanOf(role);
        return QuietHall::Reply{u16(role.get<Limits>().today("quiet minutes")), role.get<Limits>().today("quiet exp")};
    });
    f.practice<SitWhileAway>([](auto&, Role& role) {
        ClanOf(role);
        role.get<Sitting>().away = RightNow();
    });
    f.practice<EnterBlessedLand>([](auto&, Role& role) {
        if (!Runs(role, blessing)) throw Refusal{{"洞天福地还没有开", "The Blessed Land isn't open"}};
        if (role.get<Sitting>().blessed == sys_seconds()) role.get<Sitting>().blessed = RightNow();
    });
    f.practice<BlessingSoFar>([](auto&, Role& role) { return blessedSoFar(role); });
    f.practice<SettleBlessing>(settle);
    practice().run(watch());
}
