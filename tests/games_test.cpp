#include "client.hpp"
#include "games/chess_messages.hpp"
#include "games/dice.hpp"
#include "games/drinking.hpp"
#include "games/game_won.hpp"
#include "games/panda.hpp"
#include "games/points24.hpp"
#include "games/smiths_duel.hpp"
#include "growth/skills.hpp"
#include "player.hpp"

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

TEST(Games, WhoTakesWhomInDarkChess) {
    constexpr int red = 0, black = 10;
    struct {
        int attacker;
        const char* takes;                              // king, advisor, bishop, rook, knight, cannon, pawn
    } table[] = {{1, "xxxxxx."}, {2, ".xxxxxx"}, {3, "..xxxxx"}, {4, "...xxxx"}, {5, "....xxx"}, {6, "......."}, {7, "x.....x"}};
    for (auto& row : table)
        for (int target = 1; target <= 7; ++target)
            for (int colour : {red, black}) {
                ChessBoard board;
                board.at.fill(ChessBoard::nobody);
                board.at[9] = u8(colour + row.attacker), board.at[10] = u8(black - colour + target);
                EXPECT_EQ(board.MayMove(9, 10), row.takes[target - 1] == 'x') << row.attacker << " " << target;
                board.at[10] = u8(colour + target);
                EXPECT_FALSE(board.MayMove(9, 10));
            }
}

TEST(Games, ACannonTakesOverExactlyOneOther) {
    constexpr u8 cannon = 6, king = 11, pawn = 7, nobody = ChessBoard::nobody, hidden = ChessBoard::hidden;
    struct {
        std::array<u8, 5> line;
        bool takes;
    } table[] = {
        {{cannon, king, nobody, nobody, nobody}, false},
        {{cannon, nobody, king, nobody, nobody}, false},
        {{cannon, hidden, king, nobody, nobody}, true},
        {{cannon, nobody, pawn, nobody, king}, true},
        {{cannon, hidden, pawn, nobody, king}, false},
    };
    for (auto& row : table) {
        int target = int(std::ranges::find(row.line, king) - row.line.begin());
        ChessBoard board;
        board.at.fill(nobody);
        std::ranges::copy(row.line, board.at.begin() + 8);
        EXPECT_EQ(board.MayMove(8, 8 + target), row.takes) << target;
        EXPECT_EQ(board.MayMove(8, 9), row.line[1] == nobody);         // it walks like any other
    }
}

TEST(Games, ARobotsGameOfDarkChessKeepsAllPiecesAndTheRules) {
    auto game = ChessGame::Deal();
    EXPECT_FALSE(game.play(false, Turn(0)));            // Red begins
    EXPECT_FALSE(game.play(true, Move(0, 1)));          // nobody knows what lies there
    EXPECT_FALSE(game.play(true, {9, 0, ChessMove::turning, 0}));
    for (int turns = 0; turns < 2000 && !game.hasRedWon(); ++turns) {
        auto chosen = game.choose();
        if (!chosen) break;
        auto seen = game.play(game.isRedRound, *chosen);
        ASSERT_TRUE(seen);
        for (size_t i = 0; i < game.dealt.size(); ++i)
            if (game.board.at[i] != ChessBoard::hidden) ASSERT_EQ(game.board.at[i], game.dealt[i]);
    }
}

TEST(Games, BidsRiseAndOnesCountForAll) {
    struct {
        DiceBid standing, next;
        bool isHigher;
    } table[] = {{{0, 0}, {1, 1}, true}, {{4, 3}, {4, 2}, false}, {{4, 3}, {5, 1}, true}, {{4, 3}, {3, 6}, false}, {{4, 3}, {4, 4}, true}, {{6, 6}, {6, 6}, false}, {{4, 3}, {5, 0}, false}};
    for (auto& row : table) EXPECT_EQ(WhyNot(row.standing, row.next).empty(), row.isHigher) << row.next.count << "*" << row.next.face;
    EXPECT_EQ(Showing({1, 3, 3, 1, 5, 6}, 3), 4);
    EXPECT_EQ(Showing({1, 3, 3, 1, 5, 6}, 1), 2);
    for (int i = 0; i < 1000; ++i) {
        Dice dice = Rolled();
        for (DiceBid standing; standing.count < 7;) {       // robots among themselves always come to an end
            DiceBid next = RobotsBid(dice, standing);
            if (!next.count) break;
            if (next.count < 7) ASSERT_TRUE(WhyNot(standing, next).empty());
            standing = next;
        }
    }
}

