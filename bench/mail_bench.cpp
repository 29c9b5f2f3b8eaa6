// A mailbox that was never emptied.
#include "common/letters.hpp"
#include "longest.hpp"
#include "player.hpp"

namespace {
void MailOf500Letters(benchmark::State& state) {                // it opens and answers each key within one tick of 22 ms
    Client client;
    client.heard("open Guest\nwait 0.5");
    auto& role = practice().roles.at(home().RoleId);
    for (int i = 0; i < 500; ++i) SendLetter(role, {"Aunt Su", "For the road", "Eat.", {{11001, 3}}, 2'000});
    client.heard("wait 20");
    Longest longest{client, state};
    for (auto _ : state) longest.walkList("Mail");
}
BENCHMARK(MailOf500Letters)->Unit(benchmark::kMillisecond);
}
