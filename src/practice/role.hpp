#pragma once
#include "battle/training.hpp"
#include "companions/pets.hpp"
#include "economy/purse.hpp"
#include "items/bag.hpp"
#include "platform/sound.hpp"
#include "practice/account.hpp"
#include "practice/visit.hpp"
#include "town/errands.hpp"
#include "world/states.hpp"

#include <optional>

// HP and MP of whoever is of this level, without gear; the table Skill is made for them. Pets have less HP.
constexpr i32 hpAt(int level) { return 200 + 50 * level; }
constexpr i32 mpAt(int level) { return 100 + 20 * level; }
constexpr int petsHp = 70;                              // percent

// What the practice world knows of a role: one member per feature's record. It is kept from run to run, each member by its name;
// only pointers and the like belong to the moment. What an older version didn't know yet begins as it stands here.
struct Role {
    u32 id = 0;
    std::string name = {};
    Visit* visit = nullptr;                             // while somebody plays it
    u32 account = 0;                                    // whose it is; a guest's is nobody's and isn't kept
    int level = 1, exp = 0, kind = 1;                   // kind: which of the ten roles
    std::chrono::sys_seconds lastLogin = {};
    std::optional<std::chrono::sys_seconds> deletable = {};        // marked for deletion, which can be confirmed from then on
    Purse purse = {.HomeCoin = 100'000, .Xianshi = 300, .Lingshi = 5'000, .Gold = 30'000};
    Bag bag = Bag::first();
    Pets pets = {.PetList = {{.uuid = "1", .id = 1, .life = 100, .isBattle = true, .petType = 4, .skillList = {120009}}}, .OwnPetMaxNum = 4};
    Training training = {};
    Errands errands = {};
    int map = 0;                                        // where it stands; 0: it has not set out yet
    Place at = {300, 300};
    u8 line = 1;                                        // which copy of that map
    u32 visits = 0;                                     // whose home, on map 255
    States states = {};

    template <class M> void tell(const typename M::Reply& reply) const {
        if (visit) visit->tell<M>(reply);
    }
};
