#include "battle/record_file.hpp"
#include "battle/shares.hpp"
#include "common/messages.hpp"
#include "companions/horse_messages.hpp"
#include "companions/partners.hpp"
#include "companions/pet_messages.hpp"
#include "core/date.hpp"
#include "economy/auction.hpp"
#include "economy/presents.hpp"
#include "economy/shops.hpp"
#include "economy/trading_house.hpp"
#include "growth/skills.hpp"
#include "growth/souls.hpp"
#include "growth/war_spirits.hpp"
#include "guild/clan.hpp"
#include "guild/messages.hpp"
#include "home/children.hpp"
#include "home/farm_messages.hpp"
#include "home/kids.hpp"
#include "honour/cold_pool.hpp"
#include "honour/explorers.hpp"
#include "net/record.hpp"
#include "practice/limits.hpp"
#include "quests/dungeon.hpp"
#include "quests/quests.hpp"
#include "social/bonds.hpp"
#include "social/friend_messages.hpp"
#include "social/red_packets.hpp"
#include "social/vows.hpp"
#include "town/vows.hpp"
#include "visitor.hpp"
#include "world/team_messages.hpp"

#include <gtest/gtest.h>

// What a step takes is weighed by the server alone. Whoever has one too little hears what lacks, and nothing is taken; whoever has just
// enough gets through, and has it no more.
struct Refusals : testing::Test {
    struct Row {
        const char* what;
        Ask ask;
        std::string enough, less;                       // what the role is, as in the head of a script; and what is different one below
        std::string then;
        std::function<void()> before = [] {};           // what else there must be
    };
    const std::string without = "bag.BagItemList []";

    Client client{{.language = GamePrefs::System::chinese}, R"({"always_open": true})"};
    const std::string begun = client.heard("clock 2030-03-04T20:00+08:00");
    Visitor one;
    Role& role = one.role;

