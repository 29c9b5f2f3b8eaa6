// Trainings: experience from lessons, rewards and pills goes into the main one.
#include "common/gate.hpp"
#include "common/reward.hpp"
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "companions/pets.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/table.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/skill_layer.hpp"
#include "player.hpp"
#include "practice/limits.hpp"
#include "ui/list.hpp"

namespace {
struct TrainingLevel {
    int id;
    Text name, about;
    int type, level, top, exp, price;                   // top: 1 the last one, 2 the one beyond it · exp: that leads to the next · price: of a lesson
};
Table<TrainingLevel> trainings{"Research", {"ID", "ResearchName", "ResearchDes", "ResearchType", "ResearchLv", "MaxLv", "UpExp", "StudyMoney"}};
enum { hpTraining = 1, attackTraining, speedTraining, defenseTraining };
constexpr int lessonsADay = 20, expOfLesson = 100;
constexpr auto breakthroughLasts = std::chrono::days(15);

struct OneLesson {
    static constexpr int id = 1558;
    struct Request {};
    struct Reply { i32 training, exp, coins; i16 left; };
};
struct SeveralLessons {
    static constexpr int id = 1559;
    struct Request { u8 count; };
    struct Reply { i32 training, coins, exp; i16 left; };
};
struct SetMainTraining {
    static constexpr int id = 1560;
    struct Request { i32 training; static constexpr Keys keys{"TrainingId"}; };
    struct Reply {};
};
struct BreakThrough {
    static constexpr int id = 1572;
    struct Request { u8 type; };
    struct Reply { i32 training, exp; std::chrono::sys_seconds ends; };
};
struct PillUsed {
    static constexpr int id = 1563;
    struct Reply { i32 training, exp; u8 type; i32 gain; u16 count; };
};

int typeOf(const HomeSkill& training) { return trainings[training.id].type; }
HomeSkill* ofType(Skills& known, int type) {
    auto found = std::ranges::find(known.PracticeList, type, typeOf);
    return found == known.PracticeList.end() ? nullptr : &*found;
}
void SetMainPractice(Skills& known, int type) {
    for (auto& training : known.PracticeList) training.isOnState = typeOf(training) == type;
}
int highest(int roleLevel) { return std::min(roleLevel / 5 + 1, 30); }

// A breakthrough ends by itself, at the same moment everywhere; without a date, or with one before 2021, it lasts.
bool ends(const HomeSkill& training) { return IsDate(training.endTime) && training.endTime >= std::chrono::sys_days(std::chrono::year(2021) / 1 / 1); }
const TrainingLevel& now(const HomeSkill& training) {
    bool isOver = trainings[training.id].top == 2 && ends(training) && platform().now() >= training.endTime;
    return trainings[training.id - isOver];
}

// Lessons

void learnt(i32 training, i32 exp, i32 coins, i16 left) {
    home<Purse>().HomeCoin = coins;
    home<Skills>().lessonsLeft = left;
    Text words{"本次学习获得{0}经验", "You gained {0} training experience"};
    Report().gain(words, StoreTraining(training, exp)).done(words(0)).tell();
}

Routine study(HomeSkill training, int count) {
    if (now(training).top == 2) co_await Refuse({"技能已经为最高级", "That is its highest level"});
    if (!training.isOnState) co_await Refuse({"只有主修炼技能才能学习", "Choose it as what you train first"});
    co_await UseItemPasswordSure();
    if (count == 1) co_await net().ask<OneLesson>();
    else co_await net().ask<SeveralLessons>({u8(count)});
}

Routine breakThrough(HomeSkill training) {
    auto& level = now(training);
    if (level.top == 2) co_await Refuse({"此修炼已经突破", "It has broken through already"});
    if (level.top == 0) co_await Refuse({"30级修炼才能突破", "That takes level 30"});
    if (training.practiceExp < level.exp) co_await Refuse({"修炼经验不足", "You have too little training experience"});
    co_await UseItemPasswordSure(Text{"突破修炼效果持续15日，你确定要花费{0}修炼经验将{1}突破至{2}级吗？",
        "Break through from {1} to level {2} for {0} training experience? It lasts 15 days"}(level.exp, level.name, level.level + 1));
    co_await net().ask<BreakThrough>({u8(level.type)});
    Msg({"修炼突破成功", "It broke through"});
}

Routine setMain(HomeSkill training, bool on) {
    if (!on) co_await Refuse({"必须有技能在主修炼中", "One of them has to come first"});
    co_await net().ask<SetMainTraining>({now(training).id}, [type = typeOf(training)](auto&) { SetMainPractice(home<Skills>(), type); });
    Msg(Text{"选中了{0}", "{0} comes first now"}(now(training).name));
}

// What is said of one

Text say(const HomeSkill& training) {
    auto& level = now(training);
    Text main = training.isOnState ? Text{"，修炼中", ", comes first"} : Text();
    return Text{"{0}{1}，等级{2}，当前最高{3}", "{0}{1}, level {2}, limit {3}"}(level.name, main, level.level, highest(home().RoleLv));
}
Text about(const HomeSkill& training) {
    auto& is = trainings[training.id];
    return is.about + Text{"。设定优先学习，设定后获得的修炼经验将优先用于提升{0}的等级", ". Once it comes first, what you gain raises the level of {0}"}(is.name);
}

Text needs(const HomeSkill& training) {
    auto& level = now(training);
    if (level.top == 2) {
        Text until = ends(training) ? Text{"，突破有效期至{0}", " until {0}"}(SaidTime(training.endTime)) : Text();
        return Text{"已突破至{0}级{1}，当前修炼经验：{2}", "Broken through to level {0}{1}, {2} training experience"}(level.level, until, training.practiceExp);
    }
    Text next = level.top ? Text{"突破需要修炼经验：{0}", "a breakthrough takes {0}"} : Text{"升级需要修炼经验：{0}", "the next level takes {0}"};
    return Text{"当前等级{0}级，当前修炼经验：{1}，{2}", "Level {0}, training experience {1}, {2}"}(level.level, training.practiceExp, next(level.exp)) +
           Text{"，学习需要仙币：{0}，当前拥有仙币：{1}，今日剩余学习次数：{2}", ". A lesson costs {0} Immortal Coins, you have {1}. {2} lesson{s} left today"}(
               level.price, home<Purse>().HomeCoin, home<Skills>().lessonsLeft);
}

// The practice world. The table's words tell the same.

const Share<Role> figures{[](const Role& role, Strength& sum) { AddTraining(role, role.get<Skills>().SpeedDown, sum); }};

void settle(HomeSkill& training) {                      // a breakthrough that is over
    if (i32 id = now(training).id; id && id != training.id) training.id = id, training.endTime = {};
}

void grow(HomeSkill& training, i64 exp, int roleLevel) {
    i64 all = training.practiceExp + exp;
    for (; !trainings[training.id].top && trainings[training.id].level < highest(roleLevel) && all >= trainings[training.id].exp; ++training.id)
        all -= trainings[training.id].exp;
    training.practiceExp = i32(std::min<i64>(all, std::numeric_limits<i32>::max()));
}
HomeSkill& mainOf(Role& role) {
    auto& all = role.get<Skills>().PracticeList;
    auto found = std::ranges::find(all, true, &HomeSkill::isOnState);
    settle(found == all.end() ? all.front() : *found);
    return found == all.end() ? all.front() : *found;
}

OneLesson::Reply learn(Role& role, int count) {
    auto& training = mainOf(role);
    int& done = role.get<Limits>().today("training lessons");
    if (trainings[training.id].top == 2) throw Refusal{{"技能已经为最高级", "That is its highest level"}};
    if (done + count > lessonsADay)
        throw Refusal{Text{"今日剩余学习次数{0}", "{0} lesson{s} left today"}(lessonsADay - done)};
    Pay(role, Currency::coins, i64(count) * trainings[training.id].price);
    done += count;
    grow(training, count * expOfLesson, role.level);
    TellRoleInfo(role);
    return {training.id, training.practiceExp, Balance(Currency::coins, role), i16(lessonsADay - done)};
}

BreakThrough::Reply broken(const BreakThrough::Request& asked, Role& role) {
    auto* training = ofType(role.get<Skills>(), asked.type);
    if (!training) throw Refusal{{"没有这项修炼", "There is no such training"}};
    settle(*training);
    auto& level = trainings[training->id];
    if (level.top != 1) throw Refusal{{"30级修炼才能突破", "That takes level 30"}};
    if (training->practiceExp < level.exp) throw Refusal{{"修炼经验不足", "You have too little training experience"}};
    training->practiceExp -= level.exp;
    training->endTime = RightNow() + breakthroughLasts;
    ++training->id;
    TellRoleInfo(role);
    return {training->id, training->practiceExp, training->endTime};
}
}

