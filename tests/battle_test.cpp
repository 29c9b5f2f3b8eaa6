#include "battle/arena.hpp"
#include "battle/battle.hpp"
#include "battle/battles.hpp"
#include "battle/messages.hpp"
#include "battle/record_file.hpp"
#include "battle/shares.hpp"
#include "client.hpp"
#include "common/people.hpp"
#include "common/pickers.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "social/channels.hpp"
#include "social/chat.hpp"
#include "ui/input_sure.hpp"
#include "world/states.hpp"
#include "world/talks.hpp"

#include <gtest/gtest.h>

namespace {
using Hit = ActionTargetPack;
constexpr u8 me = 0x27, mate = 0x28, pet = 0x21, wolf = 0x10, fox = 0x11;         // the player is camp 2: places 7, 8, 1, 12 and 13

RolePack fighter(u8 place, const std::string& name, int type, const std::string& model, i32 hp = 500) {
    return {place, hp, 500, 100, 200, 20, place == me ? 1 : 0, name, u8(type), model};
}
StartPack start(const std::string& uuid = "b") {
    StartPack battle{uuid, 0, "", 0, 1, {}};
    battle.roleList.push_back({.role = fighter(me, "Li", RolePack::ownRole, "1"), .skills = {{10001}, {10201}, {100001}}, .usePropTimes = 3});
    battle.roleList.push_back({.role = fighter(mate, "Wang", RolePack::ownRole, "4")});
    battle.roleList.push_back({.role = fighter(pet, "%b1,Bao", RolePack::ownPet, "21_1")});
    battle.roleList.push_back({.role = fighter(wolf, "%m5", RolePack::stranger, "35")});
    battle.roleList.push_back({.role = fighter(fox, "%m9", RolePack::stranger, "39", 0)});
    return battle;
}
Hit hit(u8 place, i32 change, int effect = 0) { return {.posId = place, .order = 1, .effect = u16(effect), .hpChange = change, .hp = 500 + change, .ep = 20, .mp = 100}; }
ActionPack act(u8 place, i32 skill, Few<Hit> targets, int forbid = 0) {
    return {.posId = place, .skillId = skill, .forbid = u8(forbid), .hp = 500, .ep = 20, .mp = 100, .targets = std::move(targets)};
}
BuffEffectPack effect(u8 place, int type, i32 value, i32 hp) { return {place, 3, u8(type), value, hp, 100, 20, {}}; }

// A player to whom the test is the server.
struct Player : Client {
    Player() { heard("open Guest\nwait 0.1"); }
    template <class M> void tell(const typename M::Reply& reply) { practice().roles.at(1).tell<M>(reply); }

    // What is heard of some kinds: each line that holds one of these words, from there on, behind a mark
    using Kinds = std::initializer_list<std::pair<const char*, const char*>>;
    std::string lines(const std::string& script, Kinds kinds = {{" log ", ""}, {" send 210", "> "}}) {
        heard(script);
        std::istringstream in(out.str());
        std::string found;
        for (std::string line; std::getline(in, line);)
            for (auto [kind, mark] : kinds)
                if (size_t at = line.find(kind); at != line.npos) found += mark + line.substr(at + std::strlen(kind)) + "\n";
        return found;
    }
};
struct Fighting : Player {
    Fighting() {
        prefs().IsBattleDamage = transcript.takesTime = true;
        tell<BattleStarts>(start());
        heard("wait 0.2");
    }
};
}

