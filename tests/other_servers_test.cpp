// What a server may say or ask for otherwise than the practice world does.
#include "client.hpp"
#include "common/letters.hpp"
#include "companions/horse_messages.hpp"
#include "companions/horses.hpp"
#include "companions/pet_deeds.hpp"
#include "companions/pet_messages.hpp"
#include "items/workshop.hpp"
#include "player.hpp"
#include "social/bonds.hpp"
#include "social/chat.hpp"
#include "social/messages.hpp"

#include <gtest/gtest.h>

namespace {
struct Player : Client {
    Player() : Client({.language = GamePrefs::System::chinese}) {
        heard("# role: level 60, coins 900000\nopen Guest\nopen MyWorld\nwait 1");
        home().BankPwd = "known";
    }
    Role& role() { return *practice().visits.back().role; }
    bool has(const std::string& line) const { return out.str().find(line) != std::string::npos; }
};
}

// Which things it takes and from which level on is the server's to say: with an empty bag, and a young pet, it is asked. In the
// practice world one hears that at once.
TEST(OtherServers, DecideWhatAStepTakes) {
    constexpr int collar = 2101, stone = 10002;
    auto horse = [](Routine (*step)(HomeHorse)) { return step(home<Stable>().HorseList.at(0)); };
    auto pet = [](Routine (*step)(HomePet)) { return step(home<Pets>().PetList.at(0)); };
    const struct { std::function<Routine()> step; const char *answers, *sent; u16 level = 31; } cases[] = {
        {[=] { return horse(RaiseStars); }, "find 确定", "send 2901"},
        {[=] { return horse(Comprehend); }, "find 领悟1次", "send 2903"},
        {[=] { return pet(RenameThePet); }, "find 宠物名称\nkey Up\ntype 小灯\nkey Return\nkey Up\nwait 0.2\nfind 确定", "send 2601"},
        {[=] { return pet(AddStar); }, "find 确定", "send 2619"},
        {[=] { return pet(TurnYoung); }, "find 还童1次", "send 2603"},
        {[=] { return Forge({&petsGear, "1"}, {.id = collar}); }, "find 确定", "send 2610", 19},
        {[=] { return InlayStone({&petsGear, "1"}, {.id = collar, .setLevel = 9}, stone); }, "find 确定", "send 2621"},
    };
    for (auto& [step, answers, sent, level] : cases) {
        Player client;
        GiveMount(client.role(), 1);
        home<Stable>().HorseList = client.role().get<Stable>().HorseList;
        home<Pets>().PetList.at(0).level = level;
        home<Bag>().BagItemList = {{"10101", 10101, 99, 0}, {"10002", stone, 99, 0}};
        client.game.routines.start(step());
        client.heard("wait 0.2");
        EXPECT_EQ(screens().Top()->name, "MyWorld") << sent << ": there is no question";

        net().address = "game.example:9000";
        client.game.routines.start(step());
        client.heard(std::string("wait 0.2\n") + answers + "\nkey Up\nwait 0.1");
        EXPECT_TRUE(client.has(sent)) << sent << client.out.str();
    }
}

TEST(OtherServers, WriteLettersAndLinesByNumber) {
    Player client;
    for (auto [words, heard] : {std::pair("741|30", "恭喜你升到了30级"), std::pair("9|30", "9|30"), std::pair("|30", "|30")}) {
        SendLetter(client.role(), {"苏大娘", "信", words});
        EXPECT_NE(client.heard("wait 0.2\nopen Mail\nwait 0.2\nkey Up\nkey Up\nwait 0.2").find(heard), std::string::npos) << words;
        screens().find("Mail")->close();
    }
    for (auto [who, type] : {std::pair(7, ChatInfo::chatPacket), std::pair(0, ChatInfo::recruits), std::pair(7, ChatInfo::recruits), std::pair(0, ChatInfo::text)}) {
        serverSays<GangMessage>({who, "741,30", "", 0, "", type});
        client.heard("wait 0.2");
        EXPECT_EQ(home<Chat>()[ChatChannel::gang].front().msg, "恭喜你升到了30级") << who << " " << type;
    }
}

TEST(OtherServers, MayChangeWhoCarriesTheRoleWithTheMap) {
    Player client;
    GiveMount(client.role(), 1);
    client.role().tell<MoveSpeed>({12.5});
    client.heard("wait 0.2");
    EXPECT_EQ(home().MoveSpeed, 12.5);
    client.role().get<Stable>().HorseList.at(0).isRide = false;
    net().ask<EnterWorldMap>({{3000000, 3000000}, 0, 1}, [](auto&) {});
    client.heard("wait 2");
    ASSERT_EQ(home<Stable>().HorseList.size(), 1u);
    EXPECT_FALSE(home<Stable>().Ridden());
}

namespace {
struct CouplesQuestion {
    static constexpr int id = 3051;
    struct Reply { u8 number, question, husbands, wifes, alike, seconds; };
};
struct CouplesAnswer {
    static constexpr int id = 3052;
    enum : u8 { over, own, others };
    struct Reply { u8 type, answer; };
};
}

TEST(OtherServers, MayEndTheCouplesTestAtOnce) {
    Player client;
    client.role().tell<CouplesQuestion>({10, 1, 0, 0, 7, 47});
    client.heard("wait 0.5");
    for (auto [type, answer] : {std::pair(CouplesAnswer::own, 2), std::pair(CouplesAnswer::others, 2), std::pair(CouplesAnswer::over, 0)})
        client.role().tell<CouplesAnswer>({type, u8(answer)});
    std::string said = client.heard("wait 4");
    EXPECT_NE(said.find("默契考验结束，默契度8"), std::string::npos) << said;
}
