#include "../tools/pack/pack.hpp"
#include "client.hpp"
#include "core/digest.hpp"
#include "data/map_file.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"

#include <gtest/gtest.h>

namespace {
// A client that reads what the test has written and packed.
struct PackedClient : Client {
    using Files = std::map<std::string, std::string>;

    PackedClient() : Client({.language = GamePrefs::System::chinese}) {}
    explicit PackedClient(const Files& files) : PackedClient() { EXPECT_EQ(pack(files), ""); }
    std::string pack(const Files& files) {                      // the faults
        for (auto& [name, text] : files) {
            std::filesystem::create_directories((folder / name).parent_path());
            std::ofstream(folder / name) << text;
        }
        testing::internal::CaptureStderr();
        Pack pack{folder, folder / "Patch"};
        packTables(pack);
        packMaps(pack);
        if (!pack.faults) pack.finish();
        std::string faults = testing::internal::GetCapturedStderr();
        for (size_t at; (at = faults.find(folder.string() + "/")) != faults.npos;) faults.erase(at, folder.string().size() + 1);
        gameData().open();
        return faults;
    }
};

struct Thing {
    int id;
    Text name;
    float weight;
    Run<i32> parts;
    bool soft;
    bool operator==(const Thing&) const = default;
};
const std::string things = "# Things\n"
                           "ID\tName\tName_En\tWeight\tParts\tSoft\n"
                           "7\t甲\\n乙\tA\\nB\t0.5\t3;7\t1\n"
                           "3\t^\t^\n"
                           "\n"
                           "Parts\tID\n"
                           "12\t5\n";
const PackedClient::Files files = {
    {"tables/schema.txt", "Thing ID Name:w Weight:f Parts:l>Thing|Other.kind Soft:b\n"
                          "Box.bytes ID Name:w Weight:f Parts:l>Box|Other.kind Soft:b\n"
                          "Other id kind\n"},
    {"tables/Thing.tsv", things},
    {"tables/Box.tsv", things},
    {"tables/Other.tsv", "id\tkind\n1\t12\n"},
    {"maps/m1.txt", "map 1 0,0,50,50\nmark arrival 9,9,3\nsound wind 25,25,0 Wind loop\n"},
};
}

TEST(Tables, AreReadAsTheyWereWritten) {
    PackedClient client(files);
    const std::vector<Thing> written = {
        {7, {"甲\n乙", "A\nB"}, 0.5f, {3, 7}, true}, {3, {"甲\n乙", "A\nB"}, 0, {}, false}, {5, {}, 0, {12}, false}};
    Table<Thing> stored{"Thing", {"ID", "Name", "Weight", "Parts", "Soft"}}, packed{"Box.bytes"};
    EXPECT_EQ(stored.all(), written);
    EXPECT_EQ(packed.all(), written);
    EXPECT_EQ(stored[3].name.en, "A\nB");
    EXPECT_EQ(stored[999999], (Thing{0, {"第999999号", "No. 999999"}, 0, {}, false}));           // of a newer table
    EXPECT_EQ(stored[0], Thing());
}

TEST(Packer, NamesEveryFaultWithItsLine) {
    struct Case {
        std::string rows, faults;
    };
    for (auto& [rows, faults] : std::vector<Case>{
             {"ID\tName\tName_En\n1\t甲\n2\t\tB\n1\t丙\tC",
                 "2: Name_En: the English text is missing\n3: Name_En: the Chinese text is missing\n4: ID: 1 stands in line 2 already\n"},
             {"ID\tName\tName_En\n1\t{0}和{1}\t{1} and {0}\n2\t{0}\t{1}", "3: Name_En: placeholders or colours differ from the Chinese text\n"},
             {"ID\tName\tName_En\n1\t%s拥抱%t\t%s hugs", "2: Name_En: placeholders or colours differ from the Chinese text\n"},
             {"ID\tName\tName_En\n1\t<color=red>红</color>\t<color=red>red", "2: Name_En: placeholders or colours differ from the Chinese text\n"},
             {"ID\tWeight\tSoft\tParts\n1a\t0,5\t2\t1;x\n99999999999",
                 "2: ID: \"1a\" is no whole number\n2: Weight: \"0,5\" is no number\n2: Parts: \"x\" is no whole number\n"
                 "2: Soft: \"2\" is neither 0 nor 1\n3: ID: \"99999999999\" is no whole number\n"},
             {"ID\tWieght\tSoft\tSoft\n1\t\t\t\t5\n\nName\n",
                 "1: Wieght: Thing has no such column\n1: Soft: is there twice\n2: more cells than columns\n4: the key ID is missing\n"},
             {"ID\tParts\n1\t1;12;0\n2\t1;4", "3: Parts: 4 is not in Thing|Other.kind\n"},
             {"ID\tWeight\n1\t^", "2: Weight: nothing stands above\n"},
         }) {
        auto changed = files;
        changed["tables/Thing.tsv"] = rows;
        std::string expected;
        for (auto& fault : split(faults, "\n"))
            if (!fault.empty()) expected += "tables/Thing.tsv:" + fault + "\n";
        EXPECT_EQ(PackedClient().pack(changed), expected) << rows;
    }
}

