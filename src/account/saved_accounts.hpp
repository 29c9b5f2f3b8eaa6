#pragma once
#include <string>
#include <vector>

// The accounts that have logged in on this machine, the newest first, with the passwords that were to be remembered.
std::vector<std::string> savedAccounts();
std::string savedPassword(const std::string& account);          // its digest; empty if there is none

void saveAccount(const std::string& account, const std::string& password);         // without a password that one is forgotten
void forgetAccount(const std::string& account);
