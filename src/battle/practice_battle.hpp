#pragma once
#include "data/table.hpp"

#include <functional>

struct Role;

// Whom one meets in the practice world: kinds of monsters, and their strength in percent. A fellow's id stands for himself: then one
// fights without others.
struct Opponents { int id; Run<i32> monsters; int strength; };

// Begins a battle there, unless one goes on: then that one is fought first. Then won is done, or lost.
void BeginPracticeBattle(Role& role, const Opponents& opponents, std::function<void(Role&)> won, std::function<void(Role&)> lost = {});
void BeginPracticeBattle(Role& role);                   // each victory leads to stronger opponents
