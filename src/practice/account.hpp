#pragma once
#include "practice/keeping.hpp"

// What the practice world knows of an account.
struct Account {
    u32 id = 0;
    std::string name = {};
    Secret password = {}, bankPassword = {};            // their digests; without a bank password the first that is typed counts
    std::string phone = {};
    Secret code = {}, idNo = {};                        // code: what was texted to the phone last
    u8 lock = 0;                                        // 1: for this machine only
};
