#pragma once
#include <string>

struct Role;

// Who stands in the practice world without an account next.
Role& NextGuest();
Role& RoleOfScript();                                   // the one that an account has, else the next guest

// Makes a role what a script needs, and leaves it nothing else in purse and bag: "level 60, coins 5000, 10111 20, 10100 5 bound,
// training.victories 3". Things stand by their numbers, all else by the names under which it is kept. Throws what is wrong with it.
void Become(Role& role, const std::string& wanted);