TEST(Battle, TellsWhatARoundHolds) {
    struct Case {
        RoundPack round;
        std::string told;
    };
    const Case cases[] = {
        // Repeats of a skill with several targets are one action. A blow that kills leaves the death to its own record
        {{.actionList = {act(me, 10201, {hit(wolf, -100)}), act(me, 10201, {hit(fox, -40, Hit::isDead | Hit::isCrits)})}},
            "Our 8 Li used the skill Thousand Blades\n> Our 8 attacks\nEnemy 1 Grey Wolf suffered 100 damage\n> Enemy 1, 100\nEnemy 2 Fox Fairy was hit by a critical attack, suffered 40 damage\n> Enemy 2, 40\n"},
        {{.actionList = {act(wolf, 120001, {hit(mate, -50, Hit::isBlock | Hit::isProtected), hit(me, -70, Hit::isProtector)}, ActionPack::counterattack)}},
            "Enemy 1 Grey Wolf counterattacked\nOur 8 Li protects Our 9 Wang\n> Enemy 1 attacks\nOur 9 Wang blocked the attack, was protected, suffered 50 damage\nOur 8 Li took 70 damage\n> Our 9, 50, Our 8, 70\n"},
        {{.actionList = {act(wolf, 12901, {hit(wolf, 30, Hit::getHp), hit(me, 0, Hit::isCrits), hit(pet, 20)})}},
            "Enemy 1 Grey Wolf used the skill Wither and Bloom\n> Enemy 1 attacks\nEnemy 1 Grey Wolf drained 30 HP\n> drains 30, plus 30\nOur 2 Bao(Fire Fox) absorbed the attack and recovered 20 HP\n> Our 2, plus 20\n"},
        {{.actionList = {act(mate, 12301, {hit(me, 60)}), act(me, 12301, {hit(me, 60)})}},
            "Our 9 Wang used the skill Spring Breeze\n> Our 9 attacks Our 8\nOur 8 Li recovered 60 HP\n> plus 60\nOur 8 Li used the skill Spring Breeze\n> Our 8 attacks\nOur 8 Li recovered 60 HP\n> plus 60\n"},
        // However many a blow strikes, each figure is heard
        {{.actionList = {act(wolf, 10201, {hit(me, -111), hit(mate, -222), hit(pet, -333)})}},
            "Enemy 1 Grey Wolf used the skill Thousand Blades\n> Enemy 1 attacks\nOur 8 Li suffered 111 damage\nOur 9 Wang suffered 222 damage\nOur 2 Bao(Fire Fox) suffered 333 damage\n> Our 8, 111, Our 9, 222, Our 2, 333\n"},
        // Whoever falls and vanishes doesn't keep the others from being told
        {{.effectsBefore = {effect(wolf, BuffEffectPack::changesHp, -500, 0), effect(wolf, BuffEffectPack::diesAndGoes, 0, 0), effect(me, BuffEffectPack::changesHp, 60, 400)}},
            "Enemy 1 Grey Wolf lost 500 HP\n> Enemy 1, 500\nEnemy 1 Grey Wolf was killed\nEnemy 1 Grey Wolf has left\nOur 8 Li recovered 60 HP\n> Our 8, plus 60\n"},
        {{.effectsAfter = {effect(fox, BuffEffectPack::revives, 90, 90), effect(mate, BuffEffectPack::revivesToo, 80, 80)}},
            "Enemy 2 Fox Fairy has been revived, with 90 HP restored\n> Enemy 2, plus 90\nOur 9 Wang was killed\nOur 9 Wang has been revived, with 80 HP restored\n> Our 9, plus 80\n"},
        // Refused commands are explained to whom they belong
        {{.actionList = {act(me, 10201, {}, 204), act(fox, 10201, {}, 204), act(me, 1, {}, 228), act(me, 1, {}, 150)}},
            "Not enough MP for this skill.\n> Not enough MP for this skill.\n> Data error - 228\n"},
        {{.actionList = {act(pet, 0, {}, ActionPack::notEscaped), act(mate, 0, {}, ActionPack::escaped)}},
            "Our 2 Bao(Fire Fox) couldn't get away\nOur 9 Wang has got away\nOur 9 Wang has left\n"},
        // Words: of people aloud, of monsters not, and notices only to whom they are meant for
        {{.sayList = {{fox, 6, "Grrr"}, {me, 7, "Ha"}, {me, 128 | 6, "Your pet is tired"}, {fox, 128 | 6, "no"}, {me, 1, "never"}}},
            "Enemy 2 Fox Fairy says: Grrr\nYour pet is tired\nOur 8 Li says: Ha\n> Your pet is tired\n> Our 8 Li says: Ha\n"},
        {{.skillChanges = {{me, 1, 10301}, {me, 0, 10001}, {fox, 1, 10301}}},
            "Skill gained: Armor Cleaver\nSkill lost: Flying Sword\n"},
        {{.effectsBefore = {{me, BuffEffectPack::environment, 0, 0x02050105, 0, 0, 0, {}}}},
            "The environment is Gale + Downpour: Tempest now\n"},
        {{.effectsAfter = {{0, BuffEffectPack::environment, 0, 0, 0, 0, 0, {}}}},               // over by itself: nobody has changed it
            "The environment is Calm now\n"},
        // New figures of somebody who is there already need no word; another in his place does
        {{.rolesBefore = {fighter(fox, "%m9", RolePack::stranger, "39", 300), fighter(pet, "%b2,", RolePack::ownPet, "22_2"), fighter(0x25, "Fog", RolePack::summoned, "31")}},
            "Our 2 Bao(Fire Fox) has left\nOur 2 Leopard has appeared\nOur 6 Fog has appeared\n"},
        // Whoever takes the place of the fallen is new, also under the same name. A pet is known by more than that
        {{.effectsBefore = {effect(fox, BuffEffectPack::dies, 0, 0)}, .rolesAfter = {fighter(fox, "%m9", RolePack::stranger, "39", 300), fighter(pet, "%b2,", RolePack::ownPet, "22_3")}},
            "Enemy 2 Fox Fairy was killed\nEnemy 2 Fox Fairy has left\nEnemy 2 Fox Fairy has appeared\nOur 2 Leopard has left\nOur 2 Leopard has appeared\n"},
        // What nobody knows, and places where nobody can stand
        {{.changesBefore = {{me, 1, 999}, {0x2F, 1, 1}, {0x31, 1, 1}}, .actionList = {act(0x2D, 10201, {hit(me, -1)}), act(fox, 77777, {hit(0x1C, -5), hit(me, -5)}), act(fox, INT32_MIN, {hit(me, -5)})}},
            "Enemy 2 Fox Fairy attacked\n> Enemy 2 attacks Our 8\nOur 8 Li suffered 5 damage\n> 5\n"},
    };
    Fighting client;
    home<Battles>().AutoSkill = true;                            // nobody commands here
    u8 number = 0;
    for (auto [round, told] : cases) {
        round.round = ++number;
        client.tell<BattleRound>(round);
        EXPECT_EQ(client.lines("wait 20", {{" log ", ""}, {" say 1 ", "> "}, {" queue 1 ", "> "}}), "Round " + std::to_string(number) + ":\n" + told);
    }
}

