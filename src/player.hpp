#pragma once
#include "economy/purse.hpp"
#include "game/environment.hpp"
#include "items/bag.hpp"
#include "social/chat.hpp"

// The player model: what the client knows of the role that plays. One member per feature's record; replies only write it,
// and whoever speaks, draws or decides asks it.
struct GlobalHome : Live<GlobalHome> {
    bool AutoSkill = false;                             // battles go on without asking for commands
    int CurMapId = 0, LastMapId = 0;                    // 0: none
    Place at;                                           // where the role stands on it
    float heading = 0;                                  // degrees clockwise from north
    Text region;                                        // the name of that place
    int MoveSpeed = 8;                                  // units a second
    int HorseId = 0, BattlePet = 0;                     // the mount that is ridden, the kind of pet that fights; 0: none
    bool isEntering = true;                             // since the login the role has not yet stood on a map
    int LockMachine = 0;                                // 1: the account can only be used on this machine
    u32 UserID = 0, RoleId = 0;                         // the account's, the role's
    int ServerId = 0;
    std::string RoleName;
    int RoleLv = 0;
    std::string BankPwd;                                // the digest of the bank password that this login has accepted
    Purse purse;
    Bag bag;
    Chat chat;
    int countNeedReply = 1, countNewReply = 0;          // feedback that awaits an answer, answers that are not read yet
};
inline GlobalHome& home() { return GlobalHome::instance(); }

inline void newPlayer() {                               // fresh for each role, so that none shows what belonged to the last
    game().player.reset();
    game().player = std::make_shared<GlobalHome>();
}
