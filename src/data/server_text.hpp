#pragma once
#include "core/text.hpp"

// What the server says: a whole sentence, or "741,30": a numbered text and what is filled in. That may name things by their
// ids: "%p10100" is an item. A number without a text is taken as it stands.
Text ParseServerString(const std::string& msg);

// What came with a number: its fillings, or the sentence itself where this client lacks the text. A refusal is never silent.
Text ParseServerString(int languageID, const std::string& paramStr);

// A numbered text as a message: Msg(Phrase::newLevel, true, {"30"}).
void Msg(int languageID, bool isPlayTts = true, const std::vector<std::string>& param = {});
