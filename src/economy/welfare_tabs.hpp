#pragma once
#include "common/claims.hpp"
#include "economy/welfare.hpp"
#include "ui/element.hpp"

struct Reward {
    enum State { closed, open, claimed };
    int id = 0;
    Text words = {};                                    // what is needed for what
    State state = closed;
};

// A tab of the welfare screen: what one hears there, and what one can take.
struct WelfareTab {
    Text name;
    bool (*runs)() = [] { return true; };
    Routine (*ask)() = nullptr;                         // what must be known first
    std::vector<Words> lines = {};                      // what it is about
    void (*above)(ScreenElement& tab) = nullptr;        // and what one can do there
    std::vector<Reward> (*rewards)() = nullptr;
    Routine (*claim)(int id) = nullptr;
    Text open = {"领取", "Claim"};                      // what one says that can be claimed
    bool saysStateFirst = false;
    void (*below)(ScreenElement& tab) = nullptr;
};
extern const std::vector<WelfareTab> eventTabs, giftTabs;          // what runs for a time, and what is always there

constexpr Reward::State StateOf(bool isClaimed, bool isReached) { return isClaimed ? Reward::claimed : isReached ? Reward::open : Reward::closed; }
Text Pieces(int item, int count);                       // "5个金创药"
