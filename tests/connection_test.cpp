#include "client.hpp"
#include "common/map_messages.hpp"
#include "common/messages.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "net/cipher.hpp"
#include "net/records.hpp"
#include "net/socket.hpp"
#include "player.hpp"

#include <gtest/gtest.h>
#include <thread>
#include <zstd.h>

namespace {
const std::string key = "0123456789abcdef0123456789abcdef";

struct RankList {
    static constexpr int id = 1112;
    struct Request { u8 kind; static constexpr Keys keys{"RankType"}; };
    struct Reply { i32 place; };
};
struct MailNotice {
    static constexpr int id = 5004;
    struct Reply { u8 kind; };
};
struct Announcement {
    static constexpr int id = 5002;
    struct Reply { std::string words; u8 inChat; };
};
struct NamedRequest {
    std::string name;
    i32 count;
    u8 kind;
    static constexpr Keys keys{"Name", "Num", "Type"};
};

Bytes bytes(const std::string& hex) {                   // "0C 00 …"
    std::istringstream in(hex);
    Bytes out;
    for (std::string byte; in >> byte;) out.push_back(u8(std::stoi(byte, nullptr, 16)));
    return out;
}
std::span<const u8> unframed(const Bytes& frame) { return std::span(frame).subspan(4); }

// A client whose server is this test.
struct Served : Client {
    std::unique_ptr<Line> server;
    std::vector<std::string> events;

    Served() {
        net().dial = [this](auto&) {
            auto [here, there] = joinedLines();
            server = std::move(there);
            return std::move(here);
        };
        net().lost = [this](Loss cause) { events.push_back("lost " + std::to_string(int(cause))); };
        net().unanswered = [this] { events.push_back("unanswered"); };
        net().on<MailNotice>([this](auto& notice) { events.push_back("mail " + std::to_string(notice.kind)); });
    }
    std::vector<std::string> after(double seconds) {
        events.clear();
        heard("wait " + std::to_string(seconds));
        return events;
    }
    std::vector<i32> serials() {
        Frames frames;
        server->receive(frames.in);
        std::vector<i32> all;
        while (auto frame = frames.next()) all.push_back(readRequest(*frame, key).serial);
        return all;
    }
};
Bytes mail(u8 kind) { return written(ReplyFrame{.id = 5004, .body = {kind}}); }
using Events = std::vector<std::string>;
}

