#pragma once
#include "companions/stable.hpp"
#include "items/bag.hpp"
#include "net/message.hpp"

// What is asked for mounts, and what the server tells of them.
struct HorseList {
    static constexpr int id = 2900;
    struct Request {};
    struct Horse {
        HomeHorse h;
        void wire(auto& io) {
            io(h.uuid, h.id, h.model, h.level, h.StarLevel, h.exp, h.lingli, h.xueqi, h.zhenqi, h.speed, h.horseDodge, h.resistanceSeal, h.horseCrit,
                h.isRide, h.skills, h.jin, h.mu, h.shui, h.huo, h.tu);
        }
    };
    struct Reply { Rows<Horse> horses; u8 most; };
};
struct AddHorseStar {
    static constexpr int id = 2901;
    struct Request { std::string uuid; static constexpr Keys keys{"HorseUUID"}; };
    struct Reply { i16 stars; Rows<StackLeft> left; std::string uuid; };
};
struct AddHorseExp {
    static constexpr int id = 2902;
    struct Request { std::string uuid; i32 times; static constexpr Keys keys{"HorseUUID", "Times"}; };
    struct Reply { std::string uuid; i32 exp, level; Rows<StackLeft> left; };
};
struct GraspSkill {
    static constexpr int id = 2903;
    struct Request { std::string uuid; u8 times; static constexpr Keys keys{"HorseUUID", "Times"}; };
    struct Reply { std::string uuid; i32 skill; Rows<StackLeft> left; };            // 0: it failed
};
struct ReleaseForNothing {
    static constexpr int id = 2904;
    struct Request { std::string uuid, password; static constexpr Keys keys{"HorseUUID", "BankPassword"}; };
    struct Reply { std::string uuid; };
};
struct SelectRide {
    static constexpr int id = 2905;
    struct Request { std::string uuid; static constexpr Keys keys{"HorseUUID"}; };
    struct Reply { std::string uuid; u8 rides; };
};
struct ExchangeHorse {                                  // a new mount
    static constexpr int id = 2906;
    struct Request { u8 way; i32 kind; static constexpr Keys keys{"ExtendWay", "HorseId"}; };
    struct Horse {                                      // as in the list, but for its shape
        HomeHorse h;
        void wire(auto& io) {
            io(h.uuid, h.id, h.level, h.StarLevel, h.exp, h.lingli, h.xueqi, h.zhenqi, h.speed, h.horseDodge, h.resistanceSeal, h.horseCrit, h.isRide,
                h.skills, h.jin, h.mu, h.shui, h.huo, h.tu);
        }
    };
    struct Reply { Rows<Horse> horses; Rows<StackLeft> left; };
};
struct MoveSpeed {
    static constexpr int id = 2907;
    struct Reply { float speed; };
};
struct ReleaseHorseForStones {
    static constexpr int id = 2908;
    struct Request { std::string uuid, password; static constexpr Keys keys{"UUID", "bankCode"}; };
    struct Reply { i32 spiritStones; };
};
struct SwitchModel {
    static constexpr int id = 2909;
    enum What : u8 { shape, soul };
    struct Request { std::string uuid; u8 model, what; };
    struct Reply {
        std::string uuid;
        u8 model, kind;                                 // kind 0: only its shape is another
        HomeHorse now;
        void wire(auto& io) {
            io(uuid, model, kind);
            if (kind) io(now.lingli, now.xueqi, now.zhenqi, now.speed, now.horseDodge, now.horseCrit, now.jin, now.mu, now.shui, now.huo, now.tu);
        }
    };
};
