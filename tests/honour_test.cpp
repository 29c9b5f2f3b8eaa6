#include "client.hpp"
#include "games/examination.hpp"
#include "growth/titles.hpp"
#include "honour/cold_pool.hpp"
#include "honour/rankings.hpp"
#include "honour/righteous_duel.hpp"
#include "platform/sound_file.hpp"
#include "player.hpp"
#include "social/bonds.hpp"
#include "social/chat.hpp"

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
        {{DuelOver::alone, 0}, "本轮轮空", "No opponent for you this round"},
        {{DuelOver::alone, 5}, "本轮轮空，获得5积分", "No opponent for you this round. 5 points"},
        {{DuelOver::victory, 12, 1, 1}, "战斗胜利，获得12积分", "You won. 12 points"},
        {{DuelOver::victory, 12, 1, 3}, "打破对方3连胜，获得12积分", "You ended a run of 3 wins. 12 points"},
        {{DuelOver::victoryOverStronger, 9, 3, 2}, "3连胜，以弱胜强，并打破对方2连胜，获得9积分",
            "3 wins in a row. You beat a stronger one. You ended a run of 2 wins. 9 points"},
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

TEST(Honour, ThePlayerFindsHimselfInEachKindOfList) {
    Client client;
    client.heard("open Guest\nwait 0.5");
    home<Bonds>().JieyiTitle = "大哥的江湖三友";
    home().GangName = "Rain Listeners";
    practice().answer<GetRankList>([](auto& asked, Role& role) {
        std::string own = asked.type == 17 ? "江湖三友" : asked.type == 19 ? "Rain Listeners" : asked.type == 16 ? "Somebody" : role.name;
        Ranked mine{own, role.name, 1, 1, asked.type < 16 ? i32(role.id) : 0};
        return GetRankList::Reply{asked.type, {{"Ahead", "", 1, 1, 7}, mine, mine}};
    });
    for (auto [list, places] : {std::pair{"Experience", "2"}, {"Pet Power", "2, 3"}, {"Love", "2"}, {"Bond", "2"}, {"Pet Adventure", "2"}, {"Gang", "2"}}) {
        client.heard("open Rank\nwait 0.3\nfind " + std::string(list) + " Leaderboard\nkey Up\nwait 0.3\nkey Down");
        std::string again = client.heard("key Up\nwait 0.3\nkey Right");
        EXPECT_NE(again.find("3 items"), again.npos) << again;
        EXPECT_NE(again.find("Your place: " + std::string(places) + "\n"), again.npos) << again;
        client.heard("key Down\nkey Down\nwait 0.1");
    }
}

TEST(Honour, AListIsAskedForOnceAtATime) {
    Client client{{}, R"({"disturbances": "delay 1111 1"})"};
    int asked = 0;
    client.heard("open Guest\nwait 0.5");
    practice().answer<GetRankList>([&](auto& request, Role&) { return ++asked, GetRankList::Reply{request.type, {}}; });
    client.heard("open Rank\nwait 0.3\nkey Up\nkey Up\nkey Up\nwait 2");
    EXPECT_EQ(asked, 1);
}

TEST(Honour, AnotherRoleHearsNothingOfTheFirstOnesPlaces) {
    Client client;
    client.heard("open Guest\nwait 0.5");
    u32 first = home().RoleId;
    practice().answer<GetRankList>([=](auto& asked, Role&) { return GetRankList::Reply{asked.type, {{"First", "", 1, 1, i32(first)}}}; });
    practice().answer<GetNewRank>([=](auto&, Role& role) { return DuelRanking{{}, i16(role.id == first ? 3 : -1)}; });
    auto places = [&] { return client.heard("open Rank\nwait 0.3\nkey Up\nwait 0.3\nkey Right\nopen Biwu\nwait 0.3\nfind Righteous Duel Leaderboard\nkey Up\nwait 0.3\nkey Right"); };
    std::string own = places();
    EXPECT_NE(own.find("Your place: 1\n"), own.npos) << own;
    EXPECT_NE(own.find("Your place: 3\n"), own.npos) << own;
    client.heard("open Guest\nwait 0.5");
    ASSERT_NE(home().RoleId, first);
    std::string other = places();
    EXPECT_NE(other.find("Your place: Unranked\n"), other.npos) << other;
    EXPECT_NE(other.find("Your place: not placed\n"), other.npos) << other;
}