TEST(Games, ADuelHasSixteenOutcomes) {
    struct Change { int player, smith, players, smiths; };              // what HP and rage both lose and gain
    const Change table[4][4] = {                        // attack 17 against 22, by the player's move and then the smith's
        {{-25, 0, 0, 5}, {0, -3, 0, 20}, {0, -17, 10, 0}, {-44, 0, 0, -70}},
        {{-4, 0, 20, 0}, {0, 0, 0, 0}, {-27, 0, 0, 30}, {-27, 0, 0, 0}},
        {{-22, 0, 0, 10}, {0, -22, 30, 0}, {0, 0, 0, 0}, {-44, 0, 0, 0}},
        {{0, -34, -70, 0}, {0, -17, -70, 0}, {0, -34, -70, 0}, {-5, 0, -70, 0}},
    };
    for (int mine = 0; mine < 4; ++mine)
        for (int his = 0; his < 4; ++his) {
            SmithsDuel duel{{60, 17, 70}, {60, 22, 70}};
            duel.fight(SmithsDuel::Move(mine), SmithsDuel::Move(his));
            auto [player, smith, players, smiths] = table[mine][his];
            EXPECT_EQ(Text("{0} {1} {2} {3}")(duel.player.hp - 60, duel.smith.hp - 60, duel.player.rage - 70, duel.smith.rage - 70).en,
                Text("{0} {1} {2} {3}")(player, smith, players, smiths).en) << mine << his;
        }
    SmithsDuel even{{60, 20}, {60, 20}};
    EXPECT_EQ(even.fight(SmithsDuel::attack, SmithsDuel::attack).en, "I attack, nobody has the better of it\n");
    EXPECT_EQ(even.fight(SmithsDuel::finish, SmithsDuel::finish).en, "I finish, neither of us loses HP\n");
}

TEST(Games, OneMoreWinsAndOneBeatsTen) {
    struct { Calls mine, theirs; int winner, pairs; } table[] = {
        {{1}, {10}, 1, 1},
        {{10}, {1}, -1, 1},
        {{3, 4}, {7, 3}, 1, 2},
        {{5, 3, 9, 2, 6}, {5, 7, 9, 4, 7}, -1, 5},
        {{5, 3, 9, 2, 6}, {5, 7, 9, 4, 6}, 0, 5},
    };
    for (auto& row : table) {
        auto end = WhoDrinks(row.mine, row.theirs);
        EXPECT_EQ(std::pair(end.winner, end.pairs), std::pair(row.winner, row.pairs)) << row.mine[0];
    }
}

TEST(Games, TenRoundsADayArePaid) {
    Client client{{.language = GamePrefs::System::english}};
    client.heard("open MyWorld\nwait 3");
    for (int round = 1; round <= 11; ++round) {
        if (round % 2) net().tell<DuelWon>();
        else net().tell<PointsWon>();                   // far from the bookstore: the race
        bool isPaid = client.heard("wait 2").find(" experience") != std::string::npos;
        EXPECT_EQ(isPaid, round <= 10) << round;
    }
}

TEST(Games, HowAnExaminationHasEndedIsHeard) {
    Client client{{.language = GamePrefs::System::english}};
    client.heard("# role: level 30\nclock 2030-03-03T20:29+08:00\nopen Guest\nwait 30\nopen Question\nwait 0.5");            // its time is up before the last question
    std::string said;
    for (int question = 1; question <= 20; ++question) said = client.heard("key Right\nkey Up\nwait 2.5\nkey Up\nwait 0.5");
    EXPECT_NE(said.find("of 20 questions right"), said.npos) << said;
    EXPECT_EQ(client.heard("wait 5\nkey Right"), "Come back later\n");
    auto& trained = practice().visits.front().role->get<Skills>().PracticeList;
    EXPECT_TRUE(std::ranges::equal(home<Skills>().PracticeList, trained, {}, &HomeSkill::id, &HomeSkill::id)) << "The player has to learn what was trained.";
}

