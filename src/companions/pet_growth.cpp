// How pets become stronger: experience, demon spirit, stars, rebirth, aptitudes.
#include "common/gain.hpp"
#include "common/gate.hpp"
#include "common/pickers.hpp"
#include "common/strength.hpp"
#include "companions/kinds.hpp"
#include "companions/pet_deeds.hpp"
#include "companions/pet_messages.hpp"
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "ui/input_sure.hpp"

namespace {
constexpr int potion = 20104, rebirthPill = 12002, earthPill = 12007, experienceFood = 14;
constexpr int sureMutation = 1000;                      // rebirths until then

bool isExperience(const HomeBagInfoItem& stack) { return items[stack.ItemID].type == experienceFood; }
void grown() { PlayAudio("Sound/Game/jiajingyan_xue"); }
}

Routine FeedExperience(HomePet pet) {
    do {
        BagRow food = co_await CreateSelectTool(isExperience);
        auto now = co_await AskFor<AddPetExp>({pet.uuid, food.ItemUUID}, [](HomePet& pet, auto& now) { pet.level = u16(now.level), pet.exp = now.exp; });
        grown();
        if (now.level != pet.level) {
            Calls(pet);
            co_return Msg(Text{"你的宠物{0}升到{1}级了", "Your pet {0} leveled up to {1}"}(pet.name(), now.level));
        }
        MsgLatest(Text{"经验{0}", "{0} experience"}(now.exp));
    } while (!home<Bag>().BagItemsByCondition(isExperience).empty());
}

// What children do as well

Routine Rename(HomePet one, const Kin* kin) {
    std::string name = co_await CreateInputSure({Text{"本次改名需要花费1个改名卡，请输入新的{0}名称，最多6个字：", "A new name takes 1 Rename Card. Up to 6 characters:"}(kin->who),
        Text{"{0}名称", "{0} Name"}(kin->who), {.limit = 6}});
    co_await UseItemPasswordSure(Text{"本次改名需要花费1个改名卡，确定改名为<color=yellow>{0}</color>吗？", "Take the name <color=yellow>{0}</color> for 1 Rename Card?"}(name));
    auto now = co_await AskFor<RenamePet>({one.uuid, name}, [](HomePet& one, auto& now) { one.givenName = now.name; }, kin->find);
    Msg(kin->renamed(now.name));
    Calls(one);
}

Routine AddStarTo(HomePet one, const Kin* kin) {
    if (one.star >= mostStars) co_await Refuse({"已达最高星级", "It has all its stars"});
    int cost = StarCost(one.star);
    co_await UseItemPasswordSure(Text{"提升星级需要{0}个{1}和{0}个地灵丹，需要{3}达到{2}级，每星级增加{3}300点全资质和3%命中与闪避，确定要继续吗",
        "One more star takes {0} {1}{s}, {0} Earth Pills and level {2}. It adds 300 to each aptitude, 3% accuracy and 3% dodge. Go on?"}(
        cost, items[kin->spirit(one)].name, StarLevel(one.star), kin->who));
    auto now = co_await AskFor<RaiseStar>({one.uuid}, [](HomePet& one, auto& now) { one.star = now.star; }, kin->find);
    if (now.star == one.star) co_return;
    grown();
    Msg(Text{"{0}星", "{0} star{s}"}(int(now.star)));
    kin->learnMore(one.uuid);
}

namespace {
Answer<DemonSpirit::Reply> ask(const HomePet& one, DemonSpirit::How how, const Kin* kin) {
    return AskFor<DemonSpirit>({how, one.uuid}, [](HomePet& one, auto& now) { one.molin = now.level; }, kin->find);
}
}