TEST(Packer, WalksThroughEveryMapWithClosedEyes) {
    struct Case {
        std::string lines, faults;
    };
    const std::string map = "map 1 0,0,60,50\nmark arrival 10,10,3\n", wind = "sound wind 30,25,0 Wind loop\n";
    for (auto& [lines, faults] : std::vector<Case>{
             {wind + "wall w 29,0,2,50", "m1.txt:1: nobody gets to 33,1\nNpc.tsv:2: on map 1, nobody gets to 50,25\nEncounter.tsv:2: on map of dungeon 1, nobody gets to 50,25\n"},
             {wind + "wall w 20,20,30,20\nmark ring 30,10,12", "m1.txt:5: 30,10 is less than 12 from the wall w\nNpc.tsv:2: on map 1, 50,25 is less than 3 from the wall w\nEncounter.tsv:2: on map of dungeon 1, 50,25 is less than 3 from the wall w\n"},
             {wind + "wall a 0,20,20,9\nwall b 20,36,9,9\nwall c 27,20,9,9\nwall d 20,20,7,5", "m1.txt:5: the way to the wall a is narrower than 8\nm1.txt:6: the way to the wall a is narrower than 8\nm1.txt:6: the way to the wall b is narrower than 8\n"},
             {wind + "wall pond 10,20,30,20\nregion shore 0,10,50,40 grass\nregion park 0,0,60,20 grass\nnpc 1 8,24,5 | 甲 | A\ngate g 20,20,4,4", "m1.txt:7: 8,24 is less than 3 from the wall pond\nm1.txt:8: nobody gets to 22,22\nm1.txt:5: nobody gets to 25,30\n"},
             {"sound wind 10,25,0 Wind loop\nsound bell 45,25,0 Bell pause=5,9", "m1.txt:1: no sound goes round within 40 of 41,1\n"},
             {wind + "sound gale 60,25,0 Wind loop", "m1.txt:4: wind sounds the same less than 100 away\n"},
         }) {
        auto changed = files;
        changed["tables/schema.txt"] += "Map ID File:t\nNpc ID MapID CoordinateX CoordinateY\nDungeon ID File:t StartX StartZ\nEncounter ID Dungeon X Z\n";
        changed["tables/Map.tsv"] = "ID\tFile\n1\tm1\n";
        changed["tables/Npc.tsv"] = "ID\tMapID\tCoordinateX\tCoordinateY\n1\t1\t50\t25\n";
        changed["tables/Dungeon.tsv"] = "ID\tFile\tStartX\tStartZ\n1\tm1\t10\t10\n";
        changed["tables/Encounter.tsv"] = "ID\tDungeon\tX\tZ\n1\t1\t50\t25\n";
        changed["maps/m1.txt"] = map + lines;
        std::string found = PackedClient().pack(changed);
        for (auto* folder : {"maps/", "tables/"})
            for (size_t at; (at = found.find(folder)) != found.npos;) found.erase(at, std::strlen(folder));
        EXPECT_EQ(found, faults) << lines;
    }
}

