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
// What its server tells: a game that goes on is played above a battle, too; one that begins waits for the end of it.
template <class Game> void AsPlayed(std::function<void()> step) {
    screens().GetSceneLayerController<Game>() ? step() : afterBattle(std::move(step));
}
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