TEST(Battle, WhatIsSaidIsFoundInTheChatAfterwards) {
    Player client;
    home<Battles>().AutoSkill = true;
    auto battle = start();
    battle.flag = StartPack::hasTip;
    battle.tip = "%m5@Who goes there?";
    client.tell<BattleStarts>(battle);
    EXPECT_NE(client.heard("wait 5").find("Grey Wolf Who goes there?"), std::string::npos);         // a tip that nobody reads aloud is lost
    client.tell<BattleRound>({.round = 1, .sayList = {{fox, 6, "Grrr"}, {me, 128 | 6, "Your pet is tired"}}});
    client.heard("wait 9");
    auto& team = home<Chat>()[ChatChannel::team];
    ASSERT_EQ(team.size(), 2u);
    EXPECT_EQ(team[0].senderName + ": " + team[0].msg, "Fox Fairy: Grrr");
    EXPECT_EQ(home<Chat>()[ChatChannel::system].front().msg, "Your pet is tired");
}

TEST(Battle, AllThatOnesTeamSaysAtItsEndIsHeard) {
    Player client;
    prefs().IsBattleDamage = client.transcript.takesTime = true;
    auto battle = start();
    battle.roleList.push_back({.role = fighter(0x29, "Zhao", RolePack::ownRole, "4")});
    client.tell<BattleStarts>(battle);
    client.tell<BattleRound>({.round = 1, .winner = 2, .actionList = {act(me, 10201, {hit(wolf, -100), hit(fox, -40)})},
        .sayList = {{mate, SayPack::afterwards, "That was close"}, {0x29, SayPack::afterwards, "We did it"}}});
    std::string heard = client.heard("wait 20");
    EXPECT_NE(heard.find("Enemy 1, 100, Enemy 2, 40\nOur 9 Wang says: That was close\nOur 10 Zhao says: We did it\n"), heard.npos) << heard;
}

// What the server hears of a turn: command, argument and place, of the role and of its pet
struct Commanding : Fighting {
    std::string sent;
    Commanding() {
        practice().answer<CommandRound>([this](auto& asked, Role&) {
            char text[100];
            std::snprintf(text, sizeof text, "%d %s %x, %d %d %x\n", asked.commands & 7, asked.param.c_str(), asked.target, asked.commands >> 3, asked.petParam, asked.petTarget);
            sent += text;
        });
    }
    std::string hears(const std::string& script) {
        sent.clear();
        heard(script);
        return sent;
    }
};

TEST(Battle, KeysAndMenusBecomeCommands) {
    struct Case {
        const char *keys, *sent;
    };
    const std::string tap = "touch 1 640 450\nwait 0.05\nlift 1\nwait 0.05\n", reads = tap + "wait 0.6\n", byTouch = "shake\nkey A\n" + reads + tap + tap + "wait 0.5\nkey D",
                      asked = "shake\nfind Retreat\n" + tap + tap + "wait 0.5\nkey Right\n" + tap + tap + "wait 0.5\nkey D";
    for (auto& [keys, sent] : std::initializer_list<Case>{
             {byTouch.c_str(), "1 10001 11, 3 0 20\n"},                                  // a fighter is met where it stands
             {asked.c_str(), "5  20, 3 0 20\n"},                                         // two taps count once no third follows
             {"key A\nkey Up\nkey A\nkey Right\nkey Up", "1 10001 10, 1 120004 11\n"},
             {"key W\nkey Right\nkey Up\nkey Up\nkey D", "1 10201 10, 3 0 20\n"},
             {"key B\nfind Our 8\nkey Up\nfind Our 9\nkey Up\nkey B\nfind Our 2\nkey Up\nfind Our 8\nkey Up", "6  28, 6 0 27\n"},          // nobody protects himself
             {"key B\nkey Down\nkey Up\nkey D\nkey Right\nkey Up\nkey A\nkey Down\nkey B\nkey Down\nkey D", "3  20, 3 0 20\n"},      // what was begun before is over
             {"key A\nkey W\nkey E\nkey B\nkey D\nkey Up\nkey B\nkey A\nkey D\nkey Up", "1 10001 10, 6 0 27\n"},       // nothing else begins while one chooses whom
             {"key E\nfind Healing\nkey Up\nfind Our 2\nkey Up\nfind Return\nkey Up\nkey D\nkey Right\nkey Up\nkey D", "3 11001 21, 3 0 20\n"},
             {"find Retreat\nkey Up\nkey Right\nkey Up\nfind Pet retreat\nkey Up\nkey Right\nkey Up", "5  20, 5 0 20\n"},
             {"key W\nkey Up\nkey Down\nkey Down\nkey Down", ""},                         // back leads out of lists, never out of the menu
             {"key W\nkey Right\nkey Up\nkey Right\nkey Up\nwait 31", "1 10201 11, 1 120009 10\n"},      // the pet's turn passes, the role's command stands
         }) {
        Commanding client;
        EXPECT_EQ(client.hears(keys), sent) << keys;
    }
}

