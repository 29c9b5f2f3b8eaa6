#pragma once
#include "core/text.hpp"

#include <chrono>
#include <string>

// How long something lasts or lies back: "5分钟", "23 hours"
Text GetTimeDes(unsigned seconds);

// An instant as the player's clock shows it: dated(event.time, "%m-%d %H:%M")
std::string dated(std::chrono::system_clock::time_point time, const char* form);

// The server's calendar, which is that of UTC+8: days since 1970 began there, and the Monday of this week.
int ServerDay();
int ServerMonday();
