#pragma once
#include "practice/visit.hpp"

// What the practice world knows of a role: one member per feature's record.
struct Role {
    u32 id = 0;
    std::string name;
    Visit* visit = nullptr;                             // while somebody plays it

    template <class M> void tell(const typename M::Reply& reply) const {
        if (visit) visit->tell<M>(reply);
    }
};
