// The fast runner names a place and sets out. Who comes there first has won; the player finds it by ear.
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "game/feature.hpp"
#include "games/game_won.hpp"
#include "games/offers.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"
#include "world/walker.hpp"
#include "world/world.hpp"

#include <cmath>

namespace {
constexpr int fastRunner = 90;
constexpr float there = 1, stride = 1.5f;

struct Level { Text name; float speed; bool isPaid = false; };
const Level levels[] = {
    {{"初级", "Beginner difficulty"}, 2},
    {{"中级", "Intermediate difficulty"}, 4},
    {{"高级", "Advanced difficulty"}, 6, true},
};

// Where he can run to: three marks of the map. The one he has run to is then moved to where he set out.
struct Goal { Circle* mark; std::vector<Place> way; };
std::vector<Goal> goals(Place from) {
    std::vector<Goal> all;
    for (auto& mark : world().map.file.marks)
        if (mark.key.starts_with("race"))
            if (auto way = world().map.walkable.way(from, mark.area.at); way && !way->empty()) all.push_back({&mark.area, *way});
    return all;
}

// Runs until one of them is there; a tie is the player's.
RoutineFor<bool> run(Npc runner, Goal goal, float speed) {
    Place to = goal.way.back(), lastStep = runner.area.at;
    Walker body{runner.area.at, {goal.way.begin(), goal.way.end()}};
    FootSound steps;
    Undisturbed quiet;
    auto talk = CreateDialog({Text{"我们要去的坐标为{0}，{1}，忘记坐标只能怪你记性不好，别愣着了，我都开始跑了。",
        "We run to {0}, {1}. If you forget that, blame your memory. What are you gaping at? I'm off."}(int(to.x), int(to.z))});
    for (;; co_await nextTick()) {
        bool isWon = distance(home().at, to) < there;
        if (isWon || distance(body.at, to) < there) {
            goal.mark->at = runner.area.at;
            runner.area.at = {std::round(body.at.x), std::round(body.at.z)};        // a place that can be named next time
            runner.isNear = false;
            world().map.put(runner);
            co_return isWon;
        }
        body.walk(speed / Clock::ticksPerSecond);
        if (distance(lastStep, body.at) > stride) steps.step(world().map.groundAt(body.at), lastStep = body.at);
    }
}

Routine OnPaodekuai() {
    co_await OfferGame({"敢跟我赛跑吗小伙子", "Dare to race me, youngster?"}, {"开始游戏", "Start game"},
        {"飞毛腿给出一个坐标，你要和他斗快，看谁先到达那个坐标，谁先到达谁就胜利。你可以骑乘坐骑。",
            "The fast runner names a place. Whoever gets there first wins. You may ride."});
    for (;;) {
        int chosen = co_await CreateDialog({{"我一跑起来，风都得在后面喘气。你这小身板，挑个难度吧。", "When I run, the wind pants behind me. You're a small one, so choose: how fast shall I go?"},
            {{levels[0].name}, {levels[1].name}, {levels[2].name}}});
        auto* runner = world().map.find(fastRunner);
        if (!runner) co_return;                         // he runs already
        auto all = goals(runner->area.at);
        if (all.empty()) co_await Refuse({"今天哪条路都不通，改天再跑。", "No way leads anywhere today. Another time."});
        auto goal = all[size_t(Any(int(all.size())))];
        Npc him = *runner;
        world().map.show(fastRunner, false);
        bool isWon = co_await run(him, goal, levels[chosen].speed);
        PlayOutcome(isWon);
        if (isWon && levels[chosen].isPaid) net().tell<PointsWon>();
        co_await CreateDialog({isWon ? Text{"你赢了，真厉害", "You won. I'm impressed"} : Text{"你输了，你这个小短腿", "You lost, little short leg"},
            {{{"再来一次", "Once again"}}}});
    }
}
}

void race(Feature& f) {
    f.door("TalkNpc90", [](auto&) { world().routines.start(OnPaodekuai()); });
}
