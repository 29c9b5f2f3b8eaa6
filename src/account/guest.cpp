#include "game/feature.hpp"
#include "player.hpp"

// Somebody who stands in the world without an account.
void guest(Feature& f) {
    f.door("Guest", [](auto&) {
        newPlayer();
        net().open();
        EnterWorld();
    });
}
