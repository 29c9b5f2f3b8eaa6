#pragma once
#include "world/talks.hpp"

#include <functional>

struct Role;

// The inhabitants of the practice world beside the story: what they say, and what features have them offer (Feature::offer).
NpcTalk Greeting(Role& role, int npc);
void OfferListed(Role& role, NpcTalk& said, bool isNow);          // what the day's list leads to, and can be done now; or else can't
bool Offers(const Role& role, int npc);                 // anything to whoever comes
int WhomTheStoryAwaits(const Role& role);               // 0: nobody any more
Text CalledName(int npc, const char* article = "The ");         // "The Medicine Merchant", but "Aunt Su"
Text IsBesideYou(int npc);                              // said to whoever needn't be led to them
bool IsWith(const Role& role, int npc);                 // right beside them

// Somebody asks, and does what belongs to the answer:
//     AskInTown(role, matchmaker, {"红绳给谁？", "Who gets the thread?"}, {{name, [](Role& role) { … }}, {{"再想想", "Not yet"}}});
struct Choice { Text words; std::function<void(Role&)> act = {}; };
void AskInTown(Role& role, int npc, const Text& words, std::vector<Choice> choices = {});

// Lets the role listen, and asks what that was: one answer is right, two aren't.
struct Quiz {
    int sound = 0;                                      // a row of QuestionSound; 0: nothing is heard before
    Text asks, right, wrong, alsoWrong;
};
void LetHear(Role& role, int npc, int sound, std::function<void(Role&)> then);
void AskByEar(Role& role, int npc, const Quiz& quiz, std::function<void(Role&, bool isRight)> answered);
inline const Text listenAgain{"不是这个。再听一次。", "Not that one. Listen again."};         // after a wrong answer, unless there is a better word
