// An update of 100 MB in five files, from a web server on this machine.
#include "../tests/client.hpp"
#include "../tests/web_server.hpp"
#include "core/digest.hpp"

#include <benchmark/benchmark.h>
#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

namespace {
const std::string android = "/driftmoor/Android/";

struct Server {                                                 // in a process of its own, so that its memory doesn't count
    int process, port = 0;

    explicit Server(const std::map<std::string, WebServer::Reply>& pages) {
        int ends[2];
        if (pipe(ends)) std::abort();
        process = fork();
        if (!process) {
            WebServer server(pages);
            std::string address = server.address();
            int number = std::atoi(address.substr(address.rfind(':') + 1).c_str());
            if (write(ends[1], &number, sizeof number)) pause();
        }
        if (read(ends[0], &port, sizeof port) < 0) std::abort();
        close(ends[0]);
        close(ends[1]);
    }
    ~Server() {
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
    }
};

double megabytes() {
    std::ifstream in("/proc/self/statm");
    long all, resident;
    in >> all >> resident;
    return double(resident) * 4096 / 1e6;
}

void Update(benchmark::State& state) {                          // under 10 s; nine of ten ticks under 5 ms; 30 MB more memory
    std::unique_ptr<Server> server;
    {
        std::string file(20'000'000, 'x'), list;
        std::map<std::string, WebServer::Reply> pages{
            {android + "AndroidVersionInfo.txt", {"0"}}, {"/driftmoor/Win/SeverVersion.txt", {"1"}}};
        for (std::string name : {"a", "b", "c", "d", "e"}) {
            list += name + "|" + GetMD5WithString(file) + "|20000000\n";
            pages[android + "StreamingAssets/" + name] = {file};
        }
        pages[android + "files.txt"] = {list};
        server = std::make_unique<Server>(pages);
    }
    std::vector<double> ticks;
    double before = 0, most = 0;
    for (auto _ : state) {
        Client client({}, R"({"updates": "http://127.0.0.1:)" + std::to_string(server->port) + R"("})");
        client.heard("open Update Setting\nuntil The update is\nkey Right\nkey Up");
        before = most = megabytes();
        Pace pace;
        while (screens().find("Update")) {
            auto start = std::chrono::steady_clock::now();
            client.game.Update();
            ticks.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
            most = std::max(most, megabytes());
            pace.rest();
        }
    }
    std::ranges::sort(ticks);
    state.counters["ms for nine of ten ticks"] = ticks[ticks.size() * 9 / 10];
    state.counters["MB more"] = most - before;
}
BENCHMARK(Update)->Unit(benchmark::kSecond)->UseRealTime()->Iterations(1);
}
