// Pets and mounts: what the server tells of them, and what their growth costs.
#include "client.hpp"
#include "companions/horses.hpp"
#include "companions/pet_deeds.hpp"
#include "companions/pet_messages.hpp"

#include <gtest/gtest.h>

namespace {
HomePet pet(const std::string& uuid, u16 level, i32 power) { return {.uuid = uuid, .id = 1, .level = level, .power = power}; }

std::string names(const std::vector<HomePet>& pets) {
    std::string all;
    for (auto& pet : pets) all += pet.uuid;
    return all;
}

TEST(Companions, TheStrongestOfTheHighestLevelComesFirst) {
    Pets mine{{pet("a", 10, 5), pet("b", 30, 1), pet("c", 30, 9), pet("d", 10, 5)}};
    EXPECT_EQ(names(mine.PetToArray()), "cbad");
}

TEST(Companions, MostOfADemonSpiritComesBack) {
    struct { int level, next, refund; } table[] = {{0, 2, 0}, {1, 2, 1}, {5, 2, 7}, {9, 2, 12}, {10, 3, 14}, {15, 3, 24}, {30, 5, 63}};
    for (auto& [level, next, refund] : table) EXPECT_EQ(std::pair(DemonPotions(level), DemonRefund(level)), std::pair(next, refund)) << level;
}

TEST(Companions, ASlotOfAMountOpensWithItsStar) {
    for (int slot = 0; slot < 8; ++slot) EXPECT_TRUE(isOpen(slot, opensWith(slot)) && !isOpen(slot, opensWith(slot) - 1)) << slot;
}

TEST(Companions, NewsKeepTheSkillsOfWhomOneKnows) {
    Client client;
    client.heard("open Guest\nwait 0.5");
    auto& mine = home<Pets>();
    auto told = mine.PetList.at(0);
    auto skills = told.skillList;
    told.level = 99;
    practice().visits.back().tell<GetPetList>({9, 1, {{told}, {pet("new", 1, 1)}}, {}, {{told.uuid, 120006}, {"new", 120006}, {"new", 120003}, {"gone", 120007}}});
    client.heard("wait 0.2");
    EXPECT_EQ(std::tuple(mine.FindPet(told.uuid)->level, mine.FindPet(told.uuid)->skillList), std::tuple(99, skills));
    EXPECT_EQ(mine.FindPet("new")->skillList, std::vector<i32>{120006}) << "its plain attack is no talent";
}

TEST(Companions, WhoseLifespanIsOverSaysSoAndCanRest) {
    Client client;
    client.heard("open Guest\nopen MyWorld\nwait 3");
    auto& role = *practice().visits.back().role;
    auto& old = role.get<Pets>().PetList.at(0);
    old.life = 1;
    PetFought(role, old.uuid, false);
    EXPECT_EQ(client.heard("wait 3"), "Fire Fox has no lifespan left, and fights again once it is fed\n");
    client.heard("open Pet\nwait 0.5\nkey Up\nkey Up\nfind Rest\nkey Up\nwait 0.5");
    EXPECT_FALSE(old.isBattle);
}

TEST(Companions, WhoIsSetFreeLeavesTheTeamTheModelAndTheEar) {
    Client client;
    client.heard("open Guest\nwait 0.5");
    ASSERT_TRUE(home().BattlePet);
    client.heard("open Pet\nwait 0.5\nkey Up\nkey Up\nfind Release\nkey Up\nwait 0.2\nfind A pill\nkey Up\nwait 0.2\nkey Right\nkey Up\nwait 0.2\n"
                 "find Bank password\nkey Up\ntype 888888\nkey Return\nfind Confirm\nkey Up\nwait 0.2\nfind Confirm\nkey Up\nwait 0.2");
    EXPECT_TRUE(practice().visits.back().role->get<Pets>().PetList.empty());
    EXPECT_EQ(std::tuple(home<Pets>().PetList.size(), home().BattlePet), std::tuple(0, 0));
}
}
