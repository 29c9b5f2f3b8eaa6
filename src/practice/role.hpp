#pragma once
#include "economy/purse.hpp"
#include "items/bag.hpp"
#include "platform/sound.hpp"
#include "practice/visit.hpp"

// What the practice world knows of a role: one member per feature's record.
struct Role {
    u32 id = 0;
    std::string name;
    Visit* visit = nullptr;                             // while somebody plays it
    std::string bankPassword = {};                      // its digest; without one the first that is typed counts
    Purse purse = {.HomeCoin = 100'000, .Xianshi = 300, .Lingshi = 5'000, .Gold = 30'000};
    Bag bag = {};
    int map = 6;                                        // where it stands
    Place at = {300, 300};

    template <class M> void tell(const typename M::Reply& reply) const {
        if (visit) visit->tell<M>(reply);
    }
};
