// A mailbox that was never emptied.
#include "../tests/client.hpp"
#include "common/letters.hpp"
#include "player.hpp"

#include <benchmark/benchmark.h>
#include <ctime>

namespace {
void MailOf500Letters(benchmark::State& state) {                // it opens and answers each key within one tick of 22 ms
    Client client;
    client.heard("open Guest\nwait 0.5");
    auto& role = practice().roles.at(home().RoleId);
    for (int i = 0; i < 500; ++i) SendLetter(role, {"Aunt Su", "For the road", "Eat.", {{11001, 3}}, 2'000});
    client.heard("wait 20");
    double longest = 0;
    auto timed = [&](const Input& input = {}) {
        auto start = std::clock();
        client.game.Update(input);
        longest = std::max(longest, 1000 * double(std::clock() - start) / CLOCKS_PER_SEC);
    };
    for (auto _ : state) {
        open("Mail");
        while (!screens().find("Mail")) timed();
        client.heard("key Up");
        for (int i = 0; i < 50; ++i) timed({.keys = {"Right"}});
        screens().find("Mail")->close();
        client.heard("wait 0.1");
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(MailOf500Letters)->Unit(benchmark::kMillisecond);
}
