#pragma once
#include "data/table.hpp"
#include "growth/abilities.hpp"
#include "items/bag.hpp"
#include "net/message.hpp"

#include <algorithm>

struct Role;

struct Realm { int id; Text name; int merits, grids; };                // merits: that lead to the next one
inline Table<Realm> realms{"MeritsUp", {"UpLv", "Name", "Merits", "GridNumber"}};
struct SoulKind { int item, soul; Text about; int gives, value, realm; };
inline Table<SoulKind> soulKinds{"SoulAttribute", {"CorrespondItemID", "SoulID", "SoulDec", "AttributeType", "AttributeValue", "TaoismLv"}};

// The realm that a role has risen to, and the souls that it wears there. Both the player's and the practice world's.
struct Souls {
    static constexpr int first = 14101, firstFragment = 14201, kinds = 20;     // items: five levels of souls, then what they are made of

    int UpLv = 0;                                       // 0: it hasn't risen yet, and has no life soul
    i32 SoulEnergy = 0;                                 // crystals of souls
    std::array<i32, 10> soulGridList = {};              // which item is worn in each grid; 0: none
    bool isTipSoul = false;                             // the server has refused, since there is no life soul yet
    i32 vitality = 0, evil = 0;                         // the practice world's: what active days have brought since then, and bad deeds

    int grids() const { return std::min(realms[UpLv].grids, int(soulGridList.size())); }
    bool wears(i32 item) const { return std::ranges::count(soulGridList, item); }
};
Ability GivenBy(const SoulKind& soul);
int SoulItem(int soul);
int SoulNumber(int item);

struct GetFlyUpInfo {
    static constexpr int id = 3254;
    static constexpr bool isPush = true;                // of a new realm
    struct Request {};
    struct Worn { u8 grid; i32 soul; };
    struct Reply { i32 realm, merits, crystals; Rows<Worn, u8> souls; };
};
struct SynthesizeSoul {
    static constexpr int id = 3250;
    struct Request { i32 soul; static constexpr Keys keys{"SoulId"}; };
    struct Reply { i32 coins, crystals; Rows<StackLeft, u8> left; };
};
struct DecomposeSoul {
    static constexpr int id = 3251;
    struct Request { i32 item, count; static constexpr Keys keys{"SoulId", "Num"}; };
    struct Reply { i32 crystals; Rows<StackLeft, u8> left; };
};
struct MountSoul {
    static constexpr int id = 3252;
    struct Request { i32 soul; static constexpr Keys keys{"SoulId"}; };
    struct Reply { u8 grid; i32 soul; Rows<StackLeft, u8> left; };
};
struct UnMountSoul {
    static constexpr int id = 3253;
    struct Request { i32 soul; static constexpr Keys keys{"SoulId"}; };
    struct Reply { u8 grid; Rows<StackLeft, u8> left; };
};
struct SoulTransfer {                                   // turns the souls of the five elements by so many places
    static constexpr int id = 3255, price = 100;
    struct Request { u8 add; };
    struct Reply { u8 add; Run<StackLeft, u8> left; };
};

struct SoulRecipe { int item, soul, material, count, crystals, coins; };       // an item of 1 to 5 heads a level
inline Table<SoulRecipe> soulRecipes{"SynthesisSoul", {"AddItemID", "SoulID", "SynthesisItemID", "ItemNumbers", "SoulEnergy", "Currency"}};
int CrystalsOf(int item);                               // that one gives when it is broken down

// The practice world's half
bool Rise(Role& role);                                  // to its first realm, with a first soul; false: it has risen already
void GainMerits(Role& role, int merits);                // which make up for evil first, then lead on to the next realm
void GainEvil(Role& role, int evil);
void GainVitality(Role& role, int vitality);            // nothing before it has risen
