#pragma once
#include "data/table.hpp"

#include <functional>

struct Role;

// What a fight is for says how hard it is, however many there are: an errand is short and safe, an adventure leaves scars, and the
// world's great beasts are held rather than beaten. On a hunt several bring down one that bites.
enum Stakes : int { anErrand, anAdventure, aLeader, aBeast, aHunt };

// Whom one meets in the practice world: kinds of monsters, and how much stronger they are than usual, in percent. A fellow's id stands
// for himself: then one fights without others.
struct Opponents { int id; Run<i32> monsters; int strength = 100, fight = anErrand; };

// Begins a battle there, unless one goes on: then that one is fought first. Then won is done, or lost.
void BeginPracticeBattle(Role& role, const Opponents& opponents, std::function<void(Role&)> won, std::function<void(Role&)> lost = {});
void BeginPracticeBattle(Role& role);                   // each victory leads to stronger opponents
