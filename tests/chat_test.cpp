#include "battle/record_file.hpp"
#include "battle/shares.hpp"
#include "client.hpp"
#include "common/reward.hpp"
#include "core/date.hpp"
#include "core/digest.hpp"
#include "net/record.hpp"
#include "platform/sound_file.hpp"
#include "player.hpp"
#include "social/channels.hpp"
#include "social/conversations.hpp"
#include "social/friend_messages.hpp"
#include "social/messages.hpp"
#include "world/talks.hpp"

#include <gtest/gtest.h>

namespace {
struct Player : Client {
    explicit Player(const std::string& settings = "{}") : Client({.language = GamePrefs::System::chinese}, settings) { heard("open Guest\nwait 0.1"); }
    template <class M> void tell(const typename M::Reply& reply) {
        serverSays<M>(reply);
        heard("wait 0.1");
    }
};
ChatInfo said(u32 who, const std::string& words, ChatInfo::Kind type = ChatInfo::text) { return {.senderId = who, .senderName = "墨", .msg = words, .type = type}; }
}

TEST(Chat, KeepsWhatIsWorthKeeping) {
    Player player;
    auto& chat = home<Chat>();
    prefs().IsSubMsgCount = true;
    for (int i = 0; i < 60; ++i) AddChat(ChatChannel::world, said(7, std::to_string(i))), AddSystemChat(std::to_string(i));
    EXPECT_EQ(chat[ChatChannel::world].size(), 15u);
    EXPECT_EQ(chat[ChatChannel::world].front().msg, "59");
    EXPECT_EQ(chat[ChatChannel::system].size(), 50u);

    chat.blocked.insert(8);
    AddChat(ChatChannel::world, said(8, "x"));
    AddChat(ChatChannel::team, said(8, "y"));
    AddChat(ChatChannel::personal, said(8, "z"));
    EXPECT_EQ(chat[ChatChannel::world].front().msg, "59");
    EXPECT_EQ(chat[ChatChannel::team].front().msg, "y");        // whoever travels with the player is heard
    EXPECT_EQ(chat.talk(8), nullptr);

    AddChat(ChatChannel::gang, said(7, "<color=red>" + std::string(100'000, 'a')));
    EXPECT_LT(chat[ChatChannel::gang].front().msg.size(), 4000u);
    EXPECT_EQ(chat[ChatChannel::gang].front().msg.find('<'), std::string::npos);

    auto line = said(7, "oops");
    line.dateTime = *serverTime("2030-03-01 10:00:00");
    AddChat(ChatChannel::gang, line);
    for (auto [time, isTaken] : {std::pair{"2030-03-01 10:00:01", false}, {"soon", false}, {"2030-03-01 10:00:00", true}}) {
        AddChat(ChatChannel::gang, said(7, time, ChatInfo::recalled));
        EXPECT_EQ(chat[ChatChannel::gang].front().type == ChatInfo::recalled, isTaken) << time;
    }
}

TEST(Chat, OneUnreadableLineHidesNoOther) {
    Player player;
    player.tell<WorldMessages>({{{"99:李", 7, "墨", "", ChatInfo::emote}, {"1:李", 7, "墨", "never", ChatInfo::emote}, {"hey", 7, "墨", "", 107}}});
    auto& world = home<Chat>()[ChatChannel::world];
    ASSERT_EQ(world.size(), 2u);
    EXPECT_EQ(world[0].msg, "墨向李挥了挥手");
    EXPECT_EQ(world[1].msg, "99:李");
    EXPECT_EQ(home<Chat>()[ChatChannel::servers].front().type, ChatInfo::battle);
}

TEST(Chat, TalksOutliveTheProgram) {
    auto again = [](u32 who, const std::string& words) {            // the next run goes on with somebody; how much it knows of him
        newPlayer();
        home().RoleId = 5;
        ReadTalks();
        EXPECT_TRUE(home<Chat>().privateChatList.empty());
        AddChat(ChatChannel::personal, said(who, words));
        return home<Chat>().talk(who)->chatList.size();
    };
    Player player;
    EXPECT_EQ(again(7, "早"), 1u);
    EXPECT_EQ(again(9, "好"), 1u);
    EXPECT_EQ(again(7, "走吧"), 2u);
    EXPECT_EQ(home<Chat>().talk(7)->chatList.back().msg, "早");

    auto file = player.folder / "pic" / "5";
    std::filesystem::resize_file(file, std::filesystem::file_size(file) - 1);
    EXPECT_EQ(again(7, "晚"), 1u);
    EXPECT_TRUE(std::filesystem::exists(file += ".damaged"));          // not written over
}

TEST(Chat, WhatWasMissedIsToldOnce) {
    Player player;
    player.tell<MissedMessages>({{{7, "later", "2030-03-01 10:05:00", 4, "墨", 0}, {9, "first", "2030-03-01 10:01:00", 4, "李", 0}}});
    auto said = player.heard("wait 1.2");
    EXPECT_EQ(said.find("first"), std::string::npos) << said;
    EXPECT_NE(said.find("later"), std::string::npos) << said;
    EXPECT_EQ(home<Chat>().privateChatList.size(), 2u);
}

TEST(Voice, AClipReachesWhomItWasSpokenTo) {
    auto file = std::filesystem::temp_directory_path() / "driftmoor-words.wav";
    writeSound(file, {1, 16000, std::vector<short>(160'000, 99)});
    Player player(R"({"microphone": ")" + file.string() + "\"}");
    AddPrivateChat(900'002, "沈青禾", 4);
    float before = prefs().SoundVolume;
    player.heard("hold F2 2");                          // in place of typing
    home<Chat>().currentPrivateUserId = 0;              // one has gone on
    home<Chat>().chatChannel = ChatChannel::world;
    player.heard("wait 1");
    EXPECT_EQ(home<Chat>().talk(900'002)->chatList.front().type, ChatInfo::voice);
    EXPECT_EQ(prefs().SoundVolume.get(), before);

    home<Chat>().currentPrivateUserId = 900'002;
    auto spoken = [] { return std::ranges::count(home<Chat>().talk(900'002)->chatList, ChatInfo::voice, &ChatInfo::type); };
    for (bool isAsked : {false, true}) {                // taken back, whatever else Escape is good for there
        if (isAsked) player.heard("key Escape\nwait 1");
        open("StartRecordVoice", ChatChannel::personal);
        player.heard("wait 2\nkey Escape\nwait 0.1");
        EXPECT_EQ(spoken(), 1);
        EXPECT_EQ(screens().Top()->asks, isAsked);
    }
    std::filesystem::remove(file);
}

TEST(Voice, WhoSpeaksHearsAfterwardsWhatHeHasCutOff) {
    auto file = std::filesystem::temp_directory_path() / "driftmoor-words.wav";
    writeSound(file, {1, 16000, std::vector<short>(480'000, 99)});
    Player player(R"({"microphone": ")" + file.string() + "\"}");
    player.transcript.takesTime = true;
    AddPrivateChat(900'002, "沈青禾", 4);
    player.heard("listen\nwait 2");
    Report().won({"获得一把山行剑，还有一百仙币", ""}).tell();
    EXPECT_EQ(player.heard("wait 1\nhold F2 25"), "获得一把山行剑，还有一百仙币\n");
    EXPECT_TRUE(player.heard("wait 9").starts_with("获得一把山行剑，还有一百仙币\n"));
    std::filesystem::remove(file);
}

namespace {
std::string tenSeconds(const Player& player) {          // of a voice, as it is kept
    auto file = player.folder / "clip.opus";
    writeSound(file, {1, 16000, std::vector<short>(160'000, 99)});
    std::ifstream in(file, std::ios::binary);
    return {std::istreambuf_iterator(in), {}};
}
bool isClipPlaying() {
    return std::ranges::any_of(Audio::instance().playing, [](auto& sound) { return !sound.how().recording.empty() && !sound.over(); });
}
bool plays(const std::string& name) {
    return std::ranges::any_of(Audio::instance().playing, [&](auto& sound) { return !sound.over() && sound.how().recording.stem() == GetMD5WithString(name); });
}
}

TEST(Voice, AtThePoolEverybodyIsHeard) {                 // elsewhere the player's setting decides
    Player player;
    prefs().IsPrivatePlay = false;
    http().pages["whole"] = [clip = tenSeconds(player)](auto&) { return clip; };
    player.tell<PersonalMessage>({7, "whole", "2030-03-01 10:05:00", 4, "墨", ChatInfo::voice});
    player.heard("wait 3");
    EXPECT_FALSE(isClipPlaying());
    player.tell<PoolMessage>({7, "whole", {}, 4, "墨", ChatInfo::voice});
    player.heard("wait 3");
    EXPECT_TRUE(isClipPlaying());
    player.tell<PoolMessage>({7, "来练", {}, 4, "墨", ChatInfo::text});
    player.heard("wait 3\nopen ChatKq");
    EXPECT_NE(home<Chat>().chatChannel, ChatChannel::pool) << "it has a screen of its own";
}

TEST(Voice, AClipThatOneAsksForBeginsAtOnce) {
    Player player;
    for (auto* name : {"first", "second", "asked"}) http().pages[name] = [clip = tenSeconds(player)](auto&) { return clip; };
    PlayVoiceMessage("first");
    PlayVoiceMessage("second");
    player.heard("wait 3");
    EXPECT_TRUE(plays("first") && !plays("second"));
    player.heard("open PlayVoiceMessage asked\nwait 0.2");
    EXPECT_TRUE(plays("asked") && !plays("first"));
    player.heard("wait 12");
    EXPECT_TRUE(plays("second")) << "the friend goes on";
    player.heard("key Escape\nwait 12");
    EXPECT_FALSE(plays("second"));
}

TEST(Voice, AfterALongBattleOneHearsWhatIsNewAndFirstWhatIsMeantForOneAlone) {
    Player player;
    for (auto* name : {"old", "new", "own"}) http().pages[name] = [clip = tenSeconds(player)](auto&) { return clip; };
    prefs().IsFactionPlay = true;
    player.game.isInBattle = true;
    player.tell<GangMessage>({7, "old", "", 4, "墨", ChatInfo::voice});
    player.heard("wait 70");
    player.tell<GangMessage>({7, "new", "", 4, "墨", ChatInfo::voice});
    player.tell<PersonalMessage>({8, "own", "", 4, "李", ChatInfo::voice});
    player.heard("wait 2");
    player.game.isInBattle = false;
    for (auto* name : {"own", "new"}) {
        player.heard("wait 3");
        EXPECT_TRUE(plays(name)) << name;
        player.heard("wait 9");
    }
    EXPECT_FALSE(isClipPlaying());
}

TEST(Voice, MutingEndsAClip) {
    Player player;
    http().pages["whole"] = [clip = tenSeconds(player)](auto&) { return clip; };
    open("PlayVoiceMessage", "whole");
    player.heard("wait 2");
    EXPECT_TRUE(isClipPlaying());
    player.heard("open Setting\nkey Ctrl+M\nwait 0.1\nkey Ctrl+M");
    EXPECT_FALSE(isClipPlaying()) << "nobody wants only its end";
}

TEST(Voice, AClipThatIsCutOffSaysSo) {
    Player player;
    auto clip = tenSeconds(player);
    http().pages["cut"] = [clip](auto&) { return clip.substr(0, 100); };
    open("PlayVoiceMessage", "cut");
    EXPECT_EQ(player.heard("wait 2"), "这条语音消息无法播放\n");
    PlayVoiceMessage("cut");
    EXPECT_EQ(player.heard("wait 2"), "") << "nobody has asked for it";
}

TEST(Chat, ABroadcastsSoundIsntReadAloud) {
    Player player;
    player.tell<BroadcastMessages>({{{"沈青禾成亲了@BGM = wedding", 0, "红娘", 0, 0}}});
    EXPECT_EQ(player.heard("wait 1").find("BGM"), std::string::npos);
    EXPECT_EQ(home<Chat>()[ChatChannel::broadcast].front().msg, "沈青禾成亲了");
}

TEST(Chat, NobodyTakesTheKeysFromWhoeverWrites) {
    Player player;
    player.heard("open MyWorld\nwait 1\nopen AddPrivateChat 900002|沈青禾|4\ntype 你");
    player.tell<MeetNpc>({.npc = 601, .words = "有鬼！", .kind = NpcTalk::raw});
    EXPECT_NE(player.heard("type 好\nkey Return\nwait 0.2").find("有鬼！"), std::string::npos);
    EXPECT_EQ(home<Chat>().talk(900'002)->chatList.front().msg, "你好");
    player.heard("key Down\nkey Ctrl+Up\ntype 在");
    player.tell<MeetNpc>({.npc = 601, .words = "有鬼！", .kind = NpcTalk::raw});
    player.heard("wait 0.2");
    home().CurMapId = 2;
    EXPECT_EQ(player.heard("key Escape\nwait 0.2").find("有鬼！"), std::string::npos) << "he has been taken elsewhere meanwhile";
}

TEST(Chat, AnInvitationToATableIsHeardAsItWasWritten) {
    Player player;
    for (auto& visit : practice().visits) visit.send({.description = "沈青禾请你下棋", .id = GameTableOffered::id});
    EXPECT_EQ(player.heard("wait 1"), "沈青禾请你下棋\n");
}

TEST(BattleRecord, TravelsWhole) {
    BattlePack battle{{"b", 0, "", 3, 1, {}}};
    battle.start.roleList.push_back({.role = {8, 5, 9, 0, 0, 0, 0, "墨", 1, "1"}, .buffList = {{12}}});
    ActionTargetPack hit{.posId = 13, .order = 2, .effect = ActionTargetPack::isCrits | ActionTargetPack::hitType2, .hpChange = -7, .hp = 2};
    battle.rounds.push_back({.round = 1, .winner = 1, .actionList = {{.posId = 8, .skillId = 10001, .targets = {hit}}}});
    auto record = packedBattle(battle);
    auto read = unpackedBattle(record);
    EXPECT_EQ(packedBattle(read), record);
    auto& same = read.rounds.at(0).actionList.at(0).targets.at(0);
    EXPECT_EQ(std::tuple(same.order, same.effect, same.hpChange), std::tuple(hit.order, hit.effect, hit.hpChange));
    EXPECT_THROW(unpackedBattle(record.substr(0, record.size() / 2)), Malformed);

    auto& name = battle.start.roleList[0].role.name;    // of noise, which no packing makes smaller
    auto size = [&] { return gzipped(packedBattle(battle)).size(); };
    Player player;
    std::mt19937 noise;
    while (name.size() < 30'600) name += char(noise());
    while (size() < mostShared) name += char(noise());
    ASSERT_EQ(size(), mostShared);
    ShareBattle(ShareChannel::world, battle);
    EXPECT_EQ(player.out.str().find("战斗数据过大"), std::string::npos);
    while (size() <= mostShared) name += char(noise());
    ShareBattle(ShareChannel::world, battle);
    EXPECT_NE(player.out.str().find("战斗数据过大"), std::string::npos);

    battle.start.roleList[0].role.posId = 99;
    EXPECT_TRUE(unpackedBattle(packedBattle(battle)).start.roleList.empty());
}
