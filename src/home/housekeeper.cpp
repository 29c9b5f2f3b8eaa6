// What the housekeeper does for whoever lives there: the farm, the home's name and style, moving, and what has been set up.
#include "home/housekeeper.hpp"

#include "common/gate.hpp"
#include "common/travel.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "home/farm.hpp"
#include "home/homes.hpp"
#include "home/yard.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "social/bonds.hpp"
#include "ui/input_sure.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
struct ChangeHomeName {
    static constexpr int id = 1217;
    struct Request { std::string name; static constexpr Keys keys{"HomeName"}; };
    struct Reply { std::string name; i32 spiritStones; };
};
struct ChangeHomeType {
    static constexpr int id = 2524;
    struct Request { i32 style; static constexpr Keys keys{"HomeType"}; };
    struct Reply { u8 style; i32 spiritStones; };
};
struct ChangeHome {
    static constexpr int id = 2542;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { i32 spiritStones, shared, level, exp; };
};
struct SetHomeBuilding {
    static constexpr int id = 2540;
    struct Request { u8 kind; i32 x, z, owner; static constexpr Keys keys{"BuildingId", "PosX", "PosY", "RoleId"}; };
    struct Reply { i32 item, free, limited; };
};
struct RemoveHomeBuilding {
    static constexpr int id = 2541;
    struct Request { std::string uuid; static constexpr Keys keys{"UUID"}; };
    struct Reply { std::string thing; i32 item, free, limited; };
};
constexpr int nameCost = 5000, styleCost = 5000, moveCost = 2000;
const Text styles[] = {{"草原", "Grassland"}, {"雪地", "Snowfield"}, {"城镇", "Town"}};
Text styleName(int style) { return style >= 0 && style < int(std::size(styles)) ? styles[style] : Text(); }

// Name, style, moving

Routine OnChangeHomeName() {
    std::string name = co_await CreateInputSure({{"修改家园名称需要花费5000灵石，请输入新的名称，新名称限制2到6个字：",
        "A new name for your home costs 5000 Spirit Stones. 2 to 6 characters:"},
        {"家园名称", "Home name"}, {.limit = 6}});
    co_await UseItemPasswordSure(Text{"本次改名需要花费5000灵石，确定修改家园名称为<color=yellow>{0}</color>吗？",
        "Call your home <color=yellow>{0}</color> for 5000 Spirit Stones?"}(name));
    co_await net().ask<ChangeHomeName>({name});
}

Routine OnChangeJiaYuan() {
    Talk talk{{"请选择你要更换的家园风格", "Which style shall your home have?"}};
    std::vector<int> others;
    for (int style = 0; style < int(std::size(styles)); ++style)
        if (style != home<Farm>().HomeType) others.push_back(style), talk.options.push_back({styles[style]});
    int style = others[size_t(co_await CreateDialog(talk))];
    co_await UseItemPasswordSure(Text{"本次更换需要花费5000灵石，确定更换家园风格为<color=yellow>{0}</color>吗？",
        "Change it to <color=yellow>{0}</color> for 5000 Spirit Stones?"}(Text{styles[style].zh, lower(styles[style].en)}));
    co_await net().ask<ChangeHomeType>({style});
}

Routine OnChangeHome() {
    Text target = home().ShareHome ? home().RoleName : home<Bonds>().SpouseName;
    co_await CreateDialog({{"请选择搬家的目标", "Where will you move?"}, {{target}}});
    co_await UseItemPasswordSure({"本次搬家需要花费2000灵石，确定吗？", "Move for 2000 Spirit Stones?"});
    co_await net().ask<ChangeHome>();
}

// Setting up and putting away

Routine setUp(int item) {
    if (home().CurMapId != MapId::aHome || !home<Farm>().IsMyHome()) co_await Refuse({"只能在自己的家园摆放", "It can only stand in your own home"});
    co_await CreateMakeSure(Text{"你确定要在此处摆放<color=yellow>{0}</color>吗？", "Set up the <color=yellow>{0}</color> here?"}(items[item].name));
    SentPlace at = sent(home().at);
    co_await net().ask<SetHomeBuilding>({u8(items[item].skill), at.x, at.z, home().ShareHome});
}