TEST(Battle, ItemsAreMeantForAnybodyOfTheOwnSide) {     // whom they help is the server's matter
    Commanding client;
    home<Bag>().SetBagItemNum({{"incense", 11009, 1}, {"elixir", 11042, 1}});
    client.heard("key E\nfind Golden Elixir\nkey Up\nwait 1");
    EXPECT_EQ(client.heard("find Confirm\nkey Up\nwait 1"), "Confirm\nBank password?\n") << "a round is short";
    EXPECT_EQ(client.hears("key Down\nkey E\nfind Reviving Incense\nkey Up\nkey Up\nkey D"), "2 11009 27, 3 0 20\n");
}

TEST(Battle, WhoGetsAwayHasFoughtAllTheSame) {
    Fighting client;
    home<States>().UpdateBuff(States::wellFed, 10);
    client.tell<BattleRound>({.round = 1, .actionList = {act(me, 0, {}, ActionPack::escaped)}});
    client.heard("wait 8");
    EXPECT_EQ(home<States>().left(States::wellFed), 9);
    EXPECT_TRUE(screens().find("BattleLose"));
}

TEST(Battle, AdviceWaitsForWhoWritesButNotForTheNextBattle) {
    for (bool fightsAgain : {false, true}) {
        Fighting client;
        client.heard("open ChatKq\nkey Ctrl+Up\ntype Wait");
        client.tell<BattleRound>({.round = 1, .winner = 1});
        client.heard("wait 5");
        EXPECT_FALSE(screens().find("BattleLose"));
        if (fightsAgain) {
            client.tell<BattleStarts>(start("next"));
            client.tell<BattleRound>({.round = 1, .winner = 2});
        }
        client.heard("wait 5\nkey Escape\nwait 1");
        EXPECT_FALSE(game().isInBattle);
        EXPECT_EQ(screens().find("BattleLose") != nullptr, !fightsAgain);
    }
}

TEST(Battle, WhoWasTakenOffTheFieldCanRetreat) {
    Commanding client;
    client.heard("key A\nkey Up\nkey D");
    client.tell<BattleRound>({.round = 1, .effectsBefore = {effect(me, BuffEffectPack::diesAndGoes, 0, 0)}});
    client.heard("wait 4");
    EXPECT_EQ(client.hears("key A\nkey B\nfind Retreat\nkey Up\nkey Right\nkey Up\nkey D"), "5 10001 10, 3 0 20\n");
}

TEST(Battle, AnAnswerThatComesWithTheNextRoundIsTooLate) {
    Commanding client;
    client.heard("find Retreat\nkey Up\nkey Right");
    client.tell<BattleRound>({.round = 1});
    EXPECT_EQ(client.hears("key Up"), "1 10001 10, 1 120009 10\n");
}

TEST(Battle, AutomaticModeFollowsItsPlan) {
    Commanding client;
    auto& battles = home<Battles>();
    battles.RoleAutoSkillIdList = {{10201, 10001}, {}};
    client.heard("key T");
    auto round = [&, number = u8(0)](int petSkill, const Few<BuffChangePack>& changes = {}) mutable {
        battles.PetAutoSkillId = petSkill;
        client.tell<BattleRound>({.round = ++number, .changesBefore = changes});
        return client.hears("wait 4.5");
    };
    client.heard("key Ctrl+Down\nwait 0.1");
    EXPECT_EQ(round(-1).substr(0, 7), "1 10001");
    EXPECT_EQ(round(120009).substr(0, 7), "1 10201");
    battles.RoleAutoListIndex = 2;                      // an empty plan
    battles.RoleAutoSkillId = -1;
    EXPECT_EQ(round(120009), "3 10201 10, 1 120009 10\n");
    EXPECT_EQ(round(120009, {{pet, 1, 19}}), "3 10201 10, 1 120004 10\n");          // the pet is leashed
    home().CurMapId = 15;                               // nothing but snowballs
    EXPECT_EQ(round(120009), "1 100302 10, 0 0 20\n");
}

// Whatever comes, and whenever: no round is lost, none is told twice, and in the end the player stands where he was.
TEST(Battle, GoesOnOrEndsWhateverTheServerSends) {
    Fighting client;
    prefs().IsBattleDamage = false;
    practice().answer<CommandRound>([](auto&, Role&) {});
    const Player::Kinds sent = {{" send 210", "> "}};
    auto steps = std::make_shared<std::string>();
    for (auto* step : {"a", "b"}) afterBattle([=] { *steps += step; });
    client.tell<BattleStarts>(start());                 // the one on screen
    client.tell<BattleStarts>(start("next"));
    for (auto [number, winner] : {std::pair(1, 0), {2, 0}, {2, 0}, {1, 0}, {2, 2}}) client.tell<BattleRound>({.round = u8(number), .winner = u8(winner)});
    EXPECT_EQ(client.lines("wait 1.9"), "> 1 01 62 09 05 31 30 30 30 31 10 C9 D4 01 00 10\nRound 1:\nRound 2:\nRound 2:\nVictory!\n");
    EXPECT_EQ(*steps, "");
    EXPECT_EQ(client.lines("wait 1", sent), "> 5 01 62\n");
    EXPECT_EQ(*steps, "ab");
    EXPECT_EQ(home<Battles>().battleRemList.at(0)->pack.rounds.size(), 3u);

    EXPECT_TRUE(game().isInBattle);                     // the next one
    EXPECT_EQ(client.lines("wait 61.5", sent), "> 1 04 6E 65 78 74 09 05 31 30 30 30 31 10 C9 D4 01 00 10\n");
    EXPECT_EQ(client.lines("wait 1"), "> 5 04 6E 65 78 74\n> 2\n");       // the server is silent: it is asked to let the player in again
    EXPECT_EQ(client.heard("wait 7"), "The battle couldn't be loaded\n");
    EXPECT_FALSE(game().isInBattle);

    client.tell<BattleRound>({.round = 1});             // without a battle
    client.tell<BattleStarts>(start());
    client.heard("wait 0.1");
    net().lose(Loss::network);
    EXPECT_EQ(client.heard("wait 0.1"), "The connection to the server is lost\n");
    EXPECT_FALSE(game().isInBattle);
}

