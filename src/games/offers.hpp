#pragma once
#include "core/routine.hpp"
#include "core/text.hpp"
#include "game/game.hpp"
#include "net/wire.hpp"

#include <functional>
#include <vector>

// Somebody offers a game. This ends once the player begins; the rules are one answer away.
//     co_await OfferGame(greeting, {"开始游戏", "Start game"}, rules);
Routine OfferGame(Text greeting, Text begin, Text rules);
// What its server tells of a game, in this order. One that begins waits until no battle goes on and the player doesn't write, and so do
// its moves; one that goes on is played above a battle, too.
void OnceFree(std::function<void()> step);
void PlayOn(std::function<void()> step);
template <class Game> void PlayOn(std::function<void(Game&)> step) {
    PlayOn([step] { if (auto* game = screens().GetSceneLayerController<Game>()) step(*game); });
}
double ToldAt();                                        // when the server told what is played now: a turn's time runs from there
void PlayOutcome(bool isWon);                            // how it sounds
void TellResult(Text words, Text farewell);             // of a game whose screen closes meanwhile

// A table for two, at home or in town: one plays with somebody near by, or against a robot.
struct GameTable {
    struct Help { Text asks, words; };
    Text notInvite, notPlay;                            // for guests of the home where it stands
    std::function<void(u32 player)> invite;
    std::function<void()> practise;
    std::vector<Help> help;
};
Routine AtTable(GameTable table, u32 host = 0);         // the host: who sits there in town, and plays as well
inline const Text robotName{"傻傻的机器人", "Dopey robot"};
