#include "core/spoken.hpp"
#include "core/text.hpp"

#include <gtest/gtest.h>

TEST(Text, FillsPlacesAndLeavesOtherBraces) {
    EXPECT_EQ(Text("{0}和{1}")("甲", 2).str(), "甲和2");
    EXPECT_EQ(Text("{1:F1} {0:F2}")(2.345f, 0.05).str(), "0.1 2.35");
    EXPECT_EQ(Text("{2} {} {x} {0")("a").str(), "{2} {} {x} {0");
    EXPECT_EQ(Text("{0} day{s}, {1} hour{s}")(1, 21).str(), "1 day, 21 hours");
    const std::pair<const char*, const char*> many[] = {{"Talent Pill", "2 Talent Pills"}, {"Gift Box", "2 Gift Boxes"}, {"Strategy", "2 Strategies"},
        {"Reviving Incense", "2 Reviving Incense"}, {"Firecrackers", "2 Firecrackers"}};
    for (auto& [one, two] : many) EXPECT_EQ(Text("{1} {0}{s}")(one, 2).str(), two);
    EXPECT_EQ(Text("{1} {0}{s}")("Talent Pill", 1).str(), "1 Talent Pill");
    EXPECT_EQ(Text("{0}")("{1}").str(), "{1}");                        // what is filled in isn't filled again
}

TEST(Spoken, SymbolsAndTagsAreSaid) {
    struct Case {
        bool english;
        std::string written, said;
    };
    for (auto& [english, written, said] : std::vector<Case>{
             {false, "暴击率12.5%", "暴击率百分之12.5"},
             {false, "%", ""},
             {false, "攻5%，防10%%", "攻百分之5，防百分之10"},
             {false, "50%和a-b", "百分之50和a减b"},
             {false, "<color=red>红</color> 字", "红，字"},
             {false, "已使用英语 It will take effect. Then 重启", "已使用英语，It will take effect. Then，重启"},
             {false, "云鹤 Wait for \"me\" at 8 120", "云鹤，Wait for \"me\" at 8，120"},
             {false, "攻击+3\n(绑定)", "攻击加3，，绑定，"},
             {false, "走一格。\n红黑交替 ， 行动", "走一格。红黑交替，行动"},          // where a mark stands, none is added
             {true, "<color=#ff0000>12.5%</color>\nnext", "12.5%. next"},
             {true, "8 squares each.\nRed begins", "8 squares each. Red begins"},
         }) {
        Text::english = english;
        EXPECT_EQ(GetRichTextString(ReplaceSymbol(written)), said);
    }
    Text::english = false;
}
