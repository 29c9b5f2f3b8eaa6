#include "client.hpp"
#include "platform/recording.hpp"
#include "platform/stretches.hpp"
#include "platform/voice.hpp"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace {
std::string spoken(const std::string& text, bool english = false) {       // the words of each voice
    std::string all;
    for (auto& part : stretches(text, english)) all += (part.chinese ? "中" : "英") + part.text + "|";
    return all;
}
}

TEST(Stretches, EachVoiceGetsWhatItSaysRight) {
    struct {
        const char *text, *chinese, *english;           // in a game of that language; the second only where it differs
    } const table[] = {
        {"3", "中三|", "英3|"},
        {"获得Sword 3个，HP 12点", "中获 de2 |英Sword |中三个，|英HP |中十二点|", nullptr},
        {"玉虚山 3 people", "中玉虚山 三 |英people|", "中玉虚山 |英3 people|"},
        {"买1,234,567个", "中买 yi4 百二十三万四千五百六十七个|", nullptr},
        {"价10086，100000000，10，110，2000010", "中价 yi2 万零八十六， yi2 亿，十， yi4 百 yi1 十，二百万零 yi1 十|", nullptr},
        {"率12.5%，差-3，第3-5页", "中率百分之十二点五，差减三，第三到五页|", nullptr},
        {"3减8等于-5，-5乘以-2", "中三减八等于负五，负五乘以负二|", nullptr},
        {"2030年2个，第2个，2030-03-01 00:05", "中二零三零年两个，第二个，二零三零年三月 yi1 日 零零，零五|", nullptr},
        {"1个，第1个，1天，1级，不用，看一看", "中 yi2 个，第壹个， yi4 天，壹级， bu2 用，看 yi5 看|", nullptr},
        {"2小时，第2回合，10点2分，二分之一，22000，从1到2", "中两小时，第二回合，十点二分，二分之一，两万二千，从壹到二|", nullptr},
        {"03月01日16点00分，0点0分，12时05分", "中三月壹日十六点整，零点整，十二时零五分|", nullptr},
        {"加5.0%，10.0元，1.0.3版", "中加百分之五，十元， yi1 点零点三版|", nullptr},
        {"验证码482913，手机：1234", "中验证码四 八 二 九 壹 三，手机：壹 二 三 四|", nullptr},            // to be typed
        {"ID900007，男", "英ID|中九 零 零 零 零 七，男|", nullptr},
        {"角色ID：1042", "中 jue2 色|英ID：|中壹 零 四 二|", nullptr},
        {"Yun He, ID 9000, 20 coins", nullptr, "英Yun He, ID 9 0 0 0, 20 coins|"},
        {"选择棋子/走棋，升为队长按钮，清空当前", "中选择棋子，走棋，升 wei2 队 zhang3 按钮，清 kong1 当前|", nullptr},       // the longest word counts
        {"为什么吃，床前才到灶边", "中 wei4 什么吃，床前才到灶边|", nullptr},             // none of these is a Traditional character
        {"恭喜你浏览，冠冕", "中恭 xi3 你浏 lan3 ， guan1  mian3 |", nullptr},                 // else with a syllable too many
        {"血气80/120，03-05 20:30", "中血气八十，共 yi4 百二十，三月五日 二十，三十|", nullptr},
        {"EP 3/5, Lv.4 VIP, 2x", nullptr, "英rage 3 of 5, level 4 V I P, 2 times|"},
        {"No. 5 item? No. Listen", nullptr, "英number 5 item? No. Listen|"},
        {"03-05 20:00, 10:05, 2030-03-01, 3-5, 960*540", nullptr, "英March 5, 20 o'clock, 10 oh 5, March 1, 2030, 3 to 5, 960 by 540|"},
        {"选择框,未选择(绑定)！攻击+3", "中选择 kuang4 ，未选择(绑定)！攻击加三|", nullptr},
        {"hello,world: a", "英hello, world: a|", nullptr},
        {"音乐和快樂，音樂，银行里进行，地图", "中音 yue4 和快乐，音 yue4 ，银 hang2 里进 xing2 ， di4 图|", nullptr},
        {"ＡＢ１００％", "英AB100%|", nullptr},
        {"，", "中逗号 |", "英comma |"},
        {" ", "中 kong4 格 |", "英space |"},
        {"？？？", "中问号 |", "英question mark |"},
    };
    for (auto& [text, chinese, english] : table) {
        if (chinese) EXPECT_EQ(spoken(text), chinese);
        if (english) EXPECT_EQ(spoken(text, true), english);
    }
}