Routine RaiseSpiritOf(HomePet one, const Kin* kin) {
    Text question = Text{"每提升1级魔灵等级可增加{2}5点攻击和防御属性，需要{0}瓶魔灵药水，当前拥有{1}，魔灵等级最多提升至{2}等级，是否确定要提升魔灵等级？",
        "Each level adds 5 attack and 5 defense, up to its own level. It takes {0} potion{s}, you have {1}. Raise it?"}(
        DemonPotions(one.molin), home<Bag>().GetBagItemNum(potion), kin->who);
    if (!kin->asksOften) co_await UseItemPasswordSure(question);
    else if (!home<DemonQuestions>().areOver) {
        co_await UseItemPasswordSure();
        int answer = co_await CreateMakeSelect(question, {{{"确定", "Confirm"}}, {{"确定（不再提示）", "Yes, and don't ask again"}}, {{"取消", "Cancel"}, true}});
        home<DemonQuestions>().areOver = answer == 1;
    }
    auto now = co_await ask(one, DemonSpirit::raise, kin);
    if (now.level <= one.molin) co_await Refuse(Text{"魔灵没有提升，还是{0}级", "The demon spirit didn't rise, it stays at level {0}"}(now.level));
    grown();
    MsgLatest(Text{"魔灵等级{0}", "Demon Spirit level {0}"}(now.level));
    kin->learnMore(one.uuid);
}

Routine ResetSpiritOf(HomePet one, const Kin* kin) {
    if (!one.molin) co_return;
    co_await UseItemPasswordSure(Text{"重置魔灵等级可返还70%消耗的魔灵药水，当前魔灵等级可返还{0}瓶魔灵药水，是否确定要重置魔灵等级？",
        "You get 70% of the potions back, {0} in all. Reset it?"}(DemonRefund(one.molin)));
    co_await CreateMakeSure({"你真的确定要重置魔灵等级吗？", "Really reset it?"});
    i64 before = home<Bag>().GetBagItemNum(potion);
    co_await ask(one, DemonSpirit::reset, kin);
    Msg(Text{"重置魔灵等级成功,返还{0}瓶魔灵药水", "Level reset, you get {0} potion{s} back"}(home<Bag>().GetBagItemNum(potion) - before));
    kin->learnMore(one.uuid);
}

namespace {
int spiritFor(int kind) {
    constexpr int petSpirit = 12003, rareSpirit = 12008, immortalSpirit = 12009;
    return kind >= firstImmortal ? immortalSpirit : kind > lastMutated ? rareSpirit : petSpirit;
}
const Kin pet{{"宠物", "Pet"}, {"现在叫{0}", "The name is {0} now"}, [](auto& uuid) { return home<Pets>().FindPet(uuid); }, [](auto& pet) { return spiritFor(pet.id); }, true,
    AskForPets};
}
Routine RenameThePet(HomePet it) { return Rename(it, &pet); }
Routine AddStar(HomePet it) { return AddStarTo(it, &pet); }
Routine RaiseDemonSpirit(HomePet it) { return RaiseSpiritOf(it, &pet); }
Routine ResetDemonSpirit(HomePet it) { return ResetSpiritOf(it, &pet); }

// Rebirth

Routine PlayBonusSound(int times) {
    while (times--) {
        PlayAudio("Sound/Game/fubenjiangli");
        co_await wait(0.5);
    }
}

namespace {
int splendid(const HomePet& pet) {                      // how many aptitudes can become far better than usual
    return int(std::ranges::count_if(aptitudes, [&](auto& aptitude) {
        int from = aptitude.from(pet), to = aptitude.to(pet);
        return 5 * (pet.*aptitude.most - from) >= 3 * (to - from);
    }));
}

void isYoung(HomePet& pet, const TurnYoungPet::Reply& now) {
    i64 used = home<Bag>().GetBagItemNum(now.pill) - now.free - now.limited;
    pet.exp = 0, pet.power = now.power, pet.xueqi = now.xueqi, pet.zhenqi = now.zhenqi;
    pet.lingli = u16(now.lingli), pet.speed = u16(now.speed);
    pet.lingliGift = u16(now.lingliGift), pet.lingliGiftMax = u16(now.lingliGiftMax);
    pet.xueqiGift = u16(now.xueqiGift), pet.xueqiGiftMax = u16(now.xueqiGiftMax);
    pet.speedGift = u16(now.speedGift), pet.speedGiftMax = u16(now.speedGiftMax);
    pet.id = now.kind;
    if (pet.isBattle) home().BattlePet = pet.id;
    if (pet.id <= lastOfWild) pet.huantong = u16(pet.huantong + used);
    home<Bag>().SetBagItemNum({{"", now.pill, now.free, now.limited}});
}
}

