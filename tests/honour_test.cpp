#include "honour/rankings.hpp"
#include "honour/righteous_duel.hpp"

#include <gtest/gtest.h>

TEST(Honour, APackedNumberHoldsScoreAndPlace) {
    for (auto [score, place, level, school] : {std::array{0, 0, 1, 1}, {65535, 255, 4095, 5}, {1234, 7, 60, 3}}) {
        auto duelist = AsDuelist(5, "", score, place, level, school);
        EXPECT_EQ(duelist.score(), score);
        EXPECT_EQ(duelist.place(), place);
        EXPECT_EQ(duelist.level(), level);
        EXPECT_EQ(duelist.school(), school);
    }
}

TEST(Honour, TheNewsOfABoutSayStreaksThatCount) {
    struct {
        DuelOver::Reply over;
        const char *zh, *en;
    } table[] = {
        {{DuelOver::alone, 0}, "本轮轮空", "No match was made with the opponent in this round"},
        {{DuelOver::alone, 5}, "本轮轮空，获得5积分", "No match was made with the opponent in this round. You have earned 5 points"},
        {{DuelOver::victory, 12, 1, 1}, "战斗胜利，获得12积分", "Victory in battle. You have earned 12 points"},
        {{DuelOver::victory, 12, 1, 3}, "打破对方3连胜，获得12积分", "Breaking the opponent's winning streak of 3. You have earned 12 points"},
        {{DuelOver::victoryOverStronger, 9, 3, 2}, "3连胜，以弱胜强，并打破对方2连胜，获得9积分",
            "3 consecutive victories. Defeating the superior with the inferior. Breaking the opponent's winning streak of 2. You have earned 9 points"},
        {{DuelOver::Outcome(9), 9}, "", ""},
    };
    for (auto& row : table) {
        EXPECT_EQ(DuelNews(row.over).zh, row.zh);
        EXPECT_EQ(DuelNews(row.over).en, row.en);
    }
}

TEST(Honour, WhereATrialAndSwornFriendsStand) {
    for (auto [stage, zh] : {std::pair{10, "2层3星"}, {7, "1层7星"}, {8, "2层1星"}, {0, "1层0星"}}) EXPECT_EQ(TrialStage(stage).zh, zh);
    for (auto [title, name] : {std::pair{"大哥的江湖三友", "江湖三友"}, {"三人行", "三人行"}, {"", ""}}) EXPECT_EQ(SwornName(title), name);
}
