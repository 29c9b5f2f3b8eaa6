#pragma once
#include "core/text.hpp"

// What has hours, or is counted by the day, is a row of the table Schedule. The day's list, doors, refusals and sentences all ask it.
struct Hours {
    enum Row {
        lessons = 1, exorcism, training, bounties, treasureMaps, dungeons, righteousDuel, ghostRealm, darkChess, merit = 21, trials = 23,
        wilds = 101, factions = 103, melodyStone, ridgeLeaders, voidLord,
        worldBoss = 111, examination, snowLeaders = 114, fiveEssences, pairs = 117, coldPool,
        wages = 202, celebration, blessing, bandits, mirrorFate, iceAndFire, territories, demon,
        drinking = 304, trainingChests = 314, soulCrystals, victories,
        auction = 401, gangsUpkeep, gangsStore, luckyStar,          // these are in no list
    };
};
bool IsOpen(Hours::Row row, int early = 0);             // so many minutes before
Text HoursOf(Hours::Row row);                           // "每天16点到22点", "every day from 4 PM to 10 PM": on the player's clock
Text MidnightThere();                                   // "0点", when the server's day begins

// "20:00-21:00&22:00-23:00@6&7|9" as one says it, on a clock that is so many minutes ahead of the server's. 12:00-60:00@3 ends on Friday.
Text OpeningHours(const std::string& hours, int ahead, bool isNamed = true);          // "Open: " before it, or as a part of a sentence

// When it is open on a weekday, where 1 is Monday, in minutes of the server's day; what lasts for days begins before it or ends after
// it. None: not that day.
struct Opening { int from, to; };
std::vector<Opening> OpeningsOn(const std::string& hours, int weekday);
Opening OnceAWeek(Hours::Row row);                      // in minutes of the server's week

// "明天20点" if it isn't open within a quarter of an hour. A week has 7 × 24 × 60 minutes, and begins with Monday.
Text OpensNext(const std::string& hours, int minuteOfWeek, int ahead);
Text OpensNext(Hours::Row row);
Text Later(const Text& words, const Text& when);        // "参加科举，周日20点"; open, only the words

int ServerMinute();                                     // of its week
Text ClockTime(int minutes, int ahead);                 // of the server's day: "20点"
Text ToTheMinute(int minutes, int ahead);               // "20点0分"
int AheadOfServer();                                    // the player's clock
