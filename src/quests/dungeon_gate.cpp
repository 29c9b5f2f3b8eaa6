// The Gate of Illusion: which dungeons lie behind it, what they ask for and give, and the way in.
#include "data/table.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "quests/dungeon.hpp"
#include "ui/dialogs.hpp"
#include "world/team_matching.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
struct Dungeon { int id; Text name, story; };
Table<Dungeon> dungeons{"Dungeon", {"ID", "Name", "Story"}};
constexpr int readAloud = 7;                            // nobody has recorded its story

const struct { int dungeon, level, team, target; Text asks, gives; } pages[] = {          // team: how many go in at least · target: what company is looked for by
    {1, 10, 1, 0, {"单人副本\n进入等级要求：10", "For one alone\nFrom level 10 on"},
        {"必得奖励：星魂、200功德\n概率奖励：月魂、坐骑之灵、月光宝盒、命魂碎片", "Always: Star Soul, 200 merit\nPerhaps: Moon Soul, Mount Spirit, Moonlight Treasure Box, Life Soul Fragment"}},
    {2, 20, 2, 2, {"需要2人组队\n进入等级要求：20", "For a couple\nFrom level 20 on"},
        {"必得奖励：羊脂果、400功德、10点夫妻亲密度\n概率奖励：萝卜糕、鲜牛奶、糖葫芦、命魂碎片", "Always: Jade Fruit, 400 merit, 10 closeness with your spouse\nPerhaps: Radish Cake, Fresh Milk, Candied Hawthorn, Life Soul Fragment"}},
    {4, 40, 2, 3, {"建议5人组队，至少2人组队\n进入等级要求：40", "Best for 5 players, for 2 at least\nFrom level 40 on"},
        {"必得奖励：初级宝石袋、1000功德\n概率奖励：装备之灵、装备之魂、装备之魄、命魂碎片", "Always: Junior Gem Bag, 1000 merit\nPerhaps: Equipment Spirit, Equipment Soul, Equipment Essence, Life Soul Fragment"}},
    {7, 45, 2, 4, {"建议5人组队，至少2人组队\n进入等级要求：45", "Best for 5 players, for 2 at least\nFrom level 45 on"},
        {"必得奖励：天机密卷、随机道具", "Always: Heavenly Secret Scroll, a random item"}},
    {3, 55, 2, 5, {"55级后组成2人以上队伍可进入，每日首次通关后可获得战灵宝箱奖励。", "From level 55 on, for a team of 2 or more. The first time each day brings a War Spirit Chest."},
        {"必得奖励：战灵宝箱", "Always: War Spirit Chest"}},
    {5, 90, 3, 6, {"建议5人组队，至少3人组队\n进入等级要求：90", "Best for 5 players, for 3 at least\nFrom level 90 on"},
        {"必得奖励：玄冥丹、随机道具", "Always: Meridian Pill, a random item"}},
};
const Option back{{"返回", "Return"}};

RoutineFor<int> choose() {                              // a page
    std::vector<Option> options;
    for (auto& page : pages) options.push_back({Text{"{0}，{1}级", "{0}, level {1}"}(dungeons[page.dungeon].name, page.level)});
    co_return co_await CreateDialog({{"您要去哪儿？", "Where are you going?"}, options});
}

Routine OnFubenDoor() {
    enum { goIn, story, rewards, another };
    for (;;) {
        auto& [id, level, team, target, asks, gives] = pages[co_await choose()];
        auto& dungeon = dungeons[id];
        for (int chosen; (chosen = co_await CreateDialog({dungeon.name + Text("\n") + asks,
                 {{{"进入副本", "Enter the dungeon"}}, {{"副本背景", "Its story"}}, {{"奖励预览", "What You Can Win"}}, back}})) != another;) {
            if (chosen == goIn) {
                if (target && home().RoleLv >= level) co_await FindCompany(target, size_t(team));
                co_return void(open("SelectFuben", id));
            }
            if (chosen == story && id != readAloud) co_return void(open("StartAudio", id));
            co_await CreateDialog({chosen == story ? dungeon.story : gives, {back}});
        }
    }
}
}

int DungeonsOpenAt(int level) {
    return int(std::ranges::count_if(pages, [=](auto& page) { return page.level <= level; }));
}

void dungeonGate(Feature& f) {
    f.door("TalkNpc91", [](auto&) { world().routines.start(OnFubenDoor()); });
}
