#include "client.hpp"

#include "common/claims.hpp"
#include "common/figures.hpp"
#include "common/order.hpp"
#include "common/pages.hpp"
#include "game/feature.hpp"
#include "ui/dialogs.hpp"

#include <gtest/gtest.h>

// What screens are made of, heard as a player meets it.
namespace {
struct Pet {
    int id;
    std::string name;
    std::vector<std::string> skills = {};
    bool isFed = false;
};
std::vector<Pet> animals;
std::string done;
bool isRefused = false;

bool isTrained(const Pet& pet) { return !pet.skills.empty(); }
Routine ask(Pet pet) {
    co_await wait(0.2);
    if (isRefused) co_await Answer<int>();
    animals[size_t(pet.id - 1)].name += "!";
}
Routine forget(const Pet& pet, const std::string& skill) {
    co_await nextTick();
    done = pet.name + " forgets " + skill;              // what it was given lasts as long as it runs
}
void release(const Pet& pet) {
    std::erase_if(animals, [&](auto& one) { return one.id == pet.id; });
}

const Figure<Pet> figures[] = {{{"{0}号，{1}", "Number {0}, {1}"}, {&Pet::id, [](auto& pet) { return pet.skills.size(); }}}};

void petScreen(ScreenElement& elements) {
    auto pet = elements.List("Pets", []() -> auto& { return animals; }, &Pet::id, &Pet::name).Before(ask);
    pet->Limit([] { return int(animals.size()) + 3; });
    pet.Plain(&Pet::name);
    pet.List("Skills", &Pet::skills, std::identity(), std::identity(), forget);
    auto care = pet.Plain(Text{"照料", "Care"}).When(isTrained);
    care.Toggle("Fed", &Pet::isFed, [](auto& pet, bool on) { animals[size_t(pet.id - 1)].isFed = on; });
    care.Button(Text{"放生", "Release"}, release);
    AddFigures(pet, figures);
    elements.Plain("Empty").Plain("never").When([] { return false; });
}
}

TEST(Screens, ARowOpensGroupsAndListsOnceItsAnswerIsThere) {
    const struct { const char *keys, *heard; bool isRefused = false; } cases[] = {
        {"", "Pets, 2 items, limit 5\n"},
        {"Up Up Right Right", "Bao\nBao!\nSkills, 2 items\nCare\n"},
        {"Up Up", "Bao\n", true},                                                       // refused, one stays
        {"Up Up Right Up Right Up", "Bao\nBao!\nSkills, 2 items\nbite\nhowl\n"},
        {"Up Right Up Right Right", "Bao\nMimi\nMimi!\nSkills, empty\nNumber 2, 0\n"},           // Care isn't there
        {"Up Up Right Right Up Up Right Up", "Bao\nBao!\nSkills, 2 items\nCare\nFed Toggle, Not selected\nSelected\nRelease Button\nMimi\n"},
        {"Right Up", "Empty\nEmpty\n"},
    };
    Client client;
    Feature().screen("Pets", petScreen);
    for (auto& row : cases) {
        animals = {{1, "Bao", {"bite", "howl"}}, {2, "Mimi"}};
        isRefused = row.isRefused;
        std::string all = client.heard("open Pets");
        std::istringstream keys(row.keys);
        for (std::string key; keys >> key;) all += client.heard("key " + key + "\nwait 0.5");
        EXPECT_EQ(all, "Pets, 2 items, limit 5\n" + std::string(*row.keys ? row.heard : "")) << row.keys;
        screens().find("Pets")->close();
    }
    EXPECT_EQ(done, "Bao! forgets howl");

    animals = {{1, "Bao"}, {2, "Mimi"}};                        // whoever presses twice and goes on isn't called back
    EXPECT_EQ(client.heard("open Pets\nkey Up\nkey Up\nkey Up\nkey Right\nwait 0.5"), "Pets, 2 items, limit 5\nBao\nMimi\n");
    EXPECT_EQ(animals[0].name, "Bao!");
}

TEST(Screens, WhatAPressedRowBeginsEndsWithItsScreen) {
    Client client;
    Feature().screen("Kettle", [](ScreenElement& elements) {
        elements.Plain("Brew", []() -> Routine {
            co_await wait(1);
            done = "tea";
        });
    });
    struct { std::function<void()> then; const char* done; } table[] = {
        {[] {}, "tea"}, {[&] { client.heard("key Down"); }, ""}, {[] { screens().find("Kettle")->close(); }, ""}, {[] { screens().closeAll(); }, ""}};
    for (auto& row : table) {
        done = "";
        client.heard("open Setting\nopen Kettle\nkey Up\nwait 0.5");
        row.then();
        client.heard("wait 1");
        EXPECT_EQ(done, row.done) << &row - table;
        screens().closeAll();
        client.heard("wait 0.1");
    }
}

TEST(Screens, AScreenThatIsOneListCanGrow) {
    Client client;
    Feature().screen("Grows", [](ScreenElement& elements) {
        elements.List("Pets", []() -> auto& { return animals; }, &Pet::id, &Pet::name, release);
        elements.Plain("All").When([] { return animals.size() > 1; });
    });
    animals = {{1, "Bao"}};
    EXPECT_EQ(client.heard("open Grows"), "Bao\n");
    animals.push_back({2, "Mimi"});
    EXPECT_EQ(client.heard("key Right\nkey Down\nkey Right"), "Mimi\nPets, 2 items\nAll\n");
    EXPECT_EQ(client.heard("key Left\nkey Up"), "Pets, 2 items\nMimi\n");
    animals = {{1, "Bao"}};
    EXPECT_EQ(client.heard("key Down"), "");            // back leaves the screen: nothing of it is said again
}

