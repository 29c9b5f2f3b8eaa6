#include "battle/commands.hpp"

#include "battle/battles.hpp"
#include "battle/rules.hpp"
#include "common/gate.hpp"
#include "common/messages.hpp"
#include "companions/pets.hpp"
#include "core/prefs.hpp"
#include "data/tables.hpp"
#include "player.hpp"
#include "social/bonds.hpp"
#include "ui/dialogs.hpp"

#include <algorithm>

bool IsSnowballFight() { return home().CurMapId == MapId::snowballs; }
bool IsPetQuest() { return home().CurMapId == MapId::dungeon && home().FubenId == 6; }

Commands::Commands(Fight& fight, ScreenGestures& focus) : fight(fight), focus(focus) {
    fillMenus();
    fillLists();
}

void Commands::tick() {
    if (turn == nobody) questions.clear();              // first, since one may just have been answered
    questions.tick();
}

// The course of a round

void Commands::ask(bool isSpoken) {
    turn = role;
    enter(*menus.role, isSpoken);
}
void Commands::wait(bool isSpoken) { enter(*menus.wait, isSpoken); }
void Commands::watch() {
    turn = nobody;
    enter(*menus.watch, false);
    if (fight.isCommanded()) menus.watch->current = 0;  // its number is told with the round
}

void Commands::addKeys(std::map<std::string, std::function<void()>>& keys) {
    keys["W"] = [this] { want(turn, skill); };
    keys["E"] = [this] { want(turn, item); };
    keys["B"] = [this] { want(turn, protection); };
    keys["T"] = [this] { SwitchSkillPlan(); };
    keys["D"] = [this] {
        if (turn != role) want(turn, defence);
        else if (!isAiming()) questions.start(defendsIfSure());
    };
    keys["A"] = [this] {                                // the first skill at once
        if (turn != role) return want(turn, attack);
        want(role, skill);
        if (&focus.Level() == menus.skills) choose(UsableSkill(fight.myRoleSkillList[0]));
    };
}

// What is wished for, and what comes of it

void Commands::want(Whose whose, Wish wish) {
    if (turn == nobody || turn != whose || isAiming() || (whose == role && !fight.myRole() && wish != retreat) || refused(wish)) return;
    switch (wish) {
        case attack:
            toMenu();
            return aim({useSkill, std::to_string(plainAttack(whose))}, Skill::otherSide);
        case skill:
            if (whose == pet) return open(*menus.petSkills);
            if (!fight.myRoleSkillList.empty()) open(*menus.skills);
            return;
        case special: return open(*menus.specials);
        case summon: return open(*menus.pets);
        case item: return open(*menus.items);
        case defence:
            orders[turn].cmd = defend;
            return end();
        case protection:
            toMenu();
            return aim({protect, orders[whose].param}, Skill::others);
        case retreat:
            manual();
            return questions.start(orderIfSure(flee, whose == role ? Text{"你确定撤离战场吗？", "Leave the battle?"}
                                                                   : Text{"你确定要让你的宠物撤离战场吗？", "Let your pet leave the battle?"}));
    }
}

bool Commands::refused(Wish wish) {
    bool isRole = turn == role, isSnowballs = isRole && IsSnowballFight(), isQuest = IsPetQuest(), rests = isRole && fight.myRole() && fight.myRole()->HasBuff(FightRole::resting);
    const Text resting{"休息状态无法{0}，但可以使用道具或召唤宠物，你确定要继续无效操作吗？", "You can't use {0} while resting, only items and pets. Do it anyway?"};
    const struct {
        Wish wish;
        bool holds;
        Text why;
        bool isAsked = false;                           // who agrees defends himself instead
    } rows[] = {
        {skill, rests, resting(Text{"使用技能", "Skills"}), true},
        {skill, !isRole && fight.petSkillList.empty(), {"你的宠物没有可使用技能", "Your pet has no skill to use."}},
        {special, isQuest, {"此副本内战斗无法使用特技", "Special skills don't work in this dungeon's battles."}},
        {special, isSnowballs, {"此战斗无法使用特技", "Special skills don't work in this battle."}},
        {special, rests, resting(Text{"使用特技", "Special skills"}), true},
        {special, fight.myRoleEquipSkillList.empty(), {"你没有可使用特技", "You have no special skill to use."}},
        {summon, isSnowballs || isQuest, {"此战斗无法召唤宠物", "Pets can't be summoned in this battle."}},
        {summon, home<Pets>().PetList.empty(), {"你没有可召唤宠物", "You have no pet to summon."}},
        {item, isSnowballs, {"此战斗无法使用道具", "Items don't work in this battle."}},
        {item, isQuest, {"此副本内战斗无法使用道具", "Items don't work in this dungeon's battles."}},
        {item, !fight.usePropTimes, {"本场战斗使用道具次数已达上限", "You have used as many items as a battle allows"}},
        {item, toolList().empty(), {"你没有可使用道具", "You have nothing to use in a battle."}},
        {defence, rests, resting(Text{"防御", "Defense"}), true},
        {protection, rests, resting(Text{"保护", "Protection"}), true},
        {retreat, isSnowballs, {"此战斗无法逃跑", "You can't retreat from this battle."}},
    };
    auto row = std::ranges::find_if(rows, [=](auto& row) { return row.wish == wish && row.holds; });
    if (row == std::end(rows)) return false;
    if (row->isAsked) questions.start(orderIfSure(defend, row->why));
    else refuse(row->why);
    return true;
}
void Commands::refuse(const Text& why) { refusal = MsgLatest(why); }

Routine Commands::defendsIfSure() {
    co_await CreateMakeSure({"你确定要执行防御吗？", "Defend yourself?"});
    want(role, defence);
}

