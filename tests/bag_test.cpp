#include "client.hpp"
#include "common/gain.hpp"
#include "common/messages.hpp"
#include "common/pickers.hpp"
#include "companions/pets.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "social/bonds.hpp"

#include <gtest/gtest.h>

namespace {
struct Thrown {                                         // as the server answers
    static constexpr int id = 1231;
    struct Reply { std::string uuid; i32 free, limited, stones; };
};

struct BagTest : testing::Test {
    Client client{{.language = GamePrefs::System::chinese}};
    Role& role = carrying({});

    Role& carrying(std::vector<HomeBagInfoItem> stacks) {       // somebody in the world with just these
        client.heard("open Guest\nwait 0.5");
        Role& role = practice().roles.at(home().RoleId);
        role.get<Bag>().BagItemList = std::move(stacks);
        EnterWorld();
        client.heard("wait 0.5");
        return role;
    }
    std::string last(const std::string& lines) {
        auto all = split(client.heard(lines), "\n");
        return all.size() < 2 ? "" : all[all.size() - 2];
    }
};
}

TEST_F(BagTest, RewardsAreKnownAtOnceAndHeardAfterTheBattle) {
    client.game.isInBattle = true;
    home().RoleLv = role.level = 1;
    GiveReward(role, 12201);
    GiveReward(role, 12101);
    GiveReward(role, 13404);
    EXPECT_EQ(client.heard("wait 0.5"), "");
    EXPECT_EQ(home<Purse>().HomeCoin, 106'000);
    EXPECT_EQ(home<Bag>().GetBagItemNum(11001), 5);
    EXPECT_EQ(home().CurExp, 20);
    client.game.isInBattle = false;
    EXPECT_EQ(client.heard("wait 0.5"), "仙币6000，金创药5个，凝神露5个，幸运签1个，角色经验20\n");

    role.exp = roleGrowth[1].exp - 5;
    GiveReward(role, 13404);                            // the level that it leads to doesn't change what it pays
    EXPECT_EQ(client.heard("wait 5"), "2级\n角色经验20\n");
    EXPECT_EQ(std::pair(home().RoleLv, home().CurExp), std::pair(2, i64(15)));

    for (auto& pet : role.get<Pets>().PetList) pet.isBattle = false;
    GiveReward(role, 607);
    EXPECT_EQ(client.heard("wait 5"), "角色经验10，仙币50\n") << "no pet has fought, so none has learnt";
}

TEST_F(BagTest, OneHearsThatSomethingWasUsedAlsoWhereNoneIsLess) {
    carrying({{"12201", 12201, Bag::unlimited}});
    client.heard("open Bag\nwait 0.5");
    serverSays<UseItem>({"12201", -1, 0});
    client.heard("wait 1");
    EXPECT_NE(client.out.str().find("使用成功"), std::string::npos);
}

TEST_F(BagTest, ALevelBringsItsLetterHoweverItWasReached) {
    std::string role = "# role: level 9, exp " + std::to_string(roleGrowth[9].exp - 1);
    std::string heard = client.heard(role + "\nopen Guest\nwait 1\nopen DailySign\nwait 0.5\nkey Up\nwait 10");
    EXPECT_NE(heard.find("\n10级"), heard.npos) << heard;
    EXPECT_NE(heard.find("\n收到新邮件\n"), heard.npos) << heard;
    EXPECT_EQ(std::pair(home().RoleLv, home().CurExp), std::pair(10, i64(44)));
}

TEST_F(BagTest, HowManyAreSoldIsRefusedAsForThoseThatAreUsed) {
    carrying({{"12302", 12302, 2500}});
    client.heard("open Bag\nwait 0.5\nfind 材料\nkey Up\nkey Up\nfind 出售\nkey Up\nfind 出售数量\nkey Up\ntype 0\nkey Return");
    EXPECT_EQ(last("key Up"), "请输入大于0的数值");
    EXPECT_EQ(last("find 出售数量\nkey Up\nkey Backspace\nkey Return\nkey Up"), "输入内容为空");
}

TEST_F(BagTest, NobodyIsPaidByAPriceBelowZero) {
    Role& role = carrying({});
    i64 coins = Balance(Currency::coins, role);
    EXPECT_THROW(Pay(role, Currency::coins, -5), Refusal);
    EXPECT_EQ(Balance(Currency::coins, role), coins);
    EXPECT_EQ(Gain(role, Currency::coins, i64(1) << 40), Purse::most);          // no message can tell more
}

TEST_F(BagTest, NothingIsUsedByItselfDuringABattle) {
    carrying({{"12237", 12237, 9}});
    client.heard("open Bag\nwait 0.5\nkey Up\nkey Up\nfind 自动使用\nkey Up\nfind 确定\nkey Up\nfind 银行密码\nkey Up\ntype 888888\nkey Return\nfind 确定\nkey Up\nwait 1");
    EXPECT_EQ(home<Bag>().GetBagItemNum(12237), 8);
    client.game.isInBattle = true;
    client.heard("wait 9");
    EXPECT_EQ(home<Bag>().GetBagItemNum(12237), 8);
    client.game.isInBattle = false;
    client.heard("wait 1");
    EXPECT_EQ(home<Bag>().GetBagItemNum(12237), 7);
}

TEST_F(BagTest, ABagIsLearntInPartsAndKeptUpToDate) {
    std::vector<HomeBagInfoItem> many;
    for (int i = 0; i < 61; ++i) many.push_back({"s" + std::to_string(i), 11001, 1, i % 2});
    Role& role = carrying(many);
    std::string sent = client.out.str();
    EXPECT_EQ(home<Bag>().BagItemList.size(), 61u);
    int parts = 0;
    for (size_t at = 0; (at = sent.find("send 1203", at)) != sent.npos; ++at) ++parts;
    EXPECT_EQ(parts, 3);
    role.get<Bag>().BagItemList.erase(role.get<Bag>().BagItemList.begin());
    EnterWorld();                                       // back after a lost connection
    client.heard("wait 0.5");
    EXPECT_EQ(home<Bag>().BagItemList.size(), 60u);
}

TEST(Bag, NobodyHearsThatItIsEmptyWhileItIsStillOnItsWay) {
    static constexpr auto choose = []() -> Routine { co_await CreateSelectTool([](auto&) { return true; }); };
    struct { void (*look)(); std::string heard; } const table[] = {
        {[] { open("Bag"); }, "可使用道具列表，共1项\n"},
        {[] { game().routines.start(choose()); }, "仙币袋，拥有5个，打开可得5000仙币,点击选择\n"},
    };
    for (auto& [look, heard] : table) {
        Client client{{.language = GamePrefs::System::chinese}, R"({"disturbances": "delay 1203 2"})"};
        client.heard("# role: 12201 5\nopen Guest\nwait 0.5");
        look();
        EXPECT_EQ(client.heard("wait 1"), "");
        EXPECT_EQ(client.heard("wait 5"), heard);
        AskForBag();
        EXPECT_NE(client.heard("wait 0.2\nopen StoreKq\nwait 0.5"), "") << "what is known already needn't be waited for";
    }
}

TEST_F(BagTest, NothingIsLostByMistake) {
    Role& role = carrying({{"90001", 90001, 2}, {"13201", 13201, 2}, {"13317", 13317, 3, 2}});
    EXPECT_EQ(last("open Bag\nwait 0.1\nkey Up"), "宝箱,剩余2");
    EXPECT_EQ(last("key PageDown"), "第90001号道具,剩余2");         // nobody has told of it
    EXPECT_EQ(last("key Up\nkey Right"), "使用按钮不可点击");
    EXPECT_EQ(last("key PageDown"), "丢弃按钮");

    home<Bag>().SetBagItemNum({{"90001", 0, 0, 0}});             // gone while its details are open
    EXPECT_EQ(last("wait 0.1"), "幸运签,剩余2");
    home<Bag>().SetBagItemNum({{"13317", 0, 3, 0}});
    EXPECT_EQ(last("key Up\nwait 0.1"), "【幸运签】,普通品质,抽一支签，看看今天的运气,【交易性质】可以交易");

    home().BankPwd = "known";
    role.get<Bag>().BagItemList.clear();                               // the server knows better
    EXPECT_EQ(last("find 出售\nkey Up\nfind 确定\nkey Up\nwait 0.1\nfind 确定\nkey Up\nwait 0.1\nfind 确定\nkey Up\nwait 0.1"), "物品数量不足");
    EXPECT_EQ(home<Bag>().GetBagItemNum(13317), 3);
    EXPECT_EQ(last("key Right"), "出售按钮");

    role.get<Bag>().BagItemList = {{"13317", 13317, 3}};
    EXPECT_NE(client.heard("key Up\nfind 确定\nkey Up\nwait 0.1\nfind 确定\nkey Up\nwait 0.1\nfind 确定\nkey Up\nwait 0.1").find("获得灵石5\n"), std::string::npos);
    role.tell<Thrown>({"13317", 2, 0, 5005});                   // the same answer once more
    EXPECT_EQ(client.heard("wait 0.1"), "");
    EXPECT_EQ(std::pair(home<Purse>().Lingshi, home<Bag>().GetBagItemNum(13317)), std::pair(i64(5005), i64(2)));
}

TEST_F(BagTest, WhatIsUsedAgainAndAgainIsToldWithItsSum) {
    carrying({{"12237", 12237, 5}});
    client.game.isInBattle = true;                      // nothing is told yet
    for (int i = 0; i < 3; ++i) net().ask<UseItem>({"12237", 1, 0}, [](auto&) {});
    client.heard("wait 0.5");
    client.game.isInBattle = false;
    EXPECT_EQ(client.heard("wait 0.5").find("使用了3个角色经验心得"), 0u);
}

TEST_F(BagTest, NothingIsUsedInVain) {
    Role& role = carrying({});
    role.account = 1;                                   // so that all it has is written down
    role.level = home().RoleLv = 150;
    role.get<Bonds>().SpouseRoleId = 900'003;
    auto state = [&] {
        auto file = client.folder / "kept";
        practice().save(file);
        std::ostringstream all;
        all << std::ifstream(file).rdbuf() << client.game.isInBattle;
        return all.str();
    };
    for (auto& item : items.all()) {
        bool isElsewhere = std::ranges::count(std::vector{4, 6, 7, 8, 9, 12, 13, 14, 15, 17, 18, 19, 23, 29}, item.type) != 0;
        if (item.use != 1 || isElsewhere || (item.id >= 13336 && item.id <= 13341) || item.id == 20034 || item.id == 20035 || item.id == 20100) continue;
        const std::vector<HomeBagInfoItem> one{{std::to_string(item.id), item.id, 1}};
        role.get<Bag>().BagItemList = {};
        role.map = 7;
        std::string before = state();
        for (int option : {0, 1, 14161, 13235}) {       // where something must be chosen
            role.get<Bag>().BagItemList = one;
            net().ask<UseItem>({one[0].ItemUUID, 1, option}, [](auto&) {});
            client.heard("wait 0.2");
            if (role.get<Bag>().BagItemList.empty() || role.get<Bag>().BagItemList[0].ItemID != item.id) break;
        }
        EXPECT_NE(state(), before) << item.id << " " << item.name.zh;
    }
}
