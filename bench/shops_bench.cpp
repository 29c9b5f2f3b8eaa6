// A shop with more goods than anybody has, and a purchase of as many as fit into one.
#include "economy/shops.hpp"
#include "longest.hpp"
#include "player.hpp"

namespace {
struct Shopping : Client {
    Shopping() {
        heard("open Guest\nwait 0.5");
        ShopList::Reply all{coinShop, {}, 0};
        for (int id = 1; id <= 2000; ++id) all.goods.push_back({id, 11001 + id % 9, 255, 1, id});
        practice().answer<ShopList>([all](auto&, Role&) { return all; });
    }
};

void ShopOf2000Goods(benchmark::State& state) {                 // it opens and answers each key within one tick of 22 ms
    Shopping client;
    Longest longest{client, state};
    for (auto _ : state) longest.walkList("ShopKq2");
}
BENCHMARK(ShopOf2000Goods)->Unit(benchmark::kMillisecond);

void PurchaseOf999(benchmark::State& state) {                   // stored in under 0.1 ms
    Shopping client;
    i32 count = 0;
    for (auto _ : state) {
        serverSays<BuyGood>({0, 0, 1'000'000, coinShop, 0, {{"11001", 11001, 0, count += 999, 0, 0, 0}}});
        client.game.Update();
    }
}
BENCHMARK(PurchaseOf999)->Unit(benchmark::kMillisecond);
}
