#include "world/gps.hpp"

#include "core/conductor.hpp"
#include "player.hpp"
#include "world/my_world.hpp"

#include <algorithm>

void Gps::move(float heading) {
    Place to = onward(at, heading, 20.0f / Clock::ticksPerSecond);
    if (std::min(to.x, to.z) >= 1 && std::max(to.x, to.z) <= 600) at = to;
    else if (gameTime() > edge + 0.2) {
        PlayAudio("Sound/System/edge");
        edge = gameTime();
    }
}

void Gps::Update() {
    bool moved = distance(last, at) > 0;
    if (std::exchange(moving, moved) && !moved) Say(Text{"{0} ， {1}", "{0}, {1}"}(int(at.x), int(at.z)), Saying::where);
    last = at;
    placed |= moved;
    if (!placed) return;
    if (!sound) sound.emplace("Sound/Game/beacon", Sound{.at = at, .loops = true, .reach = 600});
    float away = distance(at, home().at);
    (*sound)->move(at);
    (*sound)->tune(away > 200 ? 0.5f : away < 1 ? 2.5f : 2.5f - 0.01f * away);
}

void MyWorldLayer::beacon(ScreenElement& functions) {
    static const Text isOn{"信标已开启", "Beacon on"};
    functions.Button({"信标", "Beacon"}, [this] {
        bool on = !world.gps;
        world.gps.reset();
        if (on) world.gps.emplace(home().at);
        world.editGps = false;
        PlayTextSound(on ? isOn : Text{"信标已关闭", "Beacon off"});
    });
    functions.Button({"移动信标", "Move beacon"}, [this] {
        world.editGps = !world.editGps;
        if (!world.gps) world.gps.emplace(home().at);
        PlayTextSound(
            world.editGps ? Text{"用行走键移动信标，再次选择结束", "Move the beacon with the walking keys, choose again to finish"} : isOn);
    });
}
