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

struct Wording {                                        // the questions begin with the piece, or the stone
    Text forge;                                         // the spirits and coins it takes, the next level
    Text refine;                                        // the souls and coins it takes, the chance in percent, what it adds
    Text inlay;                                         // what it adds, to which figure, the stones and coins it takes, and those there are
    Text forged;                                        // the piece before and now, each with its level
    Text refined;                                       // what it has added, its name and level, the new level
};
extern const Wording peoplesWords;

struct Owner {
    const Wording& words;
    Asks forge, refine, inlay, convert;
    Asks recast = {}, waiting = {}, decide = {};        // waiting: is a result undecided? It is shown then; 0 means no · times: 1 keeps it
    bool inCoins = false;                               // they take the place of all things
    bool mayMixStones = false;                          // several kinds in one piece, if the server agrees
    float (*worth)() = [] { return 1.f; };              // what soul stones are worth to them
    Routine (*catchUp)(std::string who) = [](auto) -> Routine { co_return; };          // asks what is worn now, if an answer to forging or refining is still missing
};
extern const Owner rolesGear, partnersGear, petsGear, kidsGear;

struct Wearer {                                         // somebody whose gear is shown
    const Owner* is;
    std::string who;

    bool isRole() const { return is == &rolesGear; }
    bool isPerson() const { return is == &rolesGear || is == &partnersGear; }

    std::vector<EquipmentInfo>& worn() const { return home<Gear>().worn[who]; }
};

// The steps. Each asks first, and tells what has come of it.
Routine Forge(Wearer wearer, EquipmentInfo piece);
Routine Refine(Wearer wearer, EquipmentInfo piece);
Routine Recast(Wearer wearer, EquipmentInfo piece, int times);
Routine InlaySomething(Wearer wearer, EquipmentInfo piece);            // the stone is chosen first
Routine ConvertStone(Wearer wearer, EquipmentInfo piece);

// What is heard in the workshop
Text Summary(const EquipmentInfo& piece);               // its name, its levels, what refining adds
Text OneValue(const EquipmentInfo& piece, int which, const Text& mark = {});           // "攻击加18，精炼加2"
Text CurrentValues(const EquipmentInfo& piece);         // all that it gives, with the main one marked
Text TalentWords(int talent);
Text StoneWords(const SengokuInfo& stone, float worth, const Text& each);              // each: its level, its name, which figure, how much
Text StonesOf(const EquipmentInfo& piece, float worth = 1, const Text& each = {"{0}级{1}，{2}加{3}", "level {0} {1}, {2} +{3}"});
Text BlessingOf(const EquipmentInfo& piece, const Text& none);         // the skill it brings, and until when
Text EnchantmentsOf(const EquipmentInfo& piece);
Text InStock(int item);                                 // "装备之灵·礼、3，装备之灵、2"
Text Amount(i64 coins);                                 // "1.5万", in English in full
Text Price(const Owner& owner, Cost cost);              // "3装备之灵·礼、2装备之灵和1.5万仙币", or coins alone

void Refined(EquipmentInfo& piece, int level);          // to which level that has led; the same is a failure
void Inlaid(EquipmentInfo& piece, int stone, int level);               // in all, as an answer tells it
void ShowRecast(const Wearer& wearer, const EquipmentInfo& result, bool isNew);         // what recasting has brought, for the player to decide

// Panels for a piece that people wear: what must be known for a step, and the step.
using Panel = RowElement<EquipmentInfo>;
void AddRecasting(const Panel& panel, const Wearer& wearer);
void AddInlaying(const Panel& panel, const Wearer& wearer);
void AddBlessing(const Panel& panel);                   // the role's alone, as what follows
void AddEnchanting(const Panel& panel);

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
        home<GearWork>().isDone = true;
        return slot;
    });
}
