#pragma once
#include <map>
#include <string>

// What adds up from day to day.
struct DailySums {
    std::map<int, int> days = {};                       // by the server's
    int& Today();
    int Since(int day) const;
};

// How often a role has done what can only be done so often. Days and weeks are the server's:
//     int& done = role.get<Limits>().today("bounties");
//     if (done == 5) throw Refusal{{"今天的赏金任务已做完", "That was the last bounty for today"}};
//     ++done;
struct Limits {
    int& today(const std::string& what);
    int yesterday(const std::string& what);
    int& thisWeek(const std::string& what);

    struct Count { int since = 0, times = 0, before = 0; };        // since: the day on which the day or week began; before: times in the one before it
    std::map<std::string, Count> days = {}, weeks = {};
};
