#include "common/ambience.hpp"

#include "core/chance.hpp"
#include "core/music.hpp"
#include "ui/screens.hpp"

namespace {
constexpr float besides = 6;                // who talks this near would talk into what another screen says
}

Ambient::Ambient(std::string name, const Sound& how, double randMin, double randMax)
    : name(std::move(name)), how(how), randMin(randMin), randMax(randMax), next(gameTime() + pause()) {}

double Ambient::pause() const { return randMin + (randMax - randMin) * Any(1001) / 1000; }

bool Ambient::audible() const {
    float away = distance(*how.at, Audio::instance().listener);
    bool covered = how.voice && screens().Listener() != screens().find("MyWorld");
    return !IsPlayStory() && away < how.reach + (sound ? 2 : 0) && !(covered && away <= besides);
}

void Ambient::tick() {
    if (!audible()) return sound.reset();
    if ((sound && !(*sound)->over()) || (!how.loops && gameTime() < next)) return;
    sound.emplace(name, how);
    next = gameTime() + pause();
}
