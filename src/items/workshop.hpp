#pragma once
#include "core/routine.hpp"
#include "economy/purse.hpp"
#include "items/bag.hpp"
#include "items/gear.hpp"
#include "net/connection.hpp"
#include "player.hpp"
#include "ui/list.hpp"

// Where gear is worked on. The steps are the same for whoever wears it: the role, its partners, pets and children. Whose messages
// they use and how they are worded is data.

struct Work {                                           // what is asked for a piece
    std::string who;                                    // who wears it, in home<Gear>()
    int slot;
    std::string password = {};
    int stone = 0, into = 0, times = 0;                 // to be inlaid or converted · into which · how many times the price
};
using Asks = Answer<int> (*)(const Work& work);         // gives the slot of the piece that the server has named, once the model knows it

struct Wording {
    Text forged;                                        // the piece before and now, each with its level
    Text refined;                                       // what it has added, its name and level, the new level
};
extern const Wording peoplesWords, animalsWords;

struct Owner {
    const Wording& words;
    Text thing = {}, price = {};                           // a number of things · those, and coins
    Asks forge, refine, inlay, convert;
    Asks recast = {}, waiting = {}, decide = {};        // waiting: is a result undecided? It is shown then; 0 means no · times: 1 keeps it
    bool inCoins = false;                               // coins take the place of all things but those
    bool isSureInTheEnd = false;                        // after some failures refining succeeds
    float (*worth)() = [] { return 1.f; };              // what soul stones are worth to them
    int (*level)(const std::string& who) = [](auto&) { return home().RoleLv; };
};
extern const Owner rolesGear, partnersGear, petsGear, kidsGear;

struct Wearer {                                         // somebody whose gear is shown
    const Owner* is;
    std::string who;

    bool isRole() const { return is == &rolesGear; }
    bool isPerson() const { return is == &rolesGear || is == &partnersGear; }

    std::vector<EquipmentInfo>& worn() const { return home<Gear>().worn[who]; }
};

// The steps. Each says what it costs and how likely it is, and tells what has come of it.
Routine Forge(Wearer wearer, EquipmentInfo piece);
Routine Refine(Wearer wearer, EquipmentInfo piece);
Routine Recast(Wearer wearer, EquipmentInfo piece, int times);
Routine InlayStone(Wearer wearer, EquipmentInfo piece, int stone);
Routine InlaySomething(Wearer wearer, EquipmentInfo piece);            // the stone is chosen first
Routine ConvertStone(Wearer wearer, EquipmentInfo piece);

// What is heard in the workshop
Text Summary(const EquipmentInfo& piece);               // its name, its levels, what refining adds
Text ValuesOf(const EquipmentInfo& piece);              // what it gives
Text StonesOf(const EquipmentInfo& piece, float worth = 1);
Text BlessingOf(const EquipmentInfo& piece);            // the skill it brings, and until when
Text EnchantmentsOf(const EquipmentInfo& piece);
Text InStock(int item);
Text SpiritsInStock();
Text Coins(i64 coins);                                  // "1.5万仙币", in English in full
Text Price(const Owner& owner, Cost cost);              // "2装备之魂和1.5万仙币"
Text PriceAndPurse(const Owner& owner, Cost cost);      // "需要2个装备之魂和1.5万仙币，你有20个和3万"
Text Lacking(const Owner& owner, Cost cost);            // empty if the player can pay it
Text ForgeQuestion(const Wearer& wearer, const EquipmentInfo& piece);           // or why there is none
Text RefineQuestion(const Wearer& wearer, const EquipmentInfo& piece);

void Refined(EquipmentInfo& piece, int level);          // to which level that has led; the same is a failure
void ShowRecast(const Wearer& wearer, const EquipmentInfo& result, bool isNew);         // what recasting has brought, for the player to decide

// Panels for a piece that people wear: what must be known for a step, and the step.
using Panel = RowElement<EquipmentInfo>;
ScreenElement* AddRecasting(const Panel& panel, const Wearer& wearer);            // each gives the element that does it
ScreenElement* AddInlaying(const Panel& panel, const Wearer& wearer);             // a list of stones
ScreenElement* AddBlessing(const Panel& panel);                   // the role's alone, as what follows
ScreenElement* AddEnchanting(const Panel& panel, int rune);            // with this one

struct SevenValues {                                    // of a recast piece
    GearValues all;
    void wire(auto& io) {
        for (auto& value : all) io(value);
    }
};

void StorePaid(const auto& now) {                       // what a step has left of coins and things
    if constexpr (requires { now.coins; }) home<Purse>().HomeCoin = now.coins;
    if constexpr (requires { now.left; }) home<Bag>().SetBagItemNum(StacksOf(now.left));
}

// Asks for a piece. What the answer brings is written down for the one that it names, whatever is shown by then; a piece that isn't
// worn any more is left alone.
template <class M> Answer<int> AskSmith(const Work& work, const typename M::Request& request, auto write) {
    return net().ask<M>(request, [=](const typename M::Reply& now) {
        StorePaid(now);
        std::string who = work.who;
        int slot = work.slot;
        if constexpr (requires { now.partner; }) who = PartnersGear(now.partner);
        if constexpr (requires { now.equip; }) slot = equipKinds[now.equip].slot;
        if (auto* piece = home<Gear>().FindEquipByType(who, slot)) write(*piece, now);
        return slot;
    });
}
