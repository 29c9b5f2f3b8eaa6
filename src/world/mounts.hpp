#pragma once
#include "common/steps.hpp"
#include "data/table.hpp"

// What is heard of those who ride, and of animals: a mount's steps on each ground, and its cry.
struct Mount {
    int id;
    std::string grass, gravel, dirt, water, snow, cry;
};
inline Table<Mount> mounts{"MountsModel", {"ID", "FootSound1", "FootSound2", "FootSound3", "FootSound4", "FootSound5", "CrySound"}};

inline FootSound stepsOf(int mount) {           // 0: one's own feet
    FootSound steps;
    auto& [id, grass, gravel, dirt, water, snow, cry] = mounts[mount];
    if (id) steps.sounds = {grass, gravel, dirt, water, snow};
    return steps;
}

inline float strideOf(int mount, float speed) {         // the length of a step; mounts take longer ones the faster they are
    constexpr float onFoot = 2.4f, paceOfMounts = 7.8f;
    return mount && speed ? onFoot * speed / paceOfMounts : onFoot;
}
