// The Gate of Illusion: which dungeons lie behind it, what they ask for and give, and the way in.
#include "data/table.hpp"
#include "game/feature.hpp"
#include "quests/dungeon.hpp"
#include "ui/dialogs.hpp"
#include "ui/screens.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
struct Dungeon { int id; Text name, story; };
Table<Dungeon> dungeons{"Dungeon", {"ID", "Name", "Story"}};
constexpr int readAloud = 7;                            // nobody has recorded its story

struct Page { int dungeon, level; Text asks, gives; };
Table<Page> pages{"Cave", {"ID", "Level", "Asks", "Gives"}};
const Option back{{"返回", "Return"}};

RoutineFor<int> choose() {                              // a page
    std::vector<Option> options;
    for (auto& page : pages.all()) options.push_back({dungeons[page.dungeon].name});
    co_return co_await CreateDialog({{"您要去哪儿？", "Where are you going?"}, options});
}

Routine OnFubenDoor() {
    enum { goIn, story, rewards, another };
    for (;;) {
        auto& [id, level, asks, gives] = pages.all()[size_t(co_await choose())];
        auto& dungeon = dungeons[id];
        for (int chosen; (chosen = co_await CreateDialog({dungeon.name + Text("\n") + asks,
                 {{{"进入副本", "Enter the dungeon"}}, {{"副本背景", "Its story"}}, {{"奖励预览", "What You Can Win"}}, back}})) != another;) {
            if (chosen == goIn) co_return void(open("SelectFuben", id));
            if (chosen == story && id != readAloud) {
                co_await open("StartAudio", id);
                co_return screens().SayWhere();
            }
            co_await CreateDialog({chosen == story ? dungeon.story : gives, {back}});
        }
    }
}
}

void dungeonGate(Feature& f) {
    f.door("TalkNpc91", [](auto&) { world().routines.start(OnFubenDoor()); });
}
