#include "client.hpp"

#include "common/messages.hpp"
#include "common/reward.hpp"
#include "core/tell.hpp"
#include "economy/purse.hpp"
#include "practice/practice.hpp"
#include "ui/dialogs.hpp"

#include <gtest/gtest.h>

namespace {
void focus(const char* row) { Say(row, Saying::where); }
void press(const char* row) {
    conductor().acts();
    focus(row);
}
void friendWrites(const char* words) { Say(words, Saying::chat, Channel::chat); }
struct Announcement {
    static constexpr int id = 5002;
    struct Reply { std::string words; u8 inChat; };
};

struct Listening : Client {
    Listening() : Client({.language = GamePrefs::System::chinese}) {
        transcript.takesTime = true;
        heard("open MyWorld\nlisten\nwait 2");
    }
};
}

TEST(Conductor, OneVoiceAtATimeAndAllOfIt) {
    using Step = std::function<void()>;
    const struct {
        const char* what;
        std::vector<std::pair<Step, double>> steps;        // and how long one listens then
        const char* heard;
    } table[] = {
        {"a result comes before the row that has taken the place", {{[] { press("第二行"), Msg("出售成功"); }, 5}}, "出售成功\n第二行\n"},
        {"who goes on hears the new row at once, and the result once more when he rests",
            {{[] { conductor().acts(), Msg("获得一把山行剑，还有一百仙币"); }, 2.5}, {[] { press("下一行"); }, 9}}, "获得一把山行剑，还有一百仙币\n下一行\n获得一把山行剑，还有一百仙币\n"},
        {"of the rows one has passed only the last counts", {{[] { press("甲"), focus("乙"), focus("丙"); }, 3}}, "丙\n"},
        {"who speaks without being asked waits until the other has finished, and what he has brought follows him",
            {{[] { press("很长很长的一行"); }, 1.1}, {[] { PlayTextSound("这是给你的"), Msg("获得一把剑"); }, 9}}, "很长很长的一行\n这是给你的\n获得一把剑\n"},
        {"a friend waits for silence, and for whoever else writes", {{[] { press("行"), friendWrites("在吗"), friendWrites("睡了"); }, 0.9}, {[] { press("又一行"); }, 9}}, "行\n又一行\n在吗\n睡了\n"},
        {"whoever writes to him alone or wants an answer comes first",
            {{[] { press("行"), friendWrites("卖剑"), Say("有人想加你为好友", Saying::news, Channel::chat), friendWrites("买药"),
                conductor().say({.text = "在吗", .kind = Saying::chat, .channel = Channel::chat, .isPersonal = true}); }, 15}},
            "行\n有人想加你为好友\n在吗\n卖剑\n买药\n"},
        {"so is a friend's line",
            {{[] { conductor().say({.text = "小雨说：今晚八点在主城见，别忘了带上药", .kind = Saying::chat, .channel = Channel::chat}); }, 2}, {[] { press("行"); }, 9}},
            "小雨说：今晚八点在主城见，别忘了带上药\n行\n小雨说：今晚八点在主城见，别忘了带上药\n"},
        {"who goes on and on hears what he has earned all the same",
            {{[] { conductor().acts(), PlayTextSound("等一等再听我说"), Msg("升到了二级"); }, 1}, {[] { press("第一行在这里"); }, 1}, {[] { press("第二行在这里"); }, 1}, {[] { press("第三行在这里"); }, 1}, {[] { press("第四行"); }, 3}},
            "等一等再听我说\n第一行在这里\n升到了二级\n第三行在这里\n第四行\n"},
        {"what has waited for a long talk comes before the next row",
            {{[] { conductor().acts(), Msg("成功"), conductor().acts(), PlayTextSound("这个故事很长很长很长很长很长很长很长很长"); }, 4}, {[] { press("行"); }, 9}}, "这个故事很长很长很长很长很长很长很长很长\n成功\n行\n"},
        {"what he has won he hears at rest, though he has pressed on for ten seconds",
            {{[] { conductor().acts(), Report().won({"获得一把山行剑，还有一百仙币", ""}).tell(); }, 1}, {[] { press("第一行"); }, 2.5}, {[] { press("第二行"); }, 2.5}, {[] { press("第三行"); }, 2.5}, {[] { press("第四行"); }, 9}},
            "获得一把山行剑，还有一百仙币\n第一行\n第二行\n第三行\n第四行\n获得一把山行剑，还有一百仙币\n"},
        {"and what the server has announced",
            {{[] { conductor().acts(), serverSays<Announcement>({"服务器将在五分钟后维护，请提前下线", 0}); }, 1.5}, {[] { press("第一行"); }, 2.5}, {[] { press("第二行"); }, 2.5}, {[] { press("第三行"); }, 2.5}, {[] { press("第四行"); }, 9}},
            "服务器将在五分钟后维护，请提前下线\n第一行\n第二行\n第三行\n第四行\n服务器将在五分钟后维护，请提前下线\n"},
        {"a refusal ends no gain", {{[] { conductor().acts(), Report().won({"签到成功！你获得了一百仙币，还有十活跃度", ""}).tell(); }, 1.2}, {[] { conductor().acts(), Refuse("今天已经签到过了"); }, 9}},
            "签到成功！你获得了一百仙币，还有十活跃度\n今天已经签到过了\n签到成功！你获得了一百仙币，还有十活跃度\n"},
        {"nor does any other result", {{[] { conductor().acts(), Report().won({"获得一把山行剑，还有一百仙币", ""}).tell(); }, 1.2}, {[] { conductor().acts(), Msg("装备成功"); }, 9}},
            "获得一把山行剑，还有一百仙币\n装备成功\n获得一把山行剑，还有一百仙币\n"},
        {"whoever cuts off the same words twice isn't told them again",
            {{[] { conductor().acts(), Msg("获得八百仙币四十经验十点活跃度"); }, 1}, {[] { press("第一行"); }, 3}, {[] { press("第二行"); }, 3}, {[] { press("第三行"); }, 3}, {[] { press("第四行"); }, 9}},
            "获得八百仙币四十经验十点活跃度\n第一行\n获得八百仙币四十经验十点活跃度\n第二行\n第三行\n第四行\n"},
        {"a result that has waited for a long talk is told once more, too",
            {{[] { conductor().acts(), PlayTextSound("这个故事很长很长很长很长很长很长很长很长很长很长很长很长很长很长很长很长"), Msg("获得一把山行剑，还有一百仙币"); }, 10}, {[] { press("行"); }, 9}},
            "这个故事很长很长很长很长很长很长很长很长很长很长很长很长很长很长很长很长\n获得一把山行剑，还有一百仙币\n行\n获得一把山行剑，还有一百仙币\n"},
        {"what was cut off comes before what friends have written since, and so does what they wrote before",
            {{[] { conductor().acts(), Msg("获得一把山行剑，还有一百仙币"); }, 1}, {[] { press("行"), friendWrites("今晚八点在主城见，大家都来"); }, 9}, {[] { press("又一行"), friendWrites("别忘了带药"); }, 15}},
            "获得一把山行剑，还有一百仙币\n行\n获得一把山行剑，还有一百仙币\n今晚八点在主城见，大家都来\n又一行\n今晚八点在主城见，大家都来\n别忘了带药\n"},
        {"what nobody has asked for isn't ended by the next result", {{[] { Msg("升到了十级，学会了新招式裂甲"); }, 1.2}, {[] { conductor().acts(), Msg("出售成功"); }, 9}}, "升到了十级，学会了新招式裂甲\n出售成功\n升到了十级，学会了新招式裂甲\n"},
        {"a broadcast lets a friend finish", {{[] { friendWrites("今晚八点在主城见，别忘了带药"); }, 2}, {[] { Say("恭喜小雨抽到了极品神兽", Saying::hint, Channel::chat); }, 15}},
            "今晚八点在主城见，别忘了带药\n恭喜小雨抽到了极品神兽\n"},
        {"nobody talks into a recording: his line comes once more behind it",
            {{[] { friendWrites("今晚八点在主城见，别忘了带药"); }, 2}, {[] { game().routines.start([]() -> Routine { co_await CreateDialog({.words = "客官好", .spoken = false}); }()); }, 3},
                {[] { screens().Top()->close(); }, 9}}, "今晚八点在主城见，别忘了带药\n今晚八点在主城见，别忘了带药\n"},
        {"a blow in a battle is no answer: it ends nothing that was",
            {{[] { conductor().acts(), Msg("自动朗读伤害已开启，你是我九"); }, 1}, {[] { press("行"), conductor().say({.text = "我三攻敌一", .kind = Saying::brought, .channel = Channel::chat, .answersNobody = true}); }, 9}},
            "自动朗读伤害已开启，你是我九\n行\n我三攻敌一\n自动朗读伤害已开启，你是我九\n"},
        {"what he was answered isn't told again once the other side has moved",
            {{[] { conductor().acts(), Refuse("请先等待对方选择"); }, 1}, {[] { press("行"); }, 0.3}, {[] { PlayTextSound("三个四", Channel::chat); }, 9}}, "请先等待对方选择\n行\n三个四\n"},
        {"what isn't told on in a battle keeps nobody silent who fights there",
            {{[] { conductor().say({.text = "恭喜小雨抽到了极品神兽，大家快去祝贺她", .kind = Saying::hint, .channel = Channel::chat}); }, 2}, {[] { press("行"), game().isInBattle = true; }, 0.5},
                {[] { conductor().say({.text = "我来打敌一", .kind = Saying::chat, .channel = Channel::chat, .isUrgent = true}); }, 9}},
            "恭喜小雨抽到了极品神兽，大家快去祝贺她\n行\n我来打敌一\n"},
        {"Escape ends all that was asked for", {{[] { press("行"), Msg("成功"), Msg("又成功"), StopTextSoundPlay(); }, 5}}, ""},
    };
    for (auto& [what, steps, heard] : table) {
        Listening client;
        std::string all;
        for (auto& [step, seconds] : steps) {
            step();
            client.out.str("");
            client.script.line("wait " + std::to_string(seconds));
            for (std::string line; std::getline(client.out, line);)
                if (size_t at = std::min(line.find(" say "), line.find(" queue ")); at != line.npos) all += line.substr(line.find(' ', at + 1) + 3) + "\n";
            client.out.clear();
        }
        EXPECT_EQ(all, heard) << what;
    }
}

