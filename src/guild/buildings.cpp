// What a gang builds, and what each building is good for.
#include "guild/buildings.hpp"

#include "common/gate.hpp"
#include "common/hours.hpp"
#include "common/messages.hpp"
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "guild/land.hpp"
#include "player.hpp"

#include <algorithm>

namespace {
struct RaiseBuilding {
    static constexpr int id = 2942;
    struct Request { u8 kind; static constexpr Keys keys{"BuildingType"}; };
    struct Reply { u8 kind; u16 row; i32 funds; };
};

struct About {
    Text name, words, value;                            // value: what its level gives
    int BuildingLevel::*gives;
    double unit = 1;
};
const About about[] = {                                 // by kind, from 1 on
    {{"练功房", "Practice Room"}, {"可以指派宠物进入挂机训练，会获得宠物经验。练功房等级越高，开放的位置越多。", "Pets train here for experience. The higher its level, the more places."},
        {"练功房数量：{0}", "{0} practice room{s}"}, &BuildingLevel::rooms},
    {{"药膳房", "Tonic Kitchen"}, {"每周会随机刷新药品和食品出售，药膳房等级越高，刷新的种类和数量越多。", "Medicine and food for sale change each week. The higher the level of the Tonic Kitchen, the more kinds there are."},
        {"物品刷新种类：{0}", "{0} kind{s} of goods"}, &BuildingLevel::goods},
    {{"静心殿", "Meditation Hall"}, {"帮派成员下线时可以进入静心殿闭关，下次上线可获得闭关经验，每天最多闭关30分钟。静心殿等级越高，挂机获得经验倍数越高。",
         "Sit here offline, and you find experience at the next login, for up to 30 minutes a day. The higher its level, the more experience."},
        {"经验倍数：{0}倍", "{0} times the experience"}, &BuildingLevel::times},
    {{"朱雀堂", "Hall of the Red Bird"}, {"每周会产出若干资源包，由帮主分配给成员，每人每周限领1个。朱雀堂等级越高，资源包出产越多。",
         "Makes resource packs each week, which the leader gives out, one for each member. The higher its level, the more packs."},
        {"可获得资源包数量：{0}", "{0} resource pack{s}"}, &BuildingLevel::packs},
    {{"青龙堂", "Hall of the Azure Dragon"}, {"增加帮派成员血气上限。青龙堂等级越高增加气血上限越多。", "Gives members more HP. The higher its level, the more."},
        {"增加血气上限：{0}", "{0} more HP"}, &BuildingLevel::hp},
    {{"白虎堂", "Hall of the White Tiger"}, {"百分比增加帮派成员部分攻击。白虎堂等级越高增加的攻击百分比越高。", "Raises the members' attack. The higher its level, the more."},
        {"增加攻击：{0}%", "{0}% more attack"}, &BuildingLevel::attack, 100},
    {{"玄武堂", "Hall of the Black Tortoise"}, {"百分比增加帮派成员部分防御。玄武堂等级越高增加的防御百分比越高。", "Raises the members' defense. The higher its level, the more."},
        {"增加防御：{0}%", "{0}% more defense"}, &BuildingLevel::defense, 100},
};
const About& of(int kind) { return about[kind - 1]; }
Text nameOf(int kind) { return kind ? of(kind).name : Text{"帮派", "Gang"}; }
Text value(int row) {
    auto& level = buildingLevels[row];
    return of(level.kind).value(level.*of(level.kind).gives / of(level.kind).unit);
}
Text valueNow(int row) { return Text{"当前{0}", "Now: {0}"}(value(row)); }

bool mayRaise(Job job) { return job == Job::master || job == Job::vice; }
bool mayRaise(int row) { return mayRaise(home<OwnGang>().job) && !buildingLevels[row].isHighest; }

Routine raise(int row) {
    int kind = buildingLevels[row].kind;
    co_await UseItemPasswordSure(Text{"是否确定升级{0}？", "Upgrade the {0}?"}(nameOf(kind)));
    co_await net().ask<RaiseBuilding>({u8(kind)});
}
void raised(const RaiseBuilding::Reply& now) {
    auto& level = buildingLevels[now.row];
    home<OwnGang>().funds = now.funds;
    if (level.kind == practiceRoom) home<GangLand>().practiceRoom = level.level;
    if (level.kind == wholeGang) home<OwnGang>().level = level.level;
    Say(level.kind == wholeGang ? Text{"本帮成功提升至{0}级！", "Our gang has reached level {0}!"}(level.level)
                                : Text{"{0}成功提升至{1}级，扣除帮派资金{2}。", "{0} is level {1} now, for {2} gang funds."}(nameOf(level.kind), level.level, buildingLevels[now.row - 1].price),
        {{understood}});
}

// From the list to one of them, and on to its next level

using RowList = std::vector<int>;
void list(RowList rows);
void show(RowList rows, int row) {
    auto& level = buildingLevels[row];
    Text words = of(level.kind).words + Text("\n") + valueNow(row);
    if (level.isHighest) words += {"\n当前等级为最高级", "\nIts level is the highest there is"};
    std::vector<Response> responses;
    if (mayRaise(row))
        responses.push_back({Text{"升级{0}", "Upgrade the {0}"}(nameOf(level.kind)), [=] {
            Say(valueNow(row) + Text{"\n升级后{0}\n升级消耗帮派资金：{1}", "\nAfter the upgrade: {0}\nIt costs {1} gang funds"}(value(row + 1), level.price),
                {{{"确定升级", "Confirm upgrade"}, [=] { return raise(row); }}, {back, [=] { show(rows, row); }}});
        }});
    responses.push_back({back, [=] { list(rows); }});
    Say(words, std::move(responses));
}

void list(RowList rows) {
    std::vector<Response> responses;
    for (int row : rows) responses.push_back({Text{"{0}（{1}级）", "{0} (Level {1})"}(nameOf(buildingLevels[row].kind), buildingLevels[row].level), [=] { show(rows, row); }});
    int gang = home<OwnGang>().level;
    if (mayRaise(gang))
        responses.push_back({{"升级帮派", "Upgrade the gang"}, [=] {
            Say(Text{"升级帮派需要{0}帮派资金，确定升级吗？", "Upgrading the gang takes {0} gang funds. Do it?"}(buildingLevels[gang].price),
                {{{"确定升级", "Confirm upgrade"}, [=] { return raise(gang); }}, {back, [=] { list(rows); }}});
        }});
    responses.push_back({back, TalkToAdvisor});
    Say(Text{"这些就是帮派的建筑了。请在升级前留足{0}需要扣除的帮派资金，以免造成帮派活动冻结。",
            "These are the gang's buildings. Before an upgrade, leave enough funds for what they cost {0}: what can't be paid then freezes the gang's events."}(HoursOf(Hours::gangsUpkeep)),
        std::move(responses));
}

RowList known(const Buildings::Reply& told) {             // of each kind one, in their order
    std::map<int, int> rows;
    for (auto& one : told.buildings)
        if (int kind = buildingLevels[one.row].kind; kind >= practiceRoom && kind <= defenseHall) rows.emplace(kind, one.row);
    RowList all;
    for (auto& [kind, row] : rows) all.push_back(row);
    return all;
}

// The practice world

Buildings::Reply built(Role& role) {
    auto& clan = ClanOf(role);
    Buildings::Reply reply{{}, u16(clan.packs)};
    for (int kind = practiceRoom; kind <= defenseHall; ++kind) reply.buildings.push_back({u16(BuildingLevel::row(kind, clan.buildings[size_t(kind)]))});
    return reply;
}

RaiseBuilding::Reply raise(const RaiseBuilding::Request& asked, Role& role) {
    auto& clan = ClanOf(role);
    if (!mayRaise(clan.self.job)) throw Refusal{notAllowed};
    if (asked.kind > defenseHall) throw Refusal{{"没有这座建筑", "There is no such building"}};
    int& level = asked.kind ? clan.buildings[asked.kind] : clan.level;
    int row = asked.kind ? BuildingLevel::row(asked.kind, level) : level;
    if (buildingLevels[row].isHighest) throw Refusal{{"当前等级为最高级", "That is the highest level"}};
    if (asked.kind && level >= clan.level) throw Refusal{{"建筑等级不能超过帮派等级", "No building rises above the gang's own level"}};
    clan.Pay(buildingLevels[row].price);
    ++level;
    clan.Tell(Text{"{0}升到{1}级", "{0} reached level {1}"}(nameOf(asked.kind), level));
    TellRoleInfo(role);
    if (Text open = asked.kind ? Text() : OpensAtGangLevel(level); !open.empty()) role.tell<Notice>({Text{"帮派现在能参加{0}。", "Open to your gang from now on: {0}."}(open).str()});
    return {asked.kind, u16(row + 1), i32(clan.funds)};
}

const Share<Role> halls{[](const Role& role, Strength& sum) {
    auto& clan = role.get<Clan>();
    if (!clan.gang) return;
    auto built = [&](int kind) -> auto& { return buildingLevels[BuildingLevel::row(kind, clan.buildings[size_t(kind)])]; };
    sum.HP += built(hpHall).hp;
    sum.percent.Attack += built(attackHall).attack / 100;
    sum.percent.Defense += built(defenseHall).defense / 100;
}};
}

void TalkAboutBuildings() {
    net().ask<Buildings>({}, [](auto& told) { list(known(told)); });
}

void gangBuildings(Feature& f) {
    f.on<Buildings>([](auto& told) {
        auto rows = known(told);
        if (!rows.empty() && buildingLevels[rows[0]].kind == practiceRoom) home<GangLand>().practiceRoom = buildingLevels[rows[0]].level;
    });
    f.on<RaiseBuilding>([](auto& now) { raised(now); });
    f.practice<Buildings>([](auto&, Role& role) { return built(role); });
    f.practice<RaiseBuilding>([](auto& asked, Role& role) { return raise(asked, role); });
}
