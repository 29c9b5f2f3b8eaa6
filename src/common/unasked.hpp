#pragma once
#include "core/conductor.hpp"
#include "core/routine.hpp"
#include "core/text.hpp"

// What the game tells without having been asked. It comes when one can listen: never into a talk, a question, a story, a battle, a
// game, typing or the newcomer guide; after five minutes it is only found in its list. Of what is about one thing, as a score, only
// the newest is heard; and nothing that no longer matters.
Said Mention(const Text& words, const std::string& about = {}, std::function<bool()> matters = [] { return true; });
void MentionAtEntry(Words words);                       // "3 new letters": all that waits for a role that enters becomes one sentence

Until AfterTyping();                                    // co_await it before a question that nobody expects: keys mean something else there
