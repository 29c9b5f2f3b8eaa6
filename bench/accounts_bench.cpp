// From the login to standing in the world: as a newcomer, and after a year.
#include "../tests/client.hpp"
#include "account/entering.hpp"
#include "account/saved_accounts.hpp"
#include "common/letters.hpp"
#include "companions/pets.hpp"
#include "companions/stable.hpp"
#include "data/tables.hpp"
#include "growth/titles.hpp"
#include "growth/war_spirits.hpp"
#include "guild/clan.hpp"
#include "home/homestead.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "social/conversations.hpp"

#include <benchmark/benchmark.h>
#include <malloc.h>
#include <nlohmann/json.hpp>
#include <sys/resource.h>
#include <unistd.h>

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
    void enter() {
        LoginDriftmoorRole(70001);
        while (home().isEntering) game.Update();
    }
    void leave() {
        open("Login");
        heard("focus on");                                      // what was heard is forgotten
    }
};

double milliseconds(auto step) {
    auto start = std::chrono::steady_clock::now();
    step();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

void EnterTheWorld(benchmark::State& state) {                   // under 300 ms, waiting for the clock's ticks included
    Account client;
    double longest = 0;
    for (auto _ : state) {
        client.logIn();
        double ticks = gameTime(), computed = milliseconds([&] { client.enter(); });
        longest = std::max(longest, computed + 1000 * (gameTime() - ticks));
        client.leave();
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
            client.leave();
        }
    state.counters["grown KiB"] = (double(mallinfo2().uordblks) - double(before)) / 1024;
}
BENCHMARK(ThousandLogins)->Unit(benchmark::kMillisecond)->Iterations(1);

// The same role with everything that a year can bring.
struct Year : Account {
    Role& role = practice().roles.at(70001);

    Year() {
        for (auto* table : AnyTable::every()) table->read();    // as at the start
        role.level = 120;
        for (auto& item : items.all()) role.get<Bag>().Give(item.id, 999), role.get<Bag>().Give(item.id, 999, true);       // souls and the storehouse are among them
        for (auto& title : titleTexts.all()) AddTitle(role, title.id);
        for (int i = 0; i < 300; ++i) {
            role.get<Pets>().PetList.push_back({.uuid = "year" + std::to_string(i), .id = 1 + i % 6, .level = u16(1 + i % 90), .power = i, .skillList = {120006, 120007, 120008, 120009}});
            role.get<WarSpirits>().all.push_back(NewSpirit(1 + i % 48));
            role.get<WarSpirits>().all.back().uuid = std::to_string(i);
            SendLetter(role, {"Aunt Su", "For the road", "Eat while it is hot, and write when you are there.", {{11001, 3}}, 2'000});
        }
        for (int kind = 1; kind <= 40; ++kind) GiveMount(role, 1 + kind % 10);
        JoinClan(role, Clan::founded, "Rain Listeners");
        for (u32 i = 0; i < 499; ++i) role.get<Clan>().members.push_back({.id = 901'000 + i, .contribution = 100});
        role.get<Homestead>().fields.resize(16, {.seed = 1, .last = 1});
        for (int i = 0; i < 30; ++i) role.get<Homestead>().objects.push_back({std::to_string(i), 1 + i % 7, {30.f + float(i), 130}});
        befriendAll();
        talk();
    }

    void befriendAll() {                                        // by the names under which it is kept
        nlohmann::json kept, friends, missed;
        for (u32 id = 900'001; id <= 901'099; ++id)
            if (FindFellow(id)) friends.push_back({{"id", id}, {"since", 1'800'000'000}, {"mark", "from the bridge"}});
        for (int i = 0; i < 1000; ++i)
            missed.push_back({{"player", 900'001 + i % 30}, {"words", "Are you there? " + std::to_string(i)}, {"time", "2027-01-01 10:00:00"}, {"name", "Lu Xingzhou"}});
        kept["friendships"]["all"] = friends;
        kept["missed"]["lines"] = missed;
        keep(Shelf(true, &kept), role);
    }
    void talk() {                                               // 5,000 lines with a hundred players
        home().RoleId = role.id;
        for (u32 player = 0; player < 100; ++player)
            for (int i = 0; i < 50; ++i) TalkWith(901'000 + player, "Zhao Afu", 1).chatList.push_back({.senderId = 901'000 + player, .senderName = "Zhao Afu", .msg = "The rain has stopped. Shall we walk to the lake?"});
        KeepTalks();
    }
};

void EnterAfterAYear(benchmark::State& state) {                 // whatever has arrived is dealt with in one tick: 22 ms
    Year client;
    double longest = 0;
    for (auto _ : state) {
        client.logIn();
        LoginDriftmoorRole(70001);
        for (int ticks = 0; ticks < 60; ++ticks) longest = std::max(longest, milliseconds([&] { client.game.Update(); }));
        if (home().isEntering || home<Pets>().PetList.size() < 300) state.SkipWithError("the role isn't there");
        client.leave();
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(EnterAfterAYear)->Unit(benchmark::kMillisecond)->Iterations(20);

void KeepAYear(benchmark::State& state) {                       // every few seconds, within a tick
    Year client;
    for (auto _ : state) practice().write();
}
BENCHMARK(KeepAYear)->Unit(benchmark::kMillisecond);

void StartAfterAYear(benchmark::State& state) {                 // the first word comes as soon as a newcomer's; in the world, under 80 MB
    auto home = std::filesystem::temp_directory_path() / ("driftmoor-year-" + std::to_string(getpid()));
    {
        Year client;
        saveAccount("bob", digest);
        practice().write();
        std::filesystem::copy(client.folder, home, std::filesystem::copy_options::recursive);
    }
    std::ofstream(home / "enter.keys") << "key Up\nwait 0.5\nkey Up\nwait 0.5\nkey Up\nuntil Main City\nwait 3\n";
    auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "driftmoor";
    std::string play = "\"" + program.string() + "\" --headless " + (home / "enter.keys").string() + " --home " + home.string();
    double firstWord = 1000;
    for (auto _ : state) {
        char line[1000];
        FILE* out = nullptr;
        firstWord = std::min(firstWord, milliseconds([&] {
            out = popen(play.c_str(), "r");
            while (std::fgets(line, sizeof line, out) && !std::strstr(line, " say 0 ")) {}
        }));
        while (std::fgets(line, sizeof line, out)) {}
        if (pclose(out)) state.SkipWithError("the role isn't there");
    }
    rusage used;
    getrusage(RUSAGE_CHILDREN, &used);
    state.counters["first word ms"] = firstWord;
    state.counters["MB"] = double(used.ru_maxrss) / 1024;
    std::filesystem::remove_all(home);
}
BENCHMARK(StartAfterAYear)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);
}
