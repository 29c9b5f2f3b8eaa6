#pragma once
#include "core/routine.hpp"
#include "core/text.hpp"

// The gate before everything that costs, gives away or destroys: the question, and once after each login the bank password.
// It gives the password's digest; what follows is only reached when the player has agreed and the server knows the password.
//     std::string password = co_await UseItemPasswordSure(question(good));
// `again` asks for the password although it was accepted before.
RoutineFor<std::string> UseItemPasswordSure(Text question = {}, bool again = false);
void ForgetBankPassword();                              // the one that the player lets this machine remember