i32 StoreTraining(i32 id, i32 exp) {
    auto* mine = trainings.has(id) ? ofType(home<Skills>(), trainings[id].type) : nullptr;
    if (!mine) return 0;
    i32 gain = exp - std::exchange(mine->practiceExp, exp);
    for (i32 level = std::exchange(mine->id, id); level < id; ++level) gain += trainings[level].exp;         // of all that lie between
    return gain;
}

int LevelOfTraining(int id) { return trainings[id].level; }

Trained TrainMain(Role& role, i64 exp) {
    auto& training = mainOf(role);
    grow(training, exp, role.level);
    return {training.id, training.practiceExp, trainings[training.id].level};
}

void AddTraining(const Role& role, bool isSlower, Strength& sum) {
    for (auto& training : role.get<Skills>().PracticeList) {
        int percent = std::max(0, now(training).level - 1);
        switch (typeOf(training)) {
        case hpTraining: sum.percent.HP += percent; break;
        case attackTraining: sum.percent.Attack += percent, sum.percent.Dexterity += percent; break;
        case speedTraining: sum.percent.Speed += isSlower ? -percent : percent; break;
        case defenseTraining: sum.percent.Defense += percent; break;
        }
    }
}

Text SpeedSwitch(bool isSlower) { return Text{"降低速度选择框，", "Lower Speed Toggle, "} + (isSlower ? Text{"已选择", "Selected"} : Text{"未选择", "Not selected"}); }
Routine TurnSpeedTraining(std::string uuid, bool isSlower, Text whose) {
    co_await UseItemPasswordSure();
    auto now = co_await net().ask<SetSpeedDown>({uuid, isSlower});
    Msg((now.isSlower ? Text{"{0}效果已设置为降低速度", "Speed training makes {0} slower now"}
                      : Text{"{0}效果已设置为提升速度", "Speed training makes {0} faster now"})(whose));
}

