// Gangs against gangs: the Ice-Fire Battle, and the four territories.
#include "guild/rivals.hpp"

#include "battle/practice_battle.hpp"
#include "common/travel.hpp"
#include "core/date.hpp"
#include "core/settings.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "guild/land.hpp"
#include "guild/messages.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"

#include <algorithm>

namespace {
using std::chrono::sys_seconds;

// The Ice-Fire Battle, whose field is another map

struct IceAndFire {
    static constexpr int id = 3006;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Gang { std::string id, name; u16 level; };
    struct Reply { Rows<Gang> gangs; Ticks begins, ends; };
};

Text onesOwn(sys_seconds time) { return {dated(time, "%Y年%m月%d日%H点%M分"), dated(time, "%B %-d, %-I:%M %p")}; }

void tell(const IceAndFire::Reply& now) {
    auto rival = std::ranges::find_if(now.gangs, [](auto& gang) { return gang.name != home().GangName; });
    Text words = rival == now.gangs.end() ? Text{"本次对战还没有对手。", "No gang has been found for this battle yet. "}
                                          : Text{"本次对战{0}级帮派{1}。", "This battle is against the level {0} gang {1}. "}(rival->level, rival->name);
    Say(words + Text{"开始时间:{0}。结束时间:{1}", "Start time: {0}. End time: {1}"}(onesOwn(now.begins), onesOwn(now.ends)),
        {{{"进入", "Enter"}, EnterDuoQi}, {back, TalkAboutIceAndFire}});
}

// The territories, each a map of the world

struct Territories {
    static constexpr int id = 2989;
    enum : u8 { captains, owners };
    struct Request { u8 asks; };
    struct Reply { std::string snowfield, ridge, valley, island; };
};
struct EnterTerritory {
    static constexpr int id = 2990;
    struct Request { u8 territory; };
};
constexpr int firstTerritory = 21, firstMap = 7, count = 4;

Routine view(u8 what) {
    auto names = co_await net().ask<Territories>({what});
    Text all;
    for (int map = firstMap; auto& name : {names.snowfield, names.ridge, names.valley, names.island})
        all += Text{"{0}：{1}。", "{0}: {1}. "}(maps[map++].name, name.empty() ? Text{"无", "None"} : Text(name));
    Say(all, {{back, TalkAboutTerritories}});
}
void chooseTerritory() {
    std::vector<Response> responses;
    for (int i = 0; i < count; ++i) responses.push_back({maps[firstMap + i].name, [=] { net().tell<EnterTerritory>({u8(firstTerritory + i)}); }});
    responses.push_back({back, TalkAboutTerritories});
    Say({"你要进入哪里呢？", "Where are you going to enter?"}, std::move(responses));
}

// The practice world: a captain who comes on Friday evening fights for the place, and his gang has it for a week.

struct Held {
    int week = 0;
    std::map<int, u32> captains = {};
    std::set<int> won = {};
};
int ownerByTurns(int territory) { return 1 + (ServerMonday() / 7 + territory) % 3; }         // where nobody else has fought for it
Held& held(Role& role) {
    auto& now = role.get<Held>();
    if (now.week != ServerMonday()) now.week = ServerMonday(), now.won.clear();
    return now;
}

bool isOurs(Role& role, int territory) { return held(role).won.contains(territory) || ownerByTurns(territory) == role.get<Clan>().gang; }

Territories::Reply territories(const Territories::Request& asked, Role& role) {
    auto& clan = ClanOf(role);
    auto& mine = held(role);
    std::string names[count];
    for (int i = 0; i < count; ++i) {
        int territory = firstTerritory + i;
        if (asked.asks == Territories::owners) names[i] = (isOurs(role, territory) ? clan.name : gangs[size_t(ownerByTurns(territory) - 1)].name).str();
        else if (auto captain = mine.captains.find(territory); captain != mine.captains.end())
            names[i] = captain->second == role.id ? role.name : Clansman(captain->second).name.str();
    }
    return {names[0], names[1], names[2], names[3]};
}

void arrange(const SendToTerritory::Request& asked, Role& role) {
    auto& clan = ClanOf(role);
    if (clan.self.job != Job::master) throw Refusal{{"你的职务不能这样做", "Your post doesn't allow that"}};
    if (!clan.Find(asked.role)) throw Refusal{{"对方已经不在帮派里了", "They are not in the gang any more"}};
    if (asked.territory < firstTerritory || asked.territory >= firstTerritory + count) throw Refusal{{"没有这个领地", "There is no such territory"}};
    held(role).captains[asked.territory] = asked.role;
}

void contest(const EnterTerritory::Request& asked, Role& role) {
    auto& clan = ClanOf(role);
    auto& mine = held(role);
    auto captain = mine.captains.find(asked.territory);
    bool isCaptain = captain != mine.captains.end() ? captain->second == role.id : clan.self.job != Job::master && clan.self.job != Job::member;        // posts are sent by their master
    if (clan.level < 3 && !settings().on("always_open")) throw Refusal{{"帮派等级不足", "Insufficient gang level"}};
    if (!isHour(21.8, 23, {5})) throw Refusal{{"领地争夺周五晚上22点开始", "The territories are fought for on Friday at 10 PM"}};
    if (!isCaptain) throw Refusal{{"帮主没有安排你去那里", "Your leader hasn't sent you there"}};
    if (isOurs(role, asked.territory)) throw Refusal{{"这里已经是我们的了", "It is ours already"}};
    BeginPracticeBattle(role, {0, {7, 11, 9}, 90}, [territory = asked.territory](Role& winner) {
        if (!winner.get<Clan>().gang) return;
        held(winner).won.insert(territory);
        auto& clan = ClanOf(winner);
        Text where = maps[firstMap + territory - firstTerritory].name;
        clan.Tell(Text{"{0}替帮派赢得了{1}", "{0} won {1} for the gang"}(winner.name, where));
        winner.tell<Notice>({Text{"{0}归{1}一周。", "{0} belongs to {1} for a week."}(where, clan.name).str()});
        EarnContribution(winner, 20);
        TellContribution(winner, 20);
    });
}

struct Row { int id, weekday, hour, hours; };
Table<Row> periods{"GuildBattle", {"ID", "StartDay", "StartTime", "Duration"}};
}

