#include "client.hpp"
#include "core/store.hpp"
#include "economy/purse.hpp"
#include "home/children.hpp"
#include "practice/practice.hpp"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <sys/wait.h>

using nlohmann::json;

namespace {
json everything() {                                     // that a game can hold today
    json all;
    Kept kept;
    keep(Shelf(false, &all["accounts"], true), kept.accounts);
    keep(Shelf(false, &all["roles"], true), kept.roles);
    json flat = all.flatten();
    for (auto& value : flat)
        if (!value.is_null()) value = value.is_string() ? json("1") : value.is_boolean() ? json(true) : json(1);
    return flat;
}
std::string nowCalled(std::string path) {
    for (auto& [member, before] : formerNames)
        if (size_t at = path.find("/" + before); at != path.npos && (at + before.size() + 1 == path.size() || path[at + before.size() + 1] == '/'))
            path.replace(at + 1, before.size(), member.substr(member.find('.') + 1));
    return path;
}
}

// kept.json is a game that holds one of everything that players have ever kept. What is new is added to it by this test.
TEST(Kept, NoUpdateLosesWhatPlayersHave) {
    Client client;
    auto file = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../../tests/kept.json", again = client.folder / "again.json";
    Kept kept;
    kept.load(file);
    kept.save(again);
    json before = readObject(file).flatten(), now = readObject(again).flatten();
    for (auto& [path, value] : before.items())
        EXPECT_TRUE(now.value(path, json()) == value || now.value(nowCalled(path), json()) == value)
            << path << " is lost. If it has another name now, formerNames (src/practice/kept.cpp) leads to it. What nobody needs any more is taken out of tests/kept.json.";
    json all = before;
    all.update(everything());
    if (all != before && !HasFailure()) writeWhole(file, all.unflatten().dump(1) + "\n");
}

TEST(Kept, WhatHadAnotherNameIsFound) {
    Client client;
    auto file = client.folder / "old.json";
    std::ofstream(file) << R"({"roles": [[70001, {"account": 1, "children": {"all": [{"body": {"exp": 3, "life": 2, "lingliGiftMax": 4}}]}}]]})";
    Kept kept;
    kept.load(file);
    auto& child = kept.roles.at(70001).get<Children>().all.at(0).body;
    EXPECT_EQ(std::tuple(child.faction, child.daysLeft, child.magicMeals), std::tuple(3, 2, 4));
}

TEST(Kept, WhatWasWrittenInOneLanguageIsReadInBoth) {
    json old = "来吃饭";
    Text now;
    keep(Shelf(true, &old), now);
    EXPECT_EQ(now, Text("来吃饭"));
}

// Another process, since what ends it comes from outside.
TEST(Kept, AClosedTerminalTakesNothingAlong) {
    Client client;
    auto build = std::filesystem::read_symlink("/proc/self/exe").parent_path(), home = client.folder / "home";
    int keys[2], heard[2];
    ASSERT_FALSE(pipe(keys) || pipe(heard));
    pid_t game = fork();
    if (!game) {
        dup2(keys[0], STDIN_FILENO), dup2(heard[1], STDOUT_FILENO);
        execl((build / "driftmoor").c_str(), "driftmoor", "--headless", "-", "--home", home.c_str(), nullptr);
        _exit(127);
    }
    close(heard[1]);
    dprintf(keys[1], "play %s\n# role: coins 4321\n# all\n", (build / "../../tests/scripts/role.steps").c_str());
    FILE* lines = fdopen(heard[0], "r");
    for (char line[1000]; std::fgets(line, sizeof line, lines) && std::strcmp(line, "# all\n");) {}
    std::this_thread::sleep_for(std::chrono::milliseconds(100));           // until it waits for the next line
    kill(game, SIGHUP);
    int status = 0;
    waitpid(game, &status, 0);
    std::fclose(lines), close(keys[0]), close(keys[1]);
    EXPECT_EQ(WTERMSIG(status), SIGHUP);

    Kept kept;
    kept.load(home / "practice.json");
    ASSERT_EQ(kept.roles.size(), 1);
    EXPECT_EQ(kept.roles.begin()->second.get<Purse>().HomeCoin, 4321);
}
