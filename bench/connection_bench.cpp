// Messages and the connection that carries them.
#include "../tests/client.hpp"

#include <benchmark/benchmark.h>

namespace {
template <class T> using Few = Rows<T, u8>;
struct Fighter {
    u8 place;
    i32 hp, hpLimit, mp, mpLimit, ep, role;
    std::string name;
    u8 kind;
    std::string model;
};
struct Change {
    u8 place, gained;
    i16 buff;
};
struct Effect {
    u8 place;
    i16 buff;
    u8 kind;
    i32 value, hp, mp, ep;
    Few<Change> changes;
};
struct Words {
    u8 place, moment;
    std::string words;
};
struct Hit {
    u8 place, order;
    u16 marks;
    i32 hpChange, hp, ep, mp;
    Few<Change> changes;
    Few<Effect> effects;
    Few<Words> words;
};
struct Act {
    u8 place;
    i32 skill;
    u8 forbidden;
    Few<Effect> before;
    i32 hpChange, hp, ep, mp;
    Few<Hit> hits;
    Few<Effect> after;
    Few<Fighter> joined;
    Few<Words> words;
};
struct Round {
    u8 round, winner;
    Few<Fighter> fighters;
    Few<Act> acts;
};

// 24 fighters and 8 actions, each with 3 hits.
Round round() {
    Round all{3, 0, {}, {}};
    Effect effect{4, 210, 1, -350, 4200, 800, 20, {{4, 1, 210}, {5, 0, 211}}};
    Words words{2, 1, "看我的厉害！"};
    for (u8 i = 0; i < 24; ++i)
        all.fighters.push_back({i, 4000 + i, 5000, 800, 1000, 20, 70'001 + i, "沈青禾的同伴" + std::to_string(i), 1, "12"});
    for (u8 i = 0; i < 8; ++i) {
        Act act{i, 1204, 0, {effect}, 0, 4000, 20, 780, {}, {effect}, {}, {words}};
        for (u8 hit = 0; hit < 3; ++hit) act.hits.push_back({u8(12 + hit), hit, 5, -350, 3650, 20, 800, {{12, 1, 210}}, {effect}, {words}});
        all.acts.push_back(act);
    }
    return all;
}

void BattleRound(benchmark::State& state) {                     // under 50 µs
    Bytes sent = body(round());
    for (auto _ : state) benchmark::DoNotOptimize(read<Round>(sent));
}
BENCHMARK(BattleRound)->Unit(benchmark::kMicrosecond);

struct Notice {
    static constexpr int id = 5999;
    struct Reply { u8 kind; };
};
void TickWithWaitingPushes(benchmark::State& state) {           // the longest of them under 2 ms, and none lost
    constexpr int all = 10'000;
    double longest = 0;
    int lost = 0;
    for (auto _ : state) {
        Client client;
        int waiting = all;
        net().on<Notice>([&](auto&) { --waiting; });
        client.heard("open Guest");
        for (int i = 0; i < all; ++i) practice().roles.at(1).tell<Notice>({1});
        for (int tick = 0; waiting && tick < all; ++tick) {
            auto began = std::chrono::steady_clock::now();
            client.game.Update();
            longest = std::max(longest, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - began).count());
        }
        lost += waiting;
    }
    state.counters["longest ms"] = longest;
    state.counters["lost"] = lost;
}
BENCHMARK(TickWithWaitingPushes)->Unit(benchmark::kMillisecond);

struct Echo {
    static constexpr int id = 1038;
    struct Request {};
    struct Reply {};
};
void ThousandRequests(benchmark::State& state) {                // over a real socket, one a tick, without a growing queue
    int most = 0;
    for (auto _ : state) {
        Client client;
        net().open("127.0.0.1:" + std::to_string(practice().listen(0)));
        for (int asked = 0, answered = 0; answered < 1000; client.game.Update()) {
            if (asked < 1000) net().ask<Echo>({}, [&](auto&) { ++answered; }), ++asked;
            most = std::max(most, asked - answered);
        }
    }
    state.counters["most waiting"] = most;
}
BENCHMARK(ThousandRequests)->Unit(benchmark::kMillisecond);
}
