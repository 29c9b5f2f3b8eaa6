#pragma once
#include "account/messages.hpp"
#include "common/role_level.hpp"
#include "economy/purse.hpp"
#include "player.hpp"

// The way into the world: an account logs in, a role enters, its map arrives.

void LoginDriftmoor(bool kicks);                        // anew, as home().Account; kicks: whoever else is logged in with it
void SelectRole(const Rows<LogIn::Role>& roles, const Text& outcome);      // the account's roles take the place of all screens
void LoginDriftmoorRole(u32 role);
void StepIntoWorld();                                   // the player model knows the role
void LeaveWorld();                                      // nobody is logged in any more

inline const Text nobodyAnswersThere{"那边没有回应，你还在原地", "Nobody answers over there. You are still where you were"};

void NeedFreeName(const std::string& name);             // for a role of the practice world: refused if it is no name, or taken

void know(const auto& role) {                           // what is told of a role, whether it enters or has just been created
    auto& my = home();
    my.RoleId = role.role;
    my.RoleName = role.name;
    my.myRole = role.kind;
    SetRoleLv(role.level);
    if (role.speed) my.MoveSpeed = role.speed;
    home<Purse>().HomeCoin = role.homeCoins;
    home<Purse>().Xianshi = role.immortalStones;
    my.HomeLevel = role.homeLevel;
    my.HomeExp = role.homeExp;
    my.HomeLevelUpExp = role.homeNextExp;
    my.ClientUI = role.offers;
}
