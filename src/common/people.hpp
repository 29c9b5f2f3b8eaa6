#pragma once
#include "core/routine.hpp"
#include "core/text.hpp"
#include "net/wire.hpp"

#include <functional>

// What goes on between the player and others who play.

// Somebody asks: "Duan Yidao challenges you. Do you agree?" It is heard once no battle, talk, question or story goes on, one after
// the other, and the same question of the same player only once meanwhile. One with seconds waits for battles and stories alone, and for
// whoever writes to pause.
// Whoever asks always gets an answer: a question that closes or waits for too long says no.
//     f.on<Duel>([](auto& asked) {
//         AskedBy(asked.role, {words(asked), 30}, [=](bool agrees) { net().tell<Duel>({asked.role, agrees}); });
//     });
struct PlayersQuestion {
    Text words;
    int seconds = 0;                                    // until it is declined by itself
    Text yes = {"同意", "Agree"}, no = {"拒绝", "Refuse"};
    Text later = {};                                    // where there is a third answer: it sends none
};
void AskedBy(u32 player, const PlayersQuestion& question, std::function<void(bool agrees)> answer);

bool FollowPlayer(u32 player);                          // goes after somebody on the map until the role is moved otherwise; false: it has said why not

std::string Tamed(std::string text, std::size_t most = 100);            // whatever players write is text, so many bytes, and never a colour that hides what follows
Text GetGender(int kind);                               // of a role, by its kind
Text Presence(i64 away);                                // as FriendItem has it

// The practice world's half
struct Fellow;
struct Role;
void Whisper(const Role& role, const Fellow& who, const Text& words);          // a line for the role alone, in the private chat
bool Shuns(const Role& role, u32 player);               // he is on its black list
