#include "games/dice.hpp"

#include "core/chance.hpp"

#include <algorithm>

int Showing(const Dice& dice, int face) {
    return int(std::ranges::count_if(dice, [face](int one) { return one == face || one == 1; }));
}

Dice Rolled() {
    Dice dice;
    for (int& one : dice) one = 1 + Any(6);
    return dice;
}

Text WhyNot(const DiceBid& standing, const DiceBid& next) {
    if (!next.face) return {"点数不能为0", "A die has no 0"};
    if (standing.count >= 6 && standing.face >= 6) return {"对方叫数已经到了极限，只能选择不信", "No bid is higher than theirs. You can only doubt it"};
    if (next.count < standing.count) return Text{"叫数的数量不能比{0}小", "It takes {0} dice at least"}(standing.count);
    if (next.count == standing.count && next.face <= standing.face)
        return Text{"叫数的数量相同时，点数必须比{0}大", "With as many dice, the number must be higher than {0}"}(standing.face);
    return {};
}

namespace {
struct Lot { int below, value; };                       // of a hundred
template <size_t N> int drawn(const Lot (&lots)[N]) {
    int lot = Any(100);
    for (auto& [below, value] : lots)
        if (lot < below) return value;
    return lots[N - 1].value;
}

DiceBid opening(const Dice& dice) {
    int face = drawn({{30, 2}, {55, 3}, {80, 4}, {90, 5}, {100, 6}});
    int beside = drawn({{30, -1}, {55, -2}, {80, -3}, {90, +1}, {100, 0}});
    return {std::max(1, Showing(dice, face) + beside), face};
}
}

DiceBid RobotsBid(const Dice& dice, const DiceBid& standing) {
    if (!standing.count) return opening(dice);
    if (standing.count >= 6 && standing.face >= 6) return {};
    enum { more, higher, disbelieve };
    int truly = Showing(dice, standing.face);
    int choice = standing.count < truly  ? drawn({{70, more}, {80, higher}, {100, disbelieve}})
               : standing.count == truly ? drawn({{40, more}, {60, higher}, {100, disbelieve}})
                                         : drawn({{20, more}, {30, higher}, {100, disbelieve}});
    if (choice == more && standing.count <= 5) return {standing.count + 1, standing.face};
    if (choice == higher && standing.face <= 5) return {standing.count, standing.face + 1 + Any(6 - standing.face)};
    return {};
}
