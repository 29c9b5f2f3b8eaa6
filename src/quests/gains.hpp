#pragma once
#include "common/reward.hpp"
#include "economy/purse.hpp"

// Quests and dungeons tell what somebody has now, and by how much that has changed. The first goes into the player model at once,
// the second into the report, a sentence for each.
class Gains {
public:
    void line(const Text& words) { report.line(words); }
    void thing(const std::string& uuid, i32 item, i32 free, i32 limited, const Text& story = {});      // story: told instead of the count
    void money(Currency currency, i64 change, i64 now);
    void training(i32 id, i32 exp, i32 gained);
    void experience(i64 gained, i32 now);
    void pet(const std::string& uuid, int level, i32 exp, i32 gained);
    void tell() const { report.tell(); }

private:
    Report report;
};
