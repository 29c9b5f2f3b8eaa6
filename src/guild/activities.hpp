#pragma once
#include "data/table.hpp"
#include "guild/land.hpp"

// What a gang does together. Its hours are the server's: weekdays from 1, Monday, to 7, or 8 for each day.
struct GangActivity {
    int id, gangLevel;
    std::string weekdays, hours;
    int price, leadersOnly, lasts;                      // lasts: in hours
};
inline Table<GangActivity> gangActivities{"GuildActivity", {"ID", "GuildLv", "StartDay", "StartTime", "Capital", "StartPost", "Duration"}};

bool IsRunning(int activity, std::chrono::sys_seconds opens);          // now

struct ActivityList {
    static constexpr int id = 2960;
    struct Request { static constexpr Keys<0> keys{}; };
    struct One { u16 activity; u8 left; std::chrono::sys_seconds opens; };
    struct Reply { i32 contribution; Rows<One> activities; };
};
struct SetActivity {                                    // when it is to run next
    static constexpr int id = 2961;
    static constexpr u8 automatic = 255;                // in place of an hour
    struct Request { i32 activity; u8 hour, weekday; static constexpr Keys keys{"ActivityId", "Hour", "Weekday"}; };
    struct Reply { u16 activity; u8 left; std::chrono::sys_seconds opens; i32 funds; };
};
struct ActivityChange {                                 // it begins or ends
    static constexpr int id = 2965;
    struct Reply { u16 activity; u8 runs; };
};

struct Role;
bool Runs(Role& role, int activity);                    // in the practice world
bool HasFoughtDragon(Role& role);                       // this week
