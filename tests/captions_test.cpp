/*
 * Drives broadcasts and region names through a chinese or default Client and checks what is heard,
 * shown and queued, and when. The captions live in a singleton, so tests reach them through free
 * functions while a Client exists.
 */
#include "client.hpp"

#include "core/captions.hpp"

#include <gtest/gtest.h>

TEST(Captions, BroadcastsBringTheirSound) {
    struct {
        const char *line, *heard;
    } const table[] = {
        {"甲\n乙", "0.000 sound Sound/Game/guangboxiaoxi|0.000 show 甲：乙|0.022 queue 1 甲，乙|"},
        {"恭喜@BGM = :2QWE", "0.000 sound Sound/GuZheng/10|0.000 show 恭喜|0.022 queue 1 恭喜|0.378 sound Sound/GuZheng/11|0.756 sound Sound/GuZheng/12|"},
        // Sharps, two strings together, half a beat
        {"琴@BGM = :Z+X++CIV_Z", "0.000 sound Sound/GuZheng/0|0.000 show 琴|0.022 queue 1 琴|0.511 sound Sound/GuZheng/1 ×1.059|"
                                "1.022 sound Sound/GuZheng/2 ×1.122|1.022 sound Sound/GuZheng/3|1.289 sound Sound/GuZheng/0|"},
        {"许愿@BGM = yanhua_1", "0.000 sound Sound/Wish/yanhua_1|0.000 show 许愿|0.022 queue 1 许愿|"},
        {"许愿@BGM = ../../secret", "0.000 sound Sound/Game/guangboxiaoxi|0.000 show 许愿|0.022 queue 1 许愿|"},
    };
    for (auto& [line, heard] : table) {
        Client client({.language = GamePrefs::System::chinese});
        // Drops what startup printed, so the transcript holds only the broadcast.
        client.out.str("");
        BroadMsg(line);
        client.script.line("wait 2");
        std::string lines = client.out.str();
        std::ranges::replace(lines, '\n', '|');
        EXPECT_EQ(lines, heard) << line;
    }
}

TEST(Captions, BroadcastsComeOneAfterTheOther) {
    Client client({.language = GamePrefs::System::chinese});
    for (auto* line : {"一", "二", "三"}) BroadMsg(line);
    // The urgent line overtakes 二 and 三 but doesn't cut off 一, which has already begun.
    BroadMsg("急", true);
    EXPECT_EQ(client.heard("wait 1"), "一\n");
    EXPECT_EQ(client.heard("wait 7"), "急\n二\n三\n");
}

TEST(Captions, ARegionThatIsSaidStandsThereOnce) {
    Client client;
    Captions::instance().shown.clear();
    for (const Text& region : {Text("m1"), Text("m2")}) {
        PlayQueueTextSound(region);
        ShowRegionName(region);
        // Nothing is cleared between rounds, so m2 must also replace m1.
        EXPECT_EQ(Captions::instance().shown.size(), 1u);
    }
}
