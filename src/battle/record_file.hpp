#pragma once
#include "battle/battles.hpp"

// Battles that outlive the program or travel to others. What somebody says, uses and learns in them isn't kept.
std::string packedBattle(const BattlePack& battle);
BattlePack unpackedBattle(std::string_view record);     // throws Malformed

void SaveBattle(BattleRemItem& battle, const std::string& title);         // throws where it can't be written
std::vector<std::shared_ptr<BattleRemItem>> SavedBattles();     // the latest first; what can't be read stays where it lies
