// Three hundred pets: their list arrives, opens, and answers each key.
#include "../tests/client.hpp"
#include "companions/pet_messages.hpp"

#include <benchmark/benchmark.h>

namespace {
GetPetList::Reply many() {
    GetPetList::Reply all{300, 0, {}, {}, {}};
    for (int i = 0; i < 300; ++i) {
        HomePet pet{.uuid = std::to_string(i), .id = 1 + i % 6, .level = u16(i % 90), .power = i};
        all.pets.push_back({pet});
        for (int skill = 120006; skill < 120010; ++skill) all.skills.push_back({pet.uuid, skill});
    }
    return all;
}

void ReadThePets(benchmark::State& state) {                     // under 1 ms
    auto sent = body(many());
    for (auto _ : state) benchmark::DoNotOptimize(read<GetPetList::Reply>(sent));
}
BENCHMARK(ReadThePets)->Unit(benchmark::kMicrosecond);

void WalkThePets(benchmark::State& state) {                     // a key is answered within a tick, 22 ms
    Client client;
    client.heard("open Guest\nwait 0.5");
    practice().visits.back().tell<GetPetList>(many());
    client.heard("wait 0.2\nopen Pet\nwait 0.5\nkey Up");
    for (auto _ : state) client.heard("key Right");
}
BENCHMARK(WalkThePets)->Unit(benchmark::kMillisecond);
}