    void hold(const std::vector<Row>& table) {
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
};

TEST_F(Refusals, OfGrowth) {
    hold({
        {"a lesson", one.ask(1559, {false, {5}}), "coins 5000", "coins 4999", "仙币不足5000，当前仙币4999"},
        {"a breakthrough", one.ask(1572, {false, {1}}), "skills.PracticeList.0.id 130, skills.PracticeList.0.practiceExp 15000", "skills.PracticeList.0.practiceExp 14999", "修炼经验不足"},
        {"a skill's next level", one.ask(1555, named("&ZhaoshiId=10005")), "level 40, skills.SectList.0.id 10005, coins 25000, 12001 1", "level 39", "升级需要40级", [&] { SchoolSkills(role); }},
        {"what it takes", one.ask(1555, named("&ZhaoshiId=10006")), "level 50, skills.SectList.0.id 10006, coins 43200, 12001 2", "12001 1", "还差1个修炼丹，药商有卖", [&] { SchoolSkills(role); }},
        {"a craft's next level", one.ask(1561, named("&SkillId=1")), "level 20, coins 2000", "level 19", "升级需要20级"},
        {"a talent", one.ask(3072, {false, {11}}), "level 30, 12412 2", "level 29", "领悟需要角色等级30"},
        {"a meridian's point", one.ask(4054, {false, {1}}), "level 100, meridians.level 21, 20113 2", "level 99", "冲击需要角色等级100"},
        {"its pills", one.ask(4054, {false, {1}}), "level 100, meridians.level 21, 20113 2", "20113 1", "还差1个玄冥丹，勋章商店和鬼塔里有"},
        {"a new soul", one.ask<SynthesizeSoul>({3}), "coins 5000, 14203 10, souls.SoulEnergy 100", "souls.SoulEnergy 99", "还差1命魂结晶，分解命魂或碎片可获得"},
        {"a soul's realm", one.ask<MountSoul>({21}), "14121 1, souls.UpLv 2", "souls.UpLv 1", "需要观水境界"},
        {"a place for it", one.ask<MountSoul>({1}), "14101 1, souls.UpLv 2", "souls.UpLv 1", "没有空的命魂格，先卸下一个，或提升境界", [&] { role.get<Souls>().soulGridList[0] = 14102; }},
        {"command over a war spirit", one.ask<ChangeWarSpirit>({ChangeWarSpirit::equip, "1", "1"}), "warSpirits.WarSpiritCapacityMAX 12", "warSpirits.WarSpiritCapacityMAX 11", "统御度还差1点", [&] { GiveWarSpirit(role, 1); }},
        {"another name", one.ask(1016, named("&RoleName=Heron")), "10401 4", "10401 3", "改名卡不足4个，灵石商店有售"},
        // the last one: who has joined it can other things
        {"another school", one.ask<ChangeSchool>({2}), "stones 100", "stones 99", "仙石不足100，当前仙石99"},
    });
}

TEST_F(Refusals, OfThingsAndCompanions) {
    auto worn = [&] { role.get<Gear>(); };
    auto hired = [&] { role.get<Hired>().names[2], GearOfPartner(role, 2); };
    auto tame = [&] {                                   // two pets, the first with a collar that has been refined
        role.get<Children>();
        GivePet(role, 2);
        role.get<Pets>().PetList[0].equipList[0].refineLv = 5;
    };
    Ask forge = one.ask(2301, named("&EquipType=1&Password=")), rarest = one.ask<SwitchModel>({"", 8, SwitchModel::soul});
    Writer<Lengths::groups> skills;
    skills(std::string("1"), u8(21), GetChangeSkillList(21)[0], GetChangeSkillList(21)[1]);
    Ask wish = one.ask(2623, {false, skills.out});
    hold({
        {"forging", forge, "coins 1000, 10101 1", "coins 999", "仙币不足1000，当前仙币999", worn},
        {"forging without a spirit", forge, "coins 1000, 10101 1", without, "还差1个装备之灵，药商有卖", worn},
        {"forging for a higher level", forge, "level 20, coins 1000, 10101 1", "level 19", "山行剑需要20级才能穿戴", worn},
        {"a partner's gear, in coins", one.ask(3023, {false, {2, 1}}), "coins 46000", "coins 45999", "仙币不足46000，当前仙币45999", hired},
        {"a rune", one.ask(2307, {false, {1, 0}}), "10201 1", without, "还差1个灵力符文，灵石商店有卖", worn},
        {"turning a soul", one.ask(3350, {false, {1, 1, 2, 0}}), "20100 1", without, "还差1个转魂珠，仙石商店有卖", worn},
        {"a wish for two skills", wish, "stones 200", "stones 199", "仙石不足200，当前仙石199", tame},
        {"passing on a refinement", one.ask(2620, {false, {21, 1, '1', 1, '2'}}), "10111 1", without, "还差1个装备之魂，药商有卖", tame},
        {"a sale", one.ask(1231, {false, {5, '1', '0', '1', '0', '1', 2, 0, 0, 0, 0}}), "10101 2", "10101 1", "物品数量不足"},
        {"a pack for a higher level", one.ask<UseItem>({"12102", 1, 0}), "level 10, 12102 1", "level 9", "10级才能使用"},
        {"an egg without room", one.ask<UseItem>({"12235", 1, 0}), "12235 1, pets.OwnPetMaxNum 2", "pets.OwnPetMaxNum 1", "你带不了更多宠物了", [&] { role.get<Bonds>(); }},
        {"a pet's name", one.ask<RenamePet>({"1", "a"}), "10401 1", without, "还差1个改名卡，灵石商店有卖", tame},
        {"two meals", one.ask<FeedPet>({"1", 12006, FeedPet::lifespan, 2}), "12006 2", "12006 1", "物品数量不足", tame},
        {"its star", one.ask<RaiseStar>({"1"}), "12003 10, 12007 10", "12007 9", "还差1个地灵丹，药商有卖", tame},
        {"a star for a higher level", one.ask<RaiseStar>({"1"}), "level 30, 12003 10, 12007 10", "level 29", "需要先达到30级", tame},
        {"its demon spirit", one.ask<DemonSpirit>({DemonSpirit::raise, "1"}), "20104 2", "20104 1", "还差1个魔灵药水，药商有卖", tame},
        {"a demon spirit above it", one.ask<DemonSpirit>({DemonSpirit::raise, ""}), "pets.PetList.0.molin 1, pets.PetList.0.level 2, 20104 2", "pets.PetList.0.level 1",
            "魔灵等级不能超过宠物等级"},
        {"its rebirth", one.ask<TurnYoungPet>({"1", 0}), "12002 1", without, "还差1个还童丹，仙石商店有卖", tame},
        {"an aptitude", one.ask<IncreaseGift>({"1", 1}), "12007 1", without, "还差1个地灵丹，药商有卖", tame},
        {"an aptitude at its limit", one.ask<IncreaseGift>({"", 1}), "pets.PetList.0.lingliGiftMax 1, 12007 1", "pets.PetList.0.lingliGiftMax 0", "这项资质已达上限"},
        {"a core skill", one.ask<LearnCoreSkill>({"", LearnCoreSkill::learn}), "pets.PetList.0.InnerAlchemy 300", "pets.PetList.0.InnerAlchemy 299",
            "需要300内丹，它只有299，喂内丹果实能增加"},
        {"room for pets", one.ask<ExtendPets>(), "pets.OwnPetMaxNum 4, stones 50", "stones 49", "仙石不足50，当前仙石49"},
        {"a mount's growth", one.ask<AddHorseExp>({"", 1}), "stable.HorseList.0.id 1, 12302 1", without, "还差1个星魂，药商有卖"},
        {"growth beyond its stars", one.ask<AddHorseExp>({"", 1}), "stable.HorseList.0.level 14, 12302 1", "stable.HorseList.0.level 15", "坐骑已到等级上限，升星后可以继续成长"},
        {"a mount's star", one.ask<AddHorseStar>({""}), "stable.HorseList.0.id 1, 12301 3", "12301 2", "还差1个坐骑之灵，药商有卖"},
        {"its skill", one.ask<GraspSkill>({"", 1}), "stable.HorseList.0.id 1, 12303 1", without, "还差1个月魂，仙石商店有卖"},
        {"its shape", one.ask<SwitchModel>({"", 7, SwitchModel::shape}), "stable.HorseList.0.id 1, 12304 3", "12304 2", "还差1个幻形丹，仙石商店有卖"},
        {"the rarest soul", rarest, "stable.HorseList.0.id 1, stones 1400, 12304 30", "stones 1399", "仙石不足1400，当前仙石1399"},
        {"the rarest soul, with a pill less", rarest, "stable.HorseList.0.id 1, stones 1400, 12304 30", "12304 29", "还差1个幻形丹，仙石商店有卖"},
        {"a partner", one.ask(3021, named("&PattnerID=3")), "spirits 6000", "spirits 5999", "灵石不足6000，当前灵石5999", hired},
        {"a partner's name", one.ask(3031, {false, {2, 1, 'a'}}), "10401 1", without, "还差1个改名卡，灵石商店有卖", hired},
    });
}

TEST_F(Refusals, AmongPeople) {
    constexpr u32 friendly = 900'001;
    auto befriended = [&] {
        nlohmann::json known{{"friendships", {{"all", {{{"id", friendly}}}}}}};
        keep(Shelf(true, &known), role);
    };
    constexpr u32 suitor = 70'007;
    auto courted = [&] {
        auto& other = practice().roles[suitor] = Role{.id = suitor, .name = "求婚的人"};
        other.get<Vows>().asked[marriage] = role.id;
    };
    auto redPacket = one.ask<SendRedPacket>({idiomPacket, SendRedPacket::idiom, "一帆风顺", 0, 0});
    auto listen = [sings = one.ask(3552, {false, {101}})] { sings(); };           // to the melody stone
    hold({
        {"room for friends", one.ask<AddFriendUpperLimit>(), "friendships.limit 50, stones 50", "stones 49", "仙石不足50，当前仙石49"},
        {"a present", one.ask<GiveFriendItem>({i32(friendly), "11001", 2}), "11001 2", "11001 1", "物品数量不足", befriended},
        {"another title for sworn friends", one.ask<SetJieyiTitle>({JieyiTitle::changed, "三更"}), "vows.sworn [900001], stones 100", "stones 99", "仙石不足100，当前仙石99"},
        {"a spouse", one.ask<ResponseMarry>({suitor, true}), "bonds.SpouseRoleId 0", "bonds.SpouseRoleId 900005", "有一根红绳已经系上了", courted},
        {"a red packet", redPacket, "clan.gang 1, 20035 1", without, "还差1个帮派成语接龙红包，灵石商店有卖"},
        {"a red packet without a gang", redPacket, "clan.gang 1, 20035 1", "clan.gang 0", "你没有帮派"},
        {"company for a dungeon", one.ask<MatchTeam>({2, 2}), "level 20", "level 19", "20级才能去那里"},
        {"a note of the melody stone", one.ask(3552, {false, {1}}), "spirits 750, 13391 5", "13391 4", "残音·宫不足，酒楼傍晚行酒令能赢到", listen},
        {"a rest in its melody", one.ask(3552, {false, {0}}), "spirits 750", "spirits 749", "灵石不足750，当前灵石749", listen},
        {"a new melody", one.ask(3552, {false, {100}}), "stones 200", "stones 199", "仙石不足200，当前仙石199", listen},
        {"a drink for coins", one.ask(3103, named("&ActivityId=1&Num0=1&Num1=2&Num2=3&Num3=4&Num4=5")), "11001 1", without, "你没有金创药"},
        {"a battle for everybody", one.ask<SendBattle>({ShareChannel::everybody, gzipped(packedBattle({}))}), "stones 50", "stones 49", "仙石不足50，当前仙石49"},
        {"a place in the ghost realm", one.ask<SignUpForRealm>(), "coins 60000", "coins 59999", "仙币不足60000，当前仙币59999"},
        {"its gate", one.ask<EnterRealm>(), "coins 50000, level 50", "level 49", "50级后才能进入鬼境"},
        {"an explorer's title", one.ask<ClaimExplorerTitle>(), "expedition.total 100", "expedition.total 99", "总冒险积分还差1"},
        {"challenges at the cold pool", one.ask<BuyChallenges>(), "stones 50", "stones 49", "仙石不足50，当前仙石49"},
        {"its practice", one.ask<BeginPractice>(), "level 30, map 3", "level 29", "30级后才能在寒潭修炼", [&] { role.at = {37, 159}; }},
        {"a dungeon", one.ask<ChooseDungeon>({1}), "level 10", "level 9", "10级才能进去"},
        {"what a quest pays", one.ask<HandInQuest>({5, 5001}), "level 20", "level 19", "这个任务还没有完成"},
        {"another school than one's own", one.ask<ChangeSchool>({3}), "stones 100, kind 1", "kind 5", "你已经是潮音湖弟子了"},
    });
}

TEST_F(Refusals, OfShops) {
    auto onSale = [&] {
        nlohmann::json listed{{"stalls", {{"others", {{{"uuid", "L1"}, {"item", 10111}, {"count", 9}, {"price", 700}, {"until", 4'000'000'000}}}}}}};
        keep(Shelf(true, &listed), role);
    };
    auto putUp = [&] {                                  // a lot, for which somebody else has bid
        nlohmann::json lots{{"auctionHouse", {{"lots", {{{"uuid", "A1"}, {"item", 12420}, {"base", 100}, {"steps", 1}}}}}}};
        keep(Shelf(true, &lots), role);
    };
    hold({
        {"other goods at the trading house", one.ask<MarketRefresh>({MarketRefresh::paid}), "stones 50", "stones 49", "仙石不足50，当前仙石49"},
        {"room for more there", one.ask<RaiseLimit>(), "stones 50", "stones 49", "仙石不足50，当前仙石49"},
        {"two of what lies there", one.ask<BuyListing>({"L1", 2}), "coins 1400", "coins 1399", "仙币不足1400，当前仙币1399", onSale},
        {"two to sell", one.ask<Consign>({0, "10111", 10111, 2, 700}), "10111 2", "10111 1", "物品数量不足"},
        {"a thing of the coin shop", one.ask<BuyGood>({11001, 1, coinShop, 0}), "coins 1000", "coins 999", "仙币不足1000，当前仙币999"},
        {"a thing of the battle shop", one.ask<BuyGood>({12223, 1, battleShop, 0}), "purse.BangZhanScore 20", "purse.BangZhanScore 19", "贡献不足20，当前贡献19"},
        {"a thing of the medal shop", one.ask<BuyGood>({20113, 1, medalShop, 0}), "purse.AdventureMedal 30", "purse.AdventureMedal 29", "勋章不足，当前勋章29"},
        {"a treasure", one.ask<BuyGood>({12003, 1, treasures, 0}), "spirits 119, memberships.huiYuanList.0.0 1, memberships.huiYuanList.0.1.days 99999", "memberships.huiYuanList.0.1.days 0",
            "珍宝只卖给珍宝会员"},
        {"a seed for larger homes", one.ask<BuyGood>({7, 1, seeds, 0}), "coins 90000, homestead.level 1", "homestead.level 0", "需要家园等级1，你的家园0级"},
        {"a present", one.ask<BuyGood>({13402, 1, immortalStoneShop, 900005}), "stones 1, level 20", "level 19", "20级才能给好友买礼物"},
        {"a bid", one.ask<Bid>({"A1", 2}), "stones 110", "stones 109", "仙石不足110，当前仙石109", putUp},
        {"coins for gold", one.ask(1207, named("&ExchangeID=3")), "purse.Gold 10000", "purse.Gold 9999", "金币不足10000，当前金币9999"},
        {"a membership", one.ask(1023, named("&VipType=3")), "stones 30", "stones 29", "仙石不足30，当前仙石29"},
        {"the growth fund", one.claim(buyFund), "stones 2000", "stones 1999", "仙石不足2000，当前仙石1999"},
        {"what it pays", one.claim(firstOfFund), "level 40, presents.hasFund true", "level 39", "需要40级"},
        {"what a level brings", one.claim(81), "level 20", "level 19", "需要20级"},
        {"what a recharge brings", one.ask(1813, named("&ActivityId=4")), "recharges.stones.days.0.0 1, recharges.stones.days.0.1 100", "recharges.stones.days.0.1 99", "还要充值1仙石"},
        {"yesterday's experience", one.ask<FindExp>({0}), "stones 50, presents.levelBefore 60", "stones 49", "仙石不足50，当前仙石49", [&] { role.get<Presents>().level = 60, role.get<Presents>().day = ServerDay(); }},
    });
}

TEST_F(Refusals, OfAGang) {
    const std::string monday = std::to_string(ServerDay());
    const std::string leads = "clan.gang 100, clan.self.job 1, clan.day " + monday + ", clan.week " + monday + ", ";
    auto inGang = [&] { ClanOf(role).buildings.fill(1); };
    hold({
        {"a gang of one's own", one.ask(2936, named("&FactionName=听风")), "stones 100", "stones 99", "仙石不足100，当前仙石99"},
        {"another name for it", one.ask<RenameGang>({"听风"}), "clan.gang 1, clan.self.job 1, 10401 6", "10401 5", "还差1个改名卡，灵石商店有卖", inGang},
        {"its next level", one.ask(2942, named("&BuildingType=0")), leads + "clan.funds 12000", "clan.funds 11999", "帮派资金不足12000，当前11999", inGang},
        {"its celebration", one.ask(2961, named("&ActivityId=1&Hour=0&Weekday=3")), leads + "clan.funds 5000", "clan.funds 4999", "帮派资金不足5000，当前4999", inGang},
        {"wages", one.ask(2972), "clan.gang 1, purse.BangGong 100", "purse.BangGong 99", "帮贡不足100，当前帮贡99", inGang},
        {"a plain prayer", one.ask(2962, named("&BuildTeamId=1")), "clan.gang 1, purse.BangGong 10", "purse.BangGong 9", "帮贡不足10，当前帮贡9", inGang},
        {"a heartfelt one", one.ask(2962, named("&BuildTeamId=2")), "clan.gang 1, spirits 1000", "spirits 999", "灵石不足1000，当前灵石999", inGang},
        {"a gift", one.ask(3012), "clan.gang 1, stones 20", "stones 19", "仙石不足20，当前仙石19", inGang},
        {"the money tree once more", one.ask(2971), "clan.gang 1, stones 10", "stones 9", "仙石不足10，当前仙石9", [&] { inGang(), role.get<Limits>().today("money tree") = 1; }},
    });
}

TEST_F(Refusals, AtHome) {
    auto atHome = [&] { role.visits = role.id; };
    auto grown = [&] {
        HomeKid kid;
        kid.uuid = "c", kid.id = boy, kid.faction = 1, kid.level = 60, kid.skillList = {FirstSkill(1)};
        role.get<Children>().all = {{.body = kid, .inborn = {1000, 1000, 1000}}};
    };
    auto small = [&] { grown(), role.get<Children>().all[0].body.faction = 0; };
    hold({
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
    });
}
