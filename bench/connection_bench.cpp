// Messages and the connection that carries them.
#include "../tests/client.hpp"
#include "bench/battle_round.pb.h"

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

bench::Change record(const Change& c) {
    bench::Change r;
    r.set_place(c.place), r.set_gained(c.gained), r.set_buff(c.buff);
    return r;
}
bench::Words record(const Words& w) {
    bench::Words r;
    r.set_place(w.place), r.set_moment(w.moment), r.set_words(w.words);
    return r;
}
void fill(const auto& from, auto* to) {
    for (auto& each : from) *to->Add() = record(each);
}
bench::Effect record(const Effect& e) {
    bench::Effect r;
    r.set_place(e.place), r.set_buff(e.buff), r.set_kind(e.kind), r.set_value(e.value), r.set_hp(e.hp), r.set_mp(e.mp), r.set_ep(e.ep);
    fill(e.changes, r.mutable_changes());
    return r;
}
bench::Fighter record(const Fighter& f) {
    bench::Fighter r;
    r.set_place(f.place), r.set_hp(f.hp), r.set_hp_limit(f.hpLimit), r.set_mp(f.mp), r.set_mp_limit(f.mpLimit), r.set_ep(f.ep);
    r.set_role(f.role), r.set_name(f.name), r.set_kind(f.kind), r.set_model(f.model);
    return r;
}
bench::Hit record(const Hit& h) {
    bench::Hit r;
    r.set_place(h.place), r.set_order(h.order), r.set_marks(h.marks), r.set_hp_change(h.hpChange), r.set_hp(h.hp), r.set_ep(h.ep),
        r.set_mp(h.mp);
    fill(h.changes, r.mutable_changes()), fill(h.effects, r.mutable_effects()), fill(h.words, r.mutable_words());
    return r;
}
bench::Act record(const Act& a) {
    bench::Act r;
    r.set_place(a.place), r.set_skill(a.skill), r.set_forbidden(a.forbidden);
    r.set_hp_change(a.hpChange), r.set_hp(a.hp), r.set_ep(a.ep), r.set_mp(a.mp);
    fill(a.before, r.mutable_before()), fill(a.hits, r.mutable_hits()), fill(a.after, r.mutable_after());
    fill(a.joined, r.mutable_joined()), fill(a.words, r.mutable_words());
    return r;
}

void BattleRound(benchmark::State& state) {                     // no longer than the next one takes
    Bytes sent = body(round());
    for (auto _ : state) benchmark::DoNotOptimize(read<Round>(sent));
}
BENCHMARK(BattleRound)->Unit(benchmark::kMicrosecond);

void BattleRoundByProtobuf(benchmark::State& state) {
    Round all = round();
    bench::Round sent;
    sent.set_round(all.round), sent.set_winner(all.winner);
    fill(all.fighters, sent.mutable_fighters()), fill(all.acts, sent.mutable_acts());
    std::string bytes = sent.SerializeAsString();
    for (auto _ : state) {
        bench::Round read;
        read.ParseFromString(bytes);
        benchmark::DoNotOptimize(read);
    }
}
BENCHMARK(BattleRoundByProtobuf)->Unit(benchmark::kMicrosecond);

struct Notice {
    static constexpr int id = 5004;
    struct Reply { u8 kind; };
};
void TickWithWaitingPushes(benchmark::State& state) {           // the longest of them under 2 ms, and none lost
    constexpr int all = 10'000;
    double longest = 0;
    int heard = 0;
    for (auto _ : state) {
        Client client;
        net().on<Notice>([&](auto&) { ++heard; });
        client.heard("open Guest");
        for (int i = 0; i < all; ++i) practice().roles.at(1).tell<Notice>({1});
        for (int tick = 0; tick < all; ++tick) {
            auto began = std::chrono::steady_clock::now();
            client.game.Update();
            longest = std::max(longest, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - began).count());
        }
    }
    state.counters["longest ms"] = longest;
    state.counters["lost"] = double(all * state.iterations() - heard);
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
