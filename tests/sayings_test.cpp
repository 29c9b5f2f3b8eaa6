#include "client.hpp"
#include "core/date.hpp"
#include "data/table.hpp"
#include "practice/sayings.hpp"

#include <gtest/gtest.h>

// A month with one friend, who is spoken to every evening and has something to say unasked.
TEST(Sayings, NobodyRepeatsHimselfWithinAWeek) {
    Client client;
    Role role{.id = 1, .name = "You", .level = 20};
    for (auto& who : fellows()) {
        std::map<std::string, int> heard;
        int all = 0;
        for (int day = 1; day <= 30; ++day) {
            std::string date = "2030-03-" + std::string(day < 10 ? "0" : "") + std::to_string(day);
            client.heard("clock " + date + "T20:00+08:00");
            if (day % 9 == 0) Remember(role, Event::dungeon, {who.id});
            for (auto moment : {"gift", "world", "road", "alone"}) {
                auto words = RemarkOf(role, who, moment).en;
                if (words.empty()) continue;
                EXPECT_FALSE(heard.contains(words) && heard[words] + 7 > ServerDay()) << who.name.en << ": " << words;
                heard[words] = ServerDay(), ++all;
            }
            EXPECT_NE(AnswerOf(role, who, "hello").en, AnswerOf(role, who, "answer").en);
        }
        EXPECT_GE(all, 4) << who.name.en;
    }
}

// What the table asks for has to be something that can be so.
TEST(Sayings, EachHasItsMoment) {
    Client client;
    struct Row { int id; std::string at, when; };
    Table<Row> rows{"Saying", {"ID", "At", "When"}};
    const std::set<std::string> moments{"hello", "answer", "world", "gang", "road", "street", "alone", "gift", "field", "tower", "dragon", "won", "lost", "caught",
                                        "thanks", "sorry", "bye", "where", "here", "beside", "way", "doing", "real", "who", "level", "love", "friend", "company", "leads",
                                        "taken", "beaten", "sad", "happy", "levels", "coins", "help", "music", "food", "well", "voice"},
        times{"", "morning", "evening", "night", "wednesday", "friday", "saturday", "dungeon", "defeat", "level", "child", "back"};
    EXPECT_GT(rows.all().size(), 400u);
    for (auto& row : rows.all()) EXPECT_TRUE(moments.contains(row.at) && times.contains(row.when)) << row.id;
}