Routine Commands::orderIfSure(CommandRound::Code what, Text question) {
    co_await CreateMakeSure(question);
    orders[turn].cmd = what;
    end();
}

void Commands::choose(const UsableSkill& chosen) {
    aim({useSkill, std::to_string(chosen.id)}, skills[chosen.id].target, IsForSpouse(chosen.id) ? spouse : anybody);
}

void Commands::choose(const HomePet& called) {
    auto& been = fight.calledPetList;
    if (!called.canFight()) return PlayTextSound({"该宠物寿命不足", "This pet has too little lifespan left."});
    if (std::ranges::count(been, called.uuid))
        return PlayTextSound({"该宠物已出战过", "This pet has fought in this battle already."});
    wished = {callPet, called.uuid};
    end(fight.pack.myPos.value_or(0));
}

void Commands::choose(const HomeBagInfoItem& tool) {
    int key = ToolCoolKey(items[tool.ItemID].skill);
    auto& uses = turn == role ? fight.myRoleToolSkillUse : fight.petToolSkillUse;
    auto last = uses.find(key);
    int left = (last == uses.end() ? -100 : last->second) + skills[key].rest - fight.curRound + 1;
    if (left > 0) refuse(Text{"{0}回合后才能使用此道具", "This item can be used in {0} round{s}."}(left));
    else questions.start(use(tool.ItemID));
}

Routine Commands::use(int tool) {
    Text question = Text{"你确定要使用{0}吗？", "Use the {0}?"}(items[tool].name);
    bool isPrecious = tool == 11042 || tool == 11043 || (tool >= 11061 && tool <= 11071), isRisky = tool >= 11031 && tool <= 11037;
    if (isPrecious) co_await UseItemPasswordSure(question);
    else if (isRisky) co_await CreateMakeSure(question);
    aim({useItem, std::to_string(tool)}, skills[items[tool].skill].target);
}

// Whom it is meant for

void Commands::aim(const Order& order, int targetType, Whom whomever) {
    wished = order;
    whom = targetType == Skill::others && whomever == anybody ? others : whomever;
    if (targetType == Skill::noChoice) return end(ownPos());
    if (targetType <= Skill::others) focus.JumpToLayer(targetType == Skill::otherSide ? *menus.enemies : *menus.friends, 0);
}

void Commands::ClickTarget(int posId) {
    auto* target = fight.at(posId);
    if (!target) return;
    bool isSpouse = target->type == RolePack::otherRole && !home<Bonds>().SpouseName.empty() && target->roleName.str() == home<Bonds>().SpouseName;
    if (whom == spouse && !isSpouse) return refuse({"只能选择配偶作为目标", "It only works on your spouse"});
    if (whom == others && posId == ownPos()) return refuse({"不能选择自己作为目标", "You can't choose yourself"});
    end(posId);
}

bool Commands::isAiming() const { return &focus.Level() == menus.enemies || &focus.Level() == menus.friends; }

bool Commands::ClickFighter(int posId) {
    bool isSought = &focus.Level() == (isOurs(posId) ? menus.friends : menus.enemies);
    if (isSought) ClickTarget(posId);
    return isSought;
}

int Commands::ownPos() const { return turn == pet ? fight.petPos() : fight.pack.myPos.value_or(0); }

void Commands::end(int dest) {
    orders[turn] = wished;
    orders[turn].dest = dest;
    end();
}

void Commands::end() {
    conductor().takeBack(refusal);
    auto told = turn;
    auto* fighting = fight.myPet();
    if (turn == role && fighting && fighting->curHp > 0) {
        turn = pet;
        enter(*menus.pet, true);
    } else SendCmd();
    SendTeamSpeak(told);
}

void Commands::SendCmd() {
    int* automatic[] = {&home<Battles>().RoleAutoSkillId, &home<Battles>().PetAutoSkillId};
    for (auto whose : {role, pet}) {
        if (orders[whose].cmd == defend) *automatic[whose] = -1;
        if (orders[whose].cmd == useSkill) *automatic[whose] = wholeNumber(orders[whose].param).value_or(0);
    }
    send(orders[role], orders[pet]);
}

void Commands::send(const Order& first, const Order& second) {
    turn = nobody;
    u8 camp = fight.pack.myCamp;
    net().tell<CommandRound>({fight.pack.start.battleUuid, u8(first.cmd | second.cmd << 3), first.param, GetCampPos(first.dest, camp),
        wholeNumber(second.param).value_or(0), GetCampPos(second.dest, camp)});
}

// What the team is told of it
void Commands::SendTeamSpeak(Whose whose) {
    if (!prefs().IsAutoSpeak || !fight.isInTeam()) return;
    auto& [cmd, param, dest] = orders[whose];
    int id = wholeNumber(param).value_or(0), skill = cmd == useItem ? items[id].skill : id;
    auto* target = fight.at(dest);
    Text name = target ? target->roleName : Text(), at = GetTtsPos(dest), said;
    switch (cmd) {
        case useSkill:
        case useItem:
            said = skills[skill].target ? Text{"对{0}{1}使用{2}", "Use {2} on {0} {1}"}(at, name, GetSkillName(skill))
                                        : Text{"使用{0}", "Use {0}"}(GetSkillName(skill));
            break;
        case defend: said = {"防御", "Defense"}; break;
        case callPet: said = {"召唤宠物", "Summon pet"}; break;
        case flee: said = {"撤退", "Retreat"}; break;
        case protect: said = Text{"保护{0} {1}", "Protect {0} {1}"}(at, name); break;
        default: return;
    }
    net().tell<SendTeamMessage>({((whose == role ? Text{"我", "Me: "} : Text{"我的宠物", "My pet: "}) + said).str(), 0});
}