TEST(Battle, ACommandSettlesWhatWasRefusedBefore) {
    Fighting client;
    client.heard("wait 9");
    EXPECT_EQ(client.heard("key B\nwait 0.6\nkey Up\nwait 0.6\nkey Right\nkey Up\nwait 9"), "Our 8, Yuxu, Li, 100%, MP 50%, rage 20\nYou can't choose yourself\nOur 9, Yuehua, Wang, 100%, MP 50%, rage 20\nPet attack\n");
}

TEST(Battle, IsNotHeldUpByWhoChatsMeanwhile) {
    Fighting client;
    home<Battles>().AutoSkill = true;
    client.tell<BattleRound>({.round = 1, .actionList = {act(wolf, 120001, {hit(me, -5)})}});
    client.heard("wait 0.2");
    for (int i = 0; i < 5; ++i) Say(std::string(400, char('a' + i)), Saying::chat, Channel::chat);         // half a minute each
    EXPECT_TRUE(client.lines("wait 12").starts_with("Our 8 Li suffered 5 damage\n> ")) << "the next round is commanded";
}

// The practice world's fights
struct Practising : Client {
    explicit Practising(const std::string& role) { heard("# role: " + role + "\nopen Guest\nopen PracticeBattle\nwait 1"); }
    std::string does(int command, const std::string& what, u8 target) {         // while the pet guards itself
        net().tell<CommandRound>({"practice1", u8(command | 3 << 3), what, target, 0, 0});
        heard("wait 8");
        return out.str();
    }
};

TEST(Battle, WhoHearsEachFigureKeepsNoOtherPlayerWaiting) {
    for (u8 other : {mate, fox}) {                      // beside him, against him
        Player client;
        prefs().IsBattleDamage = client.transcript.takesTime = true;
        auto battle = start();
        std::ranges::find(battle.roleList, other, [](auto& each) { return each.role.posId; })->role.type = RolePack::otherRole;
        client.tell<BattleStarts>(battle);
        client.heard("wait 5");
        RoundPack round{.round = 1, .effectsAfter = {effect(wolf, BuffEffectPack::diesAndGoes, 0, 0)}};
        for (int i = 0; i < 12; ++i) round.actionList.push_back(act(i % 2 ? mate : me, 10201, {hit(wolf, -111)}));
        client.tell<BattleRound>(round);
        std::string heard = client.lines("wait 30", {{" log ", ""}, {" say 1 ", "> "}, {" queue 1 ", "> "}});
        EXPECT_NE(heard.find("Grey Wolf has left"), std::string::npos) << int(other);           // else it takes a minute
        EXPECT_NE(heard.find("> Enemy 1, 111"), std::string::npos) << heard;           // the blow before it was told too late to be heard
    }
}

TEST(Battle, NobodyAnswersWhatACommandTellsTheTeam) {
    Client client({}, R"({"practice_team": 1})");
    client.heard("open MyWorld\nwait 2\nopen PracticeBattle\nwait 1");
    prefs().IsAutoSpeak = true;
    for (int round = 0; game().isInBattle && round < 30; ++round) client.heard("key A\nkey Up\nkey A\nkey Up\nwait 9");
    client.heard("wait 9");
    auto answers = [] { return std::ranges::count_if(home<Chat>()[ChatChannel::team], [](auto& line) { return line.senderId && line.senderId != home().RoleId; }); };
    EXPECT_EQ(answers(), 0);
    game().routines.start(SendChat(ChatChannel::team, "Hello", ChatInfo::text));
    client.heard("wait 9");
    EXPECT_EQ(answers(), 1);
}

TEST(Battle, WhatCantBeUsedStaysInTheBag) {
    constexpr u8 oneself = 0x18, enemy = 0x21;
    Practising client("level 30, 11009 1, 11050 3");
    EXPECT_NE(client.does(2, "11009", oneself).find("They haven't fallen"), std::string::npos) << client.out.str();
    EXPECT_EQ(home<Bag>().GetBagItemNum(11009), 1);
    for (int i = 0; i < 2; ++i) client.does(2, "11050", enemy);             // who comes back into a battle doesn't know that he has used one
    EXPECT_EQ(home<Bag>().GetBagItemNum(11050), 2);
}