TEST(Screens, APageThatIsOneListBeginsWithItsFirstRow) {
    Client client;
    Feature().screen("Book", [](ScreenElement& elements) {
        elements.Plain("Page").Anew().List("Pets", []() -> auto& { return animals; }, &Pet::id, &Pet::name, release);
        elements.Plain("Other");
    });
    animals = {{1, "Bao"}, {2, "Mimi"}};
    EXPECT_EQ(client.heard("open Book\nkey Up\nkey Right\nkey Down\nkey Up"), "Page\nBao\nMimi\nPage\nBao\n");
}

TEST(Screens, WhatHasBegunBelowAQuestionIsHeardOnceThatIsAnswered) {
    Client client;
    client.heard("open Setting");
    auto* below = screens().Top();
    client.game.routines.start([]() -> Routine { co_await CreateMakeSure("Go?"); }());
    client.heard("wait 0.1\nkey Right");
    screens().add(std::make_unique<ElementsLayer>([](auto& elements) { elements.Plain("Fight"); }), "Battle", "", below);
    client.heard("key Alt+Y\nwait 0.5\nkey Down\nwait 0.5\nkey Right");           // whatever he has opened above it meanwhile
    EXPECT_EQ(client.heard("key Up\nwait 0.5"), "Fight\n");
}

TEST(Screens, OpenHandsOverWhatTheOtherSideTakes) {
    Client client;
    Feature f;
    f.door("Two", [](u32 player, std::string name) { done = std::to_string(player) + name; });
    f.door("Whole", [](auto& text) { done = text; });
    f.screen("Later", [](int first, std::string second) -> RoutineFor<std::unique_ptr<ElementsLayer>> {
        auto add = [words = std::to_string(first) + second](ScreenElement& elements) { elements.Plain(words); };
        co_await wait(0.1);
        co_return std::make_unique<ElementsLayer>(add);
    });
    f.door("Soon", [](auto& text) -> Routine {
        co_await nextTick();
        done = text;
    });
    open("Two", 4'000'000'000u, "a b");
    EXPECT_EQ(done, "4000000000a b");
    open("Two");
    EXPECT_EQ(done, "0");
    open("Whole", std::string("a b"));
    EXPECT_EQ(done, "a b");
    EXPECT_EQ(client.heard("open Later 7|a b\nwait 0.5"), "7a b\n");
    client.heard("open Soon something longer than a few letters\nwait 0.1");
    EXPECT_EQ(done, "something longer than a few letters");
}

TEST(Order, AKeyThatIsChosenAgainTurnsRoundAndLeavesTheRestAsItWas) {
    Order<Pet> order{{{"Name", Rising(&Pet::name), "up", "down"}, {"Number", Falling(&Pet::id), "down", "up"}}};
    const std::vector<Pet> all = {{2, "b"}, {1, "a"}, {3, "a"}};
    const struct { int key; const char* ids; } cases[] = {{-1, "213"}, {0, "132"}, {0, "213"}, {1, "321"}, {0, "312"}};
    Client client;
    for (auto& row : cases) {
        if (row.key >= 0) order.Choose(row.key);
        std::string ids;
        for (auto& pet : order(all)) ids += std::to_string(pet.id);
        EXPECT_EQ(ids, row.ids) << row.key;
    }
}

TEST(Pages, LongListsAreAskedForInParts) {
    const struct { size_t all; const char* sizes; } cases[] = {{0, ""}, {20, "20 "}, {21, "20 1 "}, {45, "20 20 5 "}};
    for (auto& row : cases) {
        std::string sizes;
        for (auto& part : InParts(std::vector<int>(row.all), 20)) sizes += std::to_string(part.size()) + " ";
        EXPECT_EQ(sizes, row.sizes);
    }
}

TEST(Claims, OnlyWhatTheServerPaysIsClaimed) {
    Client client;
    client.heard("open Guest");
    Feature().screen("Claims", [](ScreenElement& elements) {
        for (int id : {1, 2})
            elements.Plain(std::to_string(id), [id]() -> Routine {
                co_await ClaimReward(id);
                done += std::to_string(id);
            });
    });
    int paid = 0;
    practice().claims[1] = [&](Role&) { ++paid; };
    practice().claims[2] = [](Role&) { throw Refusal{{"", "The mailbox is full"}, 0}; };        // it went well, it says, and yet
    done = "";
    EXPECT_EQ(client.heard("open Claims\nkey Up\nwait 0.5\nkey Right\nkey Up\nwait 0.5"), "1\nClaimed\n2\nThe mailbox is full\n");
    EXPECT_EQ(done + std::to_string(paid), "11");
}

TEST(Screens, WhoComesBackToTheWindowHearsTheLastWordsUnlessTheyStillGoOn) {
    Client client;
    client.transcript.takesTime = true;
    PlayTextSound("The river sang until the moon had gone down behind the hills of the moor.");
    client.heard("wait 1\nfocus off");
    EXPECT_EQ(client.heard("focus on\nwait 9"), "");
    EXPECT_EQ(client.heard("focus off\nfocus on\nwait 0.1"), "The river sang until the moon had gone down behind the hills of the moor.\n");
}
