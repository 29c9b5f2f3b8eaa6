// What there is to do, with much of it.
#include "../tests/client.hpp"
#include "player.hpp"
#include "quests/quests.hpp"
#include "world/npcs.hpp"

#include <benchmark/benchmark.h>

namespace {
void tell(auto message, const auto& reply) {
    serverSays<typename decltype(message)::type>(reply);
}

void KeyAmong300Quests(benchmark::State& state) {               // within a tick, which takes 22 ms
    Client client;
    client.heard("open Guest\nopen MyWorld\nwait 1\nopen Renwu\nwait 1");
    QuestList::Reply all;
    for (int i = 0; i < 300; ++i) all.quests.push_back({.kind = u8(i % 8), .id = i % 2 ? 1001 + i % 15 : 10001 + i % 6, .state = 1});
    tell(std::type_identity<QuestList>(), all);
    client.heard("wait 0.2\nkey Up");
    for (auto _ : state) client.heard("key Right");
}
BENCHMARK(KeyAmong300Quests)->Unit(benchmark::kMillisecond);

void HundredPeopleOfADungeonChange(benchmark::State& state) {   // under 1 ms
    Client client;
    client.heard("# role: level 10\nopen Guest\nopen MyWorld\nwait 1\nopen SelectFuben 1\nwait 2");
    CreateNpc::Reply come;
    SetNpc::Reply hide, show;
    for (i16 npc = 3000; npc < 3100; ++npc) {
        come.people.push_back({npc, 20, 20, "13", 1});
        hide.npcs.push_back({npc, SetNpc::hides}), show.npcs.push_back({npc, SetNpc::shows});
    }
    tell(std::type_identity<CreateNpc>(), come);
    client.heard("wait 0.2");
    bool areHidden = false;
    for (auto _ : state) {
        tell(std::type_identity<SetNpc>(), (areHidden = !areHidden) ? hide : show);
        client.game.Update();
    }
}
BENCHMARK(HundredPeopleOfADungeonChange)->Unit(benchmark::kMillisecond);
}
