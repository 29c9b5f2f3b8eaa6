#include "world/sparring.hpp"

#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "core/music.hpp"
#include "game/feature.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
struct Skill {
    int id, cry;                                        // cry: which one whoever is hit gives
    double before, until;                               // seconds from the call to the blow, and to the hit; 0: it flies there
    bool calledThere = false;                           // the call is heard from whoever is hit
};
const struct School { int map; float first; Skill skills[4]; } schools[] = {        // first: where the first disciple begins, in degrees
    {1, 0, {{1001, 1, 0.8, 0}, {1006, 2, 0.5, 0}, {1007, 1, 0.5, 1}, {1009, 1, 0.5, 1}}},
    {2, 90, {{2011, 2, 0.8, 0}, {2001, 1, 0.8, 0}, {2007, 1, 0.5, 1}, {2009, 2, 1, 1}}},
    {4, 90, {{4001, 1, 0.5, 1, true}, {4006, 2, 0.8, 0.7}, {4008, 1, 0.5, 0}, {4009, 2, 0.5, 1}}},
};
constexpr float radius = 7.5f, pace = 6, flight = 20;
const char* const names[] = {"B", "G"};                 // whose voices theirs are

void hear(const std::string& name, Place at, bool voice = false) { PlayAround(name, {.voice = voice, .at = at}); }

Routine strike(Skill skill, int who, Place from, Place to) {
    std::string number = std::to_string(skill.id), sound = "Sound/Skill/" + number;
    hear("Voice/Skill/" + (names[who] + number), skill.calledThere ? to : from, true);
    co_await wait(skill.before);
    if (skill.until) {
        hear(sound, to);
        co_await wait(skill.until);
    } else {
        std::optional<OwnSound> flying;
        if (conductor().admits(Saying::chat)) flying.emplace(sound, Sound{.at = from});
        for (; distance(from, to) > 0; co_await nextTick()) {
            from = toward(from, to, flight / Clock::ticksPerSecond);
            if (flying) (*flying)->move(from);
        }
        hear(sound + "_hit", to);
    }
    hear("Voice/Beat/" + (names[!who] + ("beat" + std::to_string(skill.cry))), to, true);
    co_await wait(skill.until ? 1 : 2);
}

Routine walk(Place one, Place other, Place onesGoal, Place othersGoal) {
    FootSound steps, otherSteps;
    for (double next = 0; distance(one, onesGoal) > 0; co_await nextTick()) {
        if (gameTime() >= next) {
            next = gameTime() + 0.3;
            steps.step(world().map.groundAt(one), one);
            otherSteps.step(world().map.groundAt(other), other);
        }
        one = toward(one, onesGoal, pace / Clock::ticksPerSecond);
        other = toward(other, othersGoal, pace / Clock::ticksPerSecond);
    }
    co_await wait(2);
}
}

void PlayAround(const std::string& name, const Sound& how) {
    if (conductor().admits(Saying::chat)) PlayAudio(name, how);
}

Routine Spar(int map) {
    auto& school = *std::ranges::find(schools, map, &School::map);
    auto middle = std::ranges::find(world().map.file.marks, "sparring", &MapFile::Mark::key);
    if (middle == world().map.file.marks.end()) co_return;
    auto corner = [&, at = middle->area.at](int which) { return onward(at, school.first + 90 * float(which % 4), radius); };
    for (;;) {
        co_await wait(2);
        for (int round = 0; round < 4; ++round) {       // opposite each other, a corner further each time
            Place places[] = {corner(round), corner(round + 2)};
            auto* skills = &school.skills[round / 2 * 2];
            for (int blow = 0; blow < 2; ++blow) {
                int who = (round + blow) % 2;
                co_await strike(skills[blow], who, places[who], places[!who]);
            }
            if (skills[1].until) co_await wait(2);
            co_await walk(places[0], places[1], corner(round + 1), corner(round + 3));
        }
    }
}

void sparring(Feature& f) {
    for (int map : {1, 4}) f.door("OnMap" + std::to_string(map), [map](auto&) { world().routines.start(Spar(map)); });
}
