#pragma once
#include <random>
#include <source_location>
#include <string_view>

// A chain of numbers with a name of its own: one more draw from it changes nobody else's luck. Each battle has one.
class Chance {
public:
    explicit Chance(std::string_view name);
    int Any(int n) { return n > 1 ? int(chain() % unsigned(n)) : 0; }      // 0 to n − 1

private:
    std::mt19937 chain;
};

// The same from a chain that the calling file has for itself.
int Any(int n, std::source_location caller = std::source_location::current());

void BeginChance();                                     // anew, with each game
