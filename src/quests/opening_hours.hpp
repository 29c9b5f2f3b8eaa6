#pragma once
#include "core/text.hpp"

// "20:00-21:00&22:00-23:00@6&7|9" as one says it, on a clock that is so many minutes ahead of the server's.
Text OpeningHours(const std::string& hours, int ahead, bool isNamed = true);          // with "Open: " before it

// When it is open on a weekday, where 1 is Monday, in minutes of the server's day. None: not that day.
struct Opening { int from, to; };
std::vector<Opening> OpeningsOn(const std::string& hours, int weekday);

// "明天20点0分" if it isn't open within a quarter of an hour. A week has 7 × 24 × 60 minutes, and begins with Monday.
Text OpensNext(const std::string& hours, int minuteOfWeek, int ahead);

Text ClockTime(int minutes, int ahead);                 // of the server's day
int AheadOfServer();                                    // the player's clock
