#pragma once
#include "quests/quests.hpp"
#include "world/talks.hpp"

// The main story of the practice world, which leads from one inhabitant to the next.
std::optional<NpcTalk> StoryTalk(Role& role, int npc);          // if it waits there for the role
NpcTalk::Option ToStory(Role& role, int npc);            // "Main quest: see Aunt Su"
bool IsNewcomer(const Role& role);                      // the guide only lets through what comes first
bool StoryRests(const Role& role);                      // until a level, or because all is told
Text WhenStoryGoesOn(const Role& role);
QuestState StoryState(const Role& role);
void LeadTo(const Role& role, int npc);                 // on foot

struct NewChapter { int quest, npc; };
std::optional<NewChapter> StoryCalls(const Role& role);    // somebody has more to tell, now that the role has the level

bool StoryLeadsTo(const Role& role, int dungeon);       // wants something to be done there
void StoryPasses(Role& role, int dungeon);              // the role has done it, if it did
void EnterDungeonOf(Role& role, int dungeon);
bool HasPassed(const Role& role, int dungeon);          // ever
