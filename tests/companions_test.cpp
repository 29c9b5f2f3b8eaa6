// Pets and mounts: what the server tells of them, and what their growth costs.
#include "client.hpp"
#include "battle/practice_battle.hpp"
#include "common/payment.hpp"
#include "companions/horses.hpp"
#include "companions/pet_deeds.hpp"
#include "companions/pet_messages.hpp"
#include "items/bag.hpp"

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
    practice().visits.back().tell<GetPetList>({9, 3, {{pet("bare", 1, 1)}}, {{2101, "bare", 21, 0, 0, 0, 0}}, {{"bare", 120006}}});
    client.heard("wait 0.2");
    EXPECT_TRUE(mine.FindPet("bare")->skillList.empty() && home<Gear>().of("bare").empty()) << "only its figures are told";
}

TEST(Companions, WhoHasAMountIsOfferedNoFirstOneWhileItIsOnItsWay) {
    Client client{{.language = GamePrefs::System::english}, R"({"disturbances": "delay 2900 2"})"};
    client.heard("open Guest");
    GiveMount(*practice().visits.back().role, 4);
    client.heard("wait 0.5");
    client.heard("open Groom");
    std::string heard = client.heard("wait 5");
    EXPECT_TRUE(heard.ends_with("Mount, 1 item\n")) << heard;
}

TEST(Companions, ALevelIsToldWhateverHasPaidForIt) {
    Client client{{.language = GamePrefs::System::english}};
    client.heard("open Guest\nopen MyWorld\nwait 3");
    auto& pet = home<Pets>().PetList.at(0);
    int next = pet.level + 1, hp = pet.xueqi;
    practice().visits.back().role->get<Pets>().PetList.at(0).level = u16(next);
    CurrencyReward::Reply paid{};
    paid.payment = 256, paid.level = home().RoleLv, paid.pet = pet.uuid, paid.petLevel = next;
    serverSays<CurrencyReward>(paid);
    std::string heard = client.heard("wait 6");
    EXPECT_NE(heard.find("Fire Fox reached level " + std::to_string(next)), std::string::npos) << heard;
    EXPECT_EQ(pet.level, next);
    EXPECT_GT(pet.xueqi, hp);
}

// What the practice world never does: another name than was asked for, a spirit that doesn't rise, a skill out of the blue.
TEST(Companions, WhatTheServerSaysCounts) {
    struct { GamePrefs::System language; std::string input, sure, ever, heard; } const table[] = {
        {GamePrefs::System::chinese, "宠物名称", "确定", "确定（",
            "现在叫阿灯\n" "魔灵没有提升，还是0级\n" "魔灵没有提升，还是0级\n" "领悟了技能腿快，激活后才会生效\n" "阿灯的寿命用完了，吃了长寿果才能再出战\n" "阿灯休息了\n"},
        {GamePrefs::System::english, "Pet Name", "Confirm", "Yes, and",
            "The name is 阿灯 now\n" "The demon spirit didn't rise, it stays at level 0\n" "The demon spirit didn't rise, it stays at level 0\n"
            "Learned Quick Legs, which works once the core is active\n" "阿灯 has no lifespan left, and can fight again once it has eaten a Longevity Fruit\n" "阿灯 is resting\n"},
    };
    for (auto& [language, input, sure, ever, wanted] : table) {
        Client client{{.language = language}};
        client.heard("open Guest\nopen MyWorld\nwait 3");
        home().BankPwd = "known";
        auto& role = *practice().visits.back().role;
        auto& pet = role.get<Pets>().PetList.at(0);
        for (int thing : {10401, 20104}) home<Bag>().SetBagItemNum({role.get<Bag>().Give(thing, 9)});
        practice().answer<RenamePet>([&](auto&, Role&) { return RenamePet::Reply{pet.givenName = "阿灯"}; });
        practice().answer<DemonSpirit>([](auto&, Role&) { return DemonSpirit::Reply{}; });

        std::string heard;                              // the last sentence of each
        auto last = [&](const std::string& lines) {
            auto all = split(client.heard(lines), "\n");
            heard += all.size() < 2 ? "nothing\n" : all[all.size() - 2] + "\n";
        };
        auto does = [&](Routine (*deed)(HomePet)) { game().routines.start(deed(home<Pets>().PetList.at(0))); };
        does(RenameThePet);
        last("wait 0.2\nfind " + input + "\nkey Up\ntype 小灯\nkey Return\nkey Up\nwait 0.2\nfind " + sure + "\nkey Up\nwait 2");
        does(RaiseDemonSpirit);
        last("wait 0.2\nfind " + ever + "\nkey Up\nwait 2");
        does(RaiseDemonSpirit);                         // it isn't asked again
        last("wait 2");
        pet.InnerAlchemySkillId = 120017;
        serverSays<LearnCoreSkill>({pet.uuid, LearnCoreSkill::first, 120017});
        last("wait 2");
        pet.life = 0;
        serverSays<PetLives>({{{pet.uuid, 0, 0}}});
        last("wait 3");
        does(FightOrRest);
        last("wait 1");
        EXPECT_EQ(heard, wanted);
        EXPECT_EQ(std::pair(pet.isBattle, home<Pets>().PetList.at(0).InnerAlchemySkillId), std::pair(false, 120017));
    }
}

TEST(Companions, WhoHasNoLifespanLeftIsPaidForItsLastFightAndRests) {
    Client client{{.language = GamePrefs::System::english}};
    client.heard("open Guest\nopen MyWorld\nwait 3");
    auto& role = *practice().visits.back().role;
    role.get<Pets>().PetList.at(0).life = 1;
    bool isPaid = false;
    BeginPracticeBattle(role, {0, {4}, 10}, [&](Role& winner) { isPaid = winner.get<Pets>().FindBattlePet(); });
    std::string heard = client.heard("wait 1\nkey Ctrl+Down\nwait 90\nopen Pet\nwait 0.5\nkey Up");
    EXPECT_TRUE(isPaid);
    EXPECT_NE(heard.find("Resting"), heard.npos) << heard;
    EXPECT_EQ(home().BattlePet, 0);
    EXPECT_TRUE(GivePet(role, 2).isBattle);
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
