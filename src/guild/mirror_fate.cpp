// Mirror Fate: two gangs climb through fifty mirrors. Whoever is first through one wins its points for all.
#include "battle/practice_battle.hpp"
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/hours.hpp"
#include "common/letters.hpp"
#include "common/untold.hpp"
#include "core/clock.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/table.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "guild/gangs.hpp"
#include "guild/land.hpp"
#include "guild/rivals.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"

#include <algorithm>

namespace {
struct MirrorFate {
    static constexpr int id = 3001;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Gang { std::string id, name; u32 score, attempts; u16 level; };
    struct Reply { Rows<Gang> gangs; Ticks begins, ends; u8 attempts; i16 score; };        // attempts: one's own
};
struct Mirrors {
    static constexpr int id = 3002;
    struct Request { std::string mirrors; static constexpr Keys keys{"BattleIdList"}; };   // each with a ";" behind it
    struct Member { u8 mirror; std::string name; u16 level; Job job; u8 attempts; u16 score; };     // who was first through it
    struct Gang { std::string id; Rows<Member> members; };
    struct Reply { Rows<Gang> gangs; };
};
struct EnterMirror {
    static constexpr int id = 3003;
    struct Request { u8 mirror; static constexpr Keys keys{"BattleId"}; };
    struct Reply {};
};
struct Mirror { int id; Text name; int score; };
Table<Mirror> mirrors{"ActivityMirror", {"ID", "Name", "BattleScore"}};
constexpr int attempts = 2;

struct Climber : Mirrors::Member { bool isOurs = false; };
using Climbers = std::vector<Climber>;

class MirrorFateLayer : public GameBase {
public:
    explicit MirrorFateLayer(MirrorFate::Reply now) : fate(std::move(now)) {
        elements.Plain([this] { return side(true); });
        AddUntold(elements, {"积分排名", "The ranks"}, [this] { return isTold; }, [this] { return ask(); });
        ranking({"查看我方帮派积分排名", "Scores of My Gang"}, true);
        elements.Plain([this] { return side(false); });
        ranking({"查看敌方帮派积分排名", "Scores of the Rivals"}, false);
        elements.Plain([this] { return countdown(); });
        elements.List({"关卡", "Mirrors"}, []() -> auto& { return mirrors.all(); }, &Mirror::id, [this](auto& mirror) { return say(mirror); }, [this](Mirror mirror) { return enter(mirror); });
        elements.Plain([this] { return Text{"剩余挑战次数：{0}", "{0} attempt{s} left"}(std::max(0, attempts - fate.attempts)); });
        elements.Plain({"先通过一关的人替本帮赢得它的分数，越往后的镜子分数越高。", "Whoever is first through a mirror wins its points for the gang. The higher mirrors are worth more."});
    }
    void UpdateAlways() override {
        if (std::exchange(isOver, platform().now() > fate.ends) || !isOver) return;
        Msg({"活动结束", "It is over"});
    }

    static RoutineFor<std::unique_ptr<MirrorFateLayer>> make() {
        auto screen = std::make_unique<MirrorFateLayer>(co_await net().ask<MirrorFate>());
        co_await attempt(screen->ask());
        co_return screen;
    }

private:
    MirrorFate::Reply fate;
    Climbers climbers;
    bool isTold = false, isOver = false;                // isTold: who they are

    Routine ask() {
        auto own = std::ranges::find(fate.gangs, home().GangName, &MirrorFate::Gang::name);
        Climbers all;
        constexpr int perPart = 20;
        for (int from = 0, count = int(mirrors.all().size()); from < count; from += perPart) {
            Mirrors::Request asked;
            for (int i = from; i < std::min(count, from + perPart); ++i) asked.mirrors += std::to_string(mirrors.all()[size_t(i)].id) + ";";
            for (auto& gang : (co_await net().ask<Mirrors>(asked)).gangs)
                for (auto& member : gang.members) all.push_back({member, own != fate.gangs.end() && gang.id == own->id});
        }
        climbers = std::move(all);
        isTold = true;
    }