TEST(Conductor, ARecordingTakesTheVoicesPlaceInsteadOfLyingOverIt) {
    Listening client;
    press("很长很长很长很长的一行");
    client.script.line("wait 1");
    conductor().acts();
    Tell("Voice/Wine/shiyongchenggong", "使用成功");
    client.script.line("wait 0.1");
    EXPECT_FALSE(platform().speaking(0));
    EXPECT_TRUE(conductor().isSpeaking());
}

TEST(Conductor, WhoTurnsSpeechOffHearsHowToGetItBack) {
    Listening client;
    press("手势操作选择框");
    client.script.line("wait 0.1");
    conductor().acts();
    prefs().GestureEnable = false;
    TellSilence();
    Say("未选择", Saying::where);
    client.script.line("wait 1");
    EXPECT_TRUE(platform().speaking(0));
}

TEST(Conductor, NothingPilesUp) {
    Listening client;
    for (int level = 2; level < 8; ++level) {
        conductor().acts();
        MsgLatest(Text("长春功升到了{0}级，下一级需要一百仙币")(level));
        conductor().acts();
        Report().money(Currency::coins, 100).tell();
        client.script.line("wait 0.3");
    }
    std::string heard = client.heard("listen");
    EXPECT_EQ(heard, "长春功升到了7级，下一级需要一百仙币\n");

    for (int level = 2; level < 5; ++level) {
        client.script.line("wait 0.1");
        conductor().acts();
        Report().money(Currency::coins, 100).level("攻击修炼升到了{0}级", level).tell();
    }
    EXPECT_EQ(client.heard("wait 9"), "获得300仙币，攻击修炼升到了4级\n");

    for (const char* score : {"5比8，我们落后。", "15比8，我们领先。", "27比8，我们领先。"}) {
        conductor().acts();
        practice().visits.front().role->tell<Notice>({score});
        client.script.line("wait 0.3");
    }
    EXPECT_EQ(client.heard("wait 9"), "27比8，我们领先。\n");
}
