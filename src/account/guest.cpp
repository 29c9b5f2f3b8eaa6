#include "core/music.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "home/homestead.hpp"
#include "player.hpp"

// Somebody who stands in the world without an account.
namespace {
struct GuestLayer : GameBase {                          // nothing to hear; features open above it
    GuestLayer() { standsAlone = true; }
    void Init() override {}
};
}

void guest(Feature& f) {
    f.door("Guest", [](auto&) {
        if (screens().find("Login")) screens().add(std::make_unique<GuestLayer>(), "Guest");
        StopBgMusic();
        newPlayer();
        home().RoleName = Text{"访客", "Guest"}.str();
        home().CurMapId = MapId::town;
        home().at = altar;
        home().ClientUI = GlobalHome::lifeSouls;
        net().open();
        for (int newest = 0; auto& [id, role] : practice().roles)
            if (role.visit && role.visit->number > newest) newest = role.visit->number, home().RoleId = id, home().myRole = role.kind, home<Purse>() = role.get<Purse>(), home().HomeLevelUpExp = WhereItLives(role).NextExp();
        EnterWorld();
    });
}
