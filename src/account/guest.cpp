#include "game/feature.hpp"
#include "player.hpp"

// Somebody who stands in the world without an account.
void guest(Feature& f) {
    f.door("Guest", [](auto&) {
        newPlayer();
        home().RoleName = Text{"访客", "Guest"}.str();
        home().purse = Role().purse;                    // what everyone begins with in the practice world
        net().open();
        EnterWorld();
    });
}