TEST(Espeak, TextsOfOthersAreOnlyText) {
    struct {
        const char* what;
        std::string text;
        double shortest, longest;                       // seconds of speech
    } const table[] = {
        {"markup", "<speak><voice name='ru'>a</voice><audio src='/etc/passwd'/></speak>", 1, 9},
        {"a command for a hundred times the speed", "\x01" "9000S one two three four five six", 1.5, 3},
        {"phonemes", "[[[h@loU]]]", 0.3, 2},
        {"an argument", "--help", 0.2, 1},
        {"a file to write", "-w /tmp/driftmoor-written", 0.5, 4},
        {"half a pair of surrogates, broken and overlong bytes", "\xED\xA0\x80" "a\xFF\xE4\xBD\xC0\xAF", 0.1, 0.6},
        {"nothing but such bytes", "\xED\xA0\x80\xFF", 0, 0},
        {"emoji", "😀👍🏻", 0.3, 3},
        {"marks upon marks", "a" + std::string(3000, '\xCC') , 0.1, 0.6},
        {"ten thousand characters", std::string(10'000, 'a'), 5, 1e9},
        {"ten thousand changes of language", [] { std::string text; for (int i = 0; i < 5000; ++i) text += "a好"; return text; }(), 5, 1e9},
    };
    std::filesystem::remove("/tmp/driftmoor-written");
    Espeak espeak;
    for (auto& [what, text, shortest, longest] : table) {
        double seconds = 0;
        auto reading = espeak.read(text, {.english = true});
        while (seconds < 6) {                           // of the long ones the rest is never read
            auto piece = reading->next();
            if (!piece) break;
            if (piece->rate) seconds += double(piece->samples.size()) / piece->rate;
        }
        EXPECT_GE(seconds, shortest) << what;
        EXPECT_LE(seconds, longest) << what;
    }
    EXPECT_FALSE(std::filesystem::exists("/tmp/driftmoor-written"));
}

TEST(Speech, ASentenceIsHeardAtOnceAndWhole) {
    for (auto [language, element] : {std::pair{GamePrefs::System::chinese, "声音设置"}, {GamePrefs::System::english, "Sound Settings"}}) {
        Client client({.language = language});
        prefs().MuteAllSound = true;                    // speech stays
        ApplyVolumes();
        client.heard("open Setting\nfind " + std::string(element));
        client.transcript.record(client.folder / "heard.wav");
        client.heard("wait 0.5\nkey Left\nkey Right\nwait 2");
        client.transcript.record(client.folder / "rest.wav");                   // so the first file is whole
        auto heard = readSound(client.folder / "heard.wav").value();
        auto at = [&](auto sample) { return double(sample - heard.data.begin()) / 2 / heard.rate - 0.5; };
        auto loud = [](short sample) { return std::abs(sample) > 300; };
        auto first = std::ranges::find_if(heard.data, loud), last = std::find_if(heard.data.rbegin(), heard.data.rend(), loud).base();
        EXPECT_LT(at(first), 0.06) << element;
        EXPECT_GT(at(last), 0.6) << element;
        EXPECT_LT(at(last), 1.5) << element;
        EXPECT_LT(std::ranges::max(heard.data), 30000) << element;
    }
}

namespace {
// Another program's speech-dispatcher, in few words.
class Speechd {
public:
    std::atomic<bool> deaf = false;                     // takes what it is told and never answers
    std::atomic<int> cancelled = 0;

    Speechd() {
        std::filesystem::remove(path);
        sockaddr_un address{AF_UNIX, {}};
        std::ranges::copy(path, address.sun_path);
        if (bind(door, reinterpret_cast<sockaddr*>(&address), sizeof address) || listen(door, 5)) throw std::runtime_error("no socket");
        setenv("SPEECHD_ADDRESS", ("unix_socket:" + path).c_str(), 1);
        host = std::thread([this] {
            for (int line; (line = accept(door, nullptr, nullptr)) >= 0;) {
                std::lock_guard lock(mutex);
                lines.push_back(line);
                guests.emplace_back([this, line] { serve(line); });
            }
        });
    }
    ~Speechd() {
        shutdown(door, SHUT_RDWR);
        host.join();
        hangUp();
        for (auto& guest : guests) guest.join();
        for (int line : lines) close(line);
        close(door);
        std::filesystem::remove(path);
        unsetenv("SPEECHD_ADDRESS");
    }
    void hangUp() {
        std::lock_guard lock(mutex);
        for (int line : lines) shutdown(line, SHUT_RDWR);
    }
    bool heard(const std::string& text) {
        std::lock_guard lock(mutex);
        return std::ranges::count(texts, text);
    }

private:
    std::string path = std::filesystem::temp_directory_path() / ("driftmoor-speechd-" + std::to_string(getpid()));
    int door = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    std::mutex mutex;
    std::vector<std::string> texts;
    std::vector<int> lines;
    std::vector<std::thread> guests;
    std::thread host;

    void serve(int line) {
        auto say = [&](const std::string& answer) { send(line, answer.data(), answer.size(), MSG_NOSIGNAL); };
        std::string all;
        bool text = false;
        for (char c; recv(line, &c, 1, 0) == 1;) {
            all += c;
            if (!all.ends_with("\r\n") || (text && all != ".\r\n" && !all.ends_with("\r\n.\r\n"))) continue;
            std::string asked = std::exchange(all, "");
            if (deaf) continue;
            if (text) {
                std::lock_guard lock(mutex);
                texts.push_back(asked.substr(0, asked.size() - 5));
                text = false;
                say("225-7\r\n225 OK MESSAGE QUEUED\r\n701-7\r\n701-1\r\n701 BEGIN\r\n");
                if (!texts.back().starts_with("long")) say("702-7\r\n702-1\r\n702 END\r\n");
            } else if (asked.starts_with("SPEAK")) {
                text = true;
                say("230 OK RECEIVING DATA\r\n");
            } else if (asked.starts_with("LIST SYNTHESIS")) say("249-Olga\tru-RU\tnone\r\n249-Bob\ten-US\tnone\r\n249 OK VOICE LIST SENT\r\n");
            else if (asked.starts_with("LIST")) say("250-espeak-ng\r\n250-Baba\r\n250 OK MODULE LIST SENT\r\n");
            else if (asked.starts_with("CANCEL")) {
                ++cancelled;
                say("210 OK CANCELED\r\n703-7\r\n703-1\r\n703 CANCELED\r\n");
            } else say("200 OK\r\n");
        }
    }
};

bool within(double seconds, auto holds) {
    auto ends = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    for (; std::chrono::steady_clock::now() < ends; std::this_thread::sleep_for(std::chrono::milliseconds(1)))
        if (holds()) return true;
    return false;
}
}

TEST(Voice, WhenAnEngineIsGoneTheNextOneSpeaks) {
    Speechd speechd;
    Mixer mixer(std::filesystem::temp_directory_path());
    {
        Voice voice(mixer);
        ASSERT_TRUE(within(20, [&] { return voice.engines().size() == 2; }));                // ours is named once
        voice.manner(0, {.engine = "Baba"});
        voice.speak(0, true, "at first ours speaks");                                       // nobody waits for a connection
        ASSERT_TRUE(within(20, [&] {
            voice.speak(0, true, ".long\r\n.\r\nQUIT");
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            return speechd.heard("..long  .  QUIT");
        }));
        voice.speak(0, true, "long");
        EXPECT_TRUE(within(20, [&] { return speechd.heard("long"); }));
        voice.speak(0, true, "next");
        EXPECT_TRUE(within(20, [&] { return speechd.heard("next") && speechd.cancelled; }));
        voice.speak(0, true, "你好");                   // Baba has no Chinese
        EXPECT_TRUE(within(20, [&] { return mixer.speaking(0) > 0; }));
        EXPECT_EQ(voice.replaced(), "");

        speechd.hangUp();
        voice.speak(0, true, "ours again");
        EXPECT_TRUE(within(20, [&] { return mixer.speaking(0) > 0; }));
        voice.hush(0);
        std::string told;
        EXPECT_TRUE(within(20, [&] { return !(told = voice.replaced()).empty(); }));
        EXPECT_EQ(told, "Baba");
        voice.speak(0, true, "and again");
        EXPECT_TRUE(within(20, [&] { return mixer.speaking(0) > 0; }));
        EXPECT_EQ(voice.replaced(), "");
        std::this_thread::sleep_for(std::chrono::milliseconds(1100));
        EXPECT_TRUE(within(20, [&] { return voice.engines().size() == 2; })) << "whoever opens the settings finds it again";
        voice.manner(0, {.engine = "Baba"});
        EXPECT_TRUE(within(20, [&] {
            voice.speak(0, true, "back");
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            return speechd.heard("back");
        }));
    }
    {
        speechd.deaf = true;
        Voice voice(mixer);
        voice.manner(0, {.engine = "Baba"});
        voice.speak(0, true, "It may hang");
        EXPECT_TRUE(within(1, [&] { return mixer.speaking(0) > 0; }));
        speechd.deaf = false;
    }
    std::string programs = std::getenv("PATH");
    setenv("PATH", "/nowhere", 1);
    {
        Voice voice(mixer);
        voice.speak(0, true, "espeak-ng is missing");
        EXPECT_TRUE(within(20, [&] { return speechd.heard("espeak-ng is missing"); }));
        EXPECT_TRUE(within(20, [&] { return voice.replaced() == "espeak-ng"; }));
    }
    setenv("PATH", programs.c_str(), 1);
}

TEST(Voice, ItIsKnownWhenAWordHasEnded) {
    Mixer mixer(std::filesystem::temp_directory_path());
    Voice voice(mixer);
    std::vector<float> frames(2 * 512);
    voice.speak(0, true, "one two three");
    EXPECT_TRUE(voice.speaking(0) && !voice.speaking(1));
    EXPECT_TRUE(within(20, [&] {
        mixer.render(frames);                           // faster than it is heard
        return !voice.speaking(0);
    }));
    voice.speak(0, true, std::string(3000, '8'));
    ASSERT_TRUE(within(20, [&] { return mixer.speaking(0) > 0; }));
    voice.speak(1, true, "four");
    EXPECT_TRUE(within(1, [&] { return !voice.speaking(0) && mixer.speaking(1); })) << "nobody follows two voices";
}
