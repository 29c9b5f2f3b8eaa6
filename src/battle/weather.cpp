#include "battle/weather.hpp"

#include "data/table.hpp"

namespace {
struct Environment {
    int id;
    Text name, about;
};
Table<Environment> environments{"Environment", {"ID", "Name", "Des"}};
}

void Weather::SetEnvironment(i32 environment) {
    auto part = [&](int byte) { return int(u32(environment) >> 8 * byte & 255); };
    env1 = {part(1), part(0)};
    env2 = {part(3), part(2)};
    if (!env1.id) return sounds.clear();
    std::erase_if(sounds, [&](auto& sound) { return sound.first != env1.id && sound.first != env2.id; });
    for (int id : {env1.id, env2.id})
        if (id && !sounds.contains(id)) sounds.emplace(id, OwnSound("Sound/Environment/" + std::to_string(id), {.loops = true}));
}

Text Weather::name(int which) const {
    if (which > 1 && !env2.id) return {};
    return environments[which == 1 ? env1.id : which == 2 ? env2.id : env1.id + env2.id].name;
}

Text Weather::GetEnvironmentName() const { return env2.id ? Text("{0} + {1}: {2}")(name(1), name(2), name(3)) : name(1); }

Text Weather::detail(int which, int round) const {
    if (which > 1 && !env2.id) return {};
    if (which == 3) return environments[env1.id + env2.id].about;
    auto& part = which == 1 ? env1 : env2;
    Text left = part.id ? Text{"剩余回合：{0}\n", "{0} round{s} left\n"}(part.endRound - round + 1) : Text();
    return left + environments[part.id].about;
}
