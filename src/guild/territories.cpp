// The four territories, each a map of the world, which belong to a gang for a week.
#include "battle/practice_battle.hpp"
#include "common/hours.hpp"
#include "common/messages.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "guild/comrades.hpp"
#include "guild/land.hpp"
#include "guild/messages.hpp"
#include "guild/rivals.hpp"
#include "practice/fellows.hpp"

namespace {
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
    Say({"你要进入哪里呢？", "Where do you want to go?"}, std::move(responses));
}

// The practice world: a captain who comes on Friday evening fights for the place, and his gang has it for a week.

struct Held {
    int week = 0, gang = 0;
    std::map<int, u32> captains = {};
    std::set<int> won = {};
};
int ownerByTurns(int territory) { return 1 + (ServerMonday() / 7 + territory) % 3; }         // where nobody else has fought for it
Held& held(Role& role) {
    auto& now = role.get<Held>();
    int gang = role.get<Clan>().gang;
    if (now.gang != gang) now = {.gang = gang};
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
    if (clan.self.job != Job::master) throw Refusal{notAllowed};
    if (!clan.Find(asked.role)) throw Refusal{{"对方已经不在帮派里了", "They are not in the gang any more"}};
    if (asked.territory < firstTerritory || asked.territory >= firstTerritory + count) throw Refusal{{"没有这个领地", "There is no such territory"}};
    held(role).captains[asked.territory] = asked.role;
}

void contest(const EnterTerritory::Request& asked, Role& role) {
    auto& clan = ClanOf(role);
    auto& mine = held(role);
    auto captain = mine.captains.find(asked.territory);
    bool isCaptain = captain != mine.captains.end() ? captain->second == role.id : clan.self.job != Job::master && clan.self.job != Job::member;        // posts are sent by their master
    CheckLevelFor(Hours::territories, clan);
    if (!IsOpen(Hours::territories, 10)) throw Refusal{Text{"领地争夺{0}开放", "The territories are fought for {0}"}(HoursOf(Hours::territories))};
    if (!isCaptain) throw Refusal{{"帮主没有安排你去那里", "Your leader hasn't sent you there"}};
    if (isOurs(role, asked.territory)) throw Refusal{{"这里已经是我们的了", "It is ours already"}};
    BringComrades(role, "tower");
    BeginPracticeBattle(role, {0, {22, 22, 22}, 80, anAdventure}, [territory = asked.territory](Role& winner) {
        if (!winner.get<Clan>().gang) return;
        held(winner).won.insert(territory);
        auto& clan = ClanOf(winner);
        Text where = maps[firstMap + territory - firstTerritory].name;
        clan.Tell(Text{"{0}替帮派赢得了{1}", "{0} won {1} for the gang"}(winner.name, where));
        constexpr int earned = 20;
        EarnContribution(winner, earned);
        winner.tell<Notice>({Text{"{0}归{1}一周。帮贡{2}。", "{0} belongs to {1} for a week. {2} gang contribution."}(where, clan.name, earned).str()});
    });
}
}

void TalkAboutTerritories() {
    Say(Text{"帮派3级开放此活动，{0}开启，帮主需提前安排最多4个队长争夺领地，只有安排了的队长带领的队伍才会进行匹配，参赛队伍提前10分钟进入场地，最终决出每个领地的获胜队伍，获胜队伍所属帮派占有此领地一周，帮派成员在占有领地完成相关任务将获得额外效果",
            "From gang level 3 on, {0}. The leader names up to 4 captains beforehand; their teams come in 10 minutes early and fight for a territory each. The winner's gang holds it for a week, and its members gain more there."}(HoursOf(Hours::territories)),
        {{{"当前领地安排", "Current captains"}, [] { return view(Territories::captains); }}, {{"当前领地归属", "Current owners"}, [] { return view(Territories::owners); }},
            {{"查看领地福利", "View Territory Benefits"}, [] {
                 Say({"落雪冰原：鬼境中开启宝箱可额外获得10%积分。惊鸿岭：完成驱魔任务可额外获得10%基础经验。烈焰谷：完成全部宝图任务可额外获得2个落雪之卷。望月岛：完成赏金任务可额外获得10%仙币。",
                         "Snowfield: treasure chests in the Ghost Realm bring 10% more points. Jinghong Ridge: exorcism brings 10% more basic experience. Flame Valley: all treasure map missions of a day bring 2 Snow Scrolls. Moon Island: bounties bring 10% more Immortal Coins."},
                     {{back, TalkAboutTerritories}});
             }},
            {{"进入参与争夺", "Enter and compete"}, chooseTerritory}, {back, TalkToAdvisor}});
}

bool HoldsTerritory(Role& role, int map) { return role.get<Clan>().gang && isOurs(role, firstTerritory + map - firstMap); }

void gangTerritories(Feature& f) {
    f.practice<Territories>(territories);
    f.practice<SendToTerritory>(arrange);
    f.practice<EnterTerritory>(contest);
}