BattlePeriod BattlePeriod::Of(int battle) {
    using namespace std::chrono;
    auto today = floor<days>(ServerNow());
    if (settings().on("always_open")) return {today - std::chrono::hours(8), today + std::chrono::hours(16)};
    auto& [id, weekday, hour, lasts] = periods[battle];
    auto day = today - (std::chrono::weekday(today) - Sunday) + days(weekday % 7);
    sys_seconds begins = day + std::chrono::hours(hour - 8);
    return {begins, begins + std::chrono::hours(lasts)};
}
bool BattlePeriod::IsOver() const { return RightNow() > ends; }
bool BattlePeriod::IsNow() const { return begins <= RightNow() && !IsOver(); }
int BattlePeriod::Passed(int minutes) const { return std::max(0, int((std::min(RightNow(), ends) - begins) / std::chrono::minutes(minutes))); }

const KnownGang& RivalOf(const Clan& clan) { return gangs[clan.gang == int(Gang::azure) ? 0 : 1]; }

void TalkAboutIceAndFire() {
    Say({"帮派3级开放此活动，多人战斗，周六晚上22点开启，持续1小时，在战场中为我帮采集军需或攻打敌帮玩家与建筑。",
            "This activity is open at level 3 of the gang, with multiplayer battles starting at 22:00 on Saturday and lasting for 1 hour. In the battlefield, collect military supplies for our gang or attack enemy players and buildings."},
        {{{"进入", "Enter"}, [] { net().ask<IceAndFire>({}, [](auto& now) { tell(now); }); }}, {{"冰火战歌对阵表", "Match list of the Ice-Fire Battle"}, [] { open("GangBattleTable", 2); }},
            {{"冰火战歌贡献兑换", "Ice-Fire Battle Contribution Exchange"}, [] { open("ShopKq6"); }}, {back, TalkToAdvisor}});
}

void TalkAboutTerritories() {
    Say({"帮派3级开放此活动，周五晚上22点开启，帮主需提前安排最多4个队长争夺领地，只有安排了的队长带领的队伍才会进行匹配，参赛队伍提前10分钟进入场地，最终决出每个领地的获胜队伍，获胜队伍所属帮派占有此领地一周，帮派成员在占有领地完成相关任务将获得额外效果",
            "This activity is open at level 3 of the gang and starts at 22:00 on Friday. The gang leader needs to arrange up to 4 captains in advance to compete for territory. Only teams led by the arranged captains will be matched. The participating teams enter the venue 10 minutes in advance, and the winning team for each territory will be determined. The winning team's gang will occupy this territory for one week, and gang members who complete related tasks in the occupied territory will receive additional effects."},
        {{{"当前领地安排", "Current captains"}, [] { return view(Territories::captains); }}, {{"当前领地归属", "Current owners"}, [] { return view(Territories::owners); }},
            {{"查看领地福利", "View Territory Benefits"}, [] {
                 Say({"落雪冰原：鬼境中开启宝箱可额外获得10%积分。惊鸿岭：完成驱魔任务可额外获得10%基础经验。烈焰谷：完成全部宝图任务可额外获得2个落雪之卷。望月岛：完成赏金任务可额外获得10%仙币。",
                         "Snowfield: treasure chests in the Ghost Realm bring 10% more points. Jinghong Ridge: exorcism brings 10% more basic EXP. Flame Valley: all treasure map missions of a day bring 2 Snow Scrolls. Moon Island: bounties bring 10% more Immortal Coins."},
                     {{back, TalkAboutTerritories}});
             }},
            {{"进入参与争夺", "Enter and compete"}, chooseTerritory}, {back, TalkToAdvisor}});
}

bool HoldsTerritory(Role& role, int map) { return role.get<Clan>().gang && isOurs(role, firstTerritory + map - firstMap); }

void gangRivals(Feature& f) {
    f.practice<IceAndFire>([](auto&, Role& role) {
        auto& clan = ClanOf(role);
        auto& rival = RivalOf(clan);
        auto period = BattlePeriod::Of(iceAndFire);
        return IceAndFire::Reply{{{std::to_string(clan.gang), clan.name.str(), u16(clan.level)}, {"r", rival.name.str(), u16(rival.LevelBeside(role))}}, period.begins, period.ends};
    });
    f.practice<Territories>(territories);
    f.practice<SendToTerritory>(arrange);
    f.practice<EnterTerritory>(contest);
}