    const Climber* first(int mirror) const {
        auto found = std::ranges::find_if(climbers, [=](auto& one) { return one.mirror == mirror && one.level; });
        return found == climbers.end() ? nullptr : &*found;
    }
    Text side(bool isOurs) const {
        auto gang = std::ranges::find_if(fate.gangs, [=](auto& each) { return (each.name == home().GangName) == isOurs; });
        if (gang == fate.gangs.end()) return isOurs ? Text{"我方没有参加", "Your gang doesn't take part"} : Text{"还没有对手", "No rival yet"};
        Text form = isOurs ? Text{"我方帮派:{0}({1}级)\n我方分数:{2}\n我方已挑战次数:{3}", "{0}, level {1}, {2} point{s}, {3} attempt{s}"}
                           : Text{"敌方帮派:{0}({1}级)\n敌方分数:{2}\n敌方已挑战次数:{3}", "Against {0}, level {1}, {2} point{s}, {3} attempt{s}"};
        return form(gang->name, gang->level, gang->score, gang->attempts);
    }
    Climbers ranked(bool isOurs) const {
        Climbers all;
        for (auto& one : climbers)
            if (one.isOurs == isOurs && !one.name.empty() && !std::ranges::count(all, one.name, &Climber::name)) all.push_back(one);
        std::ranges::stable_sort(all, {}, [](auto& one) { return std::tuple(-int(one.score), one.attempts, -int(one.level)); });
        return all;
    }
    void ranking(const Text& words, bool isOurs) {
        auto say = [this, isOurs](auto& one) {
            auto all = ranked(isOurs);
            auto place = std::ranges::find(all, one.name, &Climber::name) - all.begin() + 1;
            return Text{"排名第{0}、名称{1}、职务{2}、等级{3}、挑战次数{4}、分数{5}", "{0}, {1}, {2}, level {3}, {5} point{s}, {4} attempt{s}"}(
                place, one.name, one.job == Job::none ? Text{"已退帮", "Left"} : JobToString(one.job), one.level, one.attempts, one.score);
        };
        elements.Button(words, {}).When([this] { return isTold; }).Anew().List({"积分排行", "Scores"}, [this, isOurs] { return ranked(isOurs); }, &Climber::name, say, [](auto&) {});
    }

