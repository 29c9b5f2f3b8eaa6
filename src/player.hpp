#pragma once
#include "game/environment.hpp"

// The player model: what the client knows of the role that plays. One member per feature's record; replies only write it,
// and whoever speaks, draws or decides asks it.
struct GlobalHome : Live<GlobalHome> {
    bool AutoSkill = false;                             // battles go on without asking for commands
    int CurMapId = 0;
    std::int64_t Diamond = 0, Ingot = 0, BankGold = 0, Gold = 0;
    int LockMachine = 0;                                // 1: the account can only be used on this machine
};
inline GlobalHome& home() { return GlobalHome::instance(); }

inline void newPlayer() {                               // fresh for each role, so that none shows what belonged to the last
    game().player.reset();
    game().player = std::make_shared<GlobalHome>();
}
