#pragma once
#include <chrono>
#include <set>

// A practice role's examination of the week.
struct Examination {
    std::set<int> asked = {};
    int question = 0, correct = 0;                      // 0: none is open
    std::chrono::sys_seconds ends = {};
    int streak = 0, right = 0, score = 0;
    bool isPlaced = false;                              // the role has been told how good that was

    bool isOver() const { return !question && asked.size() == questions; }
    static constexpr size_t questions = 20;
};
