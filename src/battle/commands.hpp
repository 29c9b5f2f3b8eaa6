#pragma once
#include "battle/fight.hpp"
#include "battle/messages.hpp"
#include "core/conductor.hpp"
#include "items/bag.hpp"
#include "ui/screens.hpp"

// What the own role and its pet do in a round: chosen from menus and lists, with a key, or by themselves. The menus are part I of
// the battle's screen.
class Commands {
public:
    Commands(Fight& fight, ScreenGestures& focus);
    void addKeys(std::map<std::string, std::function<void()>>& keys);
    std::function<void()> OnQuitLook = [] {};           // for who only watches

    // The course of a round
    void ask(bool isSpoken = true);                     // for the role's command, then for its pet's
    bool isAsked() const { return turn != nobody; }
    void wait(bool isSpoken);
    void watch();                                       // the round is told
    void tick();

    void OnDoAuto();                                    // the role and its pet act by themselves
    void OnAuto();                                      // from now on, or no longer
    void SwitchSkillPlan();
    bool back();                                        // out of a list; false in a menu
    bool ClickFighter(int posId);                       // chosen where one stands; false while nobody of that side is sought

private:
    enum Whose { role, pet, nobody } turn = nobody;
    enum Wish { attack, skill, special, summon, item, defence, protection, retreat };
    using enum CommandRound::Code;
    struct Order {                                      // it holds until the next one
        u8 cmd = 0;
        std::string param = {};                         // a skill, an item or a pet
        int dest = 0;                                   // the place of whom it is meant for
    };

    Fight& fight;
    ScreenGestures& focus;
    struct {
        ScreenElement *role, *pet, *wait, *watch;
        ScreenElement *skills, *specials, *petSkills, *items, *pets;
        ScreenElement *enemies, *friends;               // whom an order is meant for
    } menus;
    Order orders[2];
    Order wished;                                       // until it is known whom it is meant for,
    enum Whom { anybody, others, spouse } whom = anybody;           // and who that can be
    Routines questions;                                 // they end with the turn in which they were asked
    int PlanSkillNum = 0;                               // the next step of the skill plan

    // Menus and lists
    void fillMenus();
    void fillLists();
    void addWeather(ScreenElement& menu);
    void addPlans(ScreenElement& menu);
    void addMode(ScreenElement& menu);
    Text sayRoles(const UsableSkill& known);
    Text sayPets(const UsableSkill& known);
    Text sayPet(const HomePet& each);
    std::vector<HomeBagInfoItem> toolList() const;
    void enter(ScreenElement& menu, bool isSpoken);
    void toMenu();                                      // out of whatever was being chosen: back leads to its beginning
    void open(ScreenElement& list);

    // What is wished for, and what comes of it
    void want(Whose whose, Wish wish);
    bool refused(Wish wish);
    void refuse(const Text& why);
    Said refusal;                                       // the last one: of use until a command is taken
    Routine defendsIfSure();
    Routine orderIfSure(CommandRound::Code what, Text question);
    void choose(const UsableSkill& chosen);
    void choose(const HomePet& called);
    void choose(const HomeBagInfoItem& tool);
    Routine use(int tool);
    void aim(const Order& order, int targetType, Whom whom = anybody);
    void ClickTarget(int posId);
    bool isAiming() const;                              // back leads out of it, or a choice
    int ownPos() const;
    void end();
    void end(int dest);
    void SendCmd();
    void send(const Order& first, const Order& second);
    void SendTeamSpeak(Whose whose);

    // Automatic mode
    void manual();
    int plannedSkill();
    Order automatic(Whose whose, int skill, const std::vector<UsableSkill>& known);
    int anyOf(const std::vector<int>& places, int otherwise);
    int plainAttack(Whose whose) const;
};

bool IsSnowballFight();                                 // a map where nothing but snowballs is thrown
bool IsPetQuest();                                      // a dungeon where one goes without drugs and pets
