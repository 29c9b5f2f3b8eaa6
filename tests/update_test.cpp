#include "client.hpp"
#include "core/digest.hpp"
#include "data/tables.hpp"
#include "platform/folders.hpp"
#include "web_server.hpp"

#include <gtest/gtest.h>

namespace {
namespace fs = std::filesystem;
const std::string android = "/driftmoor/Android/", content = android + "StreamingAssets/";

std::string line(const std::string& name, const std::string& text) {
    return name + "|" + GetMD5WithString(text) + "|" + std::to_string(text.size()) + "\n";
}
std::string read(const fs::path& file) {
    std::ifstream in(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

// A client that finds these pages on its update server.
struct Updated {
    using Pages = std::map<std::string, WebServer::Reply>;
    WebServer server;
    Client client{{.language = GamePrefs::System::chinese}, R"({"version": 3, "updates": ")" + server.address() + R"("})"};
    fs::path patch = client.folder / "Patch";

    explicit Updated(const Pages& pages) : server(whole(pages)) {}
    static Pages whole(Pages pages) {
        pages.insert({{android + "AndroidVersionInfo.txt", {"3\n9"}}, {"/driftmoor/Win/SeverVersion.txt", {"7"}}});
        return pages;
    }
    // From the question to the end, which is one of these words.
    std::string update(const std::string& end) { return client.heard("open Update Help\nuntil 本次更新\nkey Right\nkey Up\nuntil " + end); }
};
}

TEST(Update, BringsWhatIsMissingAndUsesItAtOnce) {
    Client maker;
    fs::create_directories(maker.folder / "Tables");
    {
        Database made(maker.folder / databaseName(), databaseKey(), Database::makes);
        made.run("create table Item (ItemId integer, ItemName text, ItemName_En text, ItemDec, ItemDec_En, ItemType, LabelType, Lapped, MaxLapped, ItemPrice, MoneyNumber, Quality, IsBatchUse, UseType, UseLv, IntervalMinutes, SkillId)");
        made.run("insert into Item (ItemId, ItemName, ItemName_En) values (10100, '新', 'New')");
    }
    std::string base = read(maker.folder / databaseName()), sound(1'572'864 - base.size(), 'x'),
                old = read(contentFolder() / "Maps/m6.txt");
    Updated game({
        {android + "files.txt", {line(databaseName(), base) + line("Maps/m6.txt", old) + line("Sound/a b.wav", sound)}},
        {content + databaseName(), {base}},
        {content + "Sound/a%20b.wav", {sound}},
    });
    EXPECT_NE(items[10100].name.zh, "新");
    EXPECT_EQ(game.client.heard("open Update Setting\nuntil 本次更新\nkey Right\nkey Up\nkey Right\nkey Up\nuntil 更新完成"),
        "正在检查更新……\n本次更新内容大小为1.5M，您确定要继续更新吗？\n在线更新\n正在下载更新，共1.5M\n百分之0\n正在下载更新，共1.5M\n更新完成\n功能设置\n");
    EXPECT_EQ(items[10100].name.zh, "新");
    EXPECT_EQ(recordingOf(contentFolder(), "Sound/a b", {}), game.patch / "Sound/a b.wav");
    EXPECT_EQ(Session::instance().serverversion, 7);
    EXPECT_EQ(game.client.heard("open Update Setting\nuntil 已经是最新版"), "正在检查更新……\n已经是最新版\n功能设置\n");
}

TEST(Update, GoesOnWhereItWasStopped) {
    Updated game({{android + "files.txt", {line("Maps/a.txt", "one") + line("Maps/b.txt", "two")}}, {content + "Maps/a.txt", {"one"}}});
    game.update("更新失败：HTTP 404");
    EXPECT_EQ(game.client.heard("key Up\nkey Right\nopen Setting"), "更新失败：HTTP 404，向下退出游戏\n百分之50\n功能设置\n");
    game.server.change(content + "Maps/a.txt", {.status = 404});
    game.server.change(content + "Maps/b.txt", {"two"});
    game.client.heard("open Update Setting\nuntil 本次更新\nkey Right\nkey Up\nuntil 更新完成");
    EXPECT_EQ(read(game.patch / "Maps/a.txt") + read(game.patch / "Maps/b.txt"), "onetwo");
}

TEST(Update, OldFilesStayWhenSomethingIsWrong) {
    const std::string good = line("Maps/a.txt", "new");
    struct Case {
        std::string list;
        WebServer::Reply file;
        std::string heard, disk = {};
    };
    for (auto& [list, file, heard, disk] : std::vector<Case>{
             {good, {"bad"}, "更新失败：资源不匹配，请稍后再试"},
             {good, {"ne"}, "更新失败：资源不匹配，请稍后再试"},
             {good, {"newer"}, "更新失败：资源不匹配，请稍后再试"},
             {good, {.text = "new", .end = WebServer::Reply::endless}, "更新失败：资源不匹配，请稍后再试"},
             {good + "Maps/huge.txt|" + std::string(32, '0') + "|3000000000\n", {"bad"}, "更新失败：资源不匹配，请稍后再试"},
             {good, {.text = "new", .end = WebServer::Reply::cut}, "更新失败：连接不上服务器"},
             {good, {"new"}, "更新失败：资源错误，请检查您的存储空间是否足够", "/dev/full"},
         }) {
        Updated game({{android + "files.txt", {list}}, {content + "Maps/a.txt", file}});
        fs::create_directories(game.patch / "Maps");
        std::ofstream(game.patch / "Maps/a.txt") << "old";
        if (!disk.empty()) fs::create_symlink(disk, game.patch / ".fresh");
        EXPECT_NE(game.update(heard).find(heard), std::string::npos) << heard;
        EXPECT_EQ(read(game.patch / "Maps/a.txt"), "old") << heard;
        EXPECT_EQ(game.client.heard("key Down"), "") << heard;
        EXPECT_FALSE(game.client.transcript.running());
    }
    for (std::string list : {"<html>\n", "Maps/a.txt|12|3\n", "Maps/a.txt\n"}) {
        Updated game({{android + "files.txt", {list}}});
        EXPECT_EQ(game.client.heard("open Update Help\nuntil 联系客服"), "正在检查更新……\n远程文件错误，暂时无法更新，请联系客服\n")
            << list;
    }
}

TEST(Update, WritesNowhereElse) {
    Updated game({{content + "Maps/a.txt", {"new"}}});
    fs::create_directories(game.patch);
    fs::create_directory_symlink(game.client.folder, game.patch / "away");
    std::string list;
    for (std::string name : {"../a.txt", "Maps/../../a.txt", "/tmp/a.txt", "away/a.txt", "Maps/a\x01.txt", "files.txt", ".fresh", ""})
        list += line(name, "new");
    game.server.change(android + "files.txt", {list + line("Maps/a.txt", "new") + line("Maps/a.txt", "other")});
    game.update("更新完成");
    EXPECT_EQ(read(game.patch / "files.txt"), "Maps/a.txt|" + GetMD5WithString("new") + "\n");
    EXPECT_FALSE(fs::exists(game.client.folder / "a.txt"));
}

TEST(Update, ANewProgramIsOnlyOfferedInTheBrowser) {
    Updated game({{android + "AndroidVersionInfo.txt", {"4\n47185920"}}, {android + "files.txt", {}}});
    std::string heard = game.client.heard("open Update Help\nuntil 本次更新\nfind 下载更新包\nkey Up\nuntil 第一步");
    EXPECT_NE(heard.find("本次更新内容大小为45.0M"), heard.npos) << heard;
    EXPECT_NE(game.client.out.str().find("url " + game.server.address() + android + "DriftmoorUpdate.apk?v="), std::string::npos);
}

TEST(Update, DamagedDataAreFetchedAgain) {
    std::string name = "Maps/m6.txt", map = read(contentFolder() / name);
    Updated game({{android + "files.txt", {line(name, map)}}, {content + name, {map}}});
    game.client.heard("open Update Help\nuntil 已经是最新版");
    fs::create_directories(game.patch / "Maps");
    std::ofstream(game.patch / name) << "damaged";
    fs::remove(game.patch / "files.txt");               // as the client does when it can't read its data
    game.client.heard("open Update Setting\nuntil 本次更新\nkey Right\nkey Up\nuntil 更新完成");
    EXPECT_EQ(read(packed(name)), map);
}
