#include "common/daily.hpp"

#include "data/table.hpp"
#include "practice/limits.hpp"
#include "practice/role.hpp"

namespace {
struct Often { int id, most; };
Table<Often> rows{"Schedule", {"ID", "AwardLimit"}};
constexpr int aMinute = 2;
}

void Did(Role& role, int row, int minutes) {
    ++TimesToday(role, row);
    ActivityToday(role) += minutes * aMinute;
}
int& TimesToday(Role& role, int row) { return role.get<Limits>().today("schedule " + std::to_string(row)); }
int& ActivityToday(Role& role) { return role.get<Limits>().today("activity"); }
int MostToday(int row) { return rows[row].most; }
