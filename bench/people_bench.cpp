// A thousand friends.
#include "../tests/client.hpp"
#include "player.hpp"
#include "social/friend_messages.hpp"
#include "social/friends.hpp"

#include <benchmark/benchmark.h>

namespace {
struct Popular : Client {
    FriendList::Reply all{1000, {}};

    Popular() {
        heard("open Guest\nwait 1");
        for (i32 id = 1; id <= 1000; ++id)
            all.friends.push_back({id + 1000, "player" + std::to_string(id), id % 10 + 1, u32(id * 7919 % 3600), {}, id % 100, 0, u8(id % 3 == 0)});
    }
    void tell() {                                               // where they are now
        for (auto& one : all.friends) one.away = (one.away + 61) % 3600;
        serverSays<FriendList>(all);
    }
};

void PresenceOfAll(benchmark::State& state) {                   // under 1 ms
    Popular client;
    for (auto _ : state) {
        state.PauseTiming();
        client.tell();
        state.ResumeTiming();
        client.game.Update();
    }
    if (home<Friends>().FriendList.size() != 1000) state.SkipWithError("they are not there");
}
BENCHMARK(PresenceOfAll)->Unit(benchmark::kMillisecond);

void OpenedSortedAndWalked(benchmark::State& state) {           // within one tick, 22 ms
    Popular client;
    client.heard("open FriendKq\nwait 0.5");
    for (auto _ : state) {
        state.PauseTiming();
        client.tell();
        state.ResumeTiming();
        client.game.Update();
        auto& screen = *screens().Top();
        screen.Operate(FingerUp);
        screen.Operate(FingerUp);
        screen.Operate(ThreeFingersRight);
        screen.Operate(FingerLeft);
        screen.Operate(FingerDown);
        screen.Operate(FingerDown);
    }
}
BENCHMARK(OpenedSortedAndWalked)->Unit(benchmark::kMillisecond);
}
