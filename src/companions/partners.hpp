#pragma once
#include "account/attributes.hpp"
#include "core/text.hpp"

#include <map>
#include <vector>

// Somebody who fights at the player's side, against monsters.
struct HomePartner {
    static constexpr u8 resting = 254, unknown = 255;   // lower: it fights, in this place of the order
    i32 id = 0;
    u8 state = unknown;
    std::string givenName = {};
    i32 lingli = 0, xueqi = 0, zhenqi = 0, speed = 0, attack = 0, defense = 0, power = 0;

    Text name() const;
    bool isKnown() const { return state != unknown; }
    bool fights() const { return state < resting; }
};

struct Role;

struct Partners {                                       // the player's
    std::vector<HomePartner> PartnerList;
    float equipValue = 0.5f, inlayValue = 1;            // what their gear is worth to them

    HomePartner* FindPartner(int id);
};
struct Hired {                                          // a practice role's, by their names
    std::map<int, std::string> names = {};
    std::vector<int> fighting = {};                     // in their order

    static Hired first(const Role& role);               // the town's players have some already
};

// Who comes along into a battle of the practice world.
struct Ally {
    int id;
    std::string name, model;
    int school;
    Attributes can;
    std::vector<i32> skills;                            // the first is the plain attack
};
std::vector<Ally> AlliesOf(const Role& role);
std::vector<Ally> AlliesBeside(const Role& role);       // the captain's, for whoever is led by one