Routine RemoveBuildingDialog() {
    std::vector<HomeObject> mine;
    for (auto& object : home<Yard>().objects)
        if (KindOf(object) != child && object.owner == (home().ShareHome ? home().RoleId : 0)) mine.push_back(object);
    if (mine.empty()) co_return PlayTextSound({"你还没有放置任何元素。", "There is nothing to put away."});
    Talk talk{{"请选择你要收起的元素。", "What shall be put away?"}};
    for (auto& object : mine) talk.options.push_back({Text("{0} {1}-{2}")(NameOf(object), int(object.at.x), int(object.at.z))});
    HomeObject chosen = mine[size_t(co_await CreateDialog(talk))];
    co_await UseItemPasswordSure(Text{"你确定要收起<color=yellow>{0}</color>吗？", "Put <color=yellow>{0}</color> away?"}(NameOf(chosen)));
    co_await net().ask<RemoveHomeBuilding>({chosen.uuid});
}
}

Routine Housekeeping(bool hasGreeted) {
    struct Task { Text name; Routine (*act)(); };
    static const Task tasks[] = {
        {{"管理田园", "Manage fields"}, []() -> Routine { co_return void(open("ManagerKq")); }},
        {{"购买种植道具", "Buy seeds and potions"}, []() -> Routine { co_return void(open("ShopKq")); }},
        {{"收起家园元素", "Put something away"}, RemoveBuildingDialog},
        {{"修改家园名称", "Change home name"}, OnChangeHomeName},
        {{"更改家园风格", "Change home style"}, OnChangeJiaYuan},
        {{"搬家", "Move house"}, OnChangeHome},
    };
    Talk talk{.words = {"一个人在这里好无聊啊，好想出去走走。", "It's so dull here all alone. I'd love to go for a walk."}, .spoken = !hasGreeted};
    for (auto& task : tasks)
        if (task.act != OnChangeHome || home<Bonds>().SpouseRoleId) talk.options.push_back({task.name});
    co_await tasks[co_await CreateDialog(talk)].act();
}

// What the server tells

