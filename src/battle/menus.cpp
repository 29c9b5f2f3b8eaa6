// The menus and lists from which commands are chosen.
#include "battle/battles.hpp"
#include "battle/commands.hpp"
#include "companions/pets.hpp"
#include "core/speech.hpp"
#include "core/spoken.hpp"
#include "items/bag.hpp"
#include "player.hpp"

#include <algorithm>

namespace {
const Text shortOfMp{"，真气不足", ", not enough MP"}, shortOfEp{"，斗气不足", ", not enough rage"};

Text sayItem(const HomeBagInfoItem& tool) {
    auto& item = items[tool.ItemID];
    return Text{"{0}，拥有{1}，{2}", "{0}, you have {1}, {2}"}(item.name, tool.ItemNum + tool.ItemLimitNum, item.about);
}
}

void Commands::fillMenus() {
    auto menu = [this](const Text& name) { return &focus.root.Plain(name).Hidden(); };
    auto add = [this](ScreenElement& menu, Words words, Whose whose, Wish wish) -> auto& {
        return menu.Plain(std::move(words), [this, whose, wish] { want(whose, wish); });
    };
    auto round = [this] { return Text{"第{0}回合", "Round {0}"}(fight.curRound); };
    bool isHideBtn = fight.pack.start.flag & StartPack::isHideBtn;

    auto& mine = *(menus.role = menu({"指令", "Commands"}));
    add(mine, {"技能", "Skill"}, role, skill);
    add(mine, {"特技", "Special skill"}, role, special);
    add(mine, {"召唤", "Summon pet"}, role, summon);
    add(mine, [this] { return Text{"道具按钮，可使用{0}", "Items, {0} use{s} left"}(fight.usePropTimes); }, role, item);
    add(mine, {"防御", "Defense"}, role, defence);
    add(mine, {"保护", "Protect"}, role, protection);
    add(mine, {"撤退", "Retreat"}, role, retreat).When([=] { return !isHideBtn; });
    mine.Plain(round);
    addWeather(mine);
    addPlans(mine);
    addMode(mine);

    auto& pets = *(menus.pet = menu({"宠物指令", "Pet commands"}));
    add(pets, {"宠物攻击", "Pet attack"}, pet, attack);
    add(pets, {"宠物技能", "Pet skill"}, pet, skill);
    add(pets, [this] { return Text{"宠物道具按钮，可使用{0}", "Pet items, {0} use{s} left"}(fight.usePropTimes); }, pet, item);
    add(pets, {"宠物防御", "Pet defense"}, pet, defence);
    add(pets, {"宠物保护", "Pet protect"}, pet, protection);
    add(pets, {"宠物撤退", "Pet retreat"}, pet, retreat).When([=] { return !isHideBtn || !IsPetQuest(); });
    pets.Plain({"返回", "Return"}, [this] { ask(); });
    addWeather(pets);

    auto& waiting = *(menus.wait = menu({"请等待", "Waiting"}));
    waiting.Plain({"请等待", "Waiting"});
    addMode(waiting);

    auto& told = *(menus.watch = menu({"战斗", "Battle"}));
    told.Plain(round);
    addWeather(told);
    addPlans(told);
    addMode(told);
}

void Commands::addWeather(ScreenElement& menu) {
    static const Text none[] = {{}, {"无环境2效果", "No second weather"}, {"无组合环境效果", "No combined weather"}};
    for (int which : {1, 2, 3}) {
        auto name = [=, this] {
            Text known = fight.weather.name(which);
            return known.empty() ? none[which - 1] : which == 1 ? Text{"{0}", "Weather: {0}"}(known) : known;
        };
        menu.Plain(name, [=, this] { PlayTextSound(GetRichTextString(fight.weather.detail(which, fight.curRound).str())); });
    }
}

void Commands::addPlans(ScreenElement& menu) {
    menu.Plain({"技能方案", "Skill plan"}, [] { ::open("SkillPlanLayer"); });
}

void Commands::addMode(ScreenElement& menu) {
    auto next = [this] {                                // what pressing it leads to
        return !fight.isCommanded() ? Text{"退出观战", "Stop watching"}
               : home<Battles>().AutoSkill ? Text{"手动操作", "Manual operation"}
                                    : Text{"自动操作", "Automatic operation"};
    };
    menu.Plain(next, [this] { fight.isCommanded() ? OnAuto() : OnQuitLook(); });
}