TEST(Games, BeginOnceTheTextIsWritten) {
    Client client{{.language = GamePrefs::System::english}};
    client.heard("open Guest\nopen AddPrivateChat 900002|Shen Qinghe|4\ntype Hello");
    serverSays<StartChess>({"Shen Qinghe", "Guest"});
    serverSays<ChessPlayed>({0, 0, ChessMove::turning, 16});
    EXPECT_EQ(client.heard("wait 2"), "");
    EXPECT_TRUE(client.heard("key Return\nwait 2").starts_with("You are Black, they move first\n1, 1 turns over, Black Cannon\n"));
}

TEST(Games, TellWhatIsLeftOfATurnThatBeganMeanwhile) {
    Client client{{.language = GamePrefs::System::english}};
    client.heard("open Guest\nopen AddPrivateChat 900002|Shen Qinghe|4\ntype Hello");
    serverSays<StartChess>({"Guest", "Shen Qinghe"});
    client.heard("wait 45\nkey Return\nwait 2");
    EXPECT_TRUE(client.heard("key Home").starts_with("Red to move, 12 seconds left")) << client.out.str();
}

namespace {
struct DiceBegins {
    static constexpr int id = 1263;
    struct Reply { std::string name; i32 player; bool isFirst; std::array<u8, 3> dice; };
};
struct DiceEnds {
    static constexpr int id = 1265;
    struct Reply { bool won; std::array<u8, 3> dice; };
};
}

TEST(Games, ThatAreOverBeforeTheTextIsWrittenAreToldFromTheirBeginning) {
    const struct { std::function<void()> begins, ends; std::string heard; } games[] = {
        {[] { serverSays<StartChess>({"Guest", "Shen Qinghe"}); }, [] { serverSays<ChessEnded>({false}); }, "Dark chess. You are Red, move first. You lose\n"},
        {[] { serverSays<DiceBegins>({"Shen Qinghe", 900002, true, {1, 6, 3}}); }, [] { serverSays<DiceEnds>({false, {2, 2, 5}}); },
            "You bid first. Your dice: 1, 6, 3\nTheirs: 2, 2, 5. You lose"},
    };
    for (auto& game : games) {
        Client client{{.language = GamePrefs::System::english}};
        client.transcript.takesTime = true;
        client.heard("open Guest\nopen AddPrivateChat 900002|Shen Qinghe|4\ntype Hello\nwait 5");
        game.begins();
        client.heard("wait 61");
        game.ends();
        EXPECT_EQ(client.heard("wait 2"), "");
        std::string said = client.heard("key Return\nwait 12");
        EXPECT_TRUE(said.starts_with(game.heard)) << said;
    }
}

TEST(Games, AgainstARobotGoOnWhateverIsSaidOfOthers) {
    const struct { std::string opens; std::function<void()> ends; } games[] = {
        {"Chess", [] { serverSays<ChessPlayed>({0, 0, ChessMove::turning, 16}), serverSays<ChessEnded>({true}); }},
        {"Dice", [] { serverSays<DiceEnds>({true, {2, 2, 5}}); }},
    };
    for (auto& game : games) {
        Client client{{.language = GamePrefs::System::english}};
        client.heard("open Guest\nopen MyWorld\nwait 3\nopen " + game.opens + "\nwait 0.1");
        game.ends();
        EXPECT_EQ(client.heard("wait 0.5"), "") << game.opens;
    }
}

TEST(Games, ThatArePaidAreToldToWhoeverTalksToTheInnkeeperMeanwhile) {
    for (auto [settings, soon] : {std::pair("{}", "wait 1"), {R"({"disturbances": "delay 3103 9"})", "wait 8"}}) {          // while they still call, or the server is silent
        Client client({}, settings);
        client.heard("# role: level 30, 11001 1\nopen Guest\nopen MyWorld\nwait 3\nopen TalkNpc92\nwait 0.5\nfind Drinking game\nkey Up\nwait 0.5\nfind Drinking game for coins\nkey Up\nwait 0.5");
        for (int number = 3; number <= 7; ++number) client.heard("find " + std::to_string(number) + "\nkey Up\nwait 0.2");
        std::string said = client.heard(std::string(soon) + "\nopen TalkNpc92\nwait 0.5\nkey Right\nwait 12");
        EXPECT_NE(said.find("You chose 3, 4, 5, I chose"), said.npos) << said;
        EXPECT_TRUE(client.heard("key Down\nwait 1").starts_with("Main City")) << "nothing else is asked";
    }
}
