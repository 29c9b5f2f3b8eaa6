// The day: what can be done, when, how often, and the way there.
#include "quests/schedule.hpp"

#include "common/claims.hpp"
#include "common/hours.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "world/folk.hpp"
#include "world/team.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
enum Tab { daily, timed, gang, leisure };
using enum Hours::Row;

// Where an activity without a person of its own leads.
const std::map<int, std::string> places = {
    {3, "(6,528,337)"}, {4, "(6,332,293)"}, {5, "(3,37,159)"}, {6, "(6,145,423)"}, {7, "(6,119,289)"}, {8, "(6,372,97)"},
    {9, "(8,330,337)"}, {10, "(6,169,474)"}, {11, "(2,101,98)"}, {12, "(6,350,245)"},
};
constexpr int fastRunner = 90;
std::string placeAt(int where) {                        // the runner stays where his last race has ended
    auto* runner = where == 4 && World::exists() && world().map.id == MapId::town ? world().map.find(fastRunner) : nullptr;
    return runner ? Text("(6,{0},{1})")(int(runner->area.at.x), int(runner->area.at.z)).en : places.at(where);
}
constexpr int anywhere = 1, ownSchool = 2, lastPlace = 12;
struct Boss { Text appeared; std::string place; };
const Boss bosses[] = {
    {{"落雪冰原的世界首领·罚恶已出现", "the Punisher has appeared on the Snowfield"}, "(7,238,55)"},
    {{"惊鸿岭的世界首领·音律已出现", "Melody has appeared on Jinghong Ridge"}, "(8,334,324)"},
    {{"烈焰谷的世界首领·青眼已出现", "Greeneye has appeared in Flame Valley"}, "(9,298,56)"},
    {{"望月岛的世界首领·白龙已出现", "the White Dragon has appeared on Moon Island"}, "(10,92,319)"},
};
const Boss* bossOfToday() {
    int which = home<Today>().Of(worldBoss).more;
    return which >= 1 && which <= int(std::size(bosses)) ? &bosses[which - 1] : nullptr;
}

int weekday() { return (ServerDay() + 3) % 7 + 1; }
int most(int id) { return home<Today>().Most(id, home().RoleLv, weekday()); }

void told(const DayList::Reply& day) {
    Today today;
    today.active = day.active, today.rewards = day.rewards, today.leaders = day.leaders;
    for (auto& [activity, times] : day.counts) today.counts[activity] = Today::Unpacked(activity, times);
    home<Today>() = today;
}

bool isDone(const Activity& activity) { return home<Today>().counts.contains(activity.id) && home<Today>().Of(activity.id).times >= most(activity.id); }
std::vector<Activity> tabOf(int tab) {
    std::vector<Activity> all;
    std::ranges::copy_if(activities.all(), std::back_inserter(all), [&](auto& each) {
        return each.id / 100 == tab && (each.id != merit || home<Today>().counts.contains(merit));
    });
    if (tab == daily) std::ranges::stable_partition(all, std::not_fn(isDone));
    return all;
}

// What is said of one

Text count(const Activity& activity) {
    auto [times, won] = home<Today>().Of(activity.id);
    int limit = most(activity.id);
    if (!limit) return {};
    if (activity.id == factions || activity.id == pairs)
        return Text{"，已完成次数胜场{0}，上限2，参与{1}，上限5", ", {0} win{s}, limit 2, {1} fight{s}, limit 5"}(won, times);
    return Text{"，已完成次数{0}，上限{1}", ", done {0}, limit {1}"}(times, limit);
}

Text more(int id) {
    auto& leaders = home<Today>().leaders;
    auto [times, more] = home<Today>().Of(id);
    auto left = [](int map, int count) { return Text{"，{0}剩余{1}", ", {0}: {1} left"}(maps[map].name, count); };
    switch (id) {
    case ridgeLeaders: return left(8, leaders[1]) + left(9, leaders[2]);
    case voidLord: return left(11, leaders[4]);
    case snowLeaders: return left(7, leaders[0]) + left(10, leaders[3]);
    case merit: return Text{"，今日获得功德{0}，上限6000", ", {0} merit earned today, limit 6000"}(times);
    case wilds: return Text{"，剩余精力{0}", ", {0} energy left"}(times);
    case victories: return Text{"，今日已增加{0}点胜利场次进度，上限10", ", {0} victory point{s} today, limit 10"}(times);
    case trainingChests: return Text{"，今日开启修炼宝箱数量{0}，使用修炼丹获得额外加成数量{1}", ", {0} training chest{s} opened today, {1} pill{s} with a bonus"}(more, times);
    case soulCrystals: return Text{"，本周剩余魂晶{0}", ", {0} soul crystal{s} left this week"}(more);
    case worldBoss: if (auto* boss = bossOfToday()) return Text{"，", ", "} + boss->appeared;
    }
    return {};
}

Text say(const Activity& activity) {
    int tab = activity.id / 100;
    Text hours = tab == timed || tab == gang ? OpeningHours(activity.time, AheadOfServer()) : Text(), comma{"，", ", "};
    return activity.title + count(activity) + more(activity.id) + (hours.empty() ? hours : comma + hours) + comma + activity.about + Text{"，点击立即前往", ", click to go"};
}

