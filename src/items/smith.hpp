#pragma once
#include "items/bag.hpp"
#include "items/gear.hpp"

struct Role;

// The practice world's smith. He works on anybody's gear, for what the tables name and with their odds.
struct Smith {
    Role& role;                                         // who pays
    EquipmentInfo& piece;
    int level;                                          // of who wears it
    bool inCoins = false;                               // as for partners

    using Stacks = std::vector<HomeBagInfoItem>;        // what is left of what he took
    Stacks forge() const;
    Stacks refine() const;                              // the piece's failures in a row begin anew with a success
    Stacks inlay(int stone) const;
    void convert(int stone, int into) const;
    Stacks recast(int times) const;                     // the result waits
    bool decide(bool isKept) const;                     // false: all stays as it was
    Stacks take(Cost cost) const;                       // refused before anything is gone
};

// The piece that somebody wears there; refused if there is none.
EquipmentInfo& WornPiece(std::vector<EquipmentInfo>& worn, int slot);