TEST(Battle, WhoCantUseASkillStrikesPlainly) {          // automatic mode goes on with the same one when no strength is left for it
    constexpr u8 oneself = 0x18, enemy = 0x21;
    for (auto [skill, target] : {std::pair("100001", enemy), std::pair("12301", oneself)}) {            // without EP, and another school's
        std::string told = Practising("level 30").does(1, skill, target);
        EXPECT_NE(told.find("Our 9 Guest used the skill Flying Sword"), told.npos) << told;
    }
}

TEST(Battle, WhoIsSealedOnlyStrikesPlainly) {
    constexpr int greeneye = 17, stillness = 183;         // a hundred levels of it
    constexpr u8 its = 0x22;
    Practising client("level 30, kind 9");
    Arena arena(*practice().visits.front().role, "b", {0, {greeneye}, 50, aBeast});
    auto start = arena.start();
    auto known = std::ranges::find(start.roleList[0].skills, stillness, [](auto& skill) { return skill.id / 100; });
    bool isSealed = false;
    std::set<int> used;
    auto change = [&](auto& changes) {
        for (auto& [place, isGet, state] : changes)
            if (place == its && state == FightRole::sealed) isSealed = isGet;
    };
    while (!arena.winner) {
        auto round = arena.play({CommandRound::useSkill, std::to_string(known->id), its}, {});
        for (auto& action : round.actionList) {
            if (action.posId == its && isSealed) used.insert(action.skillId);
            for (auto& target : action.targets) change(target.buffChangeList);
        }
        change(round.changesAfter);
    }
    EXPECT_EQ(used, std::set{PlainAttack(5)});
}

