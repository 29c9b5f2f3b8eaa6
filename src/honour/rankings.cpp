// Who is first in what: twenty lists, and the player's own place in each.
#include "honour/rankings.hpp"

#include "companions/partners.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/souls.hpp"
#include "platform/characters.hpp"
#include "player.hpp"
#include "social/bonds.hpp"

namespace {
Text pet(int id) { return pets[id].name; }
Text mount(int id) { return mountModels[id].name; }
Text partner(int id) { return HomePartner{.id = id}.name(); }

// How the player finds himself: by his id, by all rows that have it, by his name in one of two places, by what his friends call
// themselves, by his name or by his gang's.
enum class Key { id, everyId, couple, sworn, name, gang };

struct RankList {
    Text tab, title, line;                              // {0} is the place, then both names, both figures, and what the first is called
    Key key = Key::id;
    Text (*called)(int) = nullptr;
    bool hasCards = true;                               // a pressed row shows who it is
};
const RankList lists[] = {
    {{"经验排行榜", "Experience Leaderboard"}, {"经验排行", "Experience Leaderboard"}, {"排名:{0},角色名:{1},等级:{3},经验:{4}", "{0}, {1}, level {3}, {4} experience"}},
    {{"境界排行榜", "Realm Leaderboard"}, {"境界排行", "Realm Leaderboard"}, {"排名:{0},角色名:{1},境界:{5},功德:{4}", "{0}, {1}, realm {5}, {4} merit"}, Key::id, RealmName},
    {{"战力排行榜", "Power Leaderboard"}, {"战力排行", "Power Leaderboard"}, {"排名:{0},角色名:{1},等级:{3},战斗力:{4}", "{0}, {1}, level {3}, power {4}"}},
    {{"宠物战力排行榜", "Pet Power Leaderboard"}, {"宠物战力排行", "Pet Power Leaderboard"}, {"排名:{0},角色名:{1},宠物类型:{5},战力:{4}", "{0}, {1}, {5}, power {4}"}, Key::everyId, pet},
    {{"伙伴战力排行榜", "Partner Power Leaderboard"}, {"伙伴战力排行", "Partner Power Leaderboard"}, {"排名:{0},角色名:{1},伙伴类型:{5},战力:{4}", "{0}, {1}, {5}, power {4}"}, Key::everyId, partner},
    {{"坐骑排行榜", "Mount Leaderboard"}, {"坐骑排行", "Mount Leaderboard"}, {"排名:{0},角色名:{1},坐骑名称:{5},坐骑等级:{4}", "{0}, {1}, {5}, level {4}"}, Key::id, mount},
    {{"答题排行榜", "Quiz Leaderboard"}, {"答题排行", "Quiz Leaderboard"}, {"排名:{0},角色名:{1},本周答对题目数量:{3},本周答题分数:{4}", "{0}, {1}, {3} right, {4} point{s}"}},
    {{"修炼排行榜", "Training Leaderboard"}, {"修炼排行", "Training Leaderboard"}, {"排名:{0},角色名:{1},修炼总等级:{3},修炼总经验:{4}", "{0}, {1}, {3} level{s} in all, {4} experience"}},
    {{"精炼排行榜", "Refinement Leaderboard"}, {"精炼排行", "Refinement Leaderboard"}, {"排名:{0},角色名:{1},精炼总等级:{3}", "{0}, {1}, {3} level{s} in all"}},
    {{"镶嵌排行榜", "Inlay Leaderboard"}, {"镶嵌排行", "Inlay Leaderboard"}, {"排名:{0},角色名:{1},镶嵌总等级:{3}", "{0}, {1}, {3} level{s} in all"}},
    {{"战灵排行榜", "War Spirit Leaderboard"}, {"战灵排行", "War Spirit Leaderboard"}, {"排名:{0},角色名:{1},战灵总等级:{3},战灵总品级{4}", "{0}, {1}, {3} level{s} and {4} grade{s} in all"}},
    {{"命魂排行榜", "Life Soul Leaderboard"}, {"命魂排行", "Life Soul Leaderboard"}, {"排名:{0},角色名:{1},命魂总等级:{3}", "{0}, {1}, {3} level{s} in all"}},
    {{"灵脉排行榜", "Spirit Meridian Leaderboard"}, {"灵脉排行", "Spirit Meridian Leaderboard"}, {"排名:{0},角色名:{1},灵脉总等级:{3}", "{0}, {1}, {3} level{s} in all"}},
    {{"帮贡排行榜", "Gang Contribution Leaderboard"}, {"帮贡排行", "Contribution Leaderboard"}, {"排名:{0},角色名:{1},所在帮派:{2},累计获得帮贡:{3}", "{0}, {1}, {2}, {3} contribution in all"}},
    {{"热血试练排行榜", "Trial Leaderboard"}, {"热血试练排行", "Trial Leaderboard"}, {"排名:{0},角色名:{1},试练通关数:{5}", "{0}, {1}, {5}"}, Key::id, TrialStage},
    {{"家园排行榜", "Home Leaderboard"}, {"家园排行", "Home Leaderboard"}, {"排名:{0},角色名:{1},家园等级:{3}", "{0}, {1}, home level {3}"}},
    {{"恩爱排行榜", "Love Leaderboard"}, {"恩爱排行", "Love Leaderboard"}, {"排名:{0},丈夫名称:{1},妻子名称:{2},亲密度:{3}", "{0}, {1} and {2}, closeness {3}"}, Key::couple, nullptr, false},
    {{"情义排行榜", "Bond Leaderboard"}, {"情义排行", "Bond Leaderboard"}, {"排名:{0},结义名称:{1},结义人数:{3},情义值:{4}", "{0}, {1}, {3} member{s}, bond {4}"}, Key::sworn, nullptr, false},
    {{"宠物探险排行榜", "Pet Adventure Leaderboard"}, {"宠物探险排行", "Pet Adventure Leaderboard"}, {"排名:{0},玩家名称:{1},boss通关数:{3},总通过关卡数:{4}", "{0}, {1}, bosses {3}, encounters {4}"}, Key::name, nullptr, false},
    {{"帮派排行榜", "Gang Leaderboard"}, {"帮派排行", "Gang Leaderboard"}, {"排名:{0},帮派名称:{1},帮派等级:{3},帮派资金:{4}", "{0}, {1}, level {3}, funds {4}"}, Key::gang},
};
static_assert(std::size(lists) == rankLists);

bool isMine(Key key, const Ranked& row) {
    switch (key) {
        case Key::couple: return row.name1 == home().RoleName || row.name2 == home().RoleName;
        case Key::sworn: return !home<Bonds>().JieyiTitle.empty() && row.name1 == SwornName(home<Bonds>().JieyiTitle);
        case Key::name: return row.name1 == home().RoleName;
        case Key::gang: return !home().GangName.empty() && row.name1 == home().GangName;
        default: return u32(row.role) == home().RoleId;
    }
}

class RankLayer : public GameBase {
public:
    RankLayer() {
        finishSound = "Sound/UI/Rank";
        for (int type = 0; type < rankLists; ++type) {
            auto& list = lists[type];
            auto& tab = elements.Plain(list.tab);
            tab.Before([this, type] { return ask(type); });
            tab.List(list.title, [this, type]() -> auto& { return rows[size_t(type)]; }, &Place::rank, [&list](auto& place) { return say(list, place); },
                [&list](auto& place) { if (list.hasCards) open("ReqRoleInfo", place.row.role); });
            tab.Plain([this, &list, type] { return own(list, rows[size_t(type)]); });
        }
    }

private:
    struct Place { int rank; Ranked row; };
    std::array<std::vector<Place>, rankLists> rows;
    std::set<int> known;

