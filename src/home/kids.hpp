#pragma once
#include "companions/kinds.hpp"
#include "companions/pet_messages.hpp"
#include "core/routine.hpp"
#include "data/tables.hpp"

#include <array>

// The player's children.
struct Kids {
    struct Draw { std::array<i64, 3> inborn = {}, drawn = {}; };       // new aptitudes: what they are drawn from · those that wait for a yes
    std::map<std::string, std::shared_ptr<HomeKid>> known = {};        // of whom the server has told
    std::map<std::string, Draw> draws = {};
};
HomeKid* KnownKid(const std::string& uuid);             // none: the server hasn't told of it

constexpr int boy = 401, girl = 402;                    // kinds
constexpr int mostMeals = 20, daysToComeOfAge = 10;
constexpr u16 HomeKid::* meals[] = {&HomeKid::magicMeals, &HomeKid::hpMeals, &HomeKid::speedMeals};       // for each of the aptitudes
constexpr int FirstSkill(int faction) { return 120091 + 10 * faction; }
constexpr int SecondSkill(int faction) { return 120092 + 10 * faction; }       // from a manual
constexpr int survival = 1002002, revival = 120151;     // divine arts, of which it knows one

enum KidThings { tutoringManual = 12411, firstMeal = 12414, jadeFruit = 12417, factionCard, azurePill = 12422, bonePill, bookOfSurvival = 20102, bookOfRevival };

struct KidOrder {
    static constexpr int id = 4001;
    enum Deed : u8 { learn, practise, play, feed, check, follow, unfollow, skill, checkFollowing, reset, release, chooseGroup, changeGroup, artOfSurvival, artOfRevival, changeZizhi };
    struct Request { u8 deed, what; std::string uuid; };
    struct Skill { i32 id; };
    struct Reply {
        HomeKid kid;                                    // as it is now; of kind 0 there is none
        Rows<GetPetList::Equipment> equipment;
        Rows<Skill> skills;
        void wire(auto& io) {
            u8 append = 0, follows = kid.isBattle, faction = u8(kid.faction);
            u16 molin = u16(kid.molin), unused = 0;
            io(append, kid.uuid, kid.id, kid.level, kid.power, kid.lingli, kid.xueqi, kid.zhenqi, kid.speed, kid.atk, kid.def, molin, kid.star, kid.speedDown,
                unused, kid.lingliGift, kid.xueqiGift, kid.speedGift, kid.magicMeals, kid.hpMeals, kid.speedMeals, kid.belongName, kid.givenName,
                faction, kid.daysLeft, follows, equipment, skills);
            kid.molin = molin, kid.faction = faction, kid.isBattle = follows == 1;
        }
    };
};
struct ChangeGender {
    static constexpr int id = 4002;
    struct Request { std::string uuid; };
    struct Reply { i32 kind; };
};
struct ParentsParted {
    static constexpr int id = 4003;
    struct Reply {};
};

// What the player does with a child. Each of it asks, pays and tells by itself.
Routine FollowOrRest(HomeKid kid);                      // in kid_childhood.cpp, where those come of age that are small
Routine RenameKid(HomeKid kid);
Routine ChangeKidsGender(HomeKid kid);
Routine FeedKid(HomeKid kid);
Routine SpendTheDay(HomeKid kid, KidOrder::Deed how);   // learning, exercise or play
Routine ComeOfAge(HomeKid kid);
Routine Disown(HomeKid kid);

Routine ChangeKidsFaction(HomeKid kid);                 // in kid_grown_up.cpp
Routine SwapAptitudes(HomeKid kid);
Routine TeachKid(HomeKid kid);
Routine RaiseKidsStar(HomeKid kid);
Routine RaiseKidsSpirit(HomeKid kid);
Routine ResetKidsSpirit(HomeKid kid);
Routine OpenDraw(std::string uuid);                     // new aptitudes: what there is to choose from
Routine DrawAptitudesAnew(HomeKid kid);
Routine KeepDrawnAptitudes(HomeKid kid);

struct Faction { Text name, first, second; };           // its skills, as one tells of them
extern const Faction factions[5];
