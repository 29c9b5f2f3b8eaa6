#pragma once
#include "common/claims.hpp"
#include "economy/welfare.hpp"

// A tab of the welfare screen: what one hears there, and what one can take.
struct WelfareTab {
    Text name;
    bool (*runs)() = [] { return true; };
    Routine (*ask)() = nullptr;                         // what must be known first
    std::vector<Words> lines = {};                      // what it is about
    void (*above)(ScreenElement& tab) = nullptr;        // and what one can do there
    std::vector<Claim> (*rewards)() = [] { return std::vector<Claim>(); };
    Routine (*claim)(int id) = nullptr;
    void (*below)(ScreenElement& tab) = nullptr;

    int FirstOpen() const;                              // −1: nothing waits there
    int Waiting() const;
};
extern const std::vector<WelfareTab> eventTabs, giftTabs;          // what runs for a time, and what is always there

constexpr Claim::State StateOf(bool isClaimed, bool isReached) { return isClaimed ? Claim::claimed : isReached ? Claim::open : Claim::closed; }
Text Pieces(int item, int count);                       // "5个金创药"
