#pragma once
#include "core/routine.hpp"
#include "core/text.hpp"
#include "net/wire.hpp"

#include <functional>
#include <vector>

struct Fellow;
struct Role;

// A table for two, at home or in town: one plays with somebody near by, or against a robot.
struct GameTable {
    struct Help { Text asks, words; };
    Text notInvite, notPlay;                            // for guests of the home where it stands
    std::function<void(u32 player)> invite;
    std::function<void()> practise;
    std::vector<Help> help;
};
Routine AtTable(GameTable table, u32 host = 0);         // the host: who sits there in town, and plays as well

inline const Text robotName{"傻傻的机器人", "Dopey robot"};
inline const Text gameRefused{"对方拒绝了你的邀请", "Your invitation was refused"};
void AskToPlay(u32 player, const std::string& name, const Text& invites, std::function<void(bool accepts)> answer);

// Who plays with a role of the practice world: people on its maps, and the old man at the tables.
constexpr u32 oldPlayer = 608;
std::optional<Text> Opponent(u32 player);               // his name; none: he is nobody who plays
void ConsiderGame(Role& role, u32 player, std::function<void(Role&, u32 player)> begin, std::function<void(Role&)> refuse);
