#include "client.hpp"
#include "guild/news.hpp"

#include <gtest/gtest.h>

using namespace std::chrono;

TEST(GangNews, EventsAreWalkedAndTheirTimeIsAsked) {
    Client client({.language = GamePrefs::System::chinese});
    auto evening = sys_days(2030y / March / 1) + 20h + 5min;
    screens().LoadScene<GangNewsLayer>(GangNews{1, 1, {{evening, "甲加入了帮派"}, {evening + 1h, "乙离开了帮派"}}});
    EXPECT_EQ(client.heard("key Up\nkey Right\nkey Up\nkey Down\nkey Right\nkey Right\nkey Up\nkey Right\nkey Up"),
        "甲加入了帮派\n乙离开了帮派\n03月01日21时05分\n帮派事件列表，共2项\n第1页，共1页\n"
        "上一页按钮\n已经是第一页了\n下一页按钮\n已经是最后一页了\n");
}
