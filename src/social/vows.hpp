#pragma once
#include "net/message.hpp"

// Marriage, apprenticeship and sworn friendship. Whoever wants to ask goes to somebody in town; the other one hears the question.

// A spouse
struct WantMarry {
    static constexpr int id = 3041;
    struct Reply { u32 player; std::string name; };
};
struct ResponseMarry {
    static constexpr int id = 3042;
    struct Request { u32 player; bool agrees; };
    struct Reply {};
};
struct WantDivorce {
    static constexpr int id = 3043;
    struct Reply { u32 player; std::string name; };
};
struct ResponseDivorce {
    static constexpr int id = 3044;
    struct Request { u32 player; bool agrees; };
    struct Reply {};
};
struct LiHua {                                          // fireworks
    static constexpr int id = 3046;
    struct Reply { i32 map, kind, x, z; };              // in ten-thousandths of a unit
};
struct SharedHome {
    static constexpr int id = 3047;
    struct Reply { i32 home; };
};

// A master and an apprentice
struct WantTeacher {
    static constexpr int id = 1301;
    struct Reply { u32 player; std::string name; };
};
struct ResponseTeacher {
    static constexpr int id = 1302;
    static constexpr bool isPush = true;                // to who has asked
    struct Request { u32 player; bool agrees; };
    struct Reply { u32 teacher; std::string teacherName; u32 pupil; std::string pupilName; bool agrees; std::string title; };         // title: as Bonds has it
};
struct WantTeacherBreak {                               // to graduate, or to part
    static constexpr int id = 1304;
    struct Reply { u32 player; std::string name; bool graduates, hasLuxury; };
};
struct ResponseBreak {
    static constexpr int id = 1305;
    static constexpr bool isPush = true;                // to who has asked
    struct Request { u32 player; bool agrees; };
    struct Reply { u32 teacher; std::string teacherName; u32 pupil; std::string pupilName; bool graduated; std::string title; };
};

// Sworn friends
enum class JieyiTitle : u8 { first, changed };
constexpr int newTitleCost = 100;                       // immortal stones
struct AskJieyiTitle {
    static constexpr int id = 1632;
    struct Reply { JieyiTitle kind; };
};
struct SetJieyiTitle {
    static constexpr int id = 1632;
    struct Request { JieyiTitle kind; std::string title; };
};
struct JieyiApply {
    static constexpr int id = 1633;
    enum Kind : u8 { founds, adds, removes };
    struct Reply { Kind kind; u32 player; std::string name, oldName, newName; };
};
struct ReplyJieyi {
    static constexpr int id = 1633;
    struct Request { u32 player; u8 agrees; };
};
struct DengjiApply {                                    // the captain would like to register
    static constexpr int id = 1634;
    struct Reply { u32 player; };
};
struct ReplyDengji {
    static constexpr int id = 1634;
    struct Request { u32 player; u8 agrees; };
};
