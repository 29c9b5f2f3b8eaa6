#pragma once
#include "data/table.hpp"

// What signing in brings: "11001-5" are five of a thing.
struct SignInPrize {
    enum Kind { inARun = 1, inAMonth, atAnEvent };
    int id, kind, days;
    std::string text;

    int item() const { return wholeNumber(text.substr(0, text.find('-'))).value_or(0); }
    int count() const { return wholeNumber(text.substr(text.find('-') + 1)).value_or(0); }
};
inline Table<SignInPrize> signInPrizes{"SignIn", {"ID", "Type", "SignInDays", "RewardDes"}};