TEST(Honour, ARefusedCancellationEndsTheWaitForAnOpponent) {
    Client client;
    client.heard("# role: level 45\nopen Guest\nwait 0.5\nopen MyWorld\nwait 1");
    auto* before = screens().Top();
    client.heard("open Biwu\nwait 0.5");
    practice().visits.back().tell<MatchBegins>({1});
    client.heard("wait 0.2");
    EXPECT_NE(screens().Top(), before);
    client.heard("key Right\nkey Up\nwait 0.5");
    EXPECT_EQ(screens().Top(), before);
}

TEST(Honour, PracticeThatWasRefusedHasNotBegun) {
    Client client;
    client.heard("# role: level 45\nopen Guest\nwait 0.5");
    practice().visits.back().send({.description = "The pool is full", .id = BeginPractice::id, .body = body(BeginPractice::Reply{})});
    EXPECT_EQ(client.heard("wait 0.5"), "The pool is full\n");
    EXPECT_FALSE(home().isInDireduZezuPra);
}

TEST(Honour, WhoPractisesHearsWhatTheOthersSay) {
    auto file = std::filesystem::temp_directory_path() / "driftmoor-breath.wav";
    writeSound(file, {1, 16000, std::vector<short>(160'000, 99)});
    Client client{{}, R"({"always_open": true, "microphone": ")" + file.string() + "\"}"};
    client.heard("# role: level 45\nopen Guest\nwait 0.5\nopen DireduZezu\nwait 0.5");
    EXPECT_NE(client.heard("hold F2 2\nwait 1").find("Only those who practice can talk here"), std::string::npos);
    auto& role = *practice().visits.back().role;
    role.map = poolMap, role.at = {37, 159};
    net().ask<BeginPractice>({}, [](auto&) {});
    client.heard("wait 0.5\nhold F2 2\nwait 1");
    auto& lines = home<Chat>()[ChatChannel::pool];
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_EQ(lines[0].type, ChatInfo::voice);
    std::filesystem::remove(file);
}

TEST(Honour, OnlyMinutesOfTheEveningCount) {
    using namespace std::chrono;
    Client client;
    auto at = [](int hour, int minute) { return sys_days{2030y / 3 / 1} + hours(hour - 8) + minutes(minute) + 30s; };
    struct { int fromHour, fromMinute, toHour, toMinute, count; } table[] = {{17, 0, 17, 59, 0}, {17, 59, 18, 0, 1}, {18, 0, 18, 0, 0}, {20, 10, 21, 15, 65}, {23, 58, 24, 3, 1}};
    for (auto& row : table) EXPECT_EQ(MinutesOfPractice(at(row.fromHour, row.fromMinute), at(row.toHour, row.toMinute)), row.count) << row.fromHour << ":" << row.fromMinute;
    for (auto [level, group] : {std::pair{1, 0}, {29, 0}, {30, 1}, {49, 1}, {50, 2}, {129, 5}, {130, 6}, {200, 6}}) EXPECT_EQ(GroupOf(level), group) << level;
}

TEST(Honour, TheBestOfThePalaceExaminationWinTitles) {
    constexpr int first = 154, third = 153;
    Client client{{.language = GamePrefs::System::english}};
    client.heard("# role: level 30\nclock 2030-03-03T20:20+08:00\nopen Guest\nwait 0.5");
    auto& role = practice().roles.at(home().RoleId);
    std::vector<Ranked> others;
    net().ask<GetRankList>({6}, [&](auto& told) { others.assign(told.rows.begin(), told.rows.end()); });
    client.heard("wait 0.5");
    ASSERT_GT(others.size(), 3u);
    const struct { int score, title; } cases[] = {{others[0].data2 + 1, first}, {others[1].data2 - 1, third}, {others[3].data2 - 1, 0}};
    for (auto& [score, title] : cases) {
        role.get<Titles>().TitleList.clear();
        auto& examined = role.get<Examination>() = {.right = 20, .score = score};
        for (int question = 1; question <= 20; ++question) examined.asked.insert(question);
        client.heard("wait 31");
        EXPECT_EQ(std::pair(HasTitle(role, first), HasTitle(role, third)), std::pair(title == first, title == third)) << score;
    }
}
