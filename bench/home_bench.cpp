// A home with everything that can stand there, and a storehouse with more than anybody has.
#include "home/farm.hpp"
#include "home/yard.hpp"
#include "items/bag.hpp"
#include "longest.hpp"
#include "player.hpp"

namespace {
void HomeWithEverything(benchmark::State& state) {              // a tick takes under 0.2 ms
    Client client;
    client.heard("open MyWorld\nwait 1\nopen OnHomeBtn\nwait 1");
    home<Farm>().LandInfoList.clear();
    for (int land = 0; land < 16; ++land) home<Farm>().LandInfoList.push_back({land, LandInfoItem::ripe, 1 + land % 8});
    home<Yard>().scores = {"4ZIXICIVIBASDFG", "4QWERT"};
    for (int i = 0; i < 20; ++i) AddBuilding({(i % 2 ? ":" : "") + std::to_string(i), std::array{1, 2, 3, 4, 5, 6, 7, 10}[size_t(i % 8)], {30.f + float(i), 130}});
    client.heard("wait 1");
    for (auto _ : state) client.game.Update();
}
BENCHMARK(HomeWithEverything)->Unit(benchmark::kMillisecond);

void StorehouseOf1000Things(benchmark::State& state) {          // each key is answered within one tick of 22 ms
    Client client;
    client.heard("open Guest\nwait 0.5");
    for (int i = 0; i < 1000; ++i) home<Bag>().BagItemList.push_back({"stored " + std::to_string(i), 31 + i % 8, 1 + i, 0});
    client.heard("open StoreKq\nwait 0.5\nfind Crops\nkey Up\nkey Up");
    Longest longest{client, state};
    for (auto _ : state) longest.tick({.keys = {"Right"}});
}
BENCHMARK(StorehouseOf1000Things)->Unit(benchmark::kMillisecond)->Iterations(500);
}
