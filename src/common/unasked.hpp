#pragma once
#include "core/conductor.hpp"
#include "core/routine.hpp"
#include "core/text.hpp"

// What the game tells without having been asked. It comes when one can listen: never into a talk, a question, a story, a battle, a
// game, typing or the newcomer guide; after five minutes it is only found in its list. Of what is about one thing, as a score, only
// the newest is heard; and nothing that no longer matters.
Said Mention(const Text& words, const std::string& about = {}, std::function<bool()> matters = [] { return true; });
void MentionAtEntry(Words words);                       // "3 new letters": all that waits for a role that enters becomes one sentence

Until AfterTyping();                                    // co_await it before a talk that nobody expects: keys mean something else there
Routine TurnToAsk();                                    // before a question: it takes the keys when it is heard, and from nobody who writes

// The server may ask again before it has been answered: whoever holds what this gives asks the player, and nobody else gets it meanwhile.
//     auto asks = AskAlone(home<Offered>().question); if (!asks) co_return;
std::shared_ptr<void> AskAlone(std::weak_ptr<void>& question);

// Before a question with seconds to answer, which waits for battles and stories alone, and for whoever writes to pause: what is left of
// them then, or 0 if that is too little to hear it and to answer.
RoutineFor<int> SecondsLeft(Text question, int seconds);