TEST(Frames, AreTheBytesThatServersKnow) {
    auto named = [](int serial, int id, const std::string& fields) {
        Bytes frame = written(RequestFrame{serial, id, {true, {fields.begin(), fields.end()}}}, key);
        EXPECT_EQ(frame[0], frame.size() - 4);
        return std::string(frame.begin() + 4, frame.end());
    };
    EXPECT_EQ(named(7, 1111, "&RankType=3"),
        "?d=MsgId%3d7%26Sid%3d%26Uid%3d0%26St%3d%26actionId%3d1111%26RankType%3d3%26sign%3d79b7d94073b8e4725f93623711fc02c3");
    EXPECT_EQ(named(1, 1051, "").substr(67), "13e88d01a85fa008c0b117e2023ffe23");
    EXPECT_EQ(formEscaped("a b&c中"), "a+b%26c%e4%b8%ad");

    struct Row { Bytes frame; std::string hex; };
    for (auto& [frame, hex] : std::vector<Row>{
             {written(RequestFrame{1, 1}, key), "0C 00 00 00 08 00 00 00 08 01 10 01 1A 00 20 00"},
             {written(RequestFrame{300, 1}, key), "0D 00 00 00 09 00 00 00 08 AC 02 10 01 1A 00 20 00"},
             {written(ReplyFrame{.serial = 3, .id = 3201, .body = {5, 0, 0, 0, 2}}),
                 "1D 00 00 00 1D 00 00 00 00 00 00 00 03 00 00 00 00 00 00 00 81 0C 00 00 00 00 00 00 05 00 00 00 02"},
             {mail(1), "19 00 00 00 19 00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 8C 13 00 00 00 00 00 00 01"},
         })
        EXPECT_EQ(frame, bytes(hex)) << hex;

    Bytes large = written(ReplyFrame{.id = 5003, .body = Bytes(100'000, 7)});
    EXPECT_LT(large.size(), 1000u);                     // compressed
    EXPECT_EQ(readReply(unframed(large)).body, Bytes(100'000, 7));
}

TEST(Frames, RequestsAreUnderstoodOnTheOtherSide) {
    Bytes frame = written(RequestFrame{9, 1204, written(NamedRequest{"甲 & 乙=1", -3, 200})}, key);
    auto request = readRequest(unframed(frame), key);
    auto named = read<NamedRequest>(request.fields);
    EXPECT_EQ(std::tuple(request.serial, request.id, request.forged, named.name, named.count, named.kind),
        std::tuple(9, 1204, false, "甲 & 乙=1", -3, 200));
    EXPECT_TRUE(readRequest(unframed(frame), "another key").forged);
}

TEST(Records, KeepTheZerosThatServersExpect) {
    AllOpLog log{};
    std::string first("\10\0\20\0\30\0\40\0", 8);
    EXPECT_EQ(recordOf(log), first);
    log.match.rank = -1;
    EXPECT_EQ(recordOf(log), first + "\xD0\x02" + std::string(9, '\xFF') + "\x01");
}

TEST(Records, TravelCompressedFromTenKilobytesOn) {
    Client client;
    practice().answer<TryRecords>([](auto& asked, Role&) { return TryRecords::Reply{asked.first + asked.second, -1, asked.number}; });
    TryRecords::Request record{std::string(20'000, 'x'), "", 7};
    EXPECT_LT(written(record).bytes.size(), 200u);
    TryRecords::Reply answer;
    net().ask<TryRecords>(record, [&](auto& reply) { answer = reply; });
    client.heard("wait 0.1");
    EXPECT_EQ(std::tuple(answer.text, answer.number, answer.count), std::tuple(record.first, -1, 7u));
}

TEST(Cipher, GivesTheSigningKey) {
    EXPECT_EQ(EncodePwd("abcd", "12345678"), "%23%B3%7F%F5%DB%0D%97%DE");
    EXPECT_EQ(DecodePwd("%23%b3%7f%F5%DB%0D%97%DE", "12345678"), "abcd");
    std::string half = "%89%A6%2DN%23a%5Fas%94m%FB%40%0C%D2%FD%BB%10D%BF%ABd%D10%5F%F3%AEX%CAP%D3%A5";
    EXPECT_EQ(DecodePwd(half + half, "k3yT3xt8"), "0123456789abcdef0123456789abcdef");
    for (auto* damaged : {"%8", "abc", "%"}) EXPECT_FALSE(DecodePwd(damaged, "12345678")) << damaged;
}

TEST(Connection, FramesArriveOnceAndInOrderHoweverTheyAreCut) {
    Served served;
    net().open();
    Bytes two = mail(1), second = mail(2);
    two.insert(two.end(), second.begin(), second.end());
    served.server->send(two);
    EXPECT_EQ(served.after(1), (Events{"mail 1", "mail 2"}));
    for (u8 byte : two) {
        served.server->send({&byte, 1});
        served.game.Update();
    }
    EXPECT_EQ(served.events, (Events{"mail 1", "mail 2", "mail 1", "mail 2"}));
}

TEST(Connection, ASilentServerIsNoticedAfterSevenSeconds) {
    Served served;
    for (int i = 0; i < 3; ++i) net().ask<RankList>({1});
    EXPECT_EQ(served.after(7), Events());
    EXPECT_TRUE(net().waitingSince());
    EXPECT_EQ(served.after(1), Events{"unanswered"});                  // one silence, said once
    EXPECT_FALSE(net().waitingSince());
    EXPECT_EQ(served.serials(), (std::vector<i32>{1, 3, 4}));
    served.after(3);
    net().ask<RankList>({1}, Wait::quiet);
    EXPECT_EQ(served.serials(), (std::vector<i32>{2, 5}));             // the heartbeat keeps its serial
    EXPECT_EQ(served.after(9), Events());
}

TEST(Connection, WhatARoleNeedsIsAskedInSilenceUntilItHasCome) {
    Served served;
    int places = 0;
    net().ask<RankList>({1}, [&](auto& list) { places += list.place; }, Wait::untilThere);
    served.server->send(written(ReplyFrame{lastRefusal, 1, "not now", RankList::id}));
    EXPECT_EQ(served.after(1), Events());
    EXPECT_EQ(served.out.str().find("not now"), std::string::npos);
    EXPECT_EQ(served.serials(), std::vector<i32>{1});
    served.after(2);
    EXPECT_EQ(served.serials(), std::vector<i32>{3});
    served.after(12);                                   // no answer at all
    auto all = served.serials();                        // with a heartbeat
    ASSERT_EQ(all.back(), 4);
    served.server->send(written(ReplyFrame{.serial = 4, .id = RankList::id, .body = {7, 0, 0, 0}}));
    served.after(60);
    EXPECT_EQ(places, 7);
    EXPECT_EQ(std::ranges::count(served.serials(), 5), 0);
}

TEST(Connection, ALineThatSaysNothingIsLeftUnlessTheServerIsSlowToAll) {
    Served served;
    std::unique_ptr<Line> other;
    net().open();
    net().dial = [&](auto&) {
        auto [here, there] = joinedLines();
        other = std::move(there);
        return std::move(here);
    };
    EXPECT_EQ(served.after(60), Events()) << "nothing was asked";
    for (bool answers : {false, true}) {
        other.reset();
        net().ask<RankList>({1});
        EXPECT_EQ(served.after(29), Events{"unanswered"});
        EXPECT_FALSE(other);
        served.after(3);
        ASSERT_TRUE(other);
        if (answers) other->send(mail(1));
        EXPECT_EQ(served.after(6), answers ? Events{"lost -3"} : Events());
    }
}

TEST(Connection, ASilentServerIsNoticedThoughSomethingAlwaysWaitsToBeSent) {
    struct Busy : Line {
        void send(std::span<const u8>) override {}
        Loss receive(Bytes&) override { return Loss::none; }
        void finish() override {}
        std::size_t unsent() const override { return 1; }
    };
    Served served;
    net().dial = [](auto&) { return std::make_unique<Busy>(); };
    net().ask<RankList>({1});
    net().tell<LogOut>();
    EXPECT_EQ(served.after(8), Events{"unanswered"});
}

TEST(Connection, WhatIsVitalMayTakeHalfAMinute) {
    Served served;
    net().delayed = [&] { served.events.push_back("delayed"); };
    net().ask<EnterWorldMap>({}, [](auto&) {});
    EXPECT_EQ(served.after(30), (Events{"delayed", "delayed", "delayed", "delayed"}));
    EXPECT_EQ(served.after(6), Events{"lost -4"});
}

TEST(Connection, OnlyTheEntryIsSentBeforeTheRoleStandsInTheWorld) {
    Served served;
    net().held.emplace();
    net().tell<RankList>({1});
    served.after(1);
    EXPECT_FALSE(served.server) << "nobody has logged in";
    net().open();
    net().ask<RankList>({1});
    net().ask<EnterWorldMap>({}, [](auto&) {});
    net().ask<RankList>({1}, Wait::untilThere);
    EXPECT_EQ(served.serials(), (std::vector<i32>{1, 3}));             // a heartbeat has the second
    auto held = std::exchange(net().held, {});
    for (auto& send : *held) send();
    EXPECT_EQ(served.serials(), (std::vector<i32>{4, 5}));
}

TEST(Connection, WhatIsAnsweredTooLateIsInDoubt) {
    Served served;
    net().doubted = [&] { served.events.push_back("doubted"); };
    net().on<RankList>([&](auto& list) { served.events.push_back("place " + std::to_string(list.place)); });
    auto answer = [&](i32 serial) { served.server->send(written(ReplyFrame{.serial = serial, .id = RankList::id, .body = {u8(serial), 0, 0, 0}})); };
    net().ask<RankList>({1});                           // 1: answered late, after what was asked later
    served.after(8);
    net().ask<RankList>({1});                           // 3: the heartbeat has the second serial
    answer(3), answer(1);
    EXPECT_EQ(served.after(1), (Events{"place 3", "place 1", "doubted"}));
    net().ask<RankList>({1});                           // 4: late as well, but still the newest
    served.after(8);
    answer(4);
    EXPECT_EQ(served.after(1), Events{"place 4"});
    net().ask<RankList>({1}, Wait::untilThere);         // 5, and 6 once that is overdue
    served.after(10);
    answer(6), answer(5);
    EXPECT_EQ(served.after(1), (Events{"place 6", "place 5"}));
    served.after(4);
    EXPECT_EQ(served.serials().back(), 7) << "what was overtaken is asked for once more";
    served.after(10);                                   // 8 as well
    for (i32 serial : {8, 7}) served.server->send(written(ReplyFrame{lastRefusal, serial, "not now", RankList::id}));
    served.after(9);
    EXPECT_EQ(served.serials().back(), 9) << "and what was refused twice";
}

TEST(Connection, ALateAnswerLeadsWhoeverHasAskedAgainAndHisOwnIsOnlyWrittenDown) {
    const struct { const char* what; int status; double between; std::string told; } cases[] = {
        {"a slow server", 0, 0.1, "b?a"},               // what b has changed may never be answered
        {"one that has stood still", 0, 0, "ab"},
        {"a refusal", 5, 0.1, "b"},
    };
    for (auto& [what, status, between, expected] : cases) {
        Served served;
        std::string told;
        auto ask = [&](char who) { net().ask<RankList>({3}, [&told, who](auto&) { told += who; }); };
        auto answer = [&](i32 serial, int status) { served.server->send(written(ReplyFrame{.status = status, .serial = serial, .id = 1112, .body = Bytes(4)})); };
        ask('a');
        served.after(8);
        ask('b');
        served.after(0.1);
        net().doubted = [&] { told += '?'; };
        auto serials = served.serials();
        answer(serials.front(), status);
        if (between) served.after(between);
        answer(serials.back(), 0);
        served.after(0.1);
        EXPECT_EQ(told, expected) << what;
    }
}

TEST(Connection, WhatIsAnsweredToAnEarlierRequestIsFromBeforeAPayment) {
    Served served;
    SetBalance(Currency::spiritStones, 5000);
    net().ask<RankList>({1}, [](auto& left) { SetBalance(Currency::spiritStones, left.place); });
    net().ask<RankList>({2}, [paid = Paying(Currency::spiritStones, 3000)](auto&) { paid(); });
    served.after(0.1);
    for (i32 serial : {1, 3}) served.server->send(written(ReplyFrame{.serial = serial, .id = RankList::id, .body = {200, 15, 0, 0}}));         // 4040
    served.after(0.1);
    EXPECT_EQ(Balance(Currency::spiritStones), 1040);
}

TEST(Connection, AnAnswerThatWasOvertakenTellsAnOldBalance) {
    Served served;
    for (u8 kind : {1, 2}) {                            // serials 1 and 3
        net().ask<RankList>({kind}, [](auto& left) { SetBalance(Currency::spiritStones, left.place); });
        served.after(0.1);
    }
    for (i32 serial : {3, 1}) served.server->send(written(ReplyFrame{.serial = serial, .id = RankList::id, .body = {u8(serial), 0, 0, 0}}));
    served.after(0.1);
    EXPECT_EQ(Balance(Currency::spiritStones), 3);
}

TEST(Connection, ALossIsToldOnceAndNeverOfAConnectionThatWasReplaced) {
    Served served;
    net().open();
    served.server->send(mail(1));
    served.server.reset();
    EXPECT_EQ(served.after(1), (Events{"mail 1", "lost -5"}));         // what came before it counts
    net().open();
    auto old = std::move(served.server);
    net().open();
    old.reset();
    EXPECT_EQ(served.after(1), Events());
}

TEST(Connection, WhatTheServerSaysCountsInItsOrder) {
    Served served;
    net().ask<RankList>({1}, [&](auto& list) { served.events.push_back("place " + std::to_string(list.place)); });
    served.server->send(mail(1));
    served.server->send(written(ReplyFrame{.serial = 1, .id = RankList::id, .body = {7, 0, 0, 0}}));
    served.server->send(mail(2));
    EXPECT_EQ(served.after(1), (Events{"mail 1", "place 7", "mail 2"}));
    net().on<Announcement>([](auto&) { net().lose(Loss::elsewhere); });
    served.server->send(written(ReplyFrame{.id = Announcement::id, .body = {0, 0, 0}}));
    served.server.reset();
    EXPECT_EQ(served.after(1), Events{"lost 2"});       // the reason, not that the line has ended
}

TEST(Connection, WhoeverHasWaitedGoesOnBeforeMoreIsHeard) {          // however late: what he writes down would replace something newer
    for (double seconds : {0.1, 8.0}) {
        Served served;
        net().unanswered = [] {};
        game().routines.start([](Served& served) -> Routine {
            co_await net().ask<RankList>({1});
            served.events.push_back("goes on");
        }(served));
        served.after(seconds);
        served.server->send(written(ReplyFrame{.serial = 1, .id = RankList::id, .body = {7, 0, 0, 0}}));
        served.server->send(mail(1));
        EXPECT_EQ(served.after(1), (Events{"goes on", "mail 1"})) << seconds;
    }
}

TEST(Connection, ImpossibleBytesEndIt) {
    Bytes grows(20 << 20), bomb(ZSTD_compressBound(grows.size()));
    bomb.resize(ZSTD_compress(bomb.data(), bomb.size(), grows.data(), grows.size(), 1));
    auto framed = [](Bytes inside) {
        Bytes frame(4);
        i32 size = i32(inside.size());
        std::memcpy(frame.data(), &size, sizeof size);
        frame.insert(frame.end(), inside.begin(), inside.end());
        return frame;
    };
    for (auto& wrong : {bytes("FF FF FF FF"), bytes("01 00 00 01"), bytes("03 00 00 00 01 02 03"), bytes("04 00 00 00 04 00 00 00"),
             bytes("04 00 00 00 28 B5 2F FD"), framed(bomb)}) {
        Served served;
        net().open();
        served.server->send(wrong);
        EXPECT_EQ(served.after(1), Events{"lost -3"});
    }
}

TEST(Practice, WorldTellsByItselfAndAfterABattleInOrder) {
    Client client;
    client.heard("open Guest");
    auto& guest = practice().roles.at(1);
    client.game.isInBattle = true;
    for (auto* words : {"first", "second"}) guest.tell<Announcement>({words, 1});
    EXPECT_EQ(client.heard("wait 1"), "");
    client.game.isInBattle = false;
    EXPECT_EQ(client.heard("wait 1"), "first\nsecond\n");
}

TEST(Practice, OnlyWhatIsAskedAtEntryIsAnsweredByWhoDoesntKnowIt) {
    Client client;
    int answered = 0;
    net().ask<RankList>({1});
    EXPECT_EQ(client.heard("wait 1"), "The practice server can't do this yet\n");
    net().signWith("another key");
    net().ask<RankList>({1});
    EXPECT_EQ(client.heard("wait 1"), "The request is signed with a wrong key\n");
    Feature().atEntry<RankList>();
    Feature().on<RankList>([&](auto& list) { answered += 1 + list.place; });
    EXPECT_EQ(client.heard("open Guest\nwait 1"), "");
    EXPECT_EQ(answered, 1);
}

TEST(Practice, WhatItHasNotToldIsNeverSaidToBeMissing) {
    Client client({}, R"({"disturbances": "refuse 2900, refuse 2600, refuse 1234"})");
    client.heard("open Guest\nwait 1");
    for (auto* screen : {"HorseRiding", "Pet", "Bag"})
        EXPECT_EQ(client.heard(std::string("open ") + screen + "\nwait 1"), "The practice server refuses this request\n") << screen;
}

TEST(Practice, DecidesAToggleWhichThenSaysItsState) {
    struct Security : GameBase {
        Security() {
            elements.AskedToggle("Lock", [] { return home().LockMachine == 1; }, [](bool on) -> Routine {
                co_await net().ask<LockLogin>({on});
            });
        }
    };
    for (auto& [settings, said] : {std::pair{"{}", "Selected\n"}, {R"({"disturbances": "refuse 1008"})", "The practice server refuses this request\n"}}) {
        Client client({}, settings);
        screens().LoadScene<Security>();
        EXPECT_EQ(client.heard("key Up"), "");
        EXPECT_EQ(client.heard("wait 1"), said);
    }
}

TEST(Practice, ServesOthersOverTheNetwork) {
    Client client;
    net().address = "127.0.0.1:" + std::to_string(practice().listen(0));
    EXPECT_EQ(client.heard("open GangBattleTable 2\nuntil Match\nkey Up"),
        "Matches of the Ice-Fire Battle, 4 items\nLevel 5, Azure Cloud, against level 4, Rain Listeners, Score 80 to 69\n");
}

TEST(Socket, WhatIsToldBeforeTheEndArrives) {
    Client client;
    Listener listener(0);
    net().open("localhost:" + std::to_string(listener.port()));         // first by IPv6, where nobody listens
    auto arrives = [&](auto what) {
        for (int i = 0; i < 500; ++i) {
            if (what()) return true;
            client.game.Update();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        return false;
    };
    std::unique_ptr<Line> server;
    ASSERT_TRUE(arrives([&] { return bool(server = listener.accept()); }));
    server->send(mail(1));                              // which nobody reads any more
    net().tell<LogOut>();
    net().close();
    Frames frames;
    EXPECT_TRUE(arrives([&] { return server->receive(frames.in) == Loss::closed; }));
    auto frame = frames.next();
    ASSERT_TRUE(frame);
    EXPECT_EQ(readRequest(*frame, key).id, LogOut::id);
}