int LessonsLeft(Role& role) { return lessonsADay - role.get<Limits>().today("training lessons"); }

void AddTrainings(ScreenElement& screen) {
    auto training = screen.List({"修炼技能", "Training Skills"}, []() -> auto& { return home<Skills>().PracticeList; }, typeOf, say);
    training->Detail({"角色与宠物的四种修炼列表以及详细信息", "For yourself, your pets and partners"});
    training.Plain(about);
    training.AskedToggle({"优先学习", "Train this first"}, &HomeSkill::isOnState, setMain)
        .Detail({"选择优先提升经验的修炼技能", "What you gain goes there"});
    training.Plain([] { return SpeedSwitch(home<Skills>().SpeedDown); }, [] { return TurnSpeedTraining("", !home<Skills>().SpeedDown, {"速度修炼", "you"}); })
        .When([](const HomeSkill& training) { return typeOf(training) == speedTraining; });
    training.Plain(needs);
    struct Times { int count; Text words, detail; };
    for (auto& [count, words, detail] : {Times{1, {"学习1次", "1 lesson"}, {"已选中的修炼技能提升1次经验", "Takes one lesson in it"}},
             Times{5, {"学习5次", "5 lessons"}, {"已选中的修炼技能提升5次经验", "Takes 5 lessons in it"}},
             Times{20, {"学习20次", "20 lessons"}, {"已选中的修炼技能提升20次经验", "Takes 20 lessons in it"}}})
        training.Button(words, [count](HomeSkill training) { return study(training, count); }).Detail(detail);
    training.Button({"修炼突破", "Training Breakthrough"}, breakThrough)
        .Detail({"一段时间内突破修炼等级", "A higher level for some days"});
}

