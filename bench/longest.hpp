#pragma once
#include "../tests/client.hpp"

#include <benchmark/benchmark.h>
#include <ctime>

// Ticks whose longest is told, since each has 22 ms.
struct Longest {
    Client& client;
    benchmark::State& state;
    double ms = 0;
    ~Longest() { state.counters["longest ms"] = ms; }

    void tick(const Input& input = {}) {
        auto start = std::clock();
        client.game.Update(input);
        ms = std::max(ms, 1000 * double(std::clock() - start) / CLOCKS_PER_SEC);
    }
    void open(const std::string& screen) {
        ::open(screen);
        while (!screens().find(screen)) tick();
    }
    void close(const std::string& screen) {
        screens().find(screen)->close();
        client.heard("wait 0.1");
    }
    void walkList(const std::string& screen) {          // opens it and goes through the first rows of its list
        open(screen);
        client.heard("key Up");
        for (int i = 0; i < 50; ++i) tick({.keys = {"Right"}});
        close(screen);
    }
};
