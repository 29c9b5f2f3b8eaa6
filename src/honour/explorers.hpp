#pragma once
#include "data/table.hpp"
#include "world/talks.hpp"

#include <optional>

struct Role;

// The ghost realm: one pays to get in, opens chests, meets ghosts and other explorers, and takes home what the points are worth.
struct SignUpForRealm {                                 // whoever has is fetched when it opens
    static constexpr int id = 2050;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { i32 coins; };
};
struct GetExplorer {
    static constexpr int id = 2051;
    struct Request {};
    struct Reply { u8 status; i32 medals, score, total; i16 title; };          // status: whether it is open
};
struct EnterRealm {
    static constexpr int id = 2053;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
struct ClaimExplorerTitle {                             // the first, or the next
    static constexpr int id = 2054;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { i32 title; };
};

struct ExplorerTitle { int id, points; Text about; };
inline Table<ExplorerTitle> explorerTitles{"ExploreTitle", {"TitleID", "NeedFraction", "Describe"}};
constexpr int firstExplorerTitle = 161, lastExplorerTitle = 168;

constexpr int chestKind = 5002, ghostKind = 5003;       // of the table Npc

// The practice world's half, for whoever answers what people on the maps are asked. None: the role is elsewhere.
std::optional<NpcTalk> MeetInRealm(Role& role, const MeetNpc::Request& met);
