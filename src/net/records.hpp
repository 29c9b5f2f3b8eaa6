#pragma once
#include "net/record.hpp"

// The records that servers know beside the messages.

struct RequestHead {                                    // of a request that isn't text
    i32 serial, id;
    std::string session;
    i32 user;
};
void fields(auto& io, RequestHead& head) { io.always(1, head.serial, 2, head.id, 3, head.session, 4, head.user); }

struct TryRecords {                                     // whether both sides understand them
    static constexpr int id = 6000;
    struct Request {
        static constexpr bool isRecord = true;
        std::string first, second;
        u32 number;
    };
    struct Reply {
        static constexpr bool isRecord = true;
        std::string text;
        i32 number;
        u32 count;
    };
};
void fields(auto& io, TryRecords::Request& asked) { io.always(1, asked.first, 2, asked.second, 3, asked.number); }
void fields(auto& io, TryRecords::Reply& answer) { io.always(1, answer.text, 2, answer.number, 3, answer.count); }

// One logged operation of a player: what it changed, what was left, and the game it belonged to.
struct ItemCount { i32 id, count; };
void fields(auto& io, ItemCount& item) { io.always(1, item.id, 2, item.count); }

struct AllOpLog {
    u32 serial, user;
    i32 operation;
    i64 time;
    std::string userName;
    struct { i32 diamond, gold, insureGold, ingot, titleScore, medal; } change;
    struct { i32 diamond, gold, insureGold, ingot, titleScore; } left;
    std::vector<ItemCount> rewards, item;               // item: one at most
    i32 unused;
    struct { i32 kind, room; std::string roomName, uuid; i32 task; std::string taskName; i64 start; i32 table, chair; } game;
    struct { i64 start; i32 rank, score; } match;
};
void fields(auto& io, AllOpLog& log) {
    auto& [serial, user, operation, time, userName, change, left, rewards, item, unused, game, match] = log;
    io.always(1, serial, 2, user, 3, operation, 4, time);
    io(5, userName, 11, change.diamond, 12, change.gold, 13, change.insureGold, 14, change.ingot, 15, change.titleScore, 16, change.medal);
    io(21, left.diamond, 22, left.gold, 23, left.insureGold, 24, left.ingot, 25, left.titleScore, 27, rewards, 30, unused, 31, item);
    io(32, game.kind, 33, game.room, 34, game.roomName, 35, game.uuid, 36, game.task, 37, game.taskName, 38, game.start, 39, game.table, 40, game.chair);
    io(41, match.start, 42, match.rank, 43, match.score);
}
