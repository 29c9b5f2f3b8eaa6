#pragma once
#include <string>
#include <vector>

void LogError(const std::string& what);             // one line on standard error; nothing but faults is ever logged, and no secrets
std::vector<std::string> newErrors();               // what was logged since the last time, or the first few of it
std::string oneLine(const std::string& text);       // line breaks as \n and \r
