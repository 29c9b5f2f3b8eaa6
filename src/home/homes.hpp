#pragma once
#include "home/farm_messages.hpp"
#include "home/homestead.hpp"
#include "data/tables.hpp"
#include "practice/practice.hpp"

// The practice world's homes.

Homestead& HomeOf(Role& role, u32 owner);               // as this role finds it; refused if nobody of that name has one
void LiveApart(Role& role);                             // from the spouse it still has: its things come back, its children stay at home for now

Plot Told(const Homestead& home, int land);
HomeExp Earn(Role& role, int exp);                      // for its own home

struct HomeBuildingChange {                             // something has come, or gone
    static constexpr int id = 2539;
    struct Reply {
        std::string uuid;
        u8 kind;                                        // 0: it is gone
        SentPlace at;
        i32 owner;
        std::string name;                               // a child's
        void wire(auto& io) {
            io(uuid, kind, at);
            if (kind == 6 || kind == 7) io(name);
            else io(owner);
        }
    };
};

template <class M> void TellInHome(u32 owner, const typename M::Reply& news) {          // everybody who is there
    for (auto& visit : practice().visits)
        if (visit.role && visit.role->map == MapId::aHome && visit.role->visits == owner) visit.tell<M>(news);
}

int ThingFor(int building);                             // that sets it up; 0: none does

constexpr int mostFields = 16;
