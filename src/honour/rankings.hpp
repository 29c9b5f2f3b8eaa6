#pragma once
#include "core/text.hpp"
#include "net/message.hpp"
#include "net/wire.hpp"

struct Role;

constexpr int rankLists = 20;

struct Ranked { std::string name1, name2; i32 data1, data2, role; };
struct GetRankList {
    static constexpr int id = 1111;
    struct Request { u8 type; static constexpr Keys keys{"RankType"}; };
    struct Reply { u8 type; Run<Ranked, u8> rows; };
};

Text TrialStage(int stage);                             // "2层3星"
std::string SwornName(const std::string& title);        // of sworn friends, without who one is among them

// In the practice world: a role has passed an encounter of a dungeon. With a pet at its side it counts among the pets' adventures.
void CountAdventure(Role& role, bool isFight);
