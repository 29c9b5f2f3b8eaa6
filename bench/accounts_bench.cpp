// From the login to standing in the world.
#include "../tests/client.hpp"
#include "account/entering.hpp"

#include <benchmark/benchmark.h>
#include <malloc.h>

namespace {
const std::string digest(32, 'd');

struct Account : Client {
    Account() {
        heard("open Login");
        practice().accounts[1001] = {.id = 1001, .name = "bob", .password = {digest}};
        practice().roles[70001] = {.id = 70001, .name = "Ann", .account = 1001, .map = 6};
    }
    void logIn() {
        home().Account = "bob";
        home().Password = digest;
        home().SOCKET_URL = "practice:0";
        LoginDriftmoor(false);
        while (!home().UserID) game.Update();
    }
};

void EnterTheWorld(benchmark::State& state) {                   // under 300 ms, waiting for the clock's ticks included
    Account client;
    double longest = 0;
    for (auto _ : state) {
        client.logIn();
        auto start = std::chrono::steady_clock::now();
        double ticks = gameTime();
        LoginDriftmoorRole(70001);
        while (home().isEntering) client.game.Update();
        double computed = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        longest = std::max(longest, 1000 * (computed + gameTime() - ticks));
        open("Login");
        client.game.Update();
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(EnterTheWorld)->Unit(benchmark::kMillisecond)->Iterations(20);

void ThousandLogins(benchmark::State& state) {                  // one after the other, without growth in memory
    Account client;
    size_t before = 0;
    for (auto _ : state)
        for (int i = 0; i < 1100; ++i) {
            if (i == 100) before = mallinfo2().uordblks;
            client.logIn();
            open("Login");
            client.heard("focus on");                           // what was heard is forgotten
        }
    state.counters["grown KiB"] = (double(mallinfo2().uordblks) - double(before)) / 1024;
}
BENCHMARK(ThousandLogins)->Unit(benchmark::kMillisecond)->Iterations(1);
}