TEST(Battle, AgainstPlayersIsNoneToLearnFrom) {         // after others, who loses hears what would help him
    Practising client("level 30");
    Role& role = *practice().visits.front().role;
    for (auto [opponent, isPvp] : {std::pair(900'001, true), {5, false}})
        EXPECT_EQ((Arena(role, "b", {0, {opponent}}).start().flag & StartPack::isPvp) != 0, isPvp) << opponent;
}

TEST(Battle, ComesToTheFrontOfWhatOneReads) {
    Player client;
    client.heard("open MyWorld\nwait 1\nopen Help\nwait 1");
    client.tell<BattleStarts>(start());
    EXPECT_EQ(client.lines("wait 2", {{" say 0 ", ""}}), "Enemy 1, Grey Wolf, 100%\n");
    EXPECT_EQ(client.heard("key Right"), "Skill\n");
}

// Lowest first, what is open: screens by name, questions and talks by how they begin.
std::string whatIsOpen() {
    std::string all;
    screens().Highest([&](auto& screen) {
        all = (screen.name.empty() ? screen.Where().str().substr(0, 10) : screen.name) + (all.empty() ? "" : ", ") + all;
        return false;
    });
    return all;
}

TEST(Battle, BeginsAboveWhatWaitsAndBelowWhatGoesOn) {
    const struct { std::string before, open; } cases[] = {
        {"open Help", "Help, Battle"},
        {"open ChatKq", "Battle, ChatKq"},
        {"open Help\nopen ChatKq", "Help, Battle, ChatKq"},
        {"open ChatKq\nopen Setting", "ChatKq, Setting, Battle"},
        {"open Remark", "Battle"},                      // which it has waited for
        {"open Help\nopen Remark", "Help, Battle"},
        {"open Tea", "Tea?, Battle"},
        {"open Tea\nkey Right\nopen Remark", "Yes, Battle"},
        {"open Tea\nopen ChatKq", "Tea?, Battle, ChatKq"},
        {"open Conversation", "Battle, The master"},
        {"open Conversation Yes", "The master, Battle"},         // it leads to answers
        {"open Thing", "Salve, Battle"},
        {"open Number", "How many?, Battle"},
        {"open Number\nfind Quantity\nkey Up\ntype 5", "Battle, Quantity"},
        {"open Panda", "Battle, Panda"},
        {"open Panda\nkey Down", "Battle, Panda"},      // which was asking whether one gives up
        {"open Help\nopen Panda\nopen ChatKq", "Help, Battle, Panda, ChatKq"},
        {"open Panda\nopen Tea", "Panda, Tea?, Battle"},
    };
    for (auto& [before, open] : cases) {
        Player client;
        Feature f;
        f.door("Remark", [](auto&) -> Routine { co_await CreateDialog({"Good day"}); });
        f.door("Tea", [](auto&) -> Routine { co_await CreateDialog({"Tea?", {{"Yes"}}}); });
        f.door("Number", [](auto&) -> Routine { co_await CreateNumberSure("How many?", "Quantity", 20); });
        f.door("Thing", [](auto&) -> Routine { co_await Pick("Things", [] { return std::vector<std::string>{"Salve"}; }, std::identity(), std::identity()); });
        f.door("Conversation", [&](auto& answer) {
            NpcTalk talk{.npc = 41, .kind = NpcTalk::conversation, .line = 41};
            if (!answer.empty()) talk.options = {{answer, 7}};
            client.tell<MeetNpc>(talk);
        });
        client.heard("open MyWorld\nwait 4\n" + before + "\nwait 1");
        client.tell<BattleStarts>(start());
        client.heard("wait 1");
        EXPECT_EQ(whatIsOpen(), open) << before;
    }
}

TEST(Battle, IsFoughtWhetherARemarkIsHeardToItsEndOrNot) {
    for (auto* then : {"wait 20", "key Down\nwait 20"}) {
        Player client;
        client.transcript.takesTime = true;
        Feature().door("Remark", [](auto&) -> Routine { co_await CreateDialog({"Good day. The river is quiet tonight, and so am I."}); });
        client.heard("open MyWorld\nwait 4\nopen Remark\nwait 1");
        client.tell<BattleStarts>(start());
        EXPECT_EQ(client.heard("wait 1"), "") << "he has pressed a key before the battle, which hasn't cut it off";
        client.heard(then);
        EXPECT_EQ(screens().Top()->name, "Battle") << then;
    }
}

TEST(Battle, AskedForTwiceIsLeftOnce) {
    Player client;
    client.heard("open MyWorld\nwait 1");
    for (int times = 0; times < 2; ++times) {
        client.tell<BattleStarts>(start(""));
        client.heard("wait 1");
    }
    client.heard("key Down\nwait 1");
    EXPECT_FALSE(game().isInBattle);
}

TEST(Battle, ThatIsOverIsntAnnounced) {
    Player client;
    client.transcript.takesTime = true;
    client.heard("open MyWorld\nwait 4");
    game().routines.start([](Player& client) -> Routine {
        auto talk = CreateDialog({"Once upon a time there was a river that nobody could hear. Whoever came to its bank heard only himself, and went home. "
                                  "Until one day somebody threw a stone into it, and listened how long it fell."});
        co_await wait(3);
        client.tell<BattleStarts>(start());
        co_await wait(4);
        QuitBattle();
    }(client));
    EXPECT_EQ(client.lines("wait 60", {{" say 0 Enemy", ""}}), "");
}

TEST(Battle, LeavesWhatOneWasWriting) {
    const struct { std::string field, after, heard; } cases[] = {
        {"open Feedback\nfind 反馈内容", "wait 1", "反馈内容输入框已输入我听不见河，点击输入\n"},
        {"open Letter\nfind 信", "wait 1\nkey Right", "写给谁？\n信输入框已输入我听不见河，点击输入\n"},         // nobody knows any more what "Confirm" was for
    };
    for (auto& [field, after, heard] : cases) {
        Client client({.language = GamePrefs::System::chinese});
        Feature().door("Letter", [](auto&) -> Routine { co_await CreateInputSure({"写给谁？", "信"}); });
        client.heard("open MyWorld\nwait 4\n" + field + "\nkey Up\ntype 我听不\nopen PracticeBattle\nwait 1\ntype 见河\nkey Return\nwait 1");
        EXPECT_EQ(screens().Top()->name, "Battle");
        QuitBattle();
        EXPECT_EQ(client.heard(after), heard);
    }
}

TEST(Battle, LetsWaitWhatWantsAnAnswer) {
    std::optional<bool> answer;
    std::function<void()> questions[] = {
        [&] { AskedBy(7, {"切磋吗？"}, [&](bool agrees) { answer = agrees; }); },
        [&] { game().routines.start([](auto& answer) -> Routine { answer = co_await CreateDialog({{"切磋吗？"}, {{{"同意"}}}}) == 0; }(answer)); }};
    for (auto& ask : questions) {
        answer.reset();
        Client client({.language = GamePrefs::System::chinese});
        client.heard("open MyWorld\nwait 4");
        ask();
        EXPECT_EQ(client.heard("wait 2\nkey Right\nopen PracticeBattle\nwait 1"), "切磋吗？\n同意\n敌2，偷瓜獾，百分之100\n");
        EXPECT_EQ(client.heard("key V").find("宠物"), 0u) << "its keys are heard";
        QuitBattle();
        EXPECT_EQ(client.heard("wait 1\nfind 同意\nkey Up\nwait 0.1"), "切磋吗？\n同意\n");
        EXPECT_EQ(answer, true);
    }
}

TEST(Battle, LetsAQuestionWaitToWhichASlowServerHasLed) {
    Player client;
    Feature().door("Buy", [](auto&) -> Routine {
        co_await wait(1);
        co_await CreateMakeSure("Pay 50?");
    });
    client.heard("open MyWorld\nwait 4\nopen Buy");
    client.tell<BattleStarts>(start());
    EXPECT_EQ(client.heard("wait 2\nkey Right"), "Enemy 1, Grey Wolf, 100%\nSkill\n");
    QuitBattle();
    EXPECT_EQ(client.heard("wait 1"), "Pay 50?\n");
}

TEST(Battle, OfAnotherThatComesTooLateDoesntBegin) {
    for (bool isLate : {false, true}) {
        Client client({}, isLate ? R"({"disturbances": "delay 2719 9"})" : "{}");
        client.heard("open Guest\nopen MyWorld\nwait 1");
        practice().answer<ChatBattle>([record = packedBattle(seen(start(), 1, 0))](auto&, Role&) { return ChatBattle::Reply{Bytes(record.begin(), record.end())}; });
        home().CurMapId = MapId::aHome;
        client.heard("open ViewShareBattle 1\nwait 8\nkey Right\nwait 4");
        EXPECT_EQ(client.out.str().find("has appeared") != std::string::npos, !isLate);
    }
}

TEST(Battle, OfAnotherThatComesWhileOneFightsDoesntBeginAfterwards) {
    Player client;
    for (auto* battle : {"b", ""}) client.tell<BattleStarts>(start(battle));
    EXPECT_EQ(client.lines("wait 1", {{" send 210", "> "}}), "> 4\n");
    client.tell<BattleRound>({.round = 1, .winner = 2});
    client.heard("wait 9");
    EXPECT_FALSE(game().isInBattle);
}

TEST(Battle, WhoseSpectatorWasAwayEndsWithoutAWord) {
    Player client;
    client.tell<BattleStarts>(start(""));
    client.heard("wait 1");
    EXPECT_EQ(client.lines("pause\nwait 1\nresume\nwait 9", {{" send 210", "> "}, {" show ", ""}}), "> 6 01\n> 6 00\n");
}

TEST(Battle, IsWatchedOrReviewedWithoutCommands) {
    Player client;
    home<Battles>().WatchBattleRoleId = 5;
    StartPack watched{"", 0, "", 0, 1, {{.role = fighter(wolf, "Hu", RolePack::ownRole, "3")}, {.role = fighter(me, "Li", RolePack::ownRole, "1")}}};
    watched.roleList[0].role.RoleId = 5, watched.roleList[1].role.RoleId = 6;
    client.tell<BattleStarts>(watched);
    EXPECT_EQ(client.lines("wait 0.1"), "Our 1 Hu has appeared\nEnemy 8 Li has appeared\n");
    client.tell<BattleRound>({.round = 1, .sayList = {{me, 6, "Ha"}}});
    EXPECT_EQ(client.lines("wait 40"), "Round 1:\nEnemy 8 Li says: Ha\n");
    EXPECT_EQ(home<Chat>()[ChatChannel::team].front().msg, "Ha");
    EXPECT_EQ(client.lines("key Down\nwait 0.1"), "> 4\n");

    client.tell<BattleReview>({0});
    watched.battleUuid = "b";
    client.tell<BattleStarts>(watched);
    for (u8 number : {1, 2}) client.tell<BattleRound>({.round = number});
    EXPECT_EQ(client.lines("wait 1"), "");
    client.tell<BattleReview>({1});
    EXPECT_EQ(client.lines("wait 1\npause\nresume\nwait 4", {{" log ", ""}}), "Our 1 Hu has appeared\nEnemy 8 Li has appeared\nRound 1:\nRound 2:\n");         // a call in between
    EXPECT_FALSE(game().isInBattle);
}

TEST(Battle, OfAnotherTakesThePlaceOfTheOneThatIsWatched) {
    Player client;
    practice().answer<BattleLook>([&](auto&, Role&) { client.tell<BattleStarts>(start("")); });
    client.heard("open BattleLook 5\nwait 1\nopen BattleLook 6\nwait 1");
    client.tell<BattleRound>({.round = 1, .winner = 2});
    EXPECT_EQ(client.lines("wait 9"), "Round 1:\nVictory!\n");
    EXPECT_FALSE(game().isInBattle);
}

TEST(Battle, ThatWaitsForTheLastOneToEndBeginsWithWhatHasHappenedInIt) {
    Player client;
    client.tell<BattleStarts>(start("last"));
    client.tell<BattleRound>({.round = 1, .winner = 2});
    client.heard("wait 0.5");
    for (int twice = 0; twice < 2; ++twice) client.tell<BattleStarts>(start());
    client.tell<BattleRound>({.round = 1, .effectsBefore = {effect(me, BuffEffectPack::changesHp, -77, 423)}});
    EXPECT_NE(client.lines("wait 5").find("Round 1:\nOur 8 Li lost 77 HP\n"), std::string::npos);
    EXPECT_EQ(client.heard("key C"), "HP 423, MP 100, rage 20\n");
    client.tell<BattleRound>({.round = 2, .winner = 2});
    client.heard("wait 9");
    EXPECT_FALSE(game().isInBattle);                    // it doesn't begin a second time
}

TEST(Battle, ThatWaitsForTheMapBeginsOnceThoughTheLineIsLostMeanwhile) {
    Player client;
    home().isEntering = true, home().UserID = 1;
    for (int round : {1, 2}) {
        client.heard("open PullbackIntoBattle");
        client.tell<BattleStarts>(start());
        client.tell<BattleRound>({.round = u8(round)});
        client.heard("wait 1");
    }
    home().isEntering = false;
    EXPECT_EQ(client.lines("wait 5", {{" log Round", "Round"}}), "Round 2:\n");
    client.tell<BattleRound>({.round = 3, .winner = 2});
    client.heard("wait 9");
    EXPECT_FALSE(game().isInBattle);
}

TEST(Battle, OfOnesOwnEndsWhatOneLooksAt) {
    for (bool isReview : {false, true}) {
        Player client;
        if (isReview) client.tell<BattleReview>({0});
        client.tell<BattleStarts>(start(""));
        if (isReview) client.tell<BattleRound>({.round = 1}), client.tell<BattleReview>({1});
        client.heard("wait 0.1");
        client.tell<BattleStarts>(start());
        EXPECT_EQ(client.lines("wait 0.1", {{" send 210", "> "}}), "> 4\n") << isReview;
        EXPECT_EQ(client.heard("key Right"), "Skill\n") << isReview;
    }
}
