#include "battle/practice_battle.hpp"
#include "client.hpp"
#include "core/date.hpp"
#include "data/table.hpp"
#include "practice/sayings.hpp"

#include <gtest/gtest.h>

// A month with each of them, who is greeted every evening, told something and wished a good night, and has something to say unasked.
TEST(Sayings, NobodyRepeatsHimselfWithinAWeek) {
    Client client;
    for (auto& who : fellows()) {
        Role role{.id = 1, .name = "You", .level = 20};
        std::map<std::string, int> heard;
        int asked = 0, unasked = 0;
        auto hear = [&](const Text& words) {
            if (words.empty()) return 0;
            bool isNew = !heard.contains(words.en) || heard[words.en] + 7 <= ServerDay();
            EXPECT_TRUE(isNew || !Talks(who)) << who.name.en << ": " << words.en;
            heard[words.en] = ServerDay();
            return 1;
        };
        for (int day = 1; day <= 30; ++day) {
            std::string date = "2030-03-" + std::string(day < 10 ? "0" : "") + std::to_string(day);
            client.heard("clock " + date + "T20:00+08:00");
            ComeCloser(role, who.id, Closer::talk);
            if (day % 9 == 0) Remember(role, Event::dungeon, {who.id});
            for (auto moment : {"gift", "world", "road"}) unasked += hear(RemarkOf(role, who, moment));
            unasked += hear(NewsOf(role, who));
            asked += hear(AnswerOf(role, who, "hello")) + hear(AnswerOf(role, who, "answer")) + hear(AnswerOf(role, who, "bye"));
        }
        EXPECT_EQ(asked, 90) << who.name.en;
        EXPECT_GE(unasked, 12) << who.name.en;
    }
}

TEST(Sayings, NobodyComfortsWhoHasWonSince) {
    Client client;
    client.heard("# role: level 60\nopen Guest\nopen MyWorld\nwait 3");
    auto& role = *practice().visits.front().role;
    Remember(role, Event::defeat);
    EXPECT_FALSE(NewsOf(role, fellows()[0]).empty());
    BeginPracticeBattle(role, {0, {1}}, {});
    client.heard("wait 2\nkey Ctrl+Down\nwait 60");
    EXPECT_EQ(NewsOf(role, fellows()[1]).en, "");
}

// Whoever is spoken to has an answer, also those who only fill a list.
TEST(Sayings, NobodyIsLostForWords) {
    Client client;
    Role role{.id = 1, .name = "You", .level = 20};
    std::vector<Fellow> all(fellows().begin(), fellows().end());
    all.push_back(Filler(3));
    for (auto& who : all)
        for (auto moment : {"hello", "answer", "friend", "present", "stranger", "yielded", "winner"}) EXPECT_FALSE(AnswerOf(role, who, moment).empty()) << who.name.en << ", " << moment;
}

// What the table asks for has to be something that can be so.
TEST(Sayings, EachHasItsMoment) {
    Client client;
    struct Row { int id; std::string at, when; };
    Table<Row> rows{"Saying", {"ID", "At", "When"}};
    const std::set<std::string> moments{"hello", "answer", "world", "gang", "road", "street", "alone", "gift", "field", "tower", "dragon", "won", "lost", "caught",
                                        "thanks", "sorry", "bye", "where", "here", "beside", "way", "doing", "real", "who", "level", "love", "friend", "company", "leads",
                                        "taken", "beaten", "sad", "happy", "levels", "coins", "help", "events", "heard", "trade", "story", "weather", "ears", "music", "food", "well", "voice", "tired", "tomorrow", "nod", "tale", "present", "stranger", "yielded", "winner", "hunt", "pool"},
        times{"", "morning", "evening", "night", "wednesday", "friday", "saturday", "dungeon", "defeat", "level", "child", "back", "battle", "tired", "sad", "tomorrow"};
    EXPECT_GT(rows.all().size(), 400u);
    for (auto& row : rows.all()) EXPECT_TRUE(moments.contains(row.at) && times.contains(row.when)) << row.id;
}
