#include "client.hpp"
#include "game/feature.hpp"
#include "web_server.hpp"

#include <gtest/gtest.h>

namespace {
struct Online : Client {                    // a client whose setting "web" leads to this address
    explicit Online(const std::string& address) : Client({}, R"({"web": ")" + address + R"("})") {}
};

Page answer(Client& client, Answer<Page> asked) {
    std::optional<Page> page;
    client.game.routines.start([](Answer<Page> asked, auto& page) -> Routine { page = co_await asked; }(std::move(asked), page));
    while (!page) client.script.line("wait 0");
    return *page;
}
}

TEST(Http, WhatGoesWrongIsAValue) {
    setenv("http_proxy", "http://127.0.0.1:1", 1);      // not for this machine
    auto server = std::make_unique<WebServer>(std::map<std::string, WebServer::Reply>{
        {"/good", {"text"}},
        {"/moved", {.status = 302, .head = "Location: /good\r\n"}},
        {"/file", {.status = 302, .head = "Location: file:///etc/hostname\r\n"}},
        {"/circle", {.status = 302, .head = "Location: /circle\r\n"}},
        {"/cut", {.text = "tex", .end = WebServer::Reply::cut}},
        {"/late", {.text = "text", .after = 5}},
        {"/endless", {.text = std::string(1000, 'x'), .end = WebServer::Reply::endless}},
    });
    Online client(server->address());
    struct Case {
        const char *path, *error;
    };
    for (auto& [path, error] : std::vector<Case>{
             {"good", ""},
             {"moved", ""},
             {"gone", "HTTP 404"},
             {"file", "The server can't be reached"},
             {"circle", "The server can't be reached"},
             {"cut", "The server can't be reached"},
             {"late", "The server didn't answer in time"},
             {"endless", "The server's answer is too long"},
         }) {
        auto page = answer(client, http().get("web", path, {}, {.seconds = 0.5, .bytes = 100'000}));
        EXPECT_EQ(page.error.en, error) << path;
        if (page) EXPECT_EQ(page.type + " " + page.text, "text/plain text") << path;
    }
    server.reset();
    EXPECT_EQ(answer(client, http().get("web", "good")).error.en, "The server can't be reached");
    unsetenv("http_proxy");
}

TEST(Http, FieldsArriveHoweverTheyTravel) {
    Http::Fields fields{{"Name", "甲 & 乙"}, {"Count", "3"}};
    auto upload = fields;
    upload.push_back({"log", "one\ntwo", "a.txt", "text/plain"});
    struct Case {
        std::function<Answer<Page>()> ask;
        std::vector<const char*> sent;
    };
    std::vector<Case> cases{
        {[&] { return http().get("web", "page", fields); }, {"GET /page?Name=%E7%94%B2%20%26%20%E4%B9%99&Count=3 HTTP"}},
        {[&] { return http().post("web", "page", fields); }, {"POST /page HTTP", "\r\n\r\nName=%E7%94%B2%20%26%20%E4%B9%99&Count=3"}},
        {[&] { return http().json("web", "page", R"({"Name":"甲 & 乙","Count":3})"); }, {"Content-Type: application/json", R"({"Name":"甲 & 乙","Count":3})"}},
        {[&] { return http().upload("web", "page", upload); }, {"Content-Type: multipart/form-data", "name=\"Name\"\r\n\r\n甲 & 乙\r\n", "name=\"log\"; filename=\"a.txt\"\r\nContent-Type: text/plain\r\n\r\none\ntwo\r\n"}},
    };
    {
        WebServer server({{"/page", {"text"}}});
        Online client(server.address() + "/");
        for (auto& [ask, sent] : cases) {
            EXPECT_TRUE(answer(client, ask()));
            for (auto* part : sent) EXPECT_NE(server.asked().find(part), std::string::npos) << part << "\nisn't in\n" << server.asked();
        }
        EXPECT_TRUE(answer(client, http().whole("web", "page", "a clip", "audio/ogg")));
        EXPECT_NE(server.asked().find("Content-Type: audio/ogg\r\n"), std::string::npos);
        EXPECT_TRUE(server.asked().ends_with("\r\n\r\na clip"));
    }
    Client client;                          // without an address
    Feature().page("page", [](auto& fields) { return fields["Name"] + fields["Count"] + fields["Other"]; });
    for (auto& [ask, sent] : cases) EXPECT_EQ(answer(client, ask()).text, "甲 & 乙3");
    EXPECT_EQ(answer(client, http().get("web", "other")).status, 404);
    EXPECT_FALSE(answer(client, http().json("web", "page", "not JSON")));
}

TEST(Http, SecretsLeaveOnlyOverHttpsOrToThisMachine) {
    WebServer server({{"/moved", {.status = 307, .head = "Location: /good\r\n"}}});
    auto error = [](const std::string& address) {
        Online client(address);
        return answer(client, http().post("web", "moved", {{"Password", "1"}}, {.secret = true})).error.en;
    };
    EXPECT_EQ(error(server.address()), "HTTP 307");
    EXPECT_EQ(error("https://127.0.0.1:1"), "The server can't be reached");
    for (auto* address : {"http://game.invalid", "game.invalid", "http://localhost.game.invalid", "http://127.0.0.1.game.invalid",
             "http://127.0.0.1@game.invalid", "ftp://game.invalid", "https:game.invalid"})
        EXPECT_EQ(error(address), "The connection is not secure, nothing was sent") << address;
}

TEST(Http, LargeFilesComeInPiecesWhileTheyAreWanted) {
    WebServer server({
        {"/large", {.text = std::string(1'000'000, 'x'), .end = WebServer::Reply::endless}},
        {"/gone", {.text = "none", .status = 404}},
    });
    Online client(server.address());
    size_t all = 0, largest = 0;
    auto count = [&](std::string_view piece) {
        all += piece.size();
        largest = std::max(largest, piece.size());
    };
    auto page = answer(client, http().get("web", "large", {}, {.bytes = 50'000'000, .pieces = count}));
    EXPECT_EQ(page.error.en, "The server's answer is too long");
    EXPECT_TRUE(page.text.empty());
    EXPECT_GT(all, 49'000'000u);
    EXPECT_LE(all, 50'000'000u);
    EXPECT_LT(largest, 10'000'000u);

    all = 0;
    EXPECT_EQ(answer(client, http().get("web", "gone", {}, {.pieces = count})).text, "none");
    EXPECT_EQ(all, 0u);

    client.game.routines.start([](auto count) -> Routine { co_await http().get("web", "large", {}, {.pieces = count}); }(count));
    while (!all) client.script.line("wait 0");
    client.game.routines.clear();
    all = 0;
    client.script.line("wait 0.1");
    EXPECT_EQ(all, 0u);
    EXPECT_FALSE(client.game.awaitsOutside());
}

TEST(Http, AScriptWaitsInRealTimeForAnswersFromOutside) {
    WebServer server({{"/late", {.text = "here", .after = 0.3}}});
    Online client(server.address());
    client.game.routines.start([]() -> Routine { Msg((co_await http().get("web", "late")).text); }());
    EXPECT_EQ(client.heard("until here"), "here\n");
}