    Routine ask(int type) {
        if (known.contains(type)) co_return;
        auto told = co_await net().ask<GetRankList>({u8(type)});
        if (told.type != type) co_return;               // no answer to what was asked
        auto& places = rows[size_t(type)];
        places.clear();
        for (auto& row : told.rows) places.push_back({int(places.size()) + 1, row});
        known.insert(type);
    }
    static Text say(const RankList& list, const Place& place) {
        auto& row = place.row;
        return list.line(place.rank, row.name1, row.name2, row.data1, row.data2, list.called ? list.called(row.data1) : Text());
    }
    static Text own(const RankList& list, const std::vector<Place>& rows) {
        Text places;
        for (auto& place : rows) {
            if (!isMine(list.key, place.row)) continue;
            places += (places.empty() ? Text() : Text{"、", ", "}) + std::to_string(place.rank);
            if (list.key != Key::everyId) break;
        }
        return Text{"我的排名：{0}", "Your place: {0}"}(places.empty() ? Text{"未入榜", "Unranked"} : places);
    }
};
}

Text TrialStage(int stage) { return Text{"{0}层{1}星", "floor {0}, {1} star{s}"}((stage - 1) / 7 + 1, (stage - 1) % 7 + 1); }
std::string SwornName(const std::string& title) {       // without who one is among them
    auto all = characters(title);
    return bytes(all.substr(all.size() > 3 ? 3 : 0));
}

void rankings(Feature& f) { f.screen<RankLayer>("Rank"); }