Routine TurnYoung(HomePet pet) {
    int choice = 0;
    if (pet.id > lastOfWild) co_await UseItemPasswordSure({"还童需要消耗还童丹一个，你确定要还童吗？", "Make it young again with 1 Rebirth Pill?"});
    else {
        Text when = pet.huantong >= sureMutation ? Text{"本次还童必定变异，", "It will mutate this time. "}
            : Text{"还童{0}次后，下次还童必定变异，", "After {0} more rebirth{s} it is sure to mutate. "}(sureMutation - pet.huantong);
        choice = co_await CreateMakeSelect(when + Text{"每次还童需要消耗还童丹一个，选择还童10次则连续还童10次，期间变异后则会停止，你确定要还童吗？",
            "Each rebirth takes 1 Rebirth Pill. Ten in a row stop once it mutates. Go on?"},
            {{{"还童1次", "One rebirth"}}, {{"还童10次", "10 rebirths"}}, {{"取消", "Cancel"}, true}});
        co_await UseItemPasswordSure();
    }
    auto now = co_await AskFor<TurnYoungPet>({pet.uuid, choice == 1}, isYoung);
    if (now.kind != pet.id && isMutated(now.kind)) {
        Msg({"您的宠物已变异", "Your pet has mutated"});
        PlayAudio("Sound/Game/bianyi");
        AskForPets();                                   // it has learnt something
    }
    PlayAudio("Sound/Game/huantong");
    Text all;
    if (auto* young = home<Pets>().FindPet(pet.uuid)) {
        for (auto& aptitude : aptitudes) all += (all.empty() ? Text() : Text{"，", ", "}) + Text{"{0}资质上限{1}", "{0} aptitude up to {1}"}(aptitude.name, young->*aptitude.most);
        Msg(all);
        co_await PlayBonusSound(splendid(*young));
    }
}

Routine IncreaseAptitude(HomePet pet, int which) {
    auto& aptitude = aptitudes[which];
    co_await UseItemPasswordSure();
    auto now = co_await AskFor<IncreaseGift>({pet.uuid, which + 1}, [&aptitude](HomePet& pet, auto& now) { pet.*aptitude.now = u16(now.now); });
    MsgLatest(Text{"当前{0}资质提升为:{1}", "{0} aptitude is {1} now"}(aptitude.name, now.now));
    PlayAudio("Sound/Game/duanzao");
}

// The practice world's half

void GainStar(Role& role, HomePet& one, int spirit) {
    int cost = StarCost(one.star);
    if (one.star >= mostStars) throw Refusal{{"已达最高星级", "It has all its stars"}};
    if (int level = StarLevel(one.star); one.level < level) throw Refusal{Text{"需要先达到{0}级", "That takes level {0}"}(level)};
    Spend(role, 0, {{spirit, cost}, {earthPill, cost}});
    ++one.star;
    for (auto& aptitude : aptitudes) one.*aptitude.now = u16(one.*aptitude.now + starsGift);
}