void Commands::fillLists() {
    auto list = [this](const Text& name, auto rows, auto key, auto say, auto choose) {
        return &focus.root.List(name, std::move(rows), key, say, choose).Hidden();
    };
    auto press = [this](auto& chosen) { choose(chosen); };
    auto pressReady = [this](const UsableSkill& chosen) {
        if (chosen.left(fight.curRound) > 0) PlayTextSound({"技能还未准备就绪", "This skill isn't ready yet."});
        else choose(chosen);
    };
    auto sayRoles = [this](auto& known) { return this->sayRoles(known); };
    menus.skills = list({"技能", "Skill"}, [this]() -> auto& { return fight.myRoleSkillList; }, &UsableSkill::id, sayRoles, pressReady);
    menus.specials = list({"特技", "Special skill"}, [this]() -> auto& { return fight.myRoleEquipSkillList; }, &UsableSkill::id, sayRoles, pressReady);
    menus.petSkills = list({"宠物技能", "Pet Skill"}, [this]() -> auto& { return fight.petSkillList; }, &UsableSkill::id, [this](auto& known) { return sayPets(known); }, press);
    menus.pets = list({"召唤", "Summon pet"}, [] { return home<Pets>().PetToArray(); }, &HomePet::uuid, [this](auto& each) { return sayPet(each); }, press);
    menus.items = list({"道具", "Item"}, [this] { return toolList(); }, &HomeBagInfoItem::ItemUUID, sayItem, press);

    auto place = [](int posId) { return posId; };
    auto click = [this](int posId) { ClickTarget(posId); };
    menus.enemies = list({"敌方列表", "Enemy list"}, [this]() -> auto& { return fight.enemyTargetList; }, place, [this](int posId) { return fight.describe(posId, true); }, click);
    menus.friends = list({"我方列表", "Our list"}, [this]() -> auto& { return fight.selfTargetList; }, place, [this](int posId) { return fight.describe(posId, false); }, click);
}

// What is said of a row

Text Commands::sayRoles(const UsableSkill& known) {
    auto& skill = skills[known.id];
    auto* me = fight.myRole();
    int left = known.left(fight.curRound), mp = me ? me->curMp : 0, ep = me ? me->curEp : 0, costMp = GetCostMp(known.id, known.level);
    Text ready = left < 1 ? Text{"已就绪", "ready"} : Text{"剩余{0}回合", "ready in {0} round{s}"}(left);
    if (mp < costMp) ready += shortOfMp;
    if (ep < skill.ep) ready += shortOfEp;
    return Text{"{0}，{1}，{2}系，消耗真气{3}，当前{4}，消耗斗气{5}，当前{6}，{7}", "{0}, {1}, {2}, costs {3} MP, you have {4}, costs {5} rage, you have {6}, {7}"}(
        GetSkillName(known.id), ready, GetTypeName(skill.type), costMp, mp, skill.ep, ep, GetSkillDec(known.id));
}

Text Commands::sayPets(const UsableSkill& known) {
    auto* myPet = fight.myPet();
    int mp = myPet ? myPet->curMp : 0, cost = GetCostMp(known.id, known.level);
    return Text{"{0}{1}，{2}系，消耗真气{3}，当前{4}, {5}", "{0}{1}, {2}, costs {3} MP, it has {4}, {5}"}(
        GetSkillName(known.id), mp < cost ? shortOfMp : Text(), GetTypeName(skills[known.id].type), cost, mp, GetSkillDec(known.id));
}

Text Commands::sayPet(const HomePet& each) {
    bool hasBeen = std::ranges::count(fight.calledPetList, each.uuid) > 0;
    Text been = hasBeen ? Text{"，已出战过", ", has fought already"} : Text();
    return Text{"{0}，{1}级{2}", "{0}, Level {1}{2}"}(each.name(), each.level, been);
}

// Remedies first, the newest ones before them.
std::vector<HomeBagInfoItem> Commands::toolList() const {
    std::vector<HomeBagInfoItem> tools;
    std::ranges::copy_if(home<Bag>().BagItemList, std::back_inserter(tools), [](auto& stack) {
        auto& item = items[stack.ItemID];
        return item.use == 2 && !(IsPetQuest() && item.skill >= 110101 && item.skill <= 110107);
    });
    std::ranges::stable_sort(tools, {}, [](auto& stack) {
        int id = stack.ItemID;
        return id >= 11040 ? std::pair(0, id) : std::pair(1, id == 11001 ? 10 : 10 - id % 10);
    });
    return tools;
}

// Ways between them

void Commands::enter(ScreenElement& menu, bool isSpoken) {
    conductor().leaves();                               // else he hears of it with the first blow
    focus.JumpToLayer(menu, 0, isSpoken);
    if (!isSpoken) menu.current = -1;                   // the next step leads to its first element
    menu.from = nullptr;                                // back leads nowhere from here
}

void Commands::toMenu() { enter(turn == role ? *menus.role : *menus.pet, false); }

void Commands::open(ScreenElement& list) {
    toMenu();
    focus.JumpToLayer(list);
    manual();
}

bool Commands::back() {
    if (!focus.Level().from) return false;
    focus.TriggerReturnEvent();
    return true;
}
