// The bag and the lists one chooses from.
#include "../tests/client.hpp"
#include "common/pickers.hpp"
#include "items/bag.hpp"
#include "player.hpp"

#include <benchmark/benchmark.h>

namespace {
std::vector<HomeBagInfoItem> stacks(int count, i32 copies) {
    std::vector<HomeBagInfoItem> all;
    for (int i = 0; i < count; ++i) all.push_back({"a-rather-long-unique-id-" + std::to_string(i * 7919 % count), 11001 + i % 60, copies});
    return all;
}

void AReplyChangesAThousandStacks(benchmark::State& state) {   // under 0.5 ms
    Client client;
    home<Bag>().SetBagItemNum(stacks(2000, 5));
    auto left = stacks(2000, 4);
    left.resize(1000);
    for (auto _ : state) home<Bag>().SetBagItemNum(left);
}
BENCHMARK(AReplyChangesAThousandStacks)->Unit(benchmark::kMillisecond);

void KeyInAPicker(benchmark::State& state) {                    // over 5,000 rows, within a tick: 22 ms
    Client client;
    home<Bag>().SetBagItemNum(stacks(5000, 5));
    client.game.routines.start([]() -> Routine { co_await CreateSelectTool([](auto&) { return true; }); }());
    for (auto _ : state) client.game.Update({.keys = {"Right"}});
}
BENCHMARK(KeyInAPicker)->Unit(benchmark::kMillisecond);

void OpenTheBag(benchmark::State& state) {                      // 2,000 stacks, within a tick
    Client client;
    client.heard("open Guest\nwait 1");
    home<Bag>().SetBagItemNum(stacks(2000, 5));
    for (auto _ : state) {
        open("Bag");
        client.game.Update();
        state.PauseTiming();
        screens().find("Bag")->close();
        client.game.Update();
        state.ResumeTiming();
    }
}
BENCHMARK(OpenTheBag)->Unit(benchmark::kMillisecond);

void KeyInTheBag(benchmark::State& state) {                     // within a tick
    Client client;
    client.heard("open Guest\nwait 1");
    home<Bag>().SetBagItemNum(stacks(2000, 5));
    client.heard("open Bag\nkey Right\nkey Up");
    for (auto _ : state) client.game.Update({.keys = {"Right"}});
}
BENCHMARK(KeyInTheBag)->Unit(benchmark::kMillisecond);

struct Reward {
    static constexpr int id = 1233;
    struct Reply {
        i16 payment = 12201;
        i32 exp = 0, level = 1;
        std::string pet;
        std::array<i32, 6> known = {};
        std::array<u8, 5> flags = {};
        i32 surprise = 0;
        Rows<HomeBagInfoItem> stacks;
        void wire(auto& io) {
            io(payment, exp, level, pet);
            for (auto& each : known) io(each);
            for (auto& each : flags) io(each);
            io(surprise, stacks);
        }
    };
};
void ARewardOfFiveHundredItems(benchmark::State& state) {       // under 2 ms, a whole tick included
    Client client;
    client.heard("open Guest\nwait 1");
    Reward::Reply reward;
    for (auto& stack : stacks(500, 5)) reward.stacks.push_back(stack);
    auto& role = practice().roles.begin()->second;
    for (auto _ : state) {
        state.PauseTiming();
        home<Bag>().BagItemList.clear();
        role.tell<Reward>(reward);
        state.ResumeTiming();
        client.game.Update();
    }
    if (home<Bag>().BagItemList.size() != 500) state.SkipWithError("the reward hasn't arrived");
}
BENCHMARK(ARewardOfFiveHundredItems)->Unit(benchmark::kMillisecond);
}