namespace {
void OnHomeBuildingChange(const HomeBuildingChange::Reply& told) {
    if (home().CurMapId != MapId::aHome) return;
    if (told.kind) return AddBuilding({told.uuid, told.kind, told.at, u32(told.owner), told.name});
    if (RemoveBuilding(told.uuid) && gameTime() < home<Yard>().putAway + 2) game().routines.start(RemoveBuildingDialog());         // there may be more to put away
}

// The practice world's half

ChangeHomeName::Reply renamed(const ChangeHomeName::Request& asked, Role& role) {
    if (length(asked.name) < 2 || length(asked.name) > 6) throw Refusal{{"名称限制2到6个字", "The name must have 2 to 6 characters"}};
    Pay(role, Currency::spiritStones, nameCost);
    return {role.get<Homestead>().name = asked.name, Balance(Currency::spiritStones, role)};
}
ChangeHomeType::Reply restyled(const ChangeHomeType::Request& asked, Role& role) {
    if (styleName(asked.style).empty()) throw Refusal{{"没有这种风格", "There is no such style"}};
    Pay(role, Currency::spiritStones, styleCost);
    role.get<Homestead>().style = asked.style;
    return {u8(asked.style), Balance(Currency::spiritStones, role)};
}

ChangeHome::Reply moved(const ChangeHome::Request&, Role& role) {
    u32 spouse = role.get<Bonds>().SpouseRoleId;
    if (!spouse) throw Refusal{{"你还没有结婚", "You aren't married"}};
    HomeOf(role, spouse);                               // refused before it is paid, where the spouse is gone for good
    Pay(role, Currency::spiritStones, moveCost);
    auto& shared = role.get<Homestead>().shared;
    shared = shared ? 0 : spouse;
    auto& home = WhereItLives(role);
    return {Balance(Currency::spiritStones, role), i32(shared), home.level, home.exp};
}

SetHomeBuilding::Reply placed(const SetHomeBuilding::Request& asked, Role& role) {
    auto& home = WhereItLives(role);
    if (role.map != MapId::aHome || role.visits != HomeIdOf(role)) throw Refusal{{"只能在自己的家园摆放", "It can only stand in your own home"}};
    int thing = ThingFor(asked.kind);
    if (!thing) throw Refusal{{"没有这种东西", "There is no such thing"}};
    bool isZither = KindOf({"", asked.kind}) == zither;
    auto plays = [&](bool second) { return std::ranges::any_of(home.objects, [=](auto& object) { return KindOf({"", object.kind}) == zither && object.uuid.starts_with(":") == second; }); };
    if (isZither && plays(false) && plays(true)) throw Refusal{{"家里已经有两张古筝了", "There are two zithers in your home already"}};
    auto& bag = role.get<Bag>();
    bool isBound = std::ranges::any_of(bag.BagItemList, [=](auto& stack) { return stack.ItemID == thing && stack.ItemLimitNum; });         // these go first
    auto left = bag.Spend(thing, 1).back();
    home.placed = std::max(home.placed, int(home.objects.size())) + 1;         // some stood in a fellow's home from the beginning
    std::string uuid = (isZither && plays(false) ? ":" : "") + std::to_string(home.placed);
    SentPlace at{asked.x, asked.z};
    home.objects.push_back({uuid, asked.kind, at, role.get<Homestead>().shared ? role.id : 0, isBound});
    TellInHome<HomeBuildingChange>(role.visits, {uuid, asked.kind, at, i32(home.objects.back().owner), ""});
    return {thing, left.ItemNum, left.ItemLimitNum};
}
Routine tellAfterwards(u32 owner, std::string uuid) {   // first whoever has put it away hears that it is in the bag
    co_await wait(0.1);
    TellInHome<HomeBuildingChange>(owner, {uuid, 0, {}, 0, ""});
}
RemoveHomeBuilding::Reply removed(const RemoveHomeBuilding::Request& asked, Role& role) {
    auto& objects = WhereItLives(role).objects;
    auto object = std::ranges::find(objects, asked.uuid, &Homestead::Object::uuid);
    bool isMine = object != objects.end() && object->owner == (role.get<Homestead>().shared ? role.id : 0);
    if (!isMine) throw Refusal{{"它已经不在那里了", "It is no longer there"}};
    int item = ThingFor(object->kind);
    auto now = role.get<Bag>().Give(item, 1, object->isBound);
    objects.erase(object);
    practice().run(tellAfterwards(role.visits, asked.uuid));
    return {now.ItemUUID, item, now.ItemNum, now.ItemLimitNum};
}
}

void housekeeper(Feature& f) {
    f.door("SetHomeBuilding", setUp);
    f.on<ChangeHomeName>([](auto& now) {
        home<Purse>().Lingshi = now.spiritStones;
        Msg({"修改家园名称成功", "Your home has its new name"});
        if (home().CurMapId == MapId::aHome && home<Farm>().IsMyHome() && World::exists()) world().map.name = now.name;
    });
    f.on<ChangeHomeType>([](auto& now) {
        home<Farm>().HomeType = now.style;
        home<Purse>().Lingshi = now.spiritStones;
        Msg(Text{"切换成功，当前家园风格为{0}，重新进入家园生效", "{0} it is. You see it when you come home the next time"}(styleName(now.style)));
    });
    f.on<ChangeHome>([](auto& now) {
        Msg({"搬家成功", "You have moved"});
        home<Purse>().Lingshi = now.spiritStones;
        home().ShareHome = now.shared, home().HomeLevel = now.level, home().HomeExp = now.exp;
        EnterTown(altar);
    });
    f.on<SetHomeBuilding>([](auto& now) {
        home<Bag>().SetBagItemNum({{"", now.item, now.free, now.limited}});
        Msg({"放置成功", "It stands there now"});
    });
    f.on<RemoveHomeBuilding>([](auto& now) {
        home<Bag>().SetBagItemNum({{now.thing, now.item, now.free, now.limited}});
        Msg({"收起成功", "Put away"});
        home<Yard>().putAway = gameTime();
    });
    f.on<HomeBuildingChange>(OnHomeBuildingChange);
    f.practice<ChangeHomeName>(renamed);
    f.practice<ChangeHomeType>(restyled);
    f.practice<ChangeHome>(moved);
    f.practice<SetHomeBuilding>(placed);
    f.practice<RemoveHomeBuilding>(removed);
}
