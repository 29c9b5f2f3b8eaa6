#pragma once
#include "economy/purse.hpp"
#include "items/bag.hpp"
#include "net/message.hpp"

// What the mailbox and the server tell each other.
struct MailMoney {                                      // in a letter, or a purse
    static constexpr std::array kinds{Currency::coins, Currency::immortalStones, Currency::spiritStones, Currency::medals};
    std::array<i32, 4> amounts = {};
    void wire(auto& io) { io(amounts[0], amounts[1], amounts[2], amounts[3]); }
};

struct MailList {
    static constexpr int id = 1501;
    enum Status { unread, unclaimed, claimed };
    struct Request {};
    struct Row { std::string uuid, title; i32 status; };
    struct Reply { i32 limit; Rows<Row> letters; };
};
struct OpenMail {
    static constexpr int id = 1502;
    struct Request { std::string uuid; };
    struct Thing { i32 item, count; };
    struct Reply {
        std::string uuid, title;
        std::chrono::sys_seconds sent;
        std::string words;
        Rows<Thing> things;
        u8 status;
        MailMoney money;
        void wire(auto& io) {
            auto& [coins, immortalStones, spiritStones, medals] = money.amounts;
            io(uuid, title, sent, words, things, coins, spiritStones, status, immortalStones, medals);
        }
    };
};
struct DeleteMail {
    static constexpr int id = 1503;
    struct Request { std::string uuid; static constexpr Keys keys{"EmailUUID"}; };
    struct Reply { std::string uuid; };
};
struct DeleteReadMail {
    static constexpr int id = 1504;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
struct ClaimMail {
    static constexpr int id = 1505;
    static constexpr bool isPush = true;
    struct Request { std::string uuid; static constexpr Keys keys{"EmailUUID"}; };
    struct Reply { std::string uuid; MailMoney has; Rows<HomeBagInfoItem> stacks; };
};
struct ClaimAndDeleteMail {
    static constexpr int id = 1511;
    struct Request { std::string uuid; };
    struct Reply {};
};
struct ClaimAllMail {
    static constexpr int id = 1512;
    struct Request {};
    struct Reply { i32 letters; MailMoney gained; Rows<HomeBagInfoItem> stacks; };
};
struct SomethingNew {
    static constexpr int id = 5004;
    static constexpr u8 letter = 1;
    struct Reply { u8 kind; };
};
