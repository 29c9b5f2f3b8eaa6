#pragma once
#include "core/text.hpp"
#include "net/wire.hpp"

#include <chrono>
#include <map>
#include <optional>
#include <span>

struct Role;

enum class Gang : u8 { none, rain, azure, geese };      // its name: gangNames[int(gang)]
inline const Text gangNames[] = {"", {"听雨楼", "Rain Listeners"}, {"青云阁", "Azure Cloud"}, {"雁回帮", "Wild Geese"}};
enum class Post : u8 { member, beauty, elder, vice, master };

// Another player of the practice world. Chat, friends, teams, guilds, rankings and auctions all know the same ones.
struct Fellow {
    u32 id;
    Text name;
    int kind;                                           // which of the ten roles
    struct Level {
        int first;
        int beside = -1000;                             // never lower than the player's with this added
        float daily = 0;
    } grows;
    struct Hours { int from = 0, to = 24; } hours = {}; // when he is there, by the server's clock
    Gang gang = Gang::none;
    Post post = Post::member;

    int LevelBeside(const Role& role) const;            // today
    bool IsOn() const;
};
std::span<const Fellow> fellows();
Role AsRole(const Fellow& fellow, const Role& beside);  // with what he can do and bear there
const Fellow* FindFellow(u32 id);
Fellow Filler(int number);                              // who only fills a list, and never speaks or asks

// Whoever plays in the practice world, as a role hears of him: a fellow, one who only fills lists, or somebody else's role.
struct Somebody {
    u32 id = 0;
    std::string name = {}, gang = {};
    int kind = 1, level = 1;
    u32 away = 0;                                       // 0 is there, below 60 the minutes for which the game plays on alone, else seconds since
};
Role* FindRole(u32 id);                                 // none: nobody else's
std::optional<Somebody> WhoIs(u32 id, const Role& role);
std::optional<Somebody> WhoIs(const std::string& name, const Role& role);

Role* PlayedRole(u32 role);                             // as long as somebody plays it

// What brings a role and a fellow closer. Each way counts once a day.
enum class Closer : u8 { fight, game, talk, letter, gift, visit };
void ComeCloser(Role& role, u32 fellow, Closer by);
int Closeness(const Role& role, u32 fellow);            // from 1 on he becomes a friend, from 3 on a spouse, master, pupil or sworn brother
constexpr int friendly = 1, devoted = 3;

// The practice world is as old as the role that plays in it; levels open with its days.
std::chrono::sys_seconds OpenSince(const Role& role);
int DaysOpen(const Role& role);                         // 1 on the first
int HighestLevel(const Role& role);                     // that has opened

// Fellows don't chatter: one line near by in three minutes, in the world's and the guild's chat in five, to the role alone in ten.
// True: it is the asker's turn. What answers the role needs none.
enum class Chatter : u8 { near, world, gang, whisper };
bool IsTurn(Role& role, Chatter where);