Routine claim(int reward) {
    if (home<Today>().active < 30 * (reward + 1)) co_await Refuse(Text{"领取需要{0}活跃度", "That takes {0} activity"}(30 * (reward + 1)));
    if (!home<Today>().IsClaimable(reward)) co_await Refuse({"已经领取", "Already claimed"});
    co_await ClaimReward(201 + reward);
    home<Today>().rewards |= 1 << reward;
}

class DayLayer : public GameBase {
public:
    explicit DayLayer(const DayList::Reply&) {
        finishSound = "Sound/UI/Calendar";
        const Text tabs[] = {{"日常任务", "Daily Quests"}, {"限时活动", "Limited Events"}, {"帮派活动", "Gang Events"}, {"休闲活动", "Leisure Events"}};
        for (int tab = daily; tab <= leisure; ++tab)
            elements.List(tabs[tab], [tab] { return tabOf(tab); }, &Activity::id, say, [this](const Activity& activity) { go(activity); });
        rewards();
        elements.Button({"签到", "Check In"}, [] { open("DailySign"); });
        elements.Plain([] { return Text{"每日重置时间：", "A new day begins at "} + ToTheMinute(0, AheadOfServer()); });
    }
    void Init() override {
        GameBase::Init();
        auto& today = home<Today>();
        Text waiting;
        if (std::ranges::any_of(std::views::iota(0, 4), [&](int reward) { return today.IsClaimable(reward); })) waiting = {"有活跃度奖励可领取", "Rewards for your activity are waiting"};
        if (!(today.rewards & Today::signedIn)) waiting += (waiting.empty() ? Text() : Text{"，", ". "}) + Text{"可签到", "You haven't checked in today"};
        if (!waiting.empty()) Msg(waiting);
    }

private:
    void rewards() {
        const Text grades[] = {{"一级活跃度奖励", "Level 1 Activity Reward"}, {"二级活跃度奖励", "Level 2 Activity Reward"}, {"三级活跃度奖励", "Level 3 Activity Reward"}, {"四级活跃度奖励", "Level 4 Activity Reward"}};
        const Text gains[] = {
            {"领取可随机获得1个宝石", "brings 1 soul stone"},
            {"领取可获得1个修炼丹，飞升后可额外获得100活力", "brings 1 Training Pill, and 100 vitality once you have a realm"},
            {"领取可获得1个角色经验心得", "brings 1 Experience Scroll"},
            {"领取可获得2个落雪之卷", "brings 2 Snow Scrolls"},
        };
        auto& group = elements.Plain({"活跃度奖励", "Activity Rewards"});
        group.Plain([] { return Text{"当前活跃度{0}", "{0} activity today"}(home<Today>().active); });
        for (int reward = 0; reward < 4; ++reward) {
            int needs = 30 * (reward + 1);
            auto words = [=, grade = grades[reward], gain = gains[reward]] {
                if (home<Today>().active < needs) return grade + Text{"，领取需要{0}活跃度，", ", takes {0} activity, "}(needs) + gain;
                return home<Today>().IsClaimable(reward) ? grade + Text{"，点击领取，", ", click to claim, "} + gain : grade + Text{"，已经领取", ", already claimed"};
            };
            group.Plain(words, [=] { return claim(reward); });
        }
    }
    void go(const Activity& activity) {
        int id = activity.id, where = activity.where;
        if (isLed()) return;
        if (id <= darkChess && home<Today>().Of(id).times >= most(id)) return Msg({"完成次数已达到上限", "That was all for today"});
        if (where == anywhere) {
            if (id == voidLord && home().CurMapId != MapId::voidLand) return walk(standing[voidEnvoy].place());
            close();
            if (id == voidLord) Msg({"请自行在虚空之地中寻找虚空之主", "You have to find the Void Lord by yourself, somewhere in the Void Land"});
            else open("Fly");
            return;
        }
        if (id == worldBoss) {
            if (auto* boss = bossOfToday()) return walk(boss->place);
            return Msg({"活动还未开始", "It hasn't begun yet"});
        }
        if (!where) return Msg({"当前活动无法自动寻路，请手动前往参加", "Nobody can lead you there. Go by yourself"});
        walk(where == ownSchool ? standing[HeadOfSchool(home().myRole)].place() : where <= lastPlace ? placeAt(where) : standing[where].place());
    }
    void walk(const std::string& place) {
        close();
        open("StartTraceNpc", place);
    }
};
}

Today::Count Today::Unpacked(int activity, int times) {
    bool areTwo = activity == factions || activity == pairs || activity == worldBoss || activity == trainingChests;
    int bits = activity == soulCrystals ? 1 : areTwo ? 8 : 16;
    return {times & ((1 << bits) - 1), times >> bits};
}

Today::Count Today::Of(int activity) const {
    bool isGame = activity > drinking && activity <= drinking + 3;          // the town's four count together
    auto count = counts.find(isGame ? drinking : activity);
    return count == counts.end() ? Count() : count->second;
}
int Today::Most(int activity, int level, int weekday) const {
    int most = activities[activity].most;
    if (activity == factions || activity == melodyStone || activity == examination || activity == fiveEssences || activity == pairs)
        return OpeningsOn(activities[activity].time, weekday).empty() ? 0 : most;
    if (activity == worldBoss || activity == bandits || activity == iceAndFire) return counts.contains(activity) ? most : 0;
    if (activity == trials) return level < 70 ? 0 : std::min((level - 70) / 15 + 1, 6);
    return most;
}

void daySchedule(Feature& f) {
    f.screen<DayLayer, DayList>("Schedule");
    f.on<DayList>(told);
}
