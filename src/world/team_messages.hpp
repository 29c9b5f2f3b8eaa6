#pragma once
#include "net/wire.hpp"

struct OwnTeam {
    static constexpr int id = 2550;
    struct Request {};
    struct Applicant { u32 role; std::string name; i16 level; u8 presence, kind; };
    struct Member {
        u32 role;
        i16 level;
        std::string name;
        u8 presence;                                    // 0 offline, 1 hosted, 2 online; the captain's is 16 more
        u8 kind, mapType;
        i32 map;
    };
    struct Follower { u32 role; };
    struct Reply {
        Rows<Applicant> applicants = {};
        Rows<Member> members = {};
        Rows<Follower> followers = {};
        std::string team = {};
    };
};
struct FollowTeam {
    static constexpr int id = 2554;
    struct Request { u8 follow; };                      // 1 yes, 2 no longer
    struct Reply {};
};
struct UpCaptain {                                      // somebody else leads now
    static constexpr int id = 2556;
    struct Reply {};
};
struct PleaseLeave {                                    // somebody had to go
    static constexpr int id = 2557;
    struct Reply {};
};
struct TeamInvite {                                     // somebody is invited; whoever is in a team is asked to take the role into it
    static constexpr int id = 2558;
    struct Request { i32 player; };
    struct Reply { std::string name, team; i32 player; };              // who invites
};
struct CallBackTeam {                                   // the captain calls, from there
    static constexpr int id = 2575;
    struct Reply { u8 mapType; i32 map; };
};
struct DisbandTeam {
    static constexpr int id = 2576;
    struct Reply {};
};
