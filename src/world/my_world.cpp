#include "world/my_world.hpp"

#include "core/audio.hpp"
#include "core/prefs.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "world/orientation.hpp"

#include <algorithm>

namespace {
void EnterMap() {                               // where the login put the role; a new one is sent to the town
    home().isEntering = true;
    int map = home().CurMapId;
    net().ask<EnterWorldMap>({sent(map ? home().at : Place{50, 50}), 0, u8(map ? map : 6)}, [](auto&) {});
}
}

MyWorldLayer::MyWorldLayer() : GameBase(2) {
    standsAlone = true;
    people();
    nearbyPlayers();
    talk();
    doors();
    status();
    states();
    mapLines();
    hands();
    operations[FingerDown] = [this] {           // back leads out of lists, but never out of the world
        PlayAudio("Sound/System/back");
        focus.TriggerReturnEvent();
    };
}

// The map comes first, so that the first words are true.
void MyWorldLayer::Init() {
    if (home().RoleName.empty()) open("Guest");
    EnterMap();
    run(begin());
}
Routine MyWorldLayer::begin() {
    co_await until([] { return !home().isEntering; });
    GameBase::Init();
}

void MyWorldLayer::UpdateAlways() { hidden || game().isInBattle ? world.sleep() : world.Update(wish()); }

void MyWorldLayer::people() {
    auto listed = [this] {
        std::vector<Npc> all;
        std::ranges::copy_if(world.map.people, std::back_inserter(all), &Npc::inList);
        return all;
    };
    list = &elements.List([this] { return world.map.name + Text{"导航", " navigation"}; }, listed, &Npc::id, &Npc::name,
        [](auto& npc) { StartAutomove(npc.area.at); });
}

void MyWorldLayer::talk() {}

void MyWorldLayer::doors() {
    auto& functions = elements.Plain({"功能列表", "Functions"});
    functions.Button({"设置", "Settings"}, [] { open("Setting"); });
    beacon(functions);
}

void MyWorldLayer::status() {
    upper.root.Plain([this] { return world.map.name; });
    upper.root.Plain(position, [] {
        PlayTextSound(position());
        CopyToClipboard();
    });
}

void MyWorldLayer::states() {}

void myWorld(Feature& f) {
    f.screen<MyWorldLayer>("MyWorld");
    f.door("EnterMap", [](auto&) { EnterMap(); });          // again, after a lost connection
}
