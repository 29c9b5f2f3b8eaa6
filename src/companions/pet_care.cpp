// How one lives with pets: who fights, what they are called and eat, how many there are, and how one parts.
#include "common/gain.hpp"
#include "common/gate.hpp"
#include "common/pickers.hpp"
#include "companions/kinds.hpp"
#include "companions/pet_deeds.hpp"
#include "companions/pet_messages.hpp"
#include "core/conductor.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "ui/input_sure.hpp"

namespace {
constexpr int coreFruit = 12004, experiencePill = 12010;
constexpr int lifeFood = 15;                            // a type of items
constexpr int corePoints = 50;                          // in a fruit

struct Freed { int id, kind, stones; };                 // up to 1000 pets, then mounts
Table<Freed> freed{"ReleaseMountsPet", {"ID", "RelationID", "IngotNumber"}};

void Fights(HomePet& pet, bool fights) {
    if (fights)
        for (auto& each : home<Pets>().PetList) each.isBattle = false;
    pet.isBattle = fights;
    auto* fighter = home<Pets>().FindBattlePet();
    home().BattlePet = fighter ? fighter->id : 0;       // it is the one that is heard behind the role
}
}

int StonesFor(int kind, bool isMount) {
    auto row = std::ranges::find_if(freed.all(), [=](auto& row) { return row.kind == kind && (row.id > 1000) == isMount; });
    return row == freed.all().end() ? 0 : row->stones;
}

Routine FightOrRest(HomePet pet) {
    if (pet.isPracticing) co_return void(open("StopPractice", pet.uuid));
    if (!pet.isBattle && !pet.canFight()) co_await Refuse({"宠物寿命为零，不可出战", "It has no lifespan left and can't fight"});
    auto now = co_await AskFor<SelectBattle>({pet.uuid}, [](HomePet& pet, auto& now) { Fights(pet, now.fights); });
    PlayTextSound(now.fights ? Text{"{0}出战", "{0} is fighting"}(pet.name()) : Text{"{0}休息了", "{0} is resting"}(pet.name()));
    if (now.fights) Calls(pet);
}

// Feeding

namespace {
Routine feed(HomePet pet, BagRow food, FeedPet::Food kind, int count) {
    co_await AskFor<FeedPet>({pet.uuid, wholeNumber(food.ItemUUID).value_or(0), kind, count}, [](HomePet& pet, auto& now) {
        if (now.food == FeedPet::core) pet.InnerAlchemy = now.now;
        else pet.life = u16(now.now);
    });
    PlayAudio("Sound/Game/changshouguo");
    MsgLatest({"喂养成功", "Fed"});
}
bool isLifeFood(const HomeBagInfoItem& stack) { return items[stack.ItemID].type == lifeFood; }
}

Routine FeedLife(HomePet pet) {
    do {
        BagRow food = co_await CreateSelectTool(isLifeFood);
        if (pet.isImmortal()) co_await Refuse({"你的宠物寿命永生无需喂养", "It lives forever, and needs no food"});
        co_await UseItemPasswordSure();
        co_await feed(pet, food, FeedPet::lifespan, 1);
    } while (!home<Bag>().BagItemsByCondition(isLifeFood).empty());
}

Routine FeedCore(HomePet pet) {
    co_await LearnBag();
    int has = int(home<Bag>().GetBagItemNum(coreFruit));
    if (!has) co_await Refuse({"内丹果实不足，无法增加内丹", "You have no Core Fruit"});
    int count = co_await CreateNumberSure(Text{"你拥有{0}个内丹果实，请输入你要使用的内丹果实数量", "You have {0} Core Fruit{s}. How many shall it eat?"}(has),
        {"使用内丹果实数量", "How many"}, has, "1", 0, {"请输入正确的数量", "Enter a valid number"},
        {"你没有那么多内丹果实", "You don't have that many Core Fruits"});
    co_await UseItemPasswordSure(Text{"你确定要使用{0}个内丹果实增加{1}内丹吗", "Use {0} Core Fruit{s} to add {1} core points?"}(count, count * corePoints));
    auto rows = home<Bag>().BagItemsByCondition([](auto& stack) { return stack.ItemID == coreFruit; });
    if (rows.empty()) co_return;
    co_await feed(pet, rows[0], FeedPet::core, count);
}

// One more, one less

Routine CarryMorePets() {
    co_await UseItemPasswordSure({"是否花费50仙石扩展1格携带上限,最多10格", "Carry one more pet for 50 Immortal Stones? Ten at most"});
    co_await net().ask<ExtendPets>();
    Msg({"扩容成功", "You can carry one more pet"});
}

namespace {
void leaves(const std::string& uuid) {                  // the team, the model and the ear
    auto& mine = home<Pets>().PetList;
    std::erase_if(mine, [&](auto& pet) { return pet.uuid == uuid; });
    if (!home<Pets>().FindBattlePet()) home().BattlePet = 0;
}
Routine sure(HomePet pet) {
    co_await CreateMakeSure(Text{"您真的确认放生宠物<color=yellow>{0}</color>吗？", "Really release <color=yellow>{0}</color>?"}(pet.name()));
}
template <class M> Answer<typename M::Reply> release(const std::string& uuid, const std::string& password) {
    return net().ask<M>({uuid, password}, [=](const typename M::Reply& now) {
        leaves(uuid);
        return now;
    });
}
}

