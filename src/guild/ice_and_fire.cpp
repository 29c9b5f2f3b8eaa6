// The Ice-Fire Battle: for an hour a week two gangs fight for a field that is another map.
#include "battle/practice_battle.hpp"
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/hours.hpp"
#include "common/travel.hpp"
#include "core/date.hpp"
#include "core/settings.hpp"
#include "core/speech.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "guild/comrades.hpp"
#include "guild/land.hpp"
#include "guild/rivals.hpp"
#include "player.hpp"
#include "practice/limits.hpp"
#include "world/talks.hpp"

#include <algorithm>

namespace {
struct IceAndFire {
    static constexpr int id = 3006;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Gang { std::string id, name; u16 level; };
    struct Reply { Rows<Gang> gangs; Ticks begins, ends; };
};

void tell(const IceAndFire::Reply& now) {
    auto rival = std::ranges::find_if(now.gangs, [](auto& gang) { return gang.name != home().GangName; });
    Text words = rival == now.gangs.end() ? Text{"本次对战还没有对手。", "No gang has been found for this battle yet. "}
                                          : Text{"本次对战{0}级帮派{1}。", "This battle is against the level {0} gang {1}. "}(rival->level, rival->name);
    Say(words + Text{"开始时间:{0}。结束时间:{1}", "Start time: {0}. End time: {1}"}(SaidTime(now.begins), SaidTime(now.ends)),
        {{{"进入", "Enter"}, EnterDuoQi}, {back, TalkAboutIceAndFire}});
}

// The practice world. The role fights for ice. Each tower of fire falls once, and what is dug counts for the gang as well.

struct Field {                                          // of a week
    int week = 0, points = 0;
    bool hasDug = false;                                // in the hour of the battle
    std::set<int> fallen = {};                          // towers
};
Field& field(Role& role) {
    auto& now = role.get<Field>();
    if (now.week != ServerMonday()) now = {.week = ServerMonday()};
    return now;
}

constexpr int quartermaster = 10001, vein = 10009, inSchedule = 207, pays = 256;
const struct { int npc; Text road; int strength; } towers[] = {
    {10003, {"枯骨道", "Road of Bones"}, 80}, {10004, {"断戟道", "Road of Broken Halberds"}, 90}, {10005, {"通灵之野", "Field of Spirits"}, 100}};

bool isFought() { return BattlePeriod::Of(iceAndFire).IsNow(); }
void score(Role& role, int points) {
    if (!role.get<Clan>().gang || !isFought()) return;
    field(role).points += points;
    Gain(role, Currency::battleContribution, points);
    ClanOf(role).self.cups += points;
    role.tell<Notice>({Text{"{0}冰火战歌贡献", "{0} Ice-Fire Battle contribution"}(points).str()});
}

bool findsCrystals(Role& role) { return !role.get<Limits>().thisWeek("soul crystals"); }
bool findsSupplies(Role& role) { return isFought() && !field(role).hasDug; }
void dig(Role& role) {                                  // for oneself at any hour, for the gang while it fights
    constexpr int row = 315, minutes = 2, found = 30315;
    bool crystals = findsCrystals(role), supplies = findsSupplies(role);
    if (!crystals && !supplies) throw Refusal{{"这周的魂晶挖完了，石头还没长好。", "You have dug here this week. The rock has yet to heal."}};
    if (crystals) {
        ++role.get<Limits>().thisWeek("soul crystals");
        Did(role, row, minutes);
        GiveReward(role, found);
    }
    if (supplies) field(role).hasDug = true, score(role, 10);
}

void storm(Role& role, int tower) {
    if (!isFought()) throw Refusal{Text{"塔门关着，{0}才开战", "The tower is shut. One fights here {0}"}(HoursOf(Hours::iceAndFire))};
    if (field(role).fallen.contains(tower)) throw Refusal{{"这座塔已经攻下了", "This tower has fallen"}};
    int strength = std::ranges::find(towers, tower, [](auto& each) { return each.npc; })->strength;
    BringComrades(role);
    BeginPracticeBattle(role, {0, {21, 21}, strength, aLeader}, [tower](Role& winner) {
        auto& mine = field(winner);
        if (!mine.fallen.insert(tower).second) return;
        if (mine.fallen.size() == 1) Did(winner, inSchedule, 10);
        GiveReward(winner, pays);
        score(winner, 12);
    });
}

void advise(Role& role) {                               // what is to be done next, and where
    auto say = [&](const Text& words) { role.tell<MeetNpc>({.npc = quartermaster, .words = words.str(), .state = 2}); };
    if (findsCrystals(role) || findsSupplies(role)) return say({"先去枯骨道挖魂晶。军队靠它吃饭。", "First dig soul crystals on the Road of Bones. They feed an army."});
    auto next = std::ranges::find_if(towers, [&](auto& tower) { return !field(role).fallen.contains(tower.npc); });
    if (next == std::end(towers)) return say({"火方的塔都攻下了。去灵泉边坐坐吧。", "All their towers are down. Go and sit by the spring."});
    say(Text{"沿{0}往西走到头，攻下火方的塔。", "Follow the {0} west to its end, and storm their tower."}(next->road));
}
}

std::pair<int, int> FieldScores(Role& role) {           // the others of both gangs fight as well
    auto period = BattlePeriod::Of(iceAndFire);
    int passed = RightNow() < period.begins ? 0 : 1 + period.Passed(10);
    return {field(role).points + (ClanOf(role).members.empty() ? 0 : 5 * passed), 8 * passed};
}

void TalkAboutIceAndFire() {
    Say(Text{"帮派3级开放此活动，多人战斗，{0}，在战场中为我帮采集军需或攻打敌帮玩家与建筑。",
            "From gang level 3 on, {0}: gather supplies for the gang, or fight the rivals and their towers."}(HoursOf(Hours::iceAndFire)),
        {{{"进入", "Enter"}, [] { net().ask<IceAndFire>({}, [](auto& now) { tell(now); }); }}, {{"冰火战歌对阵表", "Match list of the Ice-Fire Battle"}, [] { open("GangBattleTable", 2); }},
            {{"冰火战歌贡献兑换", "Ice-Fire Battle Contribution Exchange"}, [] { open("ShopKq6"); }}, {back, TalkToAdvisor}});
}

void gangIceAndFire(Feature& f) {
    f.practice<IceAndFire>([](auto&, Role& role) {
        auto& clan = ClanOf(role);
        if (clan.level < 3 && !settings().on("always_open")) throw Refusal{{"帮派等级不足", "Your gang's level is too low"}};
        auto& rival = RivalOf(clan);
        auto period = BattlePeriod::Of(iceAndFire);
        return IceAndFire::Reply{{{std::to_string(clan.gang), clan.name.str(), u16(clan.level)}, {"r", rival.name.str(), u16(rival.LevelBeside(role))}}, period.begins, period.ends};
    });
    f.offer(quartermaster, {"先做什么？", "What comes first?"}, advise);
    f.offer(vein, {"挖魂晶", "Dig for soul crystals"}, dig);
    for (auto& tower : towers) f.offer(tower.npc, {"攻打这座塔", "Storm the tower"}, [npc = tower.npc](Role& role) { storm(role, npc); });
}
