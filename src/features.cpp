#include "game/feature.hpp"
#include "player.hpp"

void settingScreen(Feature&);

// Everything the game can do, one line each.
void allFeatures(Feature& feature) {
    newPlayer();
    for (auto report : {settingScreen}) report(feature);
}
