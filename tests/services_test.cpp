#include "client.hpp"
#include "game/feature.hpp"
#include "platform/log.hpp"
#include "player.hpp"
#include "service/activity_log.hpp"
#include "social/chat.hpp"
#include "web_server.hpp"

#include <gtest/gtest.h>

namespace {
std::string config(const std::string& key, const WebServer& server, const std::string& more = "") {
    return R"({")" + key + R"(": ")" + server.address() + "\"" + more + "}";
}
std::string body(const std::string& request) { return request.substr(request.find("\r\n\r\n") + 4); }
}

TEST(Report, CarriesWhatThePlayerChose) {
    WebServer server({{"/game/Report/SubmitReport", {R"({"code":1})"}}});
    Client client({.language = GamePrefs::System::chinese}, config("web", server));
    home().RoleId = 1001;
    home().RoleName = "墨";
    home<Chat>()[ChatChannel::team] = {{.senderId = 2002, .msg = "走开"}, {.senderId = 2003, .msg = "你好"}, {.senderId = 2002, .msg = "12", .type = ChatInfo::voice}};
    home<Chat>()[ChatChannel::servers] = {{.senderId = 2002, .msg = "\"滚\""}};
    client.heard("open Setting\nopen Report 2002|小 明\nfind 举报原因\nkey Up\nkey Right\nkey Up\nkey Down");
    EXPECT_EQ(client.heard("find 提交\nkey Up"), "附加说明输入框，点击输入\n聊天证据列表，共2项\n提交按钮\n请选择聊天证据\n");
    EXPECT_EQ(client.heard("key Left\nkey Up\nkey Right\nkey Up\nkey Down\nkey Right\nkey Up\nuntil 感谢"),
        "聊天证据列表，共2项\n未选择队伍：走开\n未选择跨服：\"滚\"\n已选择\n聊天证据列表，共2项\n提交按钮\n刚刚有人举报过此人，感谢您的反馈\n功能设置\n");
    EXPECT_EQ(body(server.asked()),
        R"({"game":3,"userid":1001,"username":"墨","targetid":2002,"targetname":"小 明","serverId":0,"reason":1,"explain":"","evidence":["跨服：\"滚\""]})");
    EXPECT_FALSE(screens().find("Report"));
}

TEST(Feedback, AnswersThatAreNone) {
    WebServer server({{"/game/GuestBook/Add", {"<html>"}}});
    Client client({.language = GamePrefs::System::chinese}, config("web", server));
    home().RoleName = "墨";
    const std::string submit = "find 提交\nkey Up\nuntil ";
    client.heard("open Feedback\nfind 反馈内容\nkey Up\ntype 一二三四五六七八九十一二三四五\nkey Return");
    for (auto& [answer, heard] : std::map<std::string, std::string>{
             {R"({"code":120})", "120秒后才能继续提交\n"},
             {R"({"code":"x"})", "网络连接失败，服务器的回答无法理解\n"},
             {R"([])", "网络连接失败，服务器的回答无法理解\n"},
             {R"({"code":-1})", "今日提交次数已达上限，请明天再来\n"},
         }) {
        server.change("/game/GuestBook/Add", {answer});
        std::string said = client.heard(submit + heard);
        EXPECT_TRUE(said.ends_with(heard)) << said;
    }
    EXPECT_EQ(client.heard("key Left\nkey Right"), "反馈内容输入框已输入一二三四五六七八九十一二三四五，点击输入\n提交按钮\n");
    server.change("/game/GuestBook/Add", {.text = R"({"code":0})", .after = 0.3});             // who has gone on meanwhile stays, and can't send it twice
    client.heard("key Up\nkey Right\nuntil 反馈内容已提交");
    EXPECT_EQ(client.heard("key Left\nkey Left"), "提交按钮\n反馈内容输入框，点击输入\n");
}

