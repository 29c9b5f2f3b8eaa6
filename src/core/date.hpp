#pragma once
#include <chrono>
#include <string>

// An instant as the player's clock shows it: dated(event.time, "%m-%d %H:%M")
std::string dated(std::chrono::system_clock::time_point time, const char* form);