TEST(Packer, WritesOnlyWhatHasChanged) {
    PackedClient client(files);
    auto written = [&](const PackedClient::Files& changes) {
        const auto old = std::filesystem::file_time_type::clock::now() - std::chrono::hours(1);
        std::string names;
        for (auto& entry : std::filesystem::recursive_directory_iterator(client.folder / "Patch")) last_write_time(entry.path(), old);
        EXPECT_EQ(client.pack(changes), "");
        for (auto* name : {"Maps/m1.txt", "Tables/Box.bytes", "Tables/static.db", "files.txt"})
            if (last_write_time(client.folder / "Patch" / name) != old) names += std::string(name) + " ";
        return names;
    };
    EXPECT_EQ(written({{"tables/Thing.tsv", "# a comment\n" + things}}), "");
    EXPECT_EQ(written({{"tables/Thing.tsv", "ID\n12"}}), "Tables/static.db files.txt ");
    EXPECT_EQ(written({{"tables/Box.tsv", "ID\n5"}}), "Tables/Box.bytes files.txt ");

    std::filesystem::remove(client.folder / "maps/m1.txt");
    EXPECT_EQ(client.pack({}), "");
    EXPECT_FALSE(std::filesystem::exists(client.folder / "Patch/Maps/m1.txt"));
}

TEST(GameData, DamageIsSaidOnceAndTheRestWorks) {
    PackedClient client(files);
    Table<Thing> stored{"Thing", {"ID", "Name", "Weight", "Parts", "Soft"}}, packed{"Box.bytes"};
    auto box = client.folder / "Patch/Tables/Box.bytes";
    std::filesystem::resize_file(box, std::filesystem::file_size(box) / 2);
    gameData().open();
    testing::internal::CaptureStderr();
    EXPECT_TRUE(packed.all().empty());
    EXPECT_EQ(stored.all().size(), 3u);
    EXPECT_EQ(client.heard("wait 0.1"), "数据文件损坏，请重新更新\n");
    std::ofstream(client.folder / "Patch/Tables/static.db") << "no database at all, only a text that is long enough to be read";
    gameData().open();
    EXPECT_TRUE(stored.all().empty());
    EXPECT_EQ(client.heard("wait 0.1"), "");
    std::string log = testing::internal::GetCapturedStderr();
    EXPECT_EQ(std::ranges::count(log, '\n'), 2) << log;
}

TEST(GameData, NothingUnpacksBeyondItsLimit) {
    Client client;
    auto file = client.folder / "zeros.bytes";
    std::string make = "python3 -c 'import lzma, sys; open(sys.argv[1], \"wb\").write(lzma.compress(bytes(65 << 20), lzma.FORMAT_ALONE, preset=0))' ";
    ASSERT_EQ(std::system((make + file.string()).c_str()), 0);
    EXPECT_THROW(unpack(file), std::runtime_error);
}

TEST(MapFile, HoldsWhatIsWrittenAndNamesFaults) {
    std::istringstream in(
        "map 6 0,0,600,500 music=m6\n"
        "region ring 345,225,57,50 dirt music=fight | 演武场 | Training Ground\r\n"
        "gate bridge 250,150,10,3 shut\n"
        "npc 90 332,293,3 dir=180 nav first | 飞毛腿 | Fast runner\n"
        "npc 90 332,293,3 dir=180 nav first | 飞毛腿 | Fast runner\n"
        "sound bell 145,423,0 Sound/Surround/bell pause=5,10 sector=0,90\n"
        "sound bell 145,423,0 Sound/Surround/bell\n"
        "wall w1 10,10,0,5\nwall w2 10,10,x,5\nwall w3 10,501,1,1\nwall w4\nwall w5 1,1,1,1 high\nregion r 0,0,1,1\nhouse h 0,0,1,1\n"
        "sound s 0,0,0 loop\nsound s2 0,0,0 S sector=5\nnpc 91 5,5,5 | 甲\nmap 7 0,0,5000,5\n");
    std::string faults;
    auto map = readMap(in, [&](int line, const std::string& what) { faults += std::to_string(line) + ": " + what + "\n"; });
    EXPECT_EQ(faults,
        "5: 90 is there twice\n7: bell is there twice\n8: a wall lies at x,z,width,depth\n9: \"x\" is no number\n10: w3 lies outside the map\n"
        "11: a wall lies at x,z,width,depth\n12: \"high\" is not understood\n13: a region is grass, gravel, dirt, water or snow\n"
        "14: \"house\" is not understood\n15: which sound?\n16: sector=5: it takes 2 numbers\n17: a name is Chinese | English\n"
        "18: a map lies between 0 and 1000\n");
    EXPECT_EQ(map.music, "m6");
    ASSERT_EQ(map.regions.size(), 1u);
    EXPECT_EQ(map.regions[0].ground, GroundType::dirt);
    EXPECT_EQ(map.regions[0].name, Text("演武场", "Training Ground"));
    EXPECT_TRUE(map.regions[0].area.holds({402, 275}));
    EXPECT_FALSE(map.regions[0].area.holds({403, 275}));
    EXPECT_TRUE(map.gates.at(0).shut);
    EXPECT_TRUE(map.people.at(0).inList && map.people[0].first && !map.people[0].named && map.people[0].heading == 180);
    EXPECT_TRUE(map.noises.at(0).mostPause == 10 && map.noises[0].sectorWidth == 90 && !map.noises[0].loops);
}

