#pragma once
#include "common/hours.hpp"

struct Role;

// In the practice world: what a role does today counts in the schedule, whose rows say how often it does, and makes the role more
// active: Did(role, Hours::drinking, 4);
void Did(Role& role, Hours::Row row, int minutes);
int& TimesToday(Role& role, Hours::Row row);
int& ActivityToday(Role& role);
int ActivitySince(const Role& role, int day);           // the server's
int EnergyLeft(Role& role);                             // today: with some, monsters of the wilds bring twice the experience
bool SpendsEnergy(Role& role);                          // on a fight with one of them
void AddEnergy(Role& role, int by);
int MostToday(Hours::Row row);                          // 0: as often as one likes
long long EarnsToday(Role& role, long long exp);        // what there is of it: lessons, exorcism, dungeons and the like bring only so much a day
void TellIfThatWasAll(Role& role, long long earned);    // after the reward, which it is heard with

void HasSignedInToday(Role& role);                      // which may bring a discount

// At the end of each week of a role's, quests of one kind bring it twice the experience. −1: none do now.
int DoubledQuests(const Role& role);
