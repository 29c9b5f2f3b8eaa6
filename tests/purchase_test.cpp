#include "battle/shares.hpp"
#include "client.hpp"
#include "common/gain.hpp"
#include "common/messages.hpp"
#include "companions/horse_messages.hpp"
#include "companions/horses.hpp"
#include "companions/pet_messages.hpp"
#include "companions/stable.hpp"
#include "economy/purse.hpp"
#include "economy/trading_house.hpp"
#include "game/feature.hpp"
#include "home/farm_messages.hpp"
#include "home/homestead.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "social/friends.hpp"
#include "social/vows.hpp"
#include "town/vows.hpp"

#include <gtest/gtest.h>

void bothSides(Feature& f);

namespace {
struct OnOffer {                                        // as the server lists it
    static constexpr int id = 1201;
    struct Good { i32 id, item; u8 left, currency; i32 price; };
    struct Reply { u8 shop; Rows<Good> goods; };
};
struct OnStalls {                                       // and as other players do
    static constexpr int id = 2806;
    struct Listing { std::string uuid; i32 item; u16 count; i32 price; u8 kind; };
    struct Reply { Rows<Listing> all; };
};
constexpr u8 coinShop = 5;
constexpr int salve = 11001;

struct PurchaseTest : testing::Test {
    Client client{{.language = GamePrefs::System::chinese}};
    Role& role = entered();

    Role& entered() {
        client.heard("open Guest\nwait 0.5");
        home().BankPwd = "known";
        return practice().roles.at(home().RoleId);
    }
    void has(i64 coins) { home<Purse>().HomeCoin = role.get<Purse>().HomeCoin = coins; }
    std::string asked(const std::string& count) {       // from pressing the first good to the question
        return client.heard("key Up\nwait 0.1\nkey Right\nkey Up\ntype " + count + "\nkey Return\nkey Up\nwait 0.1");
    }
    std::string agreed() { return client.heard("key Right\nkey Up\nwait 0.5"); }
    bool wasSent() { return client.out.str().find("send 1202") != std::string::npos; }
};
}