// What follows reads the content of the game itself.

TEST(Content, EveryDeclaredTableIsThere) {
    Client client({.language = GamePrefs::System::chinese});
    gameData().open();
    for (auto* table : AnyTable::every()) table->read();
    EXPECT_EQ(client.heard("wait 0.1"), "");
}

TEST(Content, NamesAndLevels) {
    Client client;
    EXPECT_EQ(items[10100].name, Text("装备之灵·礼", "Gifted Equipment Spirit"));
    EXPECT_EQ(items[999999].name, Text("第999999号道具", "No. 999999 item"));
    EXPECT_EQ(stage("Fire;0;Ice", 2) + stage("Fire;0;Ice", 1) + stage("Fire;0;Ice", 3), "Ice");
    EXPECT_EQ(GetSchoolNameByModelId(6).zh, "潮音湖");

    int opened = GetNowLimitDay(11);                            // levels to 69 opened on day 8
    EXPECT_EQ(GetMaxPlayerLv(opened), 69);
    EXPECT_EQ(GetNextLimitDay(11), 15);
    EXPECT_EQ(GetMaxLv(), 149);

    struct Synthesis {
        int item;
    };
    Table<Synthesis> syntheses{"SynthesisSoul", {"AddItemID"}};                             // heads stand between the souls
    EXPECT_EQ(syntheses.all().at(0).item, 1);
    EXPECT_EQ(syntheses.all().at(21).item, 2);
    EXPECT_EQ(syntheses.all().at(22).item, 14121);
}

TEST(ServerText, NumbersBecomeWords) {
    Client client;
    struct Case {
        const char *sent, *zh, *en;
    };
    for (auto& [sent, zh, en] : std::initializer_list<Case>{
             {"741,30", "恭喜你升到了30级", "Congratulations, you have reached level 30"},
             {"741", "恭喜你升到了级", "Congratulations, you have reached level "},
             {"745,%s5,%f3,more", "私聊，无尘洞说：潮音湖", "In private, Wuchen Cave: Chaoyin Lake"},
             {"745,%l1371-1376,%u2030-03-01 10:05:00", "私聊，帮主 帮花说：3月1日2时5分", "In private, Leader Beauty: March 1, 2030, 2:05 AM"},
             {"745,%p999999,%z9999", "私聊，第999999号道具说：第9999号技能", "In private, No. 999999 item: Skill 9999"},           // of newer tables
             {"745,%m99999,%s0", "私聊，第99999号说：", "In private, No. 99999: "},
             {"745,%pearl,{1}", "私聊，%pearl说：{1}", "In private, %pearl: {1}"},
             {"99", "", ""},
             {"666", "666", "666"},
             {"666,%s5", "666,%s5", "666,%s5"},
             {"150,000仙币", "150,000仙币", "150,000仙币"},
             {"745,000仙币", "745,000仙币", "745,000仙币"},
             {"741,666飞", "恭喜你升到了666飞级", "Congratulations, you have reached level 666飞"},
             {"114,30", "操作成功", "Done"},
             {"745,%s5", "私聊，无尘洞说：", "In private, Wuchen Cave: "},
             {"abc,12", "abc,12", "abc,12"},
         })
        EXPECT_EQ(ParseServerString(sent), Text(zh, en)) << sent;

    EXPECT_EQ(ParseServerString(741, "30").zh, "恭喜你升到了30级");
    EXPECT_EQ(ParseServerString(1032, "你的背包已满").zh, "你的背包已满");
    EXPECT_EQ(ParseServerString(1032, "").zh, "错误1032");
    Msg(741, true, {"30"});
    client.game.Update();
    EXPECT_EQ(Speech::instance().CurTTsSoundContent, "Congratulations, you have reached level 30");
}

TEST(Digest, PasswordsAreHashedInCodePage936) {
    EXPECT_EQ(EncryptData("墨川"), "9467ca2fcbff5e0ead421a68a27e3de8");
    EXPECT_EQ(EncryptData("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(EncryptData("a😀b"), GetMD5WithString("a?b"));
}
