#pragma once
#include <string>

void LogError(const std::string& what);             // one line on standard error; nothing but faults is ever logged
std::string oneLine(const std::string& text);       // line breaks as \n and \r
