#include "game/feature.hpp"
#include "player.hpp"

void announcements(Feature&);
void gangNews(Feature&);
void guest(Feature&);
void settingScreen(Feature&);
void startAudio(Feature&);

// Everything the game can do, one line each.
void allFeatures(Feature& feature) {
    newPlayer();
    for (auto report : {settingScreen, startAudio, announcements, guest, gangNews}) report(feature);
}
