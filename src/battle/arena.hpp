#pragma once
#include "battle/messages.hpp"
#include "battle/practice_battle.hpp"
#include "common/strength.hpp"
#include "core/chance.hpp"

#include <map>

struct Fellow;
struct HomeKid;
struct HomePet;
struct Role;

// What one wants to do, as players send it.
struct Intention {
    u8 cmd = CommandRound::nothing;
    std::string what = {};                              // a skill, an item or a pet
    u8 target = 0;
};

// A battle in the practice world. The player is camp 1; monsters do what hurts or helps most.
class Arena {
public:
    Arena(Role& player, std::string uuid, const Opponents& opponents);
    StartPack start() const;                            // as it is now
    RoundPack play(const Intention& role, const Intention& pet);
    int harm() const;                                   // how much of their HP the others have lost, in percent
    std::optional<u8> standsAt(u32 player) const;       // where one fights; none once he has fallen

    const std::string uuid;
    int winner = 0;                                     // a camp, once it is over; who flees has lost
    std::vector<std::string> called, fallen;            // pets that have been here, and those that died

private:
    struct Contender {
        RolePack role;                                  // as it is told
        int level, element;
        Attributes can;
        std::vector<i32> skills = {};                   // the first is its plain attack
        std::map<int, int> used = {};                   // by skill: the round of its last use
        std::map<int, int> refused = {};                // by skill: the round after it was wanted in vain, in which one still knows why
        std::map<int, int> states = {};                 // by state: the last round in which it holds
        bool isGuarded = false;                         // in this round
        u8 guardian = 0;                                // who throws himself before it
        bool risesAgain = false;                        // half the time, when it has fallen

        bool stands() const { return role.curHp > 0; }
        int camp() const { return role.posId >> 4; }
    };
    static constexpr u8 rolesPlace = 0x18, petsPlace = 0x12;       // in the middle

    Role& player;
    Chance chance;                                      // of this battle alone
    std::vector<Contender> all;
    struct Growth { float strikes, bears; };            // how much harder the player strikes than his level alone would, and how much more he bears
    Growth growth;
    int round = 1, usePropTimes = 5;
    std::map<int, int> weather;                         // at most two things, and the last round of each
    RoundPack now;                                      // what is to be told

    static Growth growthOf(const Role& player);
    void grow(Attributes& can, float share) const;
    static Contender body(u8 place, int level, const Attributes& can);
    Contender& addPerson(u8 place, Role& who);
    RolePack addPet(const HomePet& pet, int faction = 0);           // or a child, which has one
    const HomeKid* waitingChild();                      // who comes if the role guards itself and has no pet beside it
    void addFellow(u8 place, const Fellow& who);
    void addAllies();
    void unite(u32 spouse);                             // who stands beside the player: both have the skills of couples
    void addMonsters(const Opponents& opponents);
    Contender* at(u8 place);
    i32 environment() const;
    float quickness(const Contender& each);
    void judge();
    void endRound();

    bool happens(int percent) { return chance.Any(100) < percent; }

    // What one does
    void act(Contender& user, const Intention& deed);
    void use(Contender& user, int skill, u8 target, ActionPack& action);
    void useItem(Contender& user, int item, u8 target, ActionPack& action);
    ActionPack::Forbid refusal(Contender& user, int skill, u8 target);          // done: nothing keeps it from that
    std::vector<Contender*> targets(const Contender& user, int skill, u8 first);

    // What it does to each
    void strike(Contender& user, int skill, Contender& target, u8 stage, ActionPack& action);
    float blow(const Contender& user, int skill, const Contender& target) const;
    void guard(Contender& target, float& damage, ActionTargetPack& hit, ActionPack& action);
    void hurt(Contender& target, float damage, ActionTargetPack& hit);
    void heal(Contender& user, int skill, Contender& target, ActionTargetPack& hit);
    void changeStates(const Contender& user, int skill, Contender& target, ActionTargetPack& hit);
    void fade(Contender& target, int state, int hp, int mp, Few<BuffEffectPack>& effects);
    BuffEffectPack death(const Contender& fallen);

    // The will to win
    Intention decide(Contender& user);
    float worth(const Contender& user, int skill, const Contender& target) const;
};
