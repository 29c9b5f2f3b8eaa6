#pragma once
#include "net/message.hpp"

struct OwnTeam {
    static constexpr int id = 2550;
    static constexpr bool isPush = true;                // to whoever is in the team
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
struct AcceptMember {                                   // of the applicants
    static constexpr int id = 2551;
    struct Request { i32 player; static constexpr Keys keys{"UserId"}; };
    struct Reply {};
};
struct RefuseMember {
    static constexpr int id = 2552;
    struct Request { i32 player; static constexpr Keys keys{"UserId"}; };
    struct Reply {};
};
struct ClearApplicants {
    static constexpr int id = 2553;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
struct FollowTeam {
    static constexpr int id = 2554;
    struct Request { u8 follow; };                      // 1 yes, 2 no longer
    struct Reply {};
};
struct ExitTeam {
    static constexpr int id = 2555;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
struct UpCaptain {                                      // somebody else leads now
    static constexpr int id = 2556;
    struct Request { i32 player; static constexpr Keys keys{"UserId"}; };
    struct Reply {};
};
struct PleaseLeave {                                    // somebody has to go
    static constexpr int id = 2557;
    static constexpr bool isPush = true;                // to who has to leave
    struct Request { i32 player; static constexpr Keys keys{"UserId"}; };
    struct Reply {};
};
struct InviteToTeam {                                   // somebody is invited; whoever is in a team is asked to take the role into it
    static constexpr int id = 2558;
    struct Request { i32 player; };
};
struct TeamInvite {                                     // somebody invites the role
    static constexpr int id = 2558;
    struct Reply { std::string name, team; i32 player; };
};
struct AnswerTeamInvite {
    static constexpr int id = 2559;
    struct Request { std::string team; i32 player; u8 answer; };       // 1 yes, 2 no
};
struct TeamInviteAnswered {
    static constexpr int id = 2559;
    struct Reply { std::string name; u8 answer; };
};
struct TeamApplication {                                // somebody would like to join
    static constexpr int id = 2560;
    struct Reply { u32 player; std::string name; };
};
struct TeamApplicants {
    static constexpr int id = 2567;
    struct Applicant { i32 player; std::string name; i16 level; u8 presence; u16 kind; };
    struct Reply { Rows<Applicant> all; };
};

// Teams that look for members, and members that look for a team
struct MatchTeam {
    static constexpr int id = 2561;
    struct Request { u8 target, job; static constexpr Keys keys{"BuildTeamId", "ApplicantJob"}; };     // job: 1 captain, 2 member
    struct Reply {};
};
struct AllTeams {
    static constexpr int id = 2562;
    struct Request {};
    struct Team {
        std::string team;
        u8 target, size;                                // size: in its highest three bits
        std::string captain;
        u16 level, kind;
    };
    struct Reply { Rows<Team> teams; };
};
struct TeamMembers {
    static constexpr int id = 2563;
    struct Request { std::string team; static constexpr Keys keys{"TeamId"}; };
    struct Member { std::string name; u16 level; u8 isCaptain; u16 kind; };
    struct Reply { Rows<Member> members; };
};
struct MatchSelect {
    static constexpr int id = 2564;
    struct Request {};
    struct Reply { u8 target, job, isMatching; };
};
struct CancelMatch {
    static constexpr int id = 2565;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
struct ApplyForTeam {
    static constexpr int id = 2566;
    struct Request { std::string team; static constexpr Keys keys{"TeamId"}; };
    struct Reply {};
};
struct JoinTeam {                                       // the one that somebody is in
    static constexpr int id = 2574;
    struct Request { i32 player; };
    struct Reply {};
};

struct ApplyUpCaptain {                                 // to lead the team
    static constexpr int id = 2570;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
struct ApplyUpCaptainNotice {                           // a member would like to, as its captain hears
    static constexpr int id = 2571;
    struct Reply { std::string name; };
};
struct AgreeUpCaptain {
    static constexpr int id = 2572;
    struct Request { u8 agrees; static constexpr Keys keys{"IsAgree"}; };
};
struct UpCaptainRefused {
    static constexpr int id = 2572;
    struct Reply { std::string captain; };
};
struct CallBackTeam {                                   // the captain calls, from there
    static constexpr int id = 2575;
    static constexpr bool isPush = true;                // to all members
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { u8 mapType; i32 map; };
};
struct DisbandTeam {
    static constexpr int id = 2576;
    static constexpr bool isPush = true;                // to all members
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
