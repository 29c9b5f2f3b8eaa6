#include "client.hpp"

#include <gtest/gtest.h>

namespace {
// What fingers do, tick by tick: "." they rest, "lrud" they move, " " they are off the screen, "x" the window is lost.
struct Motion {
    const char* what;
    std::string ticks;
    const char* codes;
    int count = 1, late = 0;                // how many; ticks by which the last one comes later
    float y = 180, step = 30;
};

std::string codes(const Motion& motion) {
    TouchInput touch;
    std::string heard;
    float x = 640, y = motion.y;
    bool down = false;
    int tick = 100;
    for (char sign : motion.ticks + std::string(20, ' ')) {
        bool on = std::strchr(".lrud", sign);
        x += sign == 'l' ? -motion.step : sign == 'r' ? motion.step : 0;
        y += sign == 'd' ? -motion.step : sign == 'u' ? motion.step : 0;
        std::vector<Touch> now;
        for (int id = 0; id < motion.count; ++id) {
            bool comes = (id == motion.count - 1 && motion.late) ? tick == 100 + motion.late : on && !down;
            if (comes) now.push_back({id, x + 60 * float(id), y, Touch::Began});
            else if (on && std::strchr("lrud", sign)) now.push_back({id, x + 60 * float(id), y, Touch::Moved});
            else if (!on && down && sign == ' ') now.push_back({id, x + 60 * float(id), y, Touch::Ended});
        }
        touch.Update(double(++tick) / Clock::ticksPerSecond, now, sign == 'x');
        if (touch.gesture) heard += (heard.empty() ? "" : " ") + std::to_string(touch.gesture);
        down = on;
    }
    return heard;
}
std::string rest(double seconds) { return std::string(size_t(seconds * Clock::ticksPerSecond), '.'); }
}

TEST(Touch, FingersBecomeCodes) {
    const Motion table[] = {
        {"a swipe", ".rrrrr", "101"},
        {"in the upper half, with two fingers", ".lllll", "1200", 2, 0, 540},
        {"with three", ".uuuuu", "302", 3},
        {"with four", ".rrrrr", "", 4},
        {"round a corner", ".dddddlllll", "110"},
        {"round a corner with two", ".lllllddddd", "204", 2},
        {"there and back", ".uuuuudddd", "115"},
        {"the second finger comes too late", ".........rrrrr", "", 2, 8},
        {"too short", ".rrrr", "", 1, 0, 180, 5},
        {"just long enough", ".rrrrr", "101", 1, 0, 180, 5},
        {"too slow", "." + std::string(27, 'r'), "", 1, 0, 180, 4},
        {"a tap", "..", ""},
        {"two taps", "..   ..", "132"},
        {"two taps that are two", ".." + std::string(15, ' ') + "..", ""},
        {"three taps", "..   ..   ..", "133"},
        {"two taps and at once a swipe", "..   ..  .rrrr", "101"},
        {"two taps with two fingers", "..   ..", "232", 2},
        {"held and lifted", rest(0.6), "134 135"},
        {"held and dragged away", rest(0.6) + "rr", "134 136"},
        {"a tap, then held", "..   " + rest(0.6), "137 138"},
        {"two taps, then held", "..   ..   " + rest(0.6), "140 141"},
        {"a swipe that rests", ".rrrrr" + rest(0.7), "117"},
        {"a swipe that is cancelled", ".rrrrrx", ""},
        {"a hold that is cancelled", rest(0.6) + "x", "134 136"},
    };
    for (auto& motion : table) EXPECT_EQ(codes(motion), motion.codes) << motion.what;
}

namespace {
struct Chess : GameBase {                                       // a board below, two rows above
    Chess() : GameBase(2) {
        for (int i = 0; i < 32; ++i) elements.Plain(std::string(1, char('a' + i % 8)) + std::to_string(i / 8 + 1));
        elements.Columns(8);
        for (auto* name : {"red", "black"}) upper.root.Plain(name);
    }
};
}

TEST(Touch, AFingerReadsWhatIsDrawnThere) {
    const struct {
        bool drawn;
        const char *place, *heard;
    } table[] = {
        {false, "10 350", "a1\n"}, {false, "1270 10", "h4\n"}, {false, "200 100", "b3\n"},        // nothing drawn: the board fills its half
        {false, "640 700", "red\n"}, {false, "640 400", "black\n"},
        {true, "640 700", ""}, {true, "640 600", "red\n"}, {true, "640 100", ""},                   // the head, the first row, the foot
        {true, "620 250", "d4\n"},
    };
    for (auto& [drawn, place, heard] : table) {
        Client client;
        prefs().IsTouchTts = true;
        prefs().GraphicsEnable = drawn;
        screens().LoadScene<Chess>();
        client.heard("wait 0.1");
        EXPECT_EQ(client.heard(std::string("touch 1 ") + place + "\nwait 1\nlift 1\nwait 1"), heard) << place << (drawn ? ", drawn" : "");
    }
}

TEST(Touch, TwoFingersScrollWhatOneReads) {
    struct Long : GameBase {
        Long() { for (int i = 1; i <= 40; ++i) elements.Plain(std::to_string(i)); }
    };
    Client client;
    prefs().IsTouchTts = true;
    screens().LoadScene<Long>();
    const std::string read = "touch 1 640 10\nwait 1\nlift 1\nwait 1";
    int before = std::atoi(client.heard(read).c_str());
    client.heard("touch 1 600 100\ntouch 2 700 100\nwait 0.7\ntouch 1 600 300\ntouch 2 700 300\nwait 0.1");
    EXPECT_NE(client.out.str().find("sound Sound/System/list"), std::string::npos);
    client.heard("lift 1\nlift 2\nwait 0.5");
    EXPECT_GE(std::atoi(client.heard(read).c_str()), before + 3);
}

TEST(Touch, AllThatAFingerMovesInATickCounts) {
    Client client;
    TouchMove strip{"strip"};
    for (auto touches : {std::vector<Touch>{{1, 1100, 100, Touch::Began}}, {{1, 1090, 100, Touch::Moved}, {1, 1080, 100, Touch::Moved}}}) strip.hear(touches, [](auto&) { return true; });
    EXPECT_EQ(strip.finger->slid, -20);
}
