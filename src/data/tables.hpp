#pragma once
#include "data/table.hpp"
#include "platform/sound.hpp"

// clang-format off

// Tables that several rooms read; a feature adds the columns it needs. What only one file reads stands in its namespace { }.
struct Phrase {
    enum {                                              // what the client says by number itself
        done = 114, hasNoGang = 129, tooSoon = 150, hasNoTeam = 185, isntCaptain = 186, hasDeclined = 199, notInBattle = 250, lacksContribution = 303,
        noSuchSpirit = 381, noChildFollows = 432, notOnThisMap = 437, used = 738, bought, exchanged, newLevel, newRealm, quests, recastWaits,
        inPrivate, inBattle = 747, beforeBattle = 749
    };
    int id;
    Text text;
};
inline Table<Phrase> phrases{"Language", {"ID", "Des"}};                // phrases[Phrase::newLevel].text(level)

struct Named { int id; Text name; };
inline Table<Named> maps{"Map", {"ID", "Name"}};
// Maps that differ from the others by their number (up to lastOfTheWorld they lie in the open world), and what the server calls their kind.
struct MapId {
    static constexpr int town = 6, lastAroundTheTown = 10, snowballs = 15, lastOfTheWorld = 20, guildLand = 101, resourceArea = 102, dungeon = 254, aHome = 255;
    static constexpr int voidLand = 11, lawless = 18;   // there players may attack each other
    static constexpr int unplanned = 20;                // there skill plans don't hold
};
struct MapType { static constexpr int aHome = 1, openWorld = 4; };
// The town: where one stands when one can't be elsewhere, and its people.
constexpr Place altar{300, 300};
constexpr int auntSu = 601, peddler = 605, drillMaster = 607, voidEnvoy = 618, groom = 2102, constable = 2104, matchmaker = 2105, examiner = 2106;
inline Table<Named> npcs{"Npc", {"ID", "Name"}};
inline Table<Named> dungeonNpcs{"DungeonNpc", {"ID", "Name"}};
inline Table<Named> monsters{"Monster", {"ID", "Name"}};
inline Table<Named> pets{"Pet.bytes"};
inline Table<Named> partners{"Partner", {"ID", "Name"}};
inline Table<Named> mountModels{"MountsModel", {"ID", "Name"}};
inline Table<Named> teamTargets{"TeamAuto", {"ID", "Name"}};
inline Table<Named> schedule{"Schedule", {"ID", "Title"}};

struct Item {
    static inline const Text byNumber{"第{0}号道具", "No. {0} item"};

    int id;
    Text name, about;
    int type, tab;                                      // where using it leads · of the bag: 0 things to use, 1 food and drugs, 2 materials, 3 souls
    bool piles;
    int pile;                                           // how many lie in one place of the bag; below 1 any number
    int price, shownPrice;                              // spirit stones for one, 0 can't be sold · what it is worth elsewhere
    int quality, batch, use, level, interval;           // batch: 0 several at once, 1 one by one, 2 automatically · use: 1 from the bag, 2 in battle
    int skill;
};
inline Table<Item> items{"Item", {"ItemId", "ItemName", "ItemDec", "ItemType", "LabelType", "Lapped", "MaxLapped", "ItemPrice", "MoneyNumber", "Quality", "IsBatchUse", "UseType", "UseLv", "IntervalMinutes", "SkillId"}};
inline Table<Named> equips{"Equip", {"EquipId", "EquipName"}};

struct Skill {
    enum Group { special = 11, ofItems, ofPets };
    enum Target { noChoice, ownSide, otherSide, others };           // others: of the own side
    static inline const Text byNumber{"第{0}号技能", "Skill {0}"};
    bool heals() const { return kind > 1; }

    int id;
    Text name, about;
    int type, kind;                                     // type: its element
    int group;                                          // 1 to 5: a school's
    int target, targets;                                // targets: how many
    int rest;                                           // rounds until it can be used again
    float mp;                                           // for each level of the role
    int ep;
    std::string manVoice, womanVoice;
    bool reverb;
    int place;                                          // where it is used: 0 one stays, 1 centre, 2 in front of the target
    int reach;                                          // what it looks and sounds like: 0 it flies, 1 on each target, 2 and 3 over the side
    std::string actions, damageTimes, sounds;           // of each stage, separated by ";"
};
inline Table<Skill> skills{"Skill", {"ID", "SkillName", "Dec", "Type", "SkillType", "Group", "TargetType", "TargetNumber", "AfterRound", "ConsumeMP", "ConsumeEP", "MVoice", "FVoice", "Reverb", "UsePos", "EffectType", "SkillAction", "DamageTime", "SkillSound"}};
constexpr int PlainAttack(int element) { return 120000 + element; }     // of pets and monsters
constexpr int SchoolAttack(int school) { return 8001 + 2000 * school; } // what else a school teaches follows, a hundred numbers apart
constexpr bool IsPlainAttack(int skill) { return skill >= PlainAttack(0) && skill <= PlainAttack(5); }
struct Model { int id, gender; std::string attack1, attack2, attack3; float time1, time2, time3; std::string hit, dead; };     // time: until a blow lands, in seconds
inline Table<Model> models{"Model.bytes"};
struct Buff {
    static inline const Text byNumber{"状态{0}", "Status {0}"};

    int id;
    Text name, about;
    std::string effect, sound;
    int type;
};
inline Table<Buff> buffs{"Buff.bytes"};

struct Growth { int level, exp; };                                      // the experience that leads to the next level
inline Table<Growth> roleGrowth{"PlayerLv", {"PlayerLv", "PlayerUpExp"}}, petGrowth{"PetLv", {"ID", "UpExp"}};
inline Table<Named> tasks{"Task", {"TaskID", "TaskDes"}};
struct Question { int id; Text question, answer, option1, option2, option3; };
inline Table<Question> questions{"Question", {"ID", "Question", "Answer", "Option1", "Option2", "Option3"}};

// Compiled once, in tables.cpp, and not in every file that uses one of them
extern template class Table<Phrase>;
extern template class Table<Named>;
extern template class Table<Item>;
extern template class Table<Skill>;
extern template class Table<Model>;
extern template class Table<Buff>;
extern template class Table<Growth>;
extern template class Table<Question>;

// clang-format on

Text GetSkillName(int id);                              // of passive ones too
Text TitleName(int id);                                 // not of those that bonds bring
Text RealmName(int id);

Text GetSkillDec(int id);
int GetCostMp(int skill, int roleLevel);
std::string stage(const std::string& list, int number); // stage(skills[id].sounds, 0); past the end none
Text GetTypeName(int element);                          // 1 to 5: metal, wood, water, fire, earth
std::vector<int> GetChangeSkillList(int slot);          // what a pet's collar, amulet or armour can teach

int GetSchool(int roleClass);
Text GetSchoolNameBySchoolId(int school);
Text GetSchoolNameByModelId(int roleClass);
int GetCraftType(int auxiliary);                        // 0 alchemy, 1 cooking, 2 runes
Text GetCraftName(int auxiliary);

// Levels open one after the other, counted in days since the server opened.
int GetNowLimitDay(int day);                            // when the last levels opened
int GetNextLimitDay(int day);                           // when the next ones will
int GetMaxPlayerLv(int limitDay);                       // the highest level that opened on this day
int GetMaxLv();
