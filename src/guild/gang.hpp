#pragma once
#include "net/message.hpp"
#include "platform/sound.hpp"

struct Text;

// What somebody is in a gang. Neither names nor rights follow the numbers: ask JobToString and May.
struct JobOf { enum Job : u8 { none, master, vice, elder, elite, member, beauty }; };     // none: not known yet
using Job = JobOf::Job;
Text JobToString(Job job);
int RankOf(Job job);                                    // the lowest is the master's

struct GangInfo {                                       // the player's own; without a name there is none
    static constexpr int id = 2931;
    struct Request {};
    struct Reply { std::string name, gang; u8 level; u16 most; u32 funds; std::string notice; u8 unpaid; Ticks dissolves; u16 mails; };
};
struct GangMembers {
    static constexpr int id = 2933;
    struct Request { Run<i32, i16> roles; };
    struct Member {
        std::string name;
        i32 id;
        u16 level, cups;
        i32 contribution;                               // that is left
        u32 total, presence;                            // presence: 0 there, below 60 minutes on autopilot, else seconds away
        Job job;
        std::chrono::sys_seconds lastPack;
        i32 week;
        std::chrono::sys_seconds joined;
    };
    struct Reply { Rows<Member> members; };
};
using GangMember = GangMembers::Member;
struct MembershipChange {                               // that others have decided on
    static constexpr int id = 2955;
    enum : i16 { admitted = 1, sentAway };
    struct Reply { i16 change; std::string gang; };
};

// All that the player knows of the gang beside its name, home().GangName. It begins anew with each gang.
struct OwnGang {
    std::string id = {}, notice = {};
    int level = 0, unpaid = 0, mails = 0;               // mails: that can still be sent to all this week
    i64 funds = 0;
    Job job = Job::none;
    std::vector<GangMember> members = {};

    GangMember* Find(i32 role);
    std::string Master() const;                         // by name
};
constexpr i64 UpkeepOf(int level) { return 5'250 * level + 3'500; }     // that a gang pays each week
void LoseGang();                                        // nothing is left of it, nor does one stay on its land
void AskAboutGang();
bool GoToGangLand(Place at);                            // from where one may leave; false: it has said why not

// What the player may do for all, by his post. The server decides as long as that isn't known.
enum class Right : u8 { ban = 1, write = 2, giveCodes = 4, accept = 8 };
bool May(Job me, Right right);
bool May(Right right);

// What he may do with a member, or with himself.
enum class GangDeed : u8 { view, share, shareWithAll, territory, appoint, transfer, dismiss, resign, leave };
bool May(Job me, GangDeed deed, Job them, bool isSelf);
