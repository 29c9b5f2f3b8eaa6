#pragma once
#include "guild/gang.hpp"

// What is asked of a gang's office, for all and for single members.
struct MemberIds {
    static constexpr int id = 2932;
    struct Request {};
    struct Member { i32 role; };
    struct Reply { Rows<Member> members; };
};

// For all
struct RenameGang {
    static constexpr int id = 3011;
    static constexpr int cards = 6;                     // that a new name takes
    struct Request { std::string name; };
    struct Reply { std::string name; i32 immortalStones; };
};
struct SetGangNotice {
    static constexpr int id = 2980;
    struct Request { std::string notice; static constexpr Keys keys{"Notice"}; };
    struct Reply {};
};
struct MailToAll {
    static constexpr int id = 2981;
    struct Request { std::string words; static constexpr Keys keys{"MailContent"}; };
    struct Reply { u16 left; };
};

// Who wants to join
struct Applicants {
    static constexpr int id = 2940;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Applicant { u32 id; std::string name; u16 level, cups, kind; u8 isMan; Ticks since; };
    struct Reply { Rows<Applicant> applicants; };
};
using Applicant = Applicants::Applicant;
struct DecideOnApplicant {
    static constexpr int id = 2938;
    struct Request { i32 role; u8 agrees; static constexpr Keys keys{"UserId", "Agree"}; };
    struct Reply { i32 role; u8 agrees; };
};
struct ClearApplications {
    static constexpr int id = 2956;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
struct SomebodyApplies {
    static constexpr int id = 2953;
    struct Reply { std::string name; };
};

// Posts
struct Appoint {
    static constexpr int id = 2973;
    static constexpr bool isPush = true;                // others give the player a post, too
    struct Request { i32 role; u8 job; static constexpr Keys keys{"UserId", "Job"}; };
    struct Reply { i32 role; Job job; };
};
struct Dismiss {
    static constexpr int id = 2974;
    struct Request { i32 role; static constexpr Keys keys{"UserId"}; };
    struct Reply { i32 role; };
};
struct TransferGang {                                   // to the deputy
    static constexpr int id = 2977;
    struct Request { std::string password; static constexpr Keys keys{"BankPwd"}; };
    struct Reply { i32 master, before; };
};
struct ResignPost {
    static constexpr int id = 2978;
    struct Request { std::string password; static constexpr Keys keys{"BankPwd"}; };
    struct Reply { Job before, now; };
};
struct QuitGang {
    static constexpr int id = 2979;
    struct Request { std::string password; static constexpr Keys keys{"BankPwd"}; };
    struct Reply {};
};
struct SendToTerritory {                                // as the captain who fights for it
    static constexpr int id = 2988;
    struct Request { u32 role; u8 territory; };
    struct Reply {};
};

// Resource packs
struct PacksLeft {
    static constexpr int id = 2951;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { i16 left; };
};
struct GivePack {
    static constexpr int id = 2950;
    struct Request { i64 role; static constexpr Keys keys{"RoleId"}; };
    struct Reply { u32 role; u8 state; u16 left; };
};
struct GivePacks {                                      // to those who have done most
    static constexpr int id = 2952;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Member { u32 role; };
    struct Reply { i16 left; Rows<Member> members; };
};
