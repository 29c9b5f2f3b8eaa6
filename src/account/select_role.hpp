#pragma once
#include "account/messages.hpp"

void SelectRole(const Rows<LogIn::Role>& roles, const Text& outcome);      // the account's roles take the place of all screens
