#include "world/my_world.hpp"

#include "core/audio.hpp"
#include "core/prefs.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "player.hpp"

#include <algorithm>

MyWorldLayer::MyWorldLayer() {
    people();
    beacon();
    hands();
    operations[FingerDown] = [this] {           // back leads out of lists, but never out of the world
        PlayAudio("Sound/System/back");
        focus.TriggerReturnEvent();
    };
}

// The map comes first, so that the first words are true.
void MyWorldLayer::Init() {
    if (home().RoleName.empty()) open("Guest");
    run(enter());
}
Routine MyWorldLayer::enter() {
    co_await attempt([]() -> Routine {
        int map = home().CurMapId;
        co_await net().ask<EnterWorldMap>({sent(map ? home().at : Place{300, 300}), 0, u8(map ? map : 6)});
    }());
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

void myWorld(Feature& f) { f.screen<MyWorldLayer>("MyWorld"); }
