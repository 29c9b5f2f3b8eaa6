// Children in the practice world: who entrusts one, how it grows up, and what it costs.
#include "common/gain.hpp"
#include "common/strength.hpp"
#include "companions/kinds.hpp"
#include "companions/pet_deeds.hpp"
#include "core/chance.hpp"
#include "game/feature.hpp"
#include "growth/souls.hpp"
#include "home/children.hpp"
#include "home/homes.hpp"
#include "home/kids.hpp"
#include "items/bag.hpp"
#include "practice/limits.hpp"
#include "practice/sayings.hpp"
#include "world/talks.hpp"

#include <algorithm>

namespace {
constexpr int aptitude = 100;     // what a meal or a day adds
constexpr int homeLevel = 3;

Child& childOf(Role& role, const std::string& uuid) {
    auto* child = role.get<Children>().Find(uuid);
    if (!child) throw Refusal{{"孩子已经不在家了", "The child is no longer at home"}};
    return *child;
}

KidOrder::Reply told(const Role& role, Child& child) {
    auto& body = child.body;
    body.level = u16(role.level);                       // it grows up with whoever raises it
    KidOrder::Reply now{};
    now.kid = body;
    auto can = StrengthOf<HomePet>(body);
    now.kid.xueqi = can.HP, now.kid.zhenqi = can.MP, now.kid.lingli = u16(can.Dexterity);
    now.kid.speed = u16(can.Speed), now.kid.atk = u16(can.Attack), now.kid.def = u16(can.Defense), now.kid.power = can.Power;
    now.kid.belongName = role.name;
    for (int skill : body.skillList) now.skills.push_back({skill});
    ListGear(body, now.equipment);
    return now;
}

// At home one hears it come and go.
void tellHome(Role& role, const Child& child) {
    auto& body = child.body;
    bool isThere = !body.isBattle;
    TellInHome<HomeBuildingChange>(HomeIdOf(role), {body.uuid, u8(isThere ? body.id - childKinds : 0), sent(child.at), 0, body.givenName});
}

// A day, a faction, a lesson

void spendTheDay(Role& role, Child& child, int which) {
    auto& body = child.body;
    if (body.faction || !body.daysLeft) throw Refusal{{"不能再进行互动操作了", "You can't do that anymore"}};
    int& today = role.get<Limits>().today("child " + body.uuid);
    if (today) throw Refusal{{"今天已经陪过孩子了，明天再来", "You have spent today together already. Come back tomorrow"}};
    ++today, --body.daysLeft;
    body.*aptitudes[which].now = u16(body.*aptitudes[which].now + aptitude);
}

void comeOfAge(Child& child, int faction) {
    auto& body = child.body;
    if (body.faction || body.daysLeft || faction < 1 || faction > 5) throw Refusal{{"还不到举办成年礼的时候", "It isn't time for that yet"}};
    for (size_t i = 0; i < 3; ++i) {
        child.inborn[i] = body.*aptitudes[i].now;
        body.*aptitudes[i].now = u16(child.inborn[i] * (90 + Any(21)) / 100);
    }
    body.faction = faction;
    body.skillList = {FirstSkill(faction)};
}

void changeFaction(Role& role, Child& child, int faction) {
    auto& body = child.body;
    if (!body.faction || faction < 1 || faction > 5) throw Refusal{{"没有这个门派", "There is no such faction"}};
    role.get<Bag>().Spend(factionCard, 1);
    std::ranges::replace(body.skillList, FirstSkill(body.faction), FirstSkill(faction));
    std::ranges::replace(body.skillList, SecondSkill(body.faction), SecondSkill(faction));
    body.faction = faction;
}

void teach(Role& role, Child& child, int item, int skill, int instead = 0) {
    auto& known = child.body.skillList;
    if (!child.body.faction || std::ranges::count(known, skill)) throw Refusal{{"该子女已经学会此技能了", "It knows this skill already."}};
    role.get<Bag>().Spend(item, 1);                     // the client counts by itself
    std::erase(known, instead);
    known.push_back(skill);
}

void swapInborn(Role& role, Child& child, int pair) {
    constexpr std::pair<int, int> pairs[] = {{0, 1}, {0, 2}, {1, 2}};
    if (pair < 1 || pair > 3 || !child.body.faction) throw Refusal{{"没有这种资质", "There is no such aptitude"}};
    role.get<Bag>().Spend(bonePill, 1);
    auto [one, other] = pairs[pair - 1];
    std::swap(child.inborn[size_t(one)], child.inborn[size_t(other)]);
}

void follow(Role& role, Child& child, bool follows) {
    if (!child.body.faction) throw Refusal{{"孩子还没有成年", "The child hasn't come of age yet"}};
    for (auto& each : role.get<Children>().all) {
        bool now = &each == &child && follows;
        if (std::exchange(each.body.isBattle, now) != now) tellHome(role, each);
    }
}

KidOrder::Reply ordered(const KidOrder::Request& asked, Role& role) {
    if (asked.deed == KidOrder::checkFollowing) {
        auto* child = role.get<Children>().Following();
        return child ? told(role, *child) : KidOrder::Reply{};
    }
    auto& child = childOf(role, asked.uuid);
    switch (asked.deed) {
        case KidOrder::learn: case KidOrder::practise: case KidOrder::play: spendTheDay(role, child, asked.deed); break;
        case KidOrder::follow: case KidOrder::unfollow: follow(role, child, asked.deed == KidOrder::follow); break;
        case KidOrder::skill: teach(role, child, tutoringManual, SecondSkill(child.body.faction)); break;
        case KidOrder::artOfSurvival: teach(role, child, bookOfSurvival, survival, revival); break;
        case KidOrder::artOfRevival: teach(role, child, bookOfRevival, revival, survival); break;
        case KidOrder::chooseGroup: comeOfAge(child, asked.what); break;
        case KidOrder::changeGroup: changeFaction(role, child, asked.what); break;
        case KidOrder::changeZizhi: swapInborn(role, child, asked.what); break;
        default: break;
    }
    return told(role, child);
}

// What is asked for pets as well

FeedPet::Reply fed(const FeedPet::Request& asked, Role& role) {
    auto& body = childOf(role, asked.uuid).body;
    if (asked.thing < 0 || asked.thing > 2) throw Refusal{{"孩子不吃这个", "The child doesn't eat that"}};
    if (body.faction || body.*meals[asked.thing] >= mostMeals) throw Refusal{{"不能再喂养此食品了", "It has had enough of this."}};
    auto left = role.get<Bag>().Spend(firstMeal + asked.thing, 1).back();
    ++(body.*meals[asked.thing]);
    return {asked.food, body.*aptitudes[asked.thing].now = u16(body.*aptitudes[asked.thing].now + aptitude), left.ItemUUID, left.ItemNum, left.ItemLimitNum};
}

RenamePet::Reply named(const RenamePet::Request& asked, Role& role) {
    auto& child = childOf(role, asked.uuid);
    if (asked.name.empty()) throw Refusal{{"名字不能为空", "It needs a name"}};
    role.get<Bag>().Spend(renameCard, 1);
    child.body.givenName = asked.name;
    tellHome(role, child);
    return {asked.name};
}

TurnYoungPet::Reply drawn(const TurnYoungPet::Request& asked, Role& role) {
    enum { opened = 1, drew, kept };
    auto& child = childOf(role, asked.uuid);
    auto& [body, inborn, drawn, at] = child;
    if (!body.faction) throw Refusal{{"孩子还没有成年", "The child hasn't come of age yet"}};
    HomeBagInfoItem left;
    if (asked.how == drew) {
        left = role.get<Bag>().Spend(jadeFruit, 1).back();
        for (size_t i = 0; i < 3; ++i) drawn[i] = inborn[i] * (90 + Any(21)) / 100;
    }
    if (asked.how == kept && !drawn[0]) throw Refusal{{"请先重置资质", "Renew the aptitudes first."}};
    auto fresh = drawn;
    if (asked.how == kept) {
        for (size_t i = 0; i < 3; ++i) body.*aptitudes[i].now = u16(drawn[i] + starsGift * body.star);
        drawn = {};
    }
    auto can = StrengthOf<HomePet>(body);
    return {can.Power, can.Dexterity, can.HP, can.MP, can.Speed, inborn[0], fresh[0], inborn[1], fresh[1], inborn[2], fresh[2], body.id,
            left.ItemLimitNum, left.ItemNum, asked.uuid, jadeFruit};
}

RaiseStar::Reply starred(const RaiseStar::Request& asked, Role& role) {
    auto& body = childOf(role, asked.uuid).body;
    if (!body.faction) throw Refusal{{"孩子还没有成年", "The child hasn't come of age yet"}};
    body.level = u16(role.level);
    GainStar(role, body, jadeFruit);
    return {body.star};
}

ReleaseForPill::Reply disowned(const ReleaseForPill::Request& asked, Role& role) {
    auto& child = childOf(role, asked.uuid);
    child.body.isBattle = true;                         // it is at home no longer
    tellHome(role, child);
    std::erase_if(role.get<Children>().all, [&](auto& each) { return each.body.uuid == asked.uuid; });
    GainEvil(role, 100);
    return {"", 0, -1, 0, 0};
}

ChangeGender::Reply changed(const ChangeGender::Request& asked, Role& role) {
    auto& child = childOf(role, asked.uuid);
    role.get<Bag>().Spend(azurePill, 1);
    child.body.id = child.body.id == boy ? girl : boy;
    tellHome(role, child);
    return {child.body.id};
}

// Somebody in town has a child that wants a home.
void entrust(Role& role) {
    auto say = [&](const Text& words) { role.tell<MeetNpc>({.npc = auntSu, .words = words.str(), .state = 2}); };
    auto& mine = role.get<Children>();
    if (!mine.all.empty()) return say({"听说孩子在你那儿吃得好，睡得香。我的锅边倒清静了。", "I hear your child eats and sleeps well. It's quiet by my pots now."});
    if (WhereItLives(role).level < homeLevel)
        return say(Text{"有个孩子天天蹲在灶边，听锅盖跳。等你的家有了{0}级，就领回去吧。", "A child sits by my stove and listens to the lids. Once your home reaches level {0}, take them along."}(homeLevel));
    HomeKid body;
    body.uuid = "child" + std::to_string(++mine.born), body.id = Any(2) ? boy : girl, body.daysLeft = daysToComeOfAge;
    auto& kind = petKinds[body.id];
    body.lingliGift = u16(kind.manaMin + Any(kind.manaMax - kind.manaMin + 1));
    body.xueqiGift = u16(kind.hpMin + Any(kind.hpMax - kind.hpMin + 1));
    body.speedGift = u16(kind.speedMin + Any(kind.speedMax - kind.speedMin + 1));
    mine.all.push_back({body});
    Remember(role, Event::child);
    GiveReward(role, auntSu, renameCard);
    say({"去吧，孩子，那边也有锅。你给起个名字，每天去院子里陪一会儿，就长大了。", "Off you go, child, there are pots there, too. And you: find them a name, and spend a while in your yard each day."});
}
}

void raising(Feature& f) {
    auto isChild = [](auto& asked, Role& role) { return role.get<Children>().Find(asked.uuid); };
    f.practice<RenamePet>(isChild, named);
    f.practice<FeedPet>(isChild, fed);
    f.practice<TurnYoungPet>(isChild, drawn);
    f.practice<RaiseStar>(isChild, starred);
    f.practice<ReleaseForPill>(isChild, disowned);
    f.practice<KidOrder>(ordered);
    f.practice<ChangeGender>(changed);
    f.offer(auntSu, {"灶边的那个孩子", "The child by your stove"}, entrust, 14);
}