TEST(Feedback, IsReadToWhoeverWaitsForItHoweverLateItComes) {           // in real time
    WebServer server({
        {"/game/GuestBook/GetGuestBookList", {.text = R"({"list":[{"IDNum":7,"Content":"船夫不见了","PubTime":0,"State":2}]})", .after = 8}},
        {"/game/GuestBook/GetGuestBookReplyList", {.text = R"({"list":[{"Sayer":2,"ReplyContent":"他在钓鱼","CreateTime":0},{"Sayer":2,"ReplyContent":null,"CreateTime":0}]})", .after = 12}},
    });
    Client client({.language = GamePrefs::System::chinese}, config("web", server));
    home().RoleName = "墨";
    EXPECT_TRUE(client.heard("open Feedback\nfind 我的反馈\nkey Up\nuntil 船夫").ends_with("点击查看回复\n"));
    EXPECT_NE(client.heard("key Up\nwait 12.5").find("回复列表，共3项"), std::string::npos);
}

TEST(Translation, AsksASecondServiceWhereTheFirstFails) {
    setenv("LANG", "fr_FR.UTF-8", 1);
    WebServer server({
        {"/translator", {R"(params_AbusePreventionHelper = [17,"secret",360]; data-iid="page.1" {"ig":"A1","x":1})"}},
        {"/ttranslatev3", {R"([{"translations":[{"text":"Il a dit \u00ab \"oui\" \u00bb","to":"fr"}]}])"}},
        {"/text", {R"(<span class="trans-sentence">l&#39;&quot;eau&quot;</span>)"}},
    });
    Client client({}, config("translator", server));
    EXPECT_EQ(client.heard("open Translate 他说\nuntil dit"), "Il a dit « \"oui\" »\n");
    EXPECT_NE(server.asked().find("POST /ttranslatev3?IG=A1&IID=page.1&SFX=1 HTTP"), std::string::npos);
    EXPECT_EQ(body(server.asked()), "fromLang=auto-detect&to=fr&text=%E4%BB%96%E8%AF%B4&token=secret&key=17");
    server.change("/ttranslatev3", {R"({"statusCode":400})"});
    EXPECT_EQ(client.heard("open Translate 水\nuntil eau"), "l'\"eau\"\n");
    EXPECT_NE(server.asked().find("GET /text?transfrom=auto&transto=fr&keyword=%E6%B0%B4 HTTP"), std::string::npos);
    server.change("/text", {"<html>"});
    EXPECT_EQ(client.heard("open Translate 水\nopen Translate 火\nuntil failed"), "Translation failed\n");
    unsetenv("LANG");
}

TEST(ActivityLog, LateEntriesStandUnderTheirOwnDay) {
    Client client{{.language = GamePrefs::System::english}};
    client.heard("open Guest\nwait 0.5\nopen LogKq\nwait 0.2");
    auto* log = screens().GetSceneLayerController<LogKqLayer>();
    auto today = platform().now(), yesterday = today - std::chrono::days(1);
    log->UpdateLogList({{today, "Sowed"}});
    client.heard("key Down\nkey Right\nkey Right\nkey Up\nkey Left\nkey Up");         // yesterday is chosen, then today again
    EXPECT_EQ(client.heard("wait 0.1"), "");
    log->UpdateLogList({{yesterday, "Picked"}});
    EXPECT_EQ(client.heard("wait 0.1"), "");
    std::string said = client.heard("key Down\nkey Right\nkey Right\nkey Up");
    EXPECT_NE(said.find("Picked. "), said.npos) << said;
}

TEST(BugReport, TheSameErrorIsReportedOnce) {
    testing::internal::CaptureStderr();
    {
        std::vector<std::string> sent;
        Client client({}, R"({"error_report": "http", "upload_key": "key"})");
        http().pages["game/ClientLog/upload"] = [&](auto& fields) { return sent.push_back(fields["appKey"] + " " + fields["textContent"]), ""; };
        for (auto* errors : {"one", "two", "one"}) {
            LogError(errors);
            LogError("other");
            client.heard("wait 0.1");
        }
        EXPECT_EQ(sent, (std::vector<std::string>{"key one\nother\n", "key two\nother\n"}));
    }
    Client client({}, R"({"error_report": "msg"})");
    LogError("one");
    client.heard("clock 2030-03-01T10:00:00+08:00\nwait 0.1");
    LogError("two");
    std::string heard = client.heard("wait 0.1");
    EXPECT_TRUE(heard.starts_with("one\\ntwo\\n")) << heard;
    EXPECT_NE(client.out.str().find("copy one\\ntwo\\n"), std::string::npos);
    testing::internal::GetCapturedStderr();
}
