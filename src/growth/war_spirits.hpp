#pragma once
#include "data/table.hpp"
#include "economy/purse.hpp"
#include "growth/abilities.hpp"
#include "net/wire.hpp"

struct Role;

// A spirit that fights along, and one attribute of its own that grows with it.
struct WarSpirit {
    struct Gift { u8 type; u16 value; };

    u16 id = 0;                                         // its kind
    std::string uuid = {};
    bool isEquiped = false;
    u8 star = 0, type = 0;                              // its grade, 1 to 4 · its element, 1 to 6: one of each can be worn
    u16 lv = 1, exp = 0, cost = 0;                      // cost: of command, while it is worn
    u8 baseType = 0;
    u16 baseValue = 0;
    Run<Gift> gifts = {};                               // which don't grow
    std::string suit = {};                              // which it belongs to, separated by ";"

    Text name() const;
    Text ShortDec() const;                              // "炎帝，S品火战灵，等级:3"
    int NextLevel() const;                              // the experience that it takes
    i64 Worth() const;                                  // the experience that whoever devours it gains
    bool BelongsTo(int suit) const;
};

// Those that a role has. Both the player's and the practice world's.
struct WarSpirits {
    static constexpr int mostCommand = 30;

    std::vector<WarSpirit> all = {};
    int WarSpiritCapacityMAX = 0;                       // command
    int born = 0;                                       // the practice world's: how many it has had, and how many chests it has opened
    int opened = 0;

    int WarSpiritCapacity() const;                      // the part of it that those who are worn take
    WarSpirit* Find(const std::string& uuid);
    const WarSpirit* Worn(int type) const;              // none: nullptr
    int CommandFor(const WarSpirit& spirit) const;      // how much more it takes; the one of its element makes room for it
    bool CanEquip(const WarSpirit& spirit) const;
    bool IsActive(int suit) const;
    void Equip(const std::string& uuid, bool isEquiped);

    static WarSpirits first(const Role& role);
};
Text SpiritType(int type);
Text SpiritGrade(int star);
Ability GivenBySpirit(int type);                        // as spirits count them
Text FigureOfSpirit(int type);
int SpiritValue(int base, int level);                   // an attribute's at this level
int HighestSpirit(int roleLevel);                       // the level that spirits can reach by then

struct WarSpiritKind {
    static inline const Text byNumber{"第{0}号战灵", "War Spirit {0}"};

    int id;
    Text name;
    int star, type, cost, baseType, baseValue, type1, type2, type3, type4, value1, value2, value3, value4;
    std::string suit;
};
inline Table<WarSpiritKind> warSpiritKinds{"WarSpirit", {"ID", "Name", "Star", "Type", "Cost", "BaseType", "BaseValue", "AddType1", "AddType2", "AddType3", "AddType4",
    "AddValue1", "AddValue2", "AddValue3", "AddValue4", "Suit"}};
WarSpirit NewSpirit(int kind);
struct WarSpiritSuit { int id; Text name, about; std::string spirit1, spirit2, spirit3, spirit4, spirit5, spirit6; };
inline Table<WarSpiritSuit> warSpiritSuits{"WarSpiritSuit", {"ID", "Name", "Des", "Spirit1", "Spirit2", "Spirit3", "Spirit4", "Spirit5", "Spirit6"}};
int GetSuitCount(int suit);                             // how many belong to it

struct WarSpiritList {
    static constexpr int id = 4050;
    struct Request {};
    struct Reply { u16 command; Run<WarSpirit> spirits; };
};
struct ChangeWarSpirit {
    static constexpr int id = 4051;
    static constexpr bool isPush = true;                // of one that was obtained
    enum Action : u8 { equip = 1, devour, devourMany, obtained };
    struct Request { Action action; std::string spirit, other; };          // other: whom it devours
    struct Reply {
        Action action;
        u8 chests = 0;                                  // still to be opened until one may choose
        WarSpirit spirit = {};
        Run<std::string, u8> gone = {};
        void wire(auto& io) {
            io(action);
            if (action == obtained) io(chests);
            io(spirit, gone);
        }
    };
};
struct BuyCommand {                                     // one point more
    static constexpr int id = 4052;
    struct Request {};
    struct Reply { u16 command; };
    static std::pair<Currency, i64> Price(int now) { return now < 20 ? std::pair(Currency::spiritStones, 3000) : std::pair(Currency::immortalStones, 40); }
};

// The practice world's half
void GiveWarSpirit(Role& role, int kind, int chests = 0);
