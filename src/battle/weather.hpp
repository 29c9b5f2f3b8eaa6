#pragma once
#include "core/audio.hpp"
#include "core/text.hpp"
#include "net/wire.hpp"

#include <map>

// What lies over the field: up to two things at once, each until its last round. Together they are a third.
class Weather {
public:
    void SetEnvironment(i32 environment);               // as it is sent
    Text GetEnvironmentName() const;
    Text name(int which) const;                         // 1 or 2, or 3 for both together; empty where there is none
    Text detail(int which, int round) const;

private:
    struct Part {
        int id = 0, endRound = 0;
    } env1, env2;
    std::map<int, OwnSound> sounds;                     // what goes on isn't begun anew
};
