// Spirit meridians: four stages of twenty points, opened one after the other, each with a breakthrough at its end.
#include "growth/meridians.hpp"

#include "common/gain.hpp"
#include "common/gate.hpp"
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/abilities.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"
#include "ui/list.hpp"

namespace {
struct GetLingmaiLevel {
    static constexpr int id = 4053;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { u8 level; };
};
struct UpgradeLingmai {
    static constexpr int id = 4054;
    struct Request { u8 tries; };
    struct Reply { u8 success; };
};

constexpr int pill = 20113, stages = 4, points = 20, steps = points + 1, last = stages * steps;

const Text stageNames[] = {{"炼精化气", "Qi Refining"}, {"炼气化神", "Spirit Refining"}, {"炼神还虚", "Void Refining"}, {"炼虚合道", "Dao Fusion"}};
const Text pointNames[points] = {{"会阴", "Huiyin"}, {"曲骨", "Qugu"}, {"关元", "Guanyuan"}, {"石门", "Shimen"}, {"气海", "Qihai"}, {"巨阙", "Juque"},
    {"膻中", "Danzhong"}, {"紫宫", "Zigong"}, {"璇玑", "Xuanji"}, {"天突", "Tiantu"}, {"神庭", "Shenting"}, {"百会", "Baihui"}, {"风府", "Fengfu"},
    {"神道", "Shendao"}, {"灵台", "Lingtai"}, {"至阳", "Zhiyang"}, {"命门", "Mingmen"}, {"阳关", "Yangguan"}, {"腰俞", "Yaoyu"}, {"长强", "Changqiang"}};
constexpr int chances[stages][6] = {                    // in tenths of a percent: of four points each, then of the breakthrough
    {200, 180, 160, 140, 120, 60}, {100, 90, 80, 70, 60, 30}, {50, 45, 40, 35, 30, 15}, {28, 26, 24, 22, 20, 10}};

struct Step {                                           // the one that comes after so many
    int stage, point;                                   // point: 20 is the breakthrough
    explicit Step(int level) : stage(level / steps), point(level % steps) {}
    int chance() const { return chances[stage][point / 4]; }
    int pills() const { return stage + 1; }
    int level() const { return 80 + std::min(20 * stage + point, 70); }         // of the role
};
struct Gain { Ability what; int count; };
Gain gainOf(const Step& step) {
    if (step.point == points) return {Ability::boldness, 50};
    const Gain all[] = {{Ability::magic, 40 + 10 * step.stage}, {Ability::HP, 320 + 80 * step.stage}, {Ability::attack, 12 + 3 * step.stage}, {Ability::defense, 12 + 3 * step.stage}};
    return all[step.point % 4];
}
void add(int level, Attributes& sum) {
    for (int each = 0; each < std::min(level, last); ++each) Add(gainOf(Step(each)).what, sum, gainOf(Step(each)).count);
}

int level() { return home<Meridians>().level; }

// What one hears

Text gains() {
    Attributes sum;
    add(level(), sum);
    Text all;
    for (auto ability : {Ability::magic, Ability::HP, Ability::attack, Ability::defense, Ability::boldness})
        all += (all.empty() ? Text() : Text{"，", ", "}) + Text{"{0}+{1}", "{1} {0}"}(NameOf(ability), ValueOf(ability, sum));
    return Text{"当前属性：", "So far: "} + all;
}
Text stage() { return stageNames[std::min(level() / steps, stages - 1)]; }
Text say(int point) {
    Text name = point == points ? Text{"当前阶段：{0}", "Current stage: {0}"}(stage()) : pointNames[point];
    int next = level() >= last ? steps : Step(level()).point;
    return name + (point < next ? Text{"，已冲击", ", open"} : point == next ? Text{"，可冲击", ", ready to be opened"} : Text());
}

Routine breakThrough(int point) {
    if (level() >= last || point != Step(level()).point) co_return PlayTextSound(say(point));
    Step step(level());
    auto gain = gainOf(step);
    Text question = Text{"冲击成功率为{0}%，冲击成功后{1}加{2}，冲击需要角色等级{3}，每次冲击需要{4}个玄冥丹，你拥有{5}个，你确定要继续吗？",
        "{0}% chance, adds {2} {1}. It takes role level {3} and {4} Meridian Pill{s} a try, you have {5}. Go on?"}(
        step.chance() / 10.0, NameOf(gain.what), gain.count, step.level(), step.pills(), home<Bag>().GetBagItemNum(pill));
    int tries = co_await CreateMakeSelect(question, {{{"冲击1次", "Try once"}}, {{"冲击10次", "Try 10 times"}}}) ? 10 : 1;
    co_await UseItemPasswordSure();
    bool isOpen = (co_await net().ask<UpgradeLingmai>({u8(tries)})).success == 1;
    PlayAudio(isOpen ? "Sound/Game/jinglian" : "Sound/Game/jinglianshibai");
    Msg(isOpen ? Text{"冲击成功", "The point is open"} : Text{"冲击失败", "It stays shut"});
}

void OnUpgradeLingmai(const UpgradeLingmai::Reply& now) {
    AskForBag();
    if (now.success == 1) home<Meridians>().level = std::min(level() + 1, last);
}

class LingmaiLayer : public GameBase {
public:
    LingmaiLayer() {
        finishSound = "Sound/UI/lingmai";
        elements.Plain(gains);
        elements.Plain({"灵脉", "Meridians"});
        elements.Plain([] { return say(points); }, [] { return breakThrough(points); });
        for (int point = 0; point < points; ++point)
            elements.Plain([point] { return say(point); }, [point] { return breakThrough(point); });
    }
};

// The practice world

const Share<Role> opened{[](const Role& role, Strength& sum) { add(role.get<Meridians>().level, sum); }};

UpgradeLingmai::Reply tried(const UpgradeLingmai::Request& asked, Role& role) {
    int& level = role.get<Meridians>().level;
    if (level >= last) throw Refusal{{"灵脉已全部打通", "All meridians are open"}};
    Step step(level);
    auto& bag = role.get<Bag>();
    if (role.level < step.level()) throw Refusal{Text{"冲击需要角色等级{0}", "It takes role level {0}"}(step.level())};
    if (Text no = bag.Lacks(pill, step.pills()); !no.empty()) throw Refusal{no};
    bool isOpen = false;
    int used = 0, tries = std::clamp<int>(asked.tries, 1, 10);
    while (!isOpen && used < tries && bag.GetBagItemNum(pill) >= (used + 1) * step.pills()) ++used, isOpen = Any(1000) < step.chance();
    bag.Spend(pill, used * step.pills());
    if (isOpen) ++level, TellRoleInfo(role);
    return {u8(isOpen)};
}
}

void meridians(Feature& f) {
    f.screen<LingmaiLayer>("LingMai");
    f.beforeScreen<GetLingmaiLevel>("LingMai");
    f.on<GetLingmaiLevel>([](auto& told) { home<Meridians>().level = std::min<int>(told.level, last); });
    f.on<UpgradeLingmai>(OnUpgradeLingmai);
    f.practice<GetLingmaiLevel>([](auto&, Role& role) { return GetLingmaiLevel::Reply{u8(role.get<Meridians>().level)}; });
    f.practice<UpgradeLingmai>(tried);
}
