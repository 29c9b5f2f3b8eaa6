// Game data: opened at the start, looked up all the time.
#include "../tests/client.hpp"
#include "data/tables.hpp"

#include <benchmark/benchmark.h>

namespace {
void OpenAllTables(benchmark::State& state) {                   // under 100 ms
    Client client;
    for (auto _ : state) {
        gameData().open();
        for (auto* table : AnyTable::every()) table->read();
    }
}
BENCHMARK(OpenAllTables)->Unit(benchmark::kMillisecond);

// Rows spread over their ids, as in the game's own tables, and looked up in no order.
struct Thing {
    int id;
    Text name;
};
void LookUp(benchmark::State& state) {                          // under 50 ns, however many rows
    Client client;
    Table<Thing> things{"Thing", {"ID", "Name"}};
    std::filesystem::create_directories(client.folder / "Patch/Tables");
    {
        Database made(client.folder / "Patch" / databaseName(), databaseKey(), Database::makes);
        made.run("create table Thing (ID integer, Name text, Name_En text)");
        made.run("with recursive n(i) as (select 1 union all select i + 1 from n where i < " + std::to_string(state.range(0)) +
                 ") insert into Thing select i * 7, '物品' || i, 'Item ' || i from n");
    }
    gameData().open();
    if (int(things.all().size()) != state.range(0)) return state.SkipWithError("the table isn't there");
    unsigned any = 1;
    for (auto _ : state) {
        any = any * 1664525 + 1013904223;
        benchmark::DoNotOptimize(things[int(any % unsigned(state.range(0)) + 1) * 7].name.zh.data());
    }
}
BENCHMARK(LookUp)->Arg(1'000)->Arg(100'000);
}
