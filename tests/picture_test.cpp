#include "client.hpp"

#include "core/captions.hpp"
#include "core/prefs.hpp"
#include "player.hpp"
#include "ui/coaching.hpp"
#include "ui/dialogs.hpp"
#include "ui/layout.hpp"

#include <gtest/gtest.h>

namespace {
struct Long : GameBase {
    explicit Long(int count) {
        for (int i = 1; i <= count; ++i) elements.Plain("row " + std::to_string(i) + ".");
    }
};

std::string seen(Tile::Look look) {                     // words that stand in the picture, a row each
    std::string all;
    for (auto& spot : Layout::instance().spots(*screens().Top()))
        if (spot.tile.look == look) all += spot.tile.text + (spot.tile.focused ? "*\n" : "\n");
    return all;
}
}

TEST(Picture, AListSaysThatItGoesOn) {
    const struct {
        int rows;
        const char* more;
    } cases[] = {{10, ""}, {40, "↓ 33 more\n"}};          // ten stand closer
    for (auto& [rows, more] : cases) {
        Client client;
        prefs().GraphicsEnable = true;
        screens().LoadScene<Long>(rows);
        client.heard("wait 0.1");
        EXPECT_EQ(seen(Tile::more), more);
        if (!*more) continue;
        client.heard("tap ↓");
        EXPECT_EQ(seen(Tile::more), "↑ 7 more\n↓ 26 more\n");
        EXPECT_TRUE(seen(Tile::row).starts_with("row 8.\n"));
    }
}

TEST(Picture, AMessageHidesNeitherTheMarkedRowNorTheOneThatItNames) {
    for (bool isTold : {true, false})
        for (int marked : {1, 6, 9})
            for (int named : {1, 5, 9}) {
                Client client;
                prefs().GraphicsEnable = true;
                screens().LoadScene<Long>(9);
                for (int row = 1; row < marked; ++row) client.heard("key Right");
                prefs().GestureEnable = isTold;
                client.heard("wait 0.1");
                std::string row = "row " + std::to_string(named) + ".";
                Captions::instance().show("Go to " + row);
                EXPECT_NE(seen(Tile::caption), "");
                EXPECT_NE(seen(Tile::row).find(row), std::string::npos) << marked << " " << named;
                EXPECT_NE(seen(Tile::row).find("*"), std::string::npos) << marked << " " << named;
            }
}

TEST(Picture, WhatOneWritesStandsThereWhole) {
    const std::string half = "Does anybody come to the cold pool with me tonight? ";
    Client client;
    prefs().GraphicsEnable = true;
    struct Form : GameBase {
        Form() { elements.Input("message", message), elements.Input("password", password); }
        Entry message, password{.hidden = true};
    };
    screens().LoadScene<Form>();
    client.heard("key Up\ntype " + half + "\ntype " + half);
    EXPECT_EQ(seen(Tile::heard), half + half + "▏\n");
    client.heard("key Tab\ntype abc");
    EXPECT_EQ(seen(Tile::heard), "•••▏\n");
}

TEST(Picture, TheHeadNamesWhoSpeaksNow) {
    Client client;
    prefs().GraphicsEnable = true;
    client.game.routines.start([]() -> Routine {
        co_await CreateDialog({.words = "Go to my sister.", .options = {{"I will"}}, .speaker = "Elder"});
        co_await CreateDialog({.words = "Welcome.", .options = {{"Thanks"}}, .speaker = "Sister"});
    }());
    client.heard("wait 0.1");
    EXPECT_EQ(seen(Tile::title), "‹  Elder\n");
    client.heard("key Right\nkey Up\nwait 0.1");
    EXPECT_EQ(seen(Tile::title), "‹  Sister\n");
}

TEST(Picture, WhoeverPlaysWithAMouseIsToldSo) {
    const Text how{"请按上光标", "Press Up"};
    for (bool isMouse : {true, false}) {
        Client client;
        client.game.Update({.touches = {{.id = 1, .x = 600, .y = 300, .phase = Touch::Began, .isMouse = isMouse}}});
        EXPECT_EQ(Coached(how).en, isMouse ? "Click it" : "Swipe up");
        client.heard("key Right");
        EXPECT_EQ(Coached(how).en, "Press Up");
    }
}

TEST(Picture, TheFieldsBesideTheHeadWalkAndTurn) {
    Client client;
    prefs().GraphicsEnable = true;
    client.heard("open Guest\nopen MyWorld\nwait 3");
    for (bool turns : {false, true}) {
        auto [at, heading] = std::pair(home().at, home().heading);
        float x = turns ? 1100 : 700;
        for (float up : {0.0f, 30.0f}) client.game.Update({.touches = {{.id = 1, .x = x + up, .y = 680 + up, .phase = up ? Touch::Moved : Touch::Began, .isMouse = true}}});
        client.heard("wait 1");
        client.game.Update({.touches = {{.id = 1, .x = x, .y = 700, .phase = Touch::Ended, .isMouse = true}}});
        EXPECT_EQ(distance(at, home().at) > 1, !turns);
        EXPECT_EQ(home().heading != heading, turns);
    }
}
