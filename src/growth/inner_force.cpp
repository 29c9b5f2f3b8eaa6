// Inner forces: each makes one figure of the role grow, level by level, for coins.
#include "growth/inner_force.hpp"

#include "common/gate.hpp"
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "data/table.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/skill_layer.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"
#include "ui/list.hpp"

namespace {
struct InnerForce { int id; Text name, about; int level; bool isLast; int price, type; };          // price: of the next level
Table<InnerForce> innerForces{"Inner", {"ID", "Name", "Des", "Level", "MaxLv", "Money", "Type"}};
constexpr int convertible = 5, otherForm = 1000, conversion = 100'000, mostAtOnce = 150;

struct RaiseInner {
    static constexpr int id = 1553;
    struct Request { i32 inner; bool isOften; };        // often: as far as the role's level and its coins allow
    struct Reply { i32 inner, coins; };
};
struct ConvertInner {
    static constexpr int id = 1554;
    struct Request { static constexpr Keys<0> keys{}; };
    using Reply = RaiseInner::Reply;
};

int typeOf(const HomeSkill& inner) { return innerForces[inner.id].type; }
HomeSkill* ofType(std::vector<HomeSkill>& all, int type) {
    auto found = std::ranges::find(all, type, typeOf);
    return found == all.end() ? nullptr : &*found;
}
void store(const RaiseInner::Reply& now) {
    home<Purse>().HomeCoin = now.coins;
    if (!innerForces.has(now.inner)) return;
    if (auto* mine = ofType(home<Skills>().InnerList, innerForces[now.inner].type)) mine->id = now.inner;
}

Routine raise(i32 inner, bool isOften) {
    auto how = HowFar(inner, home().RoleLv, home<Purse>().HomeCoin, isOften ? mostAtOnce : 1);
    if (how.to == inner) co_await Refuse(how.obstacle);
    if (isOften)
        co_await CreateMakeSure(Text{"一键升级此心法至{0}级，需要消耗仙币{1}，你确定要升级吗？",
            "Raise it to level {0} for {1} Immortal Coins?"}(innerForces[how.to].level, how.price));
    i32 now = (co_await net().ask<RaiseInner>({inner, isOften})).inner;
    TellRaised(innerForces[now].name, innerForces[now].level);
}

bool isOtherForm(i32 inner) { return inner > 7000; }
i32 converted(i32 inner) { return isOtherForm(inner) ? inner - otherForm : inner + otherForm; }

Routine convert(HomeSkill inner) {
    if (typeOf(inner) != convertible) co_await Refuse({"此心法不可转换", "This inner force can't be converted"});
    auto& other = innerForces[converted(inner.id)];
    co_await UseItemPasswordSure(Text{"转换心法需要100000仙币，你确定要将{0}转换为{1}吗？转换后技能效果：{2}",
        "Convert {0} to {1} for 100000 Immortal Coins? {2}"}(
        innerForces[inner.id].name, other.name, other.about));
    co_await net().ask<ConvertInner>();
    PlayAudio("Sound/Game/shengxing");
    Msg({"转换成功", "Converted"});
}

Text say(const HomeSkill& inner) {
    auto& now = innerForces[inner.id];
    return LevelWords(now.name, now.level, home().RoleLv);
}
Text about(const HomeSkill& inner) { return innerForces[inner.id].about; }
Text needs(const HomeSkill& inner) {
    auto& now = innerForces[inner.id];
    if (now.isLast) return Text{"当前等级{0}级，当前等级为最高级", "Level {0}, the highest one"}(now.level);
    return Text{"当前等级{0}级，升级所需人物等级{1}，升级需要仙币：{2}，当前拥有仙币：{3}", "Level {0}. The next one requires role level {1} and costs {2} Immortal Coins, you have {3}"}(
        now.level, now.level + 1, now.price, home<Purse>().HomeCoin);
}

// What they add to a role of the practice world. The table's words tell the same.
const Share<Role> figures{[](const Role& role, Strength& sum) {
    for (auto& inner : role.get<Skills>().InnerList) {
        auto& [id, name, about, level, isLast, price, type] = innerForces[inner.id];
        int raised = std::max(0, level - 1);
        if (type == 0) sum.HP += 10 * raised;
        if (type == 1) sum.MP += 4 * raised;
        if (type == 2) sum.Attack += 2 * raised;
        if (type == 3) sum.Defense += raised;
        if (type == 4) sum.Speed += raised / 2;
        if (type == convertible) (isOtherForm(id) ? sum.FengQiang : sum.FengKang) += i16(2 * raised);
    }
}};

HomeSkill& learnt(Role& role, i32 inner) {
    auto& all = role.get<Skills>().InnerList;
    auto found = std::ranges::find(all, inner, &HomeSkill::id);
    if (found == all.end()) throw Refusal{{"你没有学过这个心法", "You haven't learned this inner force"}};
    return *found;
}
RaiseInner::Reply paid(Role& role, HomeSkill& inner, i32 to, i64 price) {
    Pay(role, Currency::coins, price);
    inner.id = to;
    TellRoleInfo(role);
    return {to, Balance(Currency::coins, role)};
}
RaiseInner::Reply raised(const RaiseInner::Request& asked, Role& role) {
    auto& inner = learnt(role, asked.inner);
    auto how = HowFar(inner.id, role.level, Balance(Currency::coins, role), asked.isOften ? mostAtOnce : 1);
    if (how.to == inner.id) throw Refusal{how.obstacle};
    return paid(role, inner, how.to, how.price);
}
}

InnerRaise HowFar(i32 inner, int level, i64 coins, int most) {
    InnerRaise how{inner, 0, {}};
    for (; how.to < inner + most; ++how.to) {
        auto& now = innerForces[how.to];
        if (now.isLast || !now.level) how.obstacle = {"已达最高等级，无法继续升级", "That is its highest level"};
        else if (now.level >= level) how.obstacle = {"角色等级不足，无法升级", "Your own level is too low"};
        else if (how.price + now.price > coins) how.obstacle = {"仙币不足，无法升级", "You have too few Immortal Coins"};
        if (!how.obstacle.empty()) break;
        how.price += now.price;
    }
    return how;
}

void AddInnerForces(ScreenElement& screen) {
    auto inner = screen.List({"心法技能", "Inner Force Skills"}, []() -> auto& { return home<Skills>().InnerList; }, typeOf, say);
    inner->Detail({"含有不同属性的心法以及详细信息", "Each raises one of your figures"});
    inner.Plain(about);
    inner.Plain(needs);
    inner.Button({"升级心法", "Raise by one level"}, [](HomeSkill inner) { return raise(inner.id, false); }).Detail({"升级已选中的心法", "For Immortal Coins"});
    inner.Button({"一键升级心法", "Raise as far as it goes"}, [](HomeSkill inner) { return raise(inner.id, true); })
        .Detail({"一键升级已选中的心法", "For all the Immortal Coins it takes"});
    inner.Button({"转换心法", "Convert Inner Force"}, convert)
        .Detail({"转换御风诀或破风诀心法", "Windward Art becomes Windbreaker Art, or the other way round"});
}

void innerForceTab(Feature& f) {
    f.on<RaiseInner>(store);
    f.on<ConvertInner>(store);
    f.practice<RaiseInner>(raised);
    f.practice<ConvertInner>([](auto&, Role& role) {
        auto& all = role.get<Skills>().InnerList;
        auto* inner = ofType(all, convertible);
        if (!inner) throw Refusal{{"此心法不可转换", "This inner force can't be converted"}};
        return paid(role, *inner, converted(inner->id), conversion);
    });
}
