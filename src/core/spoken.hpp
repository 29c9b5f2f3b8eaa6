#pragma once
#include <string>

// How a written text is said, in the player's language.
std::string WithoutColours(std::string text);
std::string GetRichTextString(std::string text);        // without colour tags; line breaks and blanks as pauses
std::string ReplaceSymbol(std::string text);            // 暴击率12.5% becomes 暴击率百分之12.5
std::string ForTheVoice(std::string text);              // both
double ReadingTime(const std::string& text);            // how long it takes to say it, about, in seconds
