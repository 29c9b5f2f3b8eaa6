#include "client.hpp"
#include "economy/purse.hpp"
#include "guild/clan.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "social/red_packets.hpp"

#include <gtest/gtest.h>

TEST(RedPackets, OnlyAPasswordThatCanBeSaidIsSent) {
    const struct { std::string password; int from, masked; std::string why; } cases[] = {
        {"芝麻", 0, 0, "A password has 3 to 10 characters"},
        {"一二三四五六七八九十一", 0, 0, "A password has 3 to 10 characters"},
        {"芝麻开", 0, 0, ""},
        {"芝*开", 0, 0, "The password can't contain *"},
        {"芝麻,开", 0, 0, "The password can't contain ,"},
        {"sesame", 7, 1, "Only characters up to 6 can be the first"},
        {"sesame", 6, 3, ""},
        {"sesame", 6, 4, "Only 3 characters can be hidden"},
    };
    for (auto& row : cases) EXPECT_EQ(PasswordRefusal(row.password, row.from, row.masked).en, row.why) << row.password << row.from << row.masked;
}

TEST(RedPackets, TheGangAnswersWhatThePlayerSends) {
    const struct { int item; std::string keys, request, line; std::string answer; int left; } cases[] = {
        {passwordPacket, "type 芝麻开门\nkey Return\nkey Right\nkey Up\ntype 2\nkey Return\nkey Right\nkey Up\ntype 2\nkey Return", "&Ccount=1&Clength=2", "口令红包，芝**门", "芝麻开门", 0},
        {passwordPacket, "type 芝麻开门\nkey Return\nkey Right\nkey Up\ntype 2\nkey Return", "&Ccount=0&Clength=0", "口令红包，芝麻开门", "芝麻开门", 0},
        {idiomPacket, "type 一帆风顺\nkey Return", "&Type=2&Cipher=", "成语接龙红包，一帆风顺", "顺水推舟", 0},
    };
    for (auto& row : cases) {
        Client client{{.language = GamePrefs::System::chinese}};
        client.heard("clock 2030-03-01T20:30+08:00\nopen Guest\nwait 0.5");
        auto& role = practice().roles.at(home().RoleId);
        role.get<Clan>().gang = 1;
        home<Bag>().SetBagItemNum({role.get<Bag>().Give(row.item, 1)});
        open("ChatHongbao", row.item);
        client.heard("wait 0.2\nkey Right\nkey Up\n" + row.keys + "\nfind 确定发送");
        std::string said = client.heard("key Up\nwait 20");
        EXPECT_NE(client.out.str().find(row.request), std::string::npos) << client.out.str();
        EXPECT_NE(said.find("发送红包成功"), std::string::npos) << said;
        EXPECT_EQ(home<Bag>().GetBagItemNum(row.item), 0);
        auto& lines = home<Chat>()[ChatChannel::gang];
        ASSERT_GE(lines.size(), 2u);
        EXPECT_EQ(lines.back().msg, row.line);
        EXPECT_EQ(lines[lines.size() - 2].msg, row.answer);
    }
}

TEST(RedPackets, AreTakenOnceThoughASlowServerWasAskedTwice) {
    Client client{{.language = GamePrefs::System::chinese}, R"({"disturbances": "delay 1219 8"})"};
    client.heard("clock 2030-03-01T18:30+08:00\nopen Guest\nwait 420");
    i64 had = home<Purse>().HomeCoin;
    std::string said = client.heard("open ChatKq\nkey Ctrl+Right\nkey Ctrl+Right\nwait 0.5\nkey Space\nwait 9\nkey Up\nwait 7.5\nkey Up\nwait 10");
    EXPECT_NE(said.find("恭喜你抢到了"), said.npos) << said;
    EXPECT_GT(home<Purse>().HomeCoin, had);
    EXPECT_EQ(home<Purse>().HomeCoin, practice().roles.at(home().RoleId).get<Purse>().HomeCoin);
}
