#pragma once
#include "core/text.hpp"
#include "practice/fellows.hpp"

// What the practice world's players say stands in the table Saying, each sentence for a moment.
Text AnswerOf(Role& role, const Fellow& who, std::string_view moment);        // "hello", "answer": what was heard longest ago
// Unasked, nobody says the same twice in a week. Empty: he has nothing new to say, or it isn't his turn.
Text RemarkOf(Role& role, const Fellow& who, std::string_view moment, std::optional<Chatter> turn = {});
// To a friend alone: what has happened to him, or how it goes on with what he told of himself the last time.
Text NewsOf(Role& role, const Fellow& who, std::optional<Chatter> turn = {});
bool Talks(const Fellow& who);                          // to all; Lin Buyu only gestures

// Today and tomorrow they take it up: what has happened to the role, alone or together with some of them. What the player has told
// one of them is asked about the next time.
enum class Event : u8 { dungeon, defeat, level, child, back, battle, tired, sad, tomorrow };
void Remember(Role& role, Event event, const std::vector<u32>& with = {});
void Forget(Role& role, Event event);                   // made up for, or nothing to speak of
void NoteThatItIsThere(Role& role);                     // whoever comes back after days has been missed
