#pragma once
#include "core/text.hpp"
#include "data/table.hpp"
#include "net/message.hpp"

// What somebody can ask of a role, and what that brings. A type of 1 multiplies by the role's level, of 2 by how often it was done.
struct Quest {
    int id, kind;
    Text name, about;
    int level;                                          // of the main story: from which on it is told
    int needs;                                          // how often something must be done; 0: nothing is counted
    bool isKept;                                        // can't be given up
    std::string place;                                  // "(6,285,342)", where it goes on
    int words;                                          // a group of NpcDialogue
    int exp, expType, coins, coinsType, item1, count1, item2, count2, item3, count3;

    struct Things { int item, count; };
    std::array<Things, 3> things() const { return {{{item1, count1}, {item2, count2}, {item3, count3}}}; }
    i64 Exp(int level, int times) const;
    i64 Coins(int level, int times) const;

    enum Kind { lesson, exorcism, cultivation, dungeon, mainStory, achievement, bounty, treasureMap };
    bool IsMainStory() const { return kind == mainStory; }
    static constexpr int allIsTold = 10151;             // the last of the main story, which nobody has to follow
};
inline Table<Quest> quests{"Task", {"TaskID", "TaskType", "TaskName", "TaskDes", "Level", "Number1", "Abandon", "CompletePosition", "NpcDialog",
    "PlayerExp", "PlayerExpType", "Money", "MoneyType", "RewardItemIDOne", "ItemOneNumber", "RewardItemIDTwo", "ItemTwoNumber", "RewardItemIDThree", "ItemThreeNumber"}};

// As the server tells it of a role.
struct QuestState {
    u8 kind = 0;
    i32 times = 0, id = 0, done = 0, alsoDone = 0;      // times: how often it was done before
    u8 isRewarded = 0, state = 0;
    enum : u8 { open, taken };

    const Quest& quest() const { return quests[id]; }
};

struct QuestList {
    static constexpr int id = 2401;
    struct Request {};
    struct Reply { Rows<QuestState> quests; };
};
struct GiveUpQuest {
    static constexpr int id = 2402;
    struct Request { u8 kind; i32 quest; static constexpr Keys keys{"TaskType", "TaskId"}; };
    using Reply = QuestState;                           // what has become of it
};
struct AcceptQuest {
    static constexpr int id = 2403;
    struct Request { u8 kind; i32 quest; };
    struct Reply { i32 quest; u16 done, alsoDone; };
};
struct HandInQuest {
    static constexpr int id = 2404;
    struct Request { u8 kind; i32 quest; static constexpr Keys keys{"TaskType", "TaskId"}; };
    struct Reply {};
};

// What the player has been asked to do, and what could be done.
struct Quests {
    std::vector<QuestState> all;
    int MainTaskId = 0;                                 // how far the main story is told

    std::vector<QuestState> taken() const;
    std::vector<QuestState> open() const;
};

struct Role;
void PayQuest(Role& role, int quest, int times);        // in the practice world
