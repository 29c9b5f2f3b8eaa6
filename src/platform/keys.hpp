#pragma once
#include <string>

bool isKey(const std::string& name);        // "Left", "A", "Keypad +"