namespace {
constexpr int aPill = 100;                              // what an earth pill adds to an aptitude

AddPetExp::Reply ate(const AddPetExp::Request& asked, Role& role) {
    auto& pet = CompanionOf(role, asked.uuid);
    auto* food = role.get<Bag>().FindItemByUUID(asked.thing);
    if (!food || !isExperience(*food)) throw Refusal{{"它不吃这个", "It doesn't eat that"}};
    auto& pills = role.get<Pets>().pills;
    int exp = pills.contains(asked.thing) ? pills[asked.thing] : petFood[food->ItemID].value;
    auto left = role.get<Bag>().Take(asked.thing, 1);
    pills.erase(asked.thing);
    Grow(role, pet, exp);
    return {pet.level, pet.exp, asked.thing, left.ItemNum, left.ItemLimitNum};
}

DemonSpirit::Reply demons(const DemonSpirit::Request& asked, Role& role) {
    auto& pet = CompanionOf(role, asked.uuid);
    auto& bag = role.get<Bag>();
    HomeBagInfoItem left;
    if (asked.how == DemonSpirit::reset) left = bag.Give(potion, DemonRefund(std::exchange(pet.molin, 0)), true);
    else {
        if (pet.molin >= pet.level) throw Refusal{{"魔灵等级不能超过宠物等级", "Its demon spirit can't be above its own level"}};
        left = bag.Spend(potion, DemonPotions(pet.molin)).back();
        ++pet.molin;
    }
    return {pet.molin, left.ItemUUID, left.ItemNum, left.ItemLimitNum};
}

RaiseStar::Reply starred(const RaiseStar::Request& asked, Role& role) {
    auto& pet = CompanionOf(role, asked.uuid);
    GainStar(role, pet, spiritFor(pet.id));
    for (auto& aptitude : aptitudes) pet.*aptitude.most = u16(pet.*aptitude.most + starsGift);
    return {pet.star};
}

TurnYoungPet::Reply young(const TurnYoungPet::Request& asked, Role& role) {
    auto& pet = CompanionOf(role, asked.uuid);
    auto& bag = role.get<Bag>();
    HomeBagInfoItem left;
    for (int times = asked.how == 1 ? 10 : 1; times && (left.ItemUUID.empty() || left.all()); --times) {
        left = bag.Spend(rebirthPill, 1).back();
        bool isSure = pet.huantong >= sureMutation, isWild = pet.id <= lastOfWild;
        if (isWild) ++pet.huantong;
        bool mutates = isWild && (isSure || !Any(50));
        if (mutates) pet.id += mutation, pet.skillList = petKinds[pet.id].skills;
        DrawAptitudes(pet);
        if (mutates) break;
    }
    pet.exp = 0;
    auto can = StrengthOf(pet);
    return {can.Power, can.Dexterity, can.HP, can.MP, can.Speed, pet.lingliGift, pet.lingliGiftMax, pet.xueqiGift, pet.xueqiGiftMax, pet.speedGift,
            pet.speedGiftMax, pet.id, left.ItemLimitNum, left.ItemNum, pet.uuid, rebirthPill};
}

IncreaseGift::Reply better(const IncreaseGift::Request& asked, Role& role) {
    auto& pet = CompanionOf(role, asked.uuid);
    if (asked.aptitude < 1 || asked.aptitude > 3) throw Refusal{{"没有这种资质", "There is no such aptitude"}};
    auto& aptitude = aptitudes[asked.aptitude - 1];
    if (pet.*aptitude.now >= pet.*aptitude.most) throw Refusal{{"这项资质已达上限", "This aptitude is as high as it can be"}};
    auto left = role.get<Bag>().Spend(earthPill, 1).back();
    pet.*aptitude.now = u16(std::min(pet.*aptitude.now + aPill, +(pet.*aptitude.most)));
    return {left.ItemLimitNum, left.ItemNum, pet.*aptitude.now, earthPill};
}
}

void petGrowing(Feature& f) {
    f.on<AddPetExp>([](auto& now) { home<Bag>().SetBagItemNum({{now.thing, 0, now.free, now.limited}}); });
    f.on<DemonSpirit>([](auto& now) {                   // what comes back may be a new stack
        if (!now.potion.empty()) home<Bag>().SetBagItemNum({{now.potion, potion, now.free, now.limited}});
    });
    f.on<IncreaseGift>([](auto& now) { home<Bag>().SetBagItemNum({{"", now.thing, now.free, now.limited}}); });
    f.on<RaiseStar>([](auto&) { AskForBag(); });
    f.practice<AddPetExp>(ate);
    f.practice<DemonSpirit>(demons);
    f.practice<RaiseStar>(starred);
    f.practice<TurnYoungPet>(young);
    f.practice<IncreaseGift>(better);
}