    Text countdown() const {
        auto left = std::max(std::chrono::seconds(0), std::chrono::floor<std::chrono::seconds>(fate.ends - platform().now()));
        return Text{"活动结束倒计时{0}小时{1}分{2}秒", "It ends in {0} hour{s}, {1} minute{s} and {2} second{s}"}(left.count() / 3600, left.count() / 60 % 60, left.count() % 60);
    }
    Text say(const Mirror& mirror) const {
        if (!isTold) return mirror.name + Text{"、{0}分", ", {0} point{s}"}(mirror.score);
        auto* one = first(mirror.id);
        if (!one) return mirror.name + Text{"可挑战、{0}分", ", open, {0} point{s}"}(mirror.score);
        return mirror.name + Text{"已击败、{0}获得{1}分通关者{2}、{3}级", ", passed by {2}, level {3}, {1} point{s} for {0}"}(
            one->isOurs ? Text{"我方", "us"} : Text{"敌方", "them"}, mirror.score, one->name, one->level);
    }
    Routine enter(Mirror mirror) {
        co_await net().ask<EnterMirror>({u8(mirror.id)});
        Msg({"进入挑战", "The challenge begins"});
        co_await until([end = gameTime() + 10] { return game().isInBattle || gameTime() > end; });
        if (!game().isInBattle || screens().find("MirrorFate") != this) co_return;
        Late anyway(false);                             // the battle is on top
        close();                                        // it comes back with what the battle has changed
        afterBattle([] { open("MirrorFate"); });
    }
};

// The practice world. The rival is another gang of about the same strength, and all climb by themselves.

struct Climb {                                          // of a week
    struct First { u32 who = 0; bool isOurs = false; };
    int week = 0, gang = 0;
    int tried = 0, score = 0;
    bool isPaid = false;
    std::map<int, First> through = {};                  // by mirror
};

BattlePeriod thisWeeks() { return BattlePeriod::Of(mirrorFate); }

int scoreOf(const Climb& week, bool isOurs, u32 who = 0) {
    int sum = 0;
    for (auto& [mirror, first] : week.through)
        if (first.isOurs == isOurs && (!who || first.who == who)) sum += mirrors[mirror].score;
    return sum;
}

void reward(Role& role, Climb& week) {                  // who took part, and didn't join for that alone
    if (!week.tried || std::exchange(week.isPaid, true) || RightNow() < ClanOf(role).self.joined + std::chrono::days(7)) return;
    bool hasWon = scoreOf(week, true) >= scoreOf(week, false);
    SendLetter(role, {ClanOf(role).name, {"镜中缘", "Mirror Fate"},
        hasWon ? Text{"我们比对手多走了几面镜子。这是你的一份。", "We went through more mirrors than they did. This is your share."} : Text{"对手走得更远。下周三再来，别空着手回去。", "They went further. Come again on Wednesday, and take this with you."},
        {{12302, hasWon ? 10 : 3}, {10121, hasWon ? 2 : 1}}});
}

Climb& climb(Role& role) {                              // as far as all have come
    auto& clan = ClanOf(role);
    auto& week = role.get<Climb>();
    if (week.week != ServerMonday()) {
        reward(role, week);
        week = {.week = ServerMonday(), .gang = clan.gang};
    }
    if (std::exchange(week.gang, clan.gang) != clan.gang) week.through.clear(), week.score = 0;         // it climbs with others now
    auto& rival = RivalOf(clan);
    int passed = thisWeeks().Passed(70);                // minutes for each mirror, so that some are always left
    for (int step = 0, next = 1; step < passed && next <= 50; ++step, ++next) {
        bool isOurs = step % 5 == 1 || step % 5 == 3;
        if (week.through.contains(next) || (isOurs && clan.members.empty())) continue;
        u32 who = isOurs ? clan.members[size_t(step * 7) % clan.members.size()].id : Filler(rival.firstFiller + step % rival.fillers).id;
        week.through[next] = {who, isOurs};
    }
    if (thisWeeks().IsOver()) reward(role, week);
    return week;
}
int countOf(const Climb& week, bool isOurs, u32 who = 0) {
    return int(std::ranges::count_if(week.through, [&](auto& each) { return each.second.isOurs == isOurs && (!who || each.second.who == who); }));
}

MirrorFate::Reply overview(const MirrorFate::Request&, Role& role) {
    auto& clan = ClanOf(role);
    auto& week = climb(role);
    auto& rival = RivalOf(clan);
    auto period = thisWeeks();
    return {{{std::to_string(clan.gang), clan.name.str(), u32(scoreOf(week, true)), u32(countOf(week, true)), u16(clan.level)},
                {"r" + std::to_string(rival.firstFiller), rival.name.str(), u32(scoreOf(week, false)), u32(countOf(week, false)), u16(rival.LevelBeside(role))}},
        period.begins, period.ends, u8(week.tried), i16(week.score)};
}

Mirrors::Reply firsts(const Mirrors::Request& asked, Role& role) {
    auto& clan = ClanOf(role);
    auto& week = climb(role);
    Mirrors::Gang ours{std::to_string(clan.gang), {}}, theirs{"r" + std::to_string(RivalOf(clan).firstFiller), {}};
    for (auto& each : split(asked.mirrors, ";")) {
        auto first = week.through.find(wholeNumber(each).value_or(0));
        if (first == week.through.end()) continue;
        auto& [who, isOurs] = first->second;
        auto* member = clan.Find(who);
        GangMember is = AsMember(role, member ? *member : Clan::Member{.id = who});
        (isOurs ? ours : theirs).members.push_back({u8(first->first), is.name, is.level, isOurs && !member ? Job::none : is.job, u8(who == role.id ? week.tried : 1 + countOf(week, isOurs, who) / 3), u16(scoreOf(week, isOurs, who))});
    }
    return {{ours, theirs}};
}

void enter(const EnterMirror::Request& asked, Role& role) {
    auto& week = climb(role);
    if (!mirrors.has(asked.mirror)) throw Refusal{{"没有这一关", "There is no such mirror"}};
    CheckLevelFor(Hours::mirrorFate, ClanOf(role));
    if (!thisWeeks().IsNow()) throw Refusal{Text{"镜中缘{0}开启", "Mirror Fate is open {0}"}(HoursOf(Hours::mirrorFate))};
    if (week.through.contains(asked.mirror)) throw Refusal{{"这一关已经有人通过", "Somebody is through this one already"}};
    if (week.tried >= attempts) throw Refusal{{"挑战次数已用完", "You have no attempts left"}};
    ++week.tried;
    Did(role, Hours::mirrorFate, 3);
    BeginPracticeBattle(role, {0, {10, 11}, 60 + 5 * asked.mirror}, [mirror = asked.mirror](Role& winner) {
        if (!winner.get<Clan>().gang) return;
        auto& week = climb(winner);
        if (!week.through.try_emplace(mirror, Climb::First{winner.id, true}).second) return;
        week.score += mirrors[mirror].score;
        GiveReward(winner, 256);
        EarnContribution(winner, 5);
        TellContribution(winner, 5);
    });
}

Routine settle() {                                      // nobody needs to look
    for (;; co_await wait(30))
        for (auto& visit : practice().visits)
            if (visit.role && visit.role->get<Clan>().gang) climb(*visit.role);
}
}

void TalkAboutMirrorFate() {
    Say(Text{"帮派2级开放此活动，单人战斗，{0}开启，和敌对帮派比拼击杀数量，每人最多只有2次机会挑战。（获得活动奖励需要加入帮派时间大于7天）",
            "From gang level 2 on, {0}: go alone through more mirrors than the rival gang. You have 2 attempts. Rewards go to whoever has been in the gang for 7 days."}(HoursOf(Hours::mirrorFate)),
        {{{"进入", "Enter"}, [] { open("MirrorFate"); }}, {{"镜中缘对阵表", "Match list of Mirror Fate"}, [] { open("GangBattleTable", 1); }}, {back, TalkToAdvisor}});
}

std::pair<int, int> MirrorScores(Role& role) {
    auto& week = climb(role);
    return {scoreOf(week, true), scoreOf(week, false)};
}

void gangMirrorFate(Feature& f) {
    f.screen("MirrorFate", MirrorFateLayer::make);
    f.practice<MirrorFate>(overview);
    f.practice<Mirrors>(firsts);
    f.practice<EnterMirror>(enter);
    practice().run(settle());
}
