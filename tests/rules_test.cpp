#include "client.hpp"
#include "core/rules.hpp"

#include <gtest/gtest.h>

TEST(Rules, SayWhatThePlayerWants) {
    struct {
        std::vector<std::string> lines;
        std::string text, said;
    } const table[] = {
        {{"{方位}米{名称}=注意！{名称}出现在{方位}米处"}, "北10米世界首领", "注意！世界首领出现在北10米处"},
        {{"{a} meters {b}={b}, {c}!"}, "10 Meters Boss", "Boss,  !"},                       // in any case; an unknown name is a blank
        {{"{a}米{b}处=<{a}|{b}>"}, "北米甲处乙处", "<北|甲处乙>"},
        {{"{a}米{b}={b}"}, "无", "无"},
        {{"攻击{a}击=x"}, "攻击", "攻击"},                                                     // both ends aren't the same place
        {{"玉虚山>大宝剑"}, "敌1玉虚山", "敌1大宝剑"},
        {{"tzsche>tzsch e"}, "nietzsche Tzsche,tzsche", "nietzsche tzsch e,tzsch e"},
        {{"~>…"}, "a~b~", "a…b…"},
        {{"甲=乙", "乙>丙", "甲>丁"}, "甲", "乙"},                                             // a whole text, and nothing more
        {{"甲=乙", "甲=丙"}, "甲", "丙"},
        {{"=x>y", ">a", "墨", "", ";墨=川", "a=", "x=1>2", " ;b=c"}, "=x", "y"},
        {{"a=", "b=c"}, "a", ""},
        {{"x=1>2"}, "x", "1>2"},
        // Broken ones leave the others alone
        {{"{a}=x", "{a}{b}=x", "{a}{b}米=x", "{米=x", "米}=x", "{}=x", "川>河"}, "三米川", "三米河"},
        {{"a>aa", "b>b b"}, "a b", "aa b b"},
    };
    for (auto& [lines, text, said] : table) {
        ReplacementRules rules;
        for (auto& line : lines) rules.add(line);
        EXPECT_EQ(rules.apply(text), said) << lines[0];
    }
    ReplacementRules rules;                             // each feeds the next
    for (char c = '!'; c < '/'; ++c) rules.add(std::string(1, c) + ">" + std::string(50, char(c + 1)));
    EXPECT_LT(rules.apply("!!!!").size(), 20'000u);
}

TEST(Rules, AreReadFromThePlayersFile) {
    auto documents = [](const Client& client) { return client.folder / "Documents/Driftmoor/localization.txt"; };
    struct {
        const char* what;
        std::string content;
        const char* heard;
    } const table[] = {
        {"as some editors write it", "\xEF\xBB\xBF设置>1\r\n功能1>2", "2|"},
        {"with a line that is no text", "功能\xB9\xA6>1\n功能设置>2", "2|文本替换文件localization.txt不能完整读取|"},
        {"empty", "", "功能设置|"},
    };
    Client made({.language = GamePrefs::System::chinese});
    EXPECT_TRUE(std::filesystem::exists(documents(made)));
    for (auto& [what, content, heard] : table) {
        std::ofstream(documents(made), std::ios::binary) << content;
        std::stringstream out;
        Transcript transcript(out);
        transcript.takesTime = false;
        GameEnvironment game({.home = made.folder / "again", .own = made.folder, .language = GamePrefs::System::chinese});
        Script(game, transcript).line("open Setting");
        std::string said;
        for (std::string line; std::getline(out, line);)
            for (auto* kind : {" say 0 ", " queue 1 "})
                if (size_t at = line.find(kind); at != line.npos) said += line.substr(at + std::strlen(kind)) + "|";
        EXPECT_EQ(said, heard) << what;
    }
}

TEST(Speech, TraditionalCharactersAreWhatTheVoiceGets) {
    Client client({.language = GamePrefs::System::traditional});
    auto documents = client.folder / "Documents/Driftmoor";
    std::ofstream(documents / "localization.txt") << "玉虚山>大宝剑\n無塵洞>x";      // rules in either script
    Speech::instance().localization = Localization(documents, client.folder);
    auto said = [&](const char* text) {
        client.out.str("");
        PlayTextSound(text);
        client.game.Update();
        return client.out.str();
    };
    EXPECT_EQ(said("一万个人在台上发ABC,于云后干里面只么"), "0.000 say 0 一萬個人在臺上發ABC,于云后干里面只么\n");
    EXPECT_EQ(said("玉虚山，无尘洞[1]"), "0.000 say 0 大寶劍，x[1 ]\n");
    EXPECT_EQ(Speech::instance().OriginalText, "玉虛山，無塵洞[1]");
    EXPECT_EQ(said("無塵洞"), "0.000 say 0 x\n");
    prefs().TextReplacement = false;
    EXPECT_EQ(said("无尘洞"), "0.000 say 0 無塵洞\n");
}