Routine ReleasePet(HomePet pet) {
    if (pet.level < 2) co_await Refuse({"宠物等级大于等于2才可以放生", "A pet can be released from level 2 on"});
    if (pet.molin) co_await Refuse({"宠物有魔灵等级未重置，重置后才可以放生", "Reset its demon spirit level first"});
    int stones = StonesFor(pet.id);
    Talk ways{{"请选择放生方式：\n1.选择获得宠物经验丹方式，则放生后可获得1个宠物经验丹，其经验数量与放生宠物等级有关，等级越高，经验越多；"
               "\n2.选择获得灵石放生方式，则放生后可获得一部分灵石，灵石可以在灵石商店购买道具，灵石数量是固定的，和宠物等级无关。",
               "What shall it leave you?\n1. A pill that holds its experience, more the higher its level.\n2. Spirit Stones, as many at any level."},
        {{{"获得宠物经验丹", "A pill with its experience"}}}};
    if (stones) ways.options.push_back({Text{"获得{0}灵石", "Get {0} Spirit Stone{s}"}(stones)});
    bool isForStones = co_await CreateDialog(ways) == 1;
    std::string password = co_await UseItemPasswordSure(
        Text{"确认放生宠物<color=yellow>{0}</color>吗？", "Release <color=yellow>{0}</color>?"}(pet.name()));
    co_await sure(pet);
    if (isForStones) co_await release<ReleaseForStones>(pet.uuid, password);
    else {
        auto now = co_await release<ReleaseForPill>(pet.uuid, password);
        if (now.exp >= 0)
            Msg(Text{"放生成功,获得一个宠物经验丹包含{0}经验", "It is free. You get a pet experience pill that holds {0}"}(now.exp));
    }
}

// The practice world's half

namespace {
SelectBattle::Reply chosen(const SelectBattle::Request& asked, Role& role) {
    auto& pet = CompanionOf(role, asked.uuid);
    if (!pet.isBattle && !pet.canFight()) throw Refusal{{"宠物寿命为零，不可出战", "It has no lifespan left and can't fight"}};
    bool fights = !pet.isBattle;
    if (fights)
        for (auto& each : role.get<Pets>().PetList) each.isBattle = false;
    return {pet.isBattle = fights};
}

RenamePet::Reply renamed(const RenamePet::Request& asked, Role& role) {
    auto& pet = CompanionOf(role, asked.uuid);
    if (asked.name.empty()) throw Refusal{{"名字不能为空", "It needs a name"}};
    role.get<Bag>().Spend(renameCard, 1);
    return {pet.givenName = asked.name};
}

FeedPet::Reply ate(const FeedPet::Request& asked, Role& role) {
    auto& pet = CompanionOf(role, asked.uuid);
    std::string uuid = std::to_string(asked.thing);
    auto* food = role.get<Bag>().FindItemByUUID(uuid);
    bool isCore = asked.food == FeedPet::core;
    if (!food || (isCore ? food->ItemID != coreFruit : !isLifeFood(*food))) throw Refusal{{"它不吃这个", "It doesn't eat that"}};
    int each = isCore ? corePoints : petFood[food->ItemID].value;
    auto left = role.get<Bag>().Take(uuid, asked.count);
    i32 now = isCore ? pet.InnerAlchemy += asked.count * each : pet.life = u16(std::min(65535, pet.life + asked.count * each));
    return {asked.food, now, uuid, left.ItemNum, left.ItemLimitNum};
}

constexpr int mostPets = 10, priceOfRoom = 50;          // immortal stones
ExtendPets::Reply extended(const ExtendPets::Request&, Role& role) {
    auto& most = role.get<Pets>().OwnPetMaxNum;
    if (most >= mostPets) throw Refusal{Text{"携带上限已是{0}格", "You can already carry {0}"}(mostPets)};
    Pay(role, Currency::immortalStones, priceOfRoom);
    return {++most, Balance(Currency::immortalStones, role)};
}

HomePet setFree(Role& role, const std::string& uuid) {
    HomePet pet = CompanionOf(role, uuid);
    if (pet.level < 2 || pet.molin) throw Refusal{{"它还不能放生", "It can't be released yet"}};
    std::erase_if(role.get<Pets>().PetList, [&](auto& each) { return each.uuid == uuid; });
    return pet;
}
ReleaseForPill::Reply freedForPill(const ReleaseForPill::Request& asked, Role& role) {
    auto pet = setFree(role, asked.uuid);
    HomeBagInfoItem pill{std::to_string(experiencePill) + pet.uuid, experiencePill, 0, 1};
    role.get<Bag>().SetBagItemNum({pill});
    return {pill.ItemUUID, experiencePill, role.get<Pets>().pills[pill.ItemUUID] = 50 * pet.level, 0, 1};
}
ReleaseForStones::Reply freedForStones(const ReleaseForStones::Request& asked, Role& role) {
    return {Gain(role, Currency::spiritStones, StonesFor(setFree(role, asked.uuid).id))};
}
}

void petCare(Feature& f) {
    f.on<FeedPet>([](auto& now) { home<Bag>().SetBagItemNum({{now.thing, 0, now.free, now.limited}}); });
    f.on<ExtendPets>([](auto& now) { home<Pets>().OwnPetMaxNum = now.most, home<Purse>().Xianshi = now.immortalStones; });
    f.on<ReleaseForPill>([](auto& now) {
        if (now.exp >= 0) home<Bag>().SetBagItemNum({{now.pill, now.item, now.free, now.limited}});
    });
    f.on<ReleaseForStones>([](auto& now) {
        i64 before = std::exchange(home<Purse>().Lingshi, now.spiritStones);
        Msg(Text{"放生成功，获得{0}灵石", "It is free. You get {0} Spirit Stone{s}"}(now.spiritStones - before));
    });
    f.practice<SelectBattle>(chosen);
    f.on<RenamePet>([](auto&) { AskForBag(); });
    f.practice<RenamePet>(renamed);
    f.practice<FeedPet>(ate);
    f.practice<ExtendPets>(extended);
    f.practice<ReleaseForPill>(freedForPill);
    f.practice<ReleaseForStones>(freedForStones);
}
