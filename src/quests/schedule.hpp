#pragma once
#include "data/table.hpp"
#include "net/wire.hpp"

#include <map>

// Something that can be done today; hundreds of its number are its tab.
struct Activity {
    int id;
    Text title, about;
    std::string time;                                   // as OpeningHours reads it
    int where;                                          // somebody of the table Npc, or up to 12 a place
    int most;                                           // times a day; 0: nothing is counted
    int level;                                          // from which on it is open
};
inline Table<Activity> activities{"Schedule", {"ID", "Title", "Describe", "Time", "Npc", "AwardLimit", "Level"}};

struct DayList {
    static constexpr int id = 2450;
    struct Request {};
    struct Count { u16 activity, times; };              // some hold two numbers
    struct Reply {
        Rows<Count, u8> counts;
        u8 active, rewards;                             // rewards: a bit for each that was claimed
        std::array<u8, 5> leaders;                      // that are left on maps 7 to 10, and in the Void
        void wire(auto& io) {
            io(counts, active, rewards);
            for (u8& map : leaders) io(map);
        }
    };
};

// What the player has done today.
struct Today {
    struct Count { int times = 0, more = 0; };          // more: victories, opened chests, crystals that are left, or which boss has come
    static Count Unpacked(int activity, int times);     // as the server sends them

    std::map<int, Count> counts;
    int active = 0, rewards = 0;
    static constexpr int signedIn = 128;                // beside the rewards
    std::array<u8, 5> leaders{};

    Count Of(int activity) const;
    int Most(int activity, int level, int weekday) const;           // 1 is Monday
    bool IsClaimable(int reward) const { return !(rewards >> reward & 1) && active >= 30 * (reward + 1); }
};

struct Role;
bool HasSignedIn(const Role& role);                     // today, in the practice world
