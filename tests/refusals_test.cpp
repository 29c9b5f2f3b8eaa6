#include "battle/record_file.hpp"
#include "battle/shares.hpp"
#include "companions/pet_messages.hpp"
#include "core/date.hpp"
#include "economy/trading_house.hpp"
#include "guild/clan.hpp"
#include "guild/messages.hpp"
#include "home/children.hpp"
#include "home/farm_messages.hpp"
#include "home/kids.hpp"
#include "net/record.hpp"
#include "practice/limits.hpp"
#include "social/friend_messages.hpp"
#include "visitor.hpp"

#include <gtest/gtest.h>

// What a step takes is weighed by the server alone. Whoever has one too little hears what lacks, and nothing is taken; whoever has just
// enough gets through, and has it no more.
TEST(Refusals, OneTooLittle) {
    Client client{{.language = GamePrefs::System::chinese}, R"({"always_open": true})"};
    client.heard("clock 2030-03-04T20:00+08:00");
    Visitor one;
    Role& role = one.role;

    const std::string without = "bag.BagItemList []", monday = std::to_string(ServerDay());
    const std::string leads = "clan.gang 100, clan.self.job 1, clan.day " + monday + ", clan.week " + monday + ", ";
    auto inGang = [&] { ClanOf(role).buildings.fill(1); };
    auto atHome = [&] { role.visits = role.id; };
    auto grown = [&] {
        HomeKid kid;
        kid.uuid = "c", kid.id = boy, kid.faction = 1, kid.level = 60, kid.skillList = {FirstSkill(1)};
        role.get<Children>().all = {{.body = kid, .inborn = {1000, 1000, 1000}}};
    };
    auto small = [&] { grown(), role.get<Children>().all[0].body.faction = 0; };
    auto onSale = [&] {
        nlohmann::json listed{{"stalls", {{"others", {{{"uuid", "L1"}, {"item", 10111}, {"count", 9}, {"price", 700}, {"until", 4'000'000'000}}}}}}};
        keep(Shelf(true, &listed), role);
    };

    struct {
        const char* what;
        Ask ask;
        std::string enough, less;                       // what the role is, as in the head of a script; and what is different one below
        std::string then;
        std::function<void()> before = [] {};           // what else there must be
    } table[] = {
        // growth

        // things and the workshop

        // pets, mounts, partners

        // friends, letters, red packets
        {"room for friends", one.ask<AddFriendUpperLimit>(), "friendships.limit 50, stones 50", "stones 49", "仙石不足50，当前仙石49"},

        // shops, auction, trading house, welfare
        {"other goods at the trading house", one.ask<MarketRefresh>({MarketRefresh::paid}), "stones 50", "stones 49", "仙石不足50，当前仙石49"},
        {"room for more there", one.ask<RaiseLimit>(), "stones 50", "stones 49", "仙石不足50，当前仙石49"},
        {"two of what lies there", one.ask<BuyListing>({"L1", 2}), "coins 1400", "coins 1399", "仙币不足1400，当前仙币1399", onSale},
        {"two to sell", one.ask<Consign>({0, "10111", 10111, 2, 700}), "10111 2", "10111 1", "物品数量不足"},

        // the world, games

        // battles
        {"a battle for everybody", one.ask<SendBattle>({ShareChannel::everybody, gzipped(packedBattle({}))}), "stones 50", "stones 49", "仙石不足50，当前仙石49"},

        // the gang
        {"a gang of one's own", one.ask(2936, named("&FactionName=听风")), "stones 100", "stones 99", "仙石不足100，当前仙石99"},
        {"another name for it", one.ask<RenameGang>({"听风"}), "clan.gang 1, clan.self.job 1, 10401 6", "10401 5", "还差1个改名卡，灵石商店有卖", inGang},
        {"its next level", one.ask(2942, named("&BuildingType=0")), leads + "clan.funds 12000", "clan.funds 11999", "帮派资金不足12000，当前11999", inGang},
        {"its celebration", one.ask(2961, named("&ActivityId=1&Hour=0&Weekday=3")), leads + "clan.funds 5000", "clan.funds 4999", "帮派资金不足5000，当前4999", inGang},
        {"wages", one.ask(2972), "clan.gang 1, purse.BangGong 100", "purse.BangGong 99", "帮贡不足100，当前帮贡99", inGang},
        {"a plain prayer", one.ask(2962, named("&BuildTeamId=1")), "clan.gang 1, purse.BangGong 10", "purse.BangGong 9", "帮贡不足10，当前帮贡9", inGang},
        {"a heartfelt one", one.ask(2962, named("&BuildTeamId=2")), "clan.gang 1, spirits 1000", "spirits 999", "灵石不足1000，当前灵石999", inGang},
        {"a gift", one.ask(3012), "clan.gang 1, stones 20", "stones 19", "仙石不足20，当前仙石19", inGang},
        {"the money tree once more", one.ask(2971), "clan.gang 1, stones 10", "stones 9", "仙石不足10，当前仙石9", [&] { inGang(), role.get<Limits>().today("money tree") = 1; }},

        // home and children
        {"one field more", one.ask<OpenNewLand>({4}), "homestead.level 2, coins 10000", "coins 9999", "仙币不足10000，当前仙币9999"},
        {"the home for it", one.ask<OpenNewLand>({4}), "homestead.level 2, coins 10000", "homestead.level 1", "解锁需要的家园等级不足"},
        {"a seed", one.ask<LandPlant>({"1", 0}), "1 1", without, "物品数量不足"},
        {"the home's name", one.ask(1217, named("&HomeName=听风")), "spirits 5000", "spirits 4999", "灵石不足5000，当前灵石4999"},
        {"its style", one.ask(2524, named("&HomeType=1")), "spirits 5000", "spirits 4999", "灵石不足5000，当前灵石4999"},
        {"moving", one.ask(2542), "bonds.SpouseRoleId 900005, spirits 2000", "spirits 1999", "灵石不足2000，当前灵石1999"},
        {"a dog for the yard", one.ask(2540, named("&BuildingId=4&PosX=500000&PosY=1400000&RoleId=0")), "map 255, 13454 1", without, "还差1个看家狗，仙石商店有卖", atHome},
        {"a tune for everybody", one.ask(2525, {false, {1, 'Z', 0}}), "stones 30", "stones 29", "仙石不足30，当前仙石29"},

        {"a meal", one.ask<FeedPet>({"c", 0, 0, 1}), "12414 1", without, "还差1个萝卜糕，药商有卖", small},
        {"a child's name", one.ask<RenamePet>({"c", "听风"}), "10401 1", without, "还差1个改名卡，灵石商店有卖", small},
        {"another gender", one.ask<ChangeGender>({"c"}), "12422 1", without, "还差1个天青丹，仙石商店有卖", small},
        {"another faction", one.ask<KidOrder>({KidOrder::changeGroup, 2, "c"}), "12418 1", without, "还差1个门派转换卡，仙石商店有卖", grown},
        {"a lesson", one.ask<KidOrder>({KidOrder::skill, 0, "c"}), "12411 1", without, "还差1个门派辅导手册，灵石商店有卖", grown},
        {"swapped aptitudes", one.ask<KidOrder>({KidOrder::changeZizhi, 1, "c"}), "12423 1", without, "还差1个子女换骨丹，仙石商店有卖", grown},
        {"new ones", one.ask<TurnYoungPet>({"c", 2}), "12417 1", without, "还差1个羊脂果，灵石商店有卖", grown},
        {"a star", one.ask<RaiseStar>({"c"}), "12417 10, 12007 10", "12417 9", "还差1个羊脂果，灵石商店有卖", grown},

        // events and honours
    };
    for (auto& [what, ask, enough, less, then, before] : table) {
        Become(role, "line 1, level 60, map 6, " + enough + ", " + less);
        before();
        auto has = uncounted(all(role));
        EXPECT_EQ(ask(), then) << what;
        EXPECT_TRUE(isAsBefore(uncounted(all(role)), has)) << what << " is refused, and changes something";

        Become(role, "line 1, level 60, map 6, " + enough);
        before();
        has = uncounted(all(role));
        EXPECT_EQ(ask(), "") << what;
        EXPECT_TRUE(uncounted(all(role)) != has) << what << " changes nothing";
    }
}