void trainingTab(Feature& f) {
    f.on<OneLesson>([](auto& now) { learnt(now.training, now.exp, now.coins, now.left); });
    f.on<SeveralLessons>([](auto& now) { learnt(now.training, now.exp, now.coins, now.left); });
    f.on<BreakThrough>([](auto& now) {
        if (!trainings.has(now.training)) return;
        if (auto* mine = ofType(home<Skills>(), trainings[now.training].type)) *mine = {now.training, mine->isOnState, now.exp, now.ends};
    });
    f.on<SetSpeedDown>([](auto& now) {
        if (now.uuid.empty()) home<Skills>().SpeedDown = now.isSlower;
        else if (auto* pet = home<Pets>().FindPet(now.uuid)) pet->speedDown = now.isSlower;
    });
    f.on<PillUsed>([](auto& used) {
        auto* mine = ofType(home<Skills>(), used.type);
        if (!mine || !trainings.has(used.training)) return;
        int levels = LevelOfTraining(used.training) - LevelOfTraining(mine->id);
        SetMainPractice(home<Skills>(), used.type);
        StoreTraining(used.training, used.exp);
        Report().won([used, levels](i64 times) {
            Text level = !levels ? Text() : times * levels == 1 ? Text{"，等级增加一", " and a level"} : Text{"，等级增加{0}", " and {0} levels"}(times * levels);
            return Text{"消耗{0}个修炼丹,{1}获得{2}经验{3}", "{0} training pill{s} used, {1} gains {2} experience{3}"}(
                times * used.count, trainings[used.training].name, times * used.gain, level);
        }).tell();
    });

    practice().used.push_back([](Role& role, int item, int count) {
        constexpr int trainingPill = 12001, expOfPill = 1000;
        if (item != trainingPill) return;
        auto now = TrainMain(role, i64(count) * expOfPill);
        role.tell<PillUsed>({now.id, now.exp, u8(trainings[now.id].type), count * expOfPill, u16(count)});
    });
    f.practice<OneLesson>([](auto&, Role& role) { return learn(role, 1); });
    f.practice<SeveralLessons>([](auto& asked, Role& role) {
        if (asked.count != 5 && asked.count != 20) throw Refusal{{"学习次数不对", "There is no lesson of that length"}};
        auto [training, exp, coins, left] = learn(role, asked.count);
        return SeveralLessons::Reply{training, coins, exp, left};
    });
    f.practice<SetMainTraining>([](auto& asked, Role& role) {
        auto& all = role.get<Skills>();
        if (!trainings.has(asked.training) || !ofType(all, trainings[asked.training].type)) throw Refusal{{"没有这项修炼", "There is no such training"}};
        SetMainPractice(all, trainings[asked.training].type);
    });
    f.practice<BreakThrough>(broken);
    f.practice<SetSpeedDown>([](auto& asked, Role& role) {
        (asked.uuid.empty() ? role.get<Skills>().SpeedDown : CompanionOf(role, asked.uuid).speedDown) = asked.isSlower;
        return asked;
    });
}