TEST(Money, IsSaidInWords) {
    struct { Text said; std::string zh, en; } cases[] = {
        {Money(Currency::coins, 300), "300仙币", "300 Immortal Coins"},
        {Money(Currency::spiritStones, 1), "1灵石", "1 Spirit Stone"},
        {Money(Currency::bubbles, 2), "2个泡泡", "2 Bubbles"},
        {InShort(9'999), "9999", "9999"},
        {InShort(15'000), "1.5万", "15k"},
        {InShort(150'000'000), "1.5亿", "150 million"},
    };
    for (auto& [said, zh, en] : cases) EXPECT_EQ(said, Text(zh, en));
}

TEST(Stacks, AreCountedHoweverTheyAreNamed) {
    for (auto uuid : {"a7", ""}) {
        Bag bag;
        bag.SetBagItemNum({{"a7", salve, 5}});
        bag.SetBagItemNum({{uuid, salve, 2}});
        EXPECT_EQ(bag.GetBagItemNum(salve), 2) << uuid;
        bag.SetBagItemNum({{uuid, salve, 0}});
        EXPECT_TRUE(bag.BagItemList.empty()) << uuid;
    }
}

TEST_F(PurchaseTest, GiftsAreSpentFirst) {
    constexpr int spirit = 10101, givenSpirit = 10100;
    Bag bag;
    bag.SetBagItemNum({{"1", givenSpirit, 0, 3}, {"2", spirit, 4, 2}});
    EXPECT_EQ(bag.Spend(spirit, 6).size(), 2u);
    EXPECT_EQ(std::tuple(bag.GetBagItemNum(givenSpirit), bag.FindItemByUUID("2")->ItemNum, bag.FindItemByUUID("2")->ItemLimitNum), std::tuple(0, 3, 0));
    EXPECT_THROW(bag.Spend(spirit, 4), Refusal);
    EXPECT_EQ(bag.GetBagItemNum(spirit), 3);
}

TEST_F(PurchaseTest, MoneyThatJustSufficesSufficesUntilTheNextDay) {
    has(5'000);
    client.heard("open ShopKq2\nwait 0.2\nkey Up");
    asked("5");
    agreed();
    EXPECT_EQ(std::pair(home<Purse>().HomeCoin, home<Bag>().FindItemByUUID(std::to_string(salve))->ItemLimitNum), std::pair(i64(0), 5));
    has(5'000);
    asked("1");
    EXPECT_NE(agreed().find("没有那么多了\n"), std::string::npos);

    for (auto& [what, count] : role.get<Limits>().days) --count.since;
    has(5'000);
    screens().find("ShopKq2")->close();
    EXPECT_NE(client.heard("wait 0.1\nopen ShopKq2\nwait 0.2\nkey Up").find("今日还可购买数量5"), std::string::npos);
}

TEST_F(PurchaseTest, OnlyWhatWasNamedIsBought) {
    client.heard("open ShopKq2\nwait 0.2\nkey Up");
    asked("2");
    role.tell<OnOffer>({coinShop, {{salve, salve, 5, 1, 30}}});
    client.heard("wait 0.1");
    EXPECT_NE(agreed().find("价格已变动\n"), std::string::npos);
    EXPECT_FALSE(wasSent());

    role.tell<OnOffer>({coinShop, {{salve, salve, 255, 1, 3'000'000}}});
    has(2'000'000'000);
    client.heard("wait 0.1");
    EXPECT_NE(asked("999").find("仙币不足2997000000，当前仙币2000000000\n"), std::string::npos);
    EXPECT_FALSE(wasSent());
}

TEST_F(PurchaseTest, AsManyAreOfferedAsOneCanPay) {
    constexpr u8 medalShop = 6, unlimited = 255;
    client.heard("open Ghost\nwait 0.2\nfind 勋章商店\nkey Up\nkey Up");
    struct { u8 left; i32 price, medals; const char* most; } const table[] = {{5, 100, 250, "2"}, {5, 100, 0, "1"}, {5, 0, 0, "5"}, {unlimited, 1, 255, "254"}, {unlimited, 1, 5000, "999"}};
    for (auto& [left, price, medals, most] : table) {
        role.tell<OnOffer>({medalShop, {{salve, salve, left, 0, price}}});
        home<Purse>().AdventureMedal = medals;
        std::string heard = client.heard("wait 0.1\nkey Left\nkey Up\nwait 0.1\nfind 最大数量\nkey Up\nkey Left\nkey Down");
        EXPECT_NE(heard.find(Text("当前数量：{0}\n")(most).zh), std::string::npos) << heard;
    }
}

TEST_F(PurchaseTest, APresentGoesToTheFriendAlone) {
    constexpr u32 friendly = 900005;
    home<Purse>().Xianshi = role.get<Purse>().Xianshi = 100;
    home<Friends>().FriendList = {{.roleId = friendly, .name = "Xiaoman"}};
    client.heard("open ShopKq1\nwait 0.2\nkey Up\nkey Up\nkey Up\nwait 0.1\nfind 确定\nkey Up\nwait 0.1\nfind 赠送好友\nkey Up\nwait 0.1\nkey Up\nwait 0.1");
    i64 had = home<Bag>().GetBagItemNum(13402);
    agreed();
    EXPECT_FALSE(wasSent()) << "it is asked twice";
    agreed();
    EXPECT_TRUE(wasSent());
    EXPECT_EQ(std::tuple(home<Purse>().Xianshi, home<Bag>().GetBagItemNum(13402), Closeness(role, friendly)), std::tuple(99, had, 1));
}

TEST_F(PurchaseTest, AStallMayAskAnotherPriceMeanwhile) {
    client.heard("open JiaoYiHang\nwait 0.2\nkey Up\nkey Up\nkey Up\nkey Up\nwait 0.1\nfind 确定\nkey Up\nwait 0.1");
    OnStalls::Reply dearer;
    for (int i = 1; i < 30; ++i) dearer.all.push_back({"L" + std::to_string(i), salve, 1, 90'000, 0});
    role.tell<OnStalls>(dearer);
    client.heard("wait 0.1");
    EXPECT_NE(agreed().find("价格已变动\n"), std::string::npos);
    EXPECT_EQ(client.out.str().find("send 2804"), std::string::npos);
}

TEST(TradingHouse, WhatIsOfferedIsToldThoughTheListOfItIsRefused) {
    Client client({}, R"({"disturbances": "refuse 2801"})");
    std::string heard = client.heard("open Guest\nwait 0.5\nopen JiaoYiHang\nwait 0.5\nfind Manage\nkey Up\nkey Up\nwait 0.2\nkey Up\nwait 0.2\nkey Up\nwait 0.2\n"
        "find Offer It\nkey Up\nwait 0.2\nfind Confirm\nkey Up\nwait 0.2\nfind Bank\nkey Up\ntype 888888\nkey Return\nkey Up\nwait 1");
    EXPECT_NE(heard.find("\nOffered\n"), heard.npos) << heard;
}

// What only its feature's file knows, as it is asked.
namespace {
struct HomeName {
    static constexpr int id = 1217;
    struct Request { std::string name; static constexpr Keys keys{"HomeName"}; };
};
struct HomeStyle {
    static constexpr int id = 2524;
    struct Request { i32 style; static constexpr Keys keys{"HomeType"}; };
};
struct StoneNote {
    static constexpr int id = 3552;
    struct Request { u8 note; };
};
struct Claimed {
    static constexpr int id = 1815;
    struct Request { i32 reward; };
};
}

TEST(Payments, AreToldWhateverTheyAreFor) {
    Client client{{.language = GamePrefs::System::chinese}, R"({"always_open": true})"};
    Feature feature;
    bothSides(feature);
    auto difference = std::exchange(Script::difference, {});
    client.heard("# role: level 60, coins 900000, stones 9000, spirits 90000, clan.gang 1, homestead.level 20, 12304 90\nopen Guest\nwait 1\nopen MyWorld\nwait 1");
    auto& role = practice().roles.at(home().RoleId);
    role.get<Vows>().sworn = {900001};
    GiveMount(role, 1);
    net().tell<HorseList>();
    client.heard("wait 1");
    ASSERT_EQ(difference(), "");
    home().BankPwd = "known";
    struct { const char* what; std::function<void()> pay; } table[] = {
        {"room for a pet", [] { net().tell<ExtendPets>(); }},
        {"other stalls", [] { net().tell<MarketRefresh>({MarketRefresh::paid}); }},
        {"more to sell", [] { net().tell<RaiseLimit>(); }},
        {"a gift to the gang", [&] { client.heard("open GangTalk2\nwait 0.2\nfind 捐献仙石\nkey Up\nwait 0.2\nfind 确定\nkey Up"); }},
        {"another school", [] { net().tell<ChangeSchool>({3}); }},
        {"another name of the home", [] { net().tell<HomeName>({"听雨轩"}); }},
        {"another style", [] { net().tell<HomeStyle>({2}); }},
        {"a field", [&] { net().tell<OpenNewLand>({i32(role.get<Homestead>().fields.size())}); }},
        {"a dragon's soul", [] { net().tell<SwitchModel>({home<Stable>().HorseList[0].uuid, rarest, SwitchModel::soul}); }},
        {"another title", [] { net().tell<SetJieyiTitle>({JieyiTitle::changed, "江湖"}); }},
        {"the stone's melody", [] { net().tell<StoneNote>({100}); }},
        {"a battle for everybody", [] { ShareBattle(ShareChannel::everybody, {{"b", 0, "", 3, 1, {}}}); }},
        {"the growth fund", [] { net().tell<Claimed>({300}); }},
    };
    for (auto& row : table) {
        Purse before = role.get<Purse>();
        row.pay();
        std::string heard = client.heard("wait 1");
        auto& now = role.get<Purse>();
        EXPECT_LT(now.HomeCoin + now.Xianshi + now.Lingshi, before.HomeCoin + before.Xianshi + before.Lingshi) << row.what << " " << heard;
        EXPECT_EQ(difference(), "") << row.what;
    }
}

TEST(Purse, WhatIsPaidOrWonIsBookedUnlessTheServerHasToldWhatThereIs) {
    Client client;
    client.heard("open Guest");
    i64& stones = home<Purse>().Lingshi;
    const std::optional<double> byItself, earlier = -1, later = 1;           // seconds from now, when that was asked for which tells it
    struct { int change, told; std::optional<double> asked; int now; } cases[] = {
        {-300, 1000, byItself, 700}, {-300, 700, byItself, 700}, {-300, 650, byItself, 650}, {-300, 990, byItself, 690}, {-300, 1050, byItself, 750},
        {500, 900, byItself, 1400}, {500, 1600, byItself, 2100}, {500, 1500, byItself, 1500},
        {-300, 990, earlier, 690}, {-300, 600, earlier, 300}, {-300, 1100, earlier, 800}, {500, 900, earlier, 1400}, {500, 1600, earlier, 2100},
        {-300, 1100, later, 1100}, {500, 1200, later, 1200},
    };
    for (auto& [change, told, asked, now] : cases) {
        client.heard("wait 3");
        stones = 1000;
        net().handled(gameTime() - 1);
        auto book = Booking();
        stones = told;
        net().handled(asked ? std::optional(gameTime() + *asked) : byItself);
        book(Currency::spiritStones, change);
        EXPECT_EQ(stones, now) << change << " " << told << " " << asked.value_or(-1);
    }
}

// The server is slow, and the player does one thing after the other, then something else.
TEST(Purse, HoldsWhatWasWonBehindAPaymentOnASlowServer) {
    Client client({}, R"({"always_open": true, "disturbances": "delay 1202 9, delay 2972 9"})");
    client.heard("# role: level 30, coins 90000, clan.gang 1, purse.BangGong 900\nopen Guest\nwait 0.5");
    home().BankPwd = "known";
    client.heard("open ShopKq2\nwait 0.2\nkey Up\nkey Up\nwait 0.1\nfind Confirm\nkey Up\nwait 0.1\nfind Confirm\nkey Up\nwait 7.5");
    client.heard("key Down\nopen GangTalk1\nwait 0.2\nfind Receive Wages\nkey Up\nwait 0.2\nkey Right\nkey Up\nwait 7.5\nkey Left\nwait 5");
    auto& his = practice().roles.at(home().RoleId).get<Purse>();
    EXPECT_EQ(std::pair(home<Purse>().HomeCoin, home<Purse>().BangGong), std::pair(his.HomeCoin, his.BangGong));
    EXPECT_GT(his.HomeCoin, 90'000);
}

// What the server tells by itself meanwhile, a fight's experience, say, holds the wages that it still owes an answer to.
TEST(Purse, HoldsOnceWhatWasWonOnASlowServerThatTellsOfMoreMeanwhile) {
    Client client({}, R"({"disturbances": "delay 2972 9"})");
    client.heard("# role: level 30, clan.gang 1, purse.BangGong 900\nopen Guest\nwait 0.5\nopen GangTalk1\nwait 0.2\nfind Receive Wages\nkey Up\nwait 0.2\nkey Right\nkey Up\nwait 7.5");
    auto& his = practice().roles.at(home().RoleId);
    GiveReward(his, 1);
    client.heard("wait 5");
    EXPECT_EQ(home().CurExp, his.exp);
    EXPECT_EQ(home<Purse>().HomeCoin, his.get<Purse>().HomeCoin);
}

// It answers a purchase only after the wages that were drawn later, and tells how many coins there were before them.
TEST(Purse, HoldsWhatWasWonBeforeAnOlderAnswerComes) {
    Client client({}, R"({"disturbances": "delay 1202 9"})");
    client.heard("# role: level 30, coins 90000, clan.gang 1, purse.BangGong 900\nopen Guest\nwait 0.5");
    home().BankPwd = "known";
    client.heard("open ShopKq2\nwait 0.2\nkey Up\nkey Up\nwait 0.1\nfind Confirm\nkey Up\nwait 0.1\nfind Confirm\nkey Up\nwait 7.5");
    client.heard("key Down\nopen GangTalk1\nwait 0.2\nfind Receive Wages\nkey Up\nwait 0.2\nkey Right\nkey Up\nwait 5");
    EXPECT_EQ(home<Purse>().HomeCoin, practice().roles.at(home().RoleId).get<Purse>().HomeCoin);
}

// The server stands still, then answers in one moment all that the player has asked it meanwhile.
TEST(Purse, HoldsWhatIsLeftWhereAnswersComeTogether) {
    static bool standsStill;
    standsStill = false;
    struct Slow : Line {
        std::unique_ptr<Line> line = practice().call();
        void send(std::span<const u8> bytes) override { line->send(bytes); }
        Loss receive(Bytes& in) override { return standsStill ? Loss::none : line->receive(in); }
        void finish() override { line->finish(); }
    };
    Client client;
    net().dial = [](auto&) { return std::make_unique<Slow>(); };
    client.heard("# role: level 60, stones 9000\nopen Guest\nwait 0.5");
    home().BankPwd = "known";
    client.heard("open OnFaction\nwait 0.1\nfind Found a gang\nkey Up\nwait 0.1\nfind Gang Name\nkey Up\ntype Ears\nkey Return\nfind Confirm\nkey Up\nwait 0.1\nfind Confirm");
    standsStill = true;
    client.heard("key Up\nwait 7.5\nopen FriendKq\nwait 0.5\nkey Up\nfind Make Room\nkey Up\nwait 0.1\nfind Confirm\nkey Up\nwait 7.5");
    standsStill = false;
    client.heard("wait 0.5");
    EXPECT_EQ(home<Purse>().Xianshi, practice().roles.at(home().RoleId).get<Purse>().Xianshi);
}

namespace {
struct AskBankPassword {
    static constexpr int id = 1040;
    struct Reply {};
};
}

TEST(BankPassword, IsAskedForOnceHoweverOftenTheServerWantsIt) {
    Client client;
    client.heard("open Guest\nopen MyWorld\nwait 6");
    auto& role = practice().roles.at(home().RoleId);
    for (int i = 0; i < 2; ++i) role.tell<AskBankPassword>({});
    client.heard("wait 2");
    ASSERT_TRUE(screens().Top()->asks);
    client.heard("key Down\nwait 2");
    EXPECT_FALSE(screens().Top()->asks);
    role.tell<AskBankPassword>({});
    client.heard("wait 2");
    EXPECT_TRUE(screens().Top()->asks);                 // declined once isn't declined for ever
}
