#include "client.hpp"
#include "economy/purse.hpp"
#include "items/workshop.hpp"

#include <gtest/gtest.h>

namespace {
struct WorkshopTest : testing::Test {                   // the tables are there
    Client client{{.language = GamePrefs::System::chinese}};
};
constexpr int sword = 105, collar = 2103, attackStone = 10002, manaStone = 10004, sealStone = 10014;
}

TEST_F(WorkshopTest, RefiningIsTheSameForAll) {
    struct Level { float bonus; int chance, sureAfter; i64 souls, petsSouls, coins, partnersCoins; };
    const Level levels[] = {                            // of a sword that takes 2 souls for each level, and a collar that takes 1
        {0, 90, 1, 2, 1, 5'000, 95'000}, {2.5, 80, 1, 4, 1, 10'000, 190'000}, {7.5, 70, 1, 6, 2, 15'000, 285'000}, {15, 60, 2, 8, 2, 20'000, 380'000},
        {25, 50, 2, 10, 3, 25'000, 475'000}, {37.5, 40, 2, 12, 4, 30'000, 570'000}, {52.5, 30, 3, 14, 4, 35'000, 665'000},
        {70, 20, 5, 16, 5, 40'000, 760'000}, {90, 10, 10, 18, 6, 45'000, 855'000}, {112.5, 6, 17, 20, 6, 50'000, 950'000},
        {137.5, 4, 25, 22, 7, 55'000, 1'045'000}, {165, 2, 50, 24, 8, 60'000, 1'140'000}, {195, 0, 0, 26, 8, 65'000, 1'235'000},
    };
    for (u8 level = 0; level <= REFINE_LEVEL_MAX; ++level) {
        SCOPED_TRACE(int(level));
        auto& is = levels[level];
        EXPECT_EQ(RefineBonus(level), is.bonus);
        EXPECT_EQ(RefineShare(1000, level), int(1000 * is.bonus / 100));
        EXPECT_EQ(RefineChance(level), is.chance);
        EXPECT_EQ(SureAfter(level), is.sureAfter);
        EXPECT_EQ(RefineCost({.id = sword, .refineLv = level}).count, is.souls);
        EXPECT_EQ(RefineCost({.id = collar, .refineLv = level}).count, is.petsSouls);
        EXPECT_EQ(RefineCost({.id = sword, .refineLv = level}).coins, is.coins);
        EXPECT_EQ(InCoins(RefineCost({.id = sword, .refineLv = level})).coins, is.partnersCoins);
    }
}

TEST_F(WorkshopTest, AConvertedStoneCostsALevel) {
    using Stones = std::vector<SengokuInfo>;
    struct Case { Stones before; int from, to; Stones after; int level; };
    const Case cases[] = {
        {{{attackStone, 1}}, attackStone, manaStone, {{manaStone, 1}}, 1},
        {{{attackStone, 4}}, attackStone, manaStone, {{manaStone, 3}}, 3},
        {{{attackStone, 3}, {manaStone, 2}}, attackStone, manaStone, {{manaStone, 4}}, 4},
        {{{attackStone, 1}, {manaStone, 1}, {sealStone, 2}}, manaStone, sealStone, {{attackStone, 1}, {sealStone, 2}}, 3},
    };
    for (auto& [before, from, to, after, level] : cases) {
        EquipmentInfo piece{.id = sword, .sengoku = before};
        Convert(piece, from, to);
        EXPECT_EQ(piece.setLevel, level);
        ASSERT_EQ(piece.sengoku.size(), after.size());
        for (size_t i = 0; i < after.size(); ++i) EXPECT_EQ(std::pair(piece.sengoku[i].id, piece.sengoku[i].level), std::pair(after[i].id, after[i].level));
    }
}
