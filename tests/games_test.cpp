#include "games/hands24.hpp"
#include "games/panda_board.hpp"

#include <algorithm>
#include <gtest/gtest.h>

TEST(Games, PandasThatMeetBecomeOneOnceAPush) {
    struct {
        std::array<int, 3> before;
        std::array<int, 3> after;
        bool moved;
    } table[] = {
        {{1, 1, 1}, {2, 1, 0}, true},
        {{1, 1, 2}, {2, 2, 0}, true},
        {{0, 1, 0}, {1, 0, 0}, true},
        {{2, 1, 0}, {2, 1, 0}, false},
        {{3, 0, 3}, {4, 0, 0}, true},
    };
    for (auto& row : table)
        for (auto side : {PandaBoard::left, PandaBoard::right, PandaBoard::down, PandaBoard::up}) {
            auto cell = [&](int step) { return side == PandaBoard::left ? step : side == PandaBoard::right ? 2 - step : side == PandaBoard::down ? step * 3 : (2 - step) * 3; };
            PandaBoard board, wanted;
            for (int step = 0; step < 3; ++step) board.cells[cell(step)] = row.before[step], wanted.cells[cell(step)] = row.after[step];
            EXPECT_EQ(board.push(side).moved, row.moved);
            EXPECT_EQ(board.cells, wanted.cells) << side;
        }
    EXPECT_TRUE(PandaBoard({1, 2, 1, 2, 1, 2, 1, 2, 1}).isStuck());
    EXPECT_FALSE(PandaBoard({1, 2, 1, 2, 1, 2, 1, 2, 2}).isStuck());
}

TEST(Games, EveryHandOf24CanBeWon) {
    EXPECT_EQ(Hands24().size(), 566u);
    for (Hand hard : {Hand{3, 3, 8, 8}, {1, 5, 5, 5}, {2, 5, 5, 10}}) EXPECT_TRUE(std::ranges::count(Hands24(), hard));
    EXPECT_FALSE(Makes24({1, 1, 1, 1}));
}
