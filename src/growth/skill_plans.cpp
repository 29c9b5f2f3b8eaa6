// Skill plans: which skills automatic mode uses, one after the other.
#include "battle/battles.hpp"
#include "common/gate.hpp"
#include "common/messages.hpp"
#include "common/pickers.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/skills.hpp"
#include "player.hpp"
#include "ui/list.hpp"

namespace {
using Plans = std::vector<std::vector<i32>>;
using SentPlans = Run<Run<i32>>;
constexpr int places = 10, mostPlans = 5, freePlans = 3, price = 100;
constexpr u8 oneMore = 255;

struct SkillPlans {
    static constexpr int id = 1569;
    struct Request {};
    struct Reply { u8 active; SentPlans plans; };
};
struct SavePlans {
    static constexpr int id = 1570;
    struct Request { SentPlans plans; };
    using Reply = Request;
};

Plans& saved() { return home<Battles>().RoleAutoSkillIdList; }
Plans received(const SentPlans& sent) { return {sent.begin(), sent.end()}; }
SentPlans sent(const Plans& plans) {
    SentPlans all;
    for (auto& plan : plans) all.emplace_back().assign(plan.begin(), plan.end());
    return all;
}

std::vector<i32> usable() {
    struct Unlock { int id, level; };
    static Table<Unlock> unlocks{"Skill", {"ID", "PlayerUnlockLv"}};
    std::vector<i32> all;
    for (auto& skill : home<Skills>().SectList)
        if (unlocks[skill.id].level <= home().RoleLv) all.push_back(skill.id);
    return all;
}
Text describe(int skill) { return Text{"{0},{1}", "{0}, {1}"}(skills[skill].name, skills[skill].about); }

class SkillPlanLayer : public GameBase {
public:
    SkillPlanLayer() {
        holdsWork = true;
        auto& all = elements.Plain([this] { return Text{"方案列表,当前显示方案为:方案{0}", "Plan List, plan {0} is shown"}(shown + 1); });
        auto plan = all.List("", [] { return std::vector{0, 1, 2, 3, 4}; }, std::identity(), say);
        plan.Before([this](int plan) { return show(plan); });
        for (int place = 0; place < places; ++place)
            plan.Plain([this, place](int plan) { return sayPlace(plan, place); }, [this, place](int plan) { return fill(plan, place); });
        plan.Button([](int plan) { return isActive(plan) ? Text{"取消激活", "Deactivate"} : Text{"激活", "Activate"}; }, [this](int plan) { return use(plan); });
        plan.Button({"保存", "Save"}, [this](int) { return save(); });
        plan.Button({"清空", "Clear"}, [this](int plan) { at(plan).clear(); Msg({"方案已清空", "The plan is empty"}); }).Detail({"清空当前方案", "Take all skills out of it"});
        elements.back = [this] { return goBack(); };
    }
    void UpdateAlways() override {
        if (told == saved()) return;
        if (plans == told) plans = saved();             // what the server tells counts, but for what has been changed since
        plans.resize(saved().size());
        told = saved();
    }

private:
    Plans told = saved(), plans = told;                 // as the server has them · as they are being changed
    int shown = 0;                                      // the plan that one has opened last

    static bool isActive(int plan) { return home<Battles>().RoleAutoListIndex == plan + 1; }
    static Text say(int plan) {
        int open = int(saved().size());
        Text state = isActive(plan) ? Text{"已激活", "Activated"} : plan < open ? Text{"未激活", "Not Activated"}
                   : plan == open ? Text{"点击解锁", "click to unlock"} : Text{"未解锁", "Locked"};
        return Text{"方案{0},{1}", "Plan {0}, {1}"}(plan + 1, state);
    }
    std::vector<i32>& at(int plan) {
        if (plan >= int(plans.size())) plans.resize(size_t(plan) + 1);
        return plans[size_t(plan)];
    }
    Text sayPlace(int plan, int place) {
        auto& skills = at(plan);
        Text skill = place < int(skills.size()) && skills[size_t(place)] ? GetSkillName(skills[size_t(place)]) : Text{"空", "Empty"};
        return Text{"当前顺序{0},技能{1}", "{0}, {1}"}(place + 1, skill);
    }

    Routine show(int plan) {                            // a locked one doesn't open: the first of them can be bought
        int open = int(saved().size());
        if (plan == open) co_await unlock();
        else if (plan > open) PlayTextSound(say(plan));
        if (plan >= open) co_await never();
        shown = plan;
    }
    Routine fill(int plan, int place) {
        i32 skill = co_await Pick({"技能列表", "Skill List"}, usable, std::identity(), describe, {"你没有可使用技能", "You have no skill to use"});
        auto& skills = at(plan);
        if (place > int(skills.size())) co_await Refuse({"方案中间不能留空", "A plan can't have gaps"});
        if (place < int(skills.size())) skills[size_t(place)] = skill;
        else skills.push_back(skill);
        PlayTextSound(sayPlace(plan, place));
    }
    Routine save() { co_await net().ask<SavePlans>({sent(plans)}); }
    Routine saveFirst() {                               // ends whoever asks where there is something to save
        if (plans == saved()) co_return;
        co_await CreateMakeSure({"当前有未保存的方案,是否保存", "The plan isn't saved. Save it?"});
        co_await save();
        co_await never();
    }
    Routine use(int plan) {
        co_await saveFirst();
        co_await net().ask<UsePlan>({u8(plan + 1)}, [plan](auto&) {
            int& active = home<Battles>().RoleAutoListIndex;
            active = active == plan + 1 ? 0 : plan + 1;
        });
        Msg(Phrase::done);
    }
    Routine unlock() {
        co_await saveFirst();
        co_await UseItemPasswordSure(Text{"解锁方案{0}需要100仙石，是否解锁？", "Unlock plan {0} for 100 Immortal Stones?"}(saved().size() + 1));
        co_await net().ask<UsePlan>({oneMore}, [paid = Paying(Currency::immortalStones, price)](auto&) {
            if (saved().size() < mostPlans) saved().emplace_back();
            paid();
            Msg({"解锁成功", "Unlocked"});
        });
    }
    Routine goBack() {
        if (plans != saved() && co_await CreateMakeSelect({"当前有未保存的方案,是否保存", "The plan isn't saved. Save it?"},
                {{{"保存", "Save"}}, {{"不保存", "Don't save"}}}) == 0)
            co_await save();
        leave();
    }
};

// What the practice world's roles keep

struct PlansOfRole { Plans plans = Plans(freePlans); int active = 0; };

SavePlans::Reply stored(const SavePlans::Request& asked, Role& role) {
    auto& mine = role.get<PlansOfRole>();
    auto plans = received(asked.plans);
    auto known = SkillsInBattle(role);
    bool isKnown = std::ranges::all_of(plans, [&](auto& plan) {
        return plan.size() <= places && std::ranges::all_of(plan, [&](i32 skill) { return std::ranges::count(known, skill) != 0; });
    });
    if (plans.size() != mine.plans.size() || !isKnown) throw Refusal{{"方案里有你不会的技能", "The plan has a skill that you don't know"}};
    mine.plans = plans;
    return {asked.plans};
}
}

void skillPlans(Feature& f) {
    f.screen<SkillPlanLayer>("SkillPlanLayer");
    f.atEntry<SkillPlans>();                            // battles follow them
    f.beforeScreen<SkillPlans>("SkillPlanLayer");
    f.on<SkillPlans>([](auto& now) {
        saved() = received(now.plans);
        home<Battles>().RoleAutoListIndex = now.active;
    });
    f.on<ChangeSchool>([](auto& told) {
        if (told.immortalStones != -1) net().ask<SkillPlans>({}, Wait::untilThere);
    });
    f.on<SavePlans>([](auto& now) {
        saved() = received(now.plans);
        Msg({"方案保存成功", "The plan has been saved"});
    });
    f.practice<SkillPlans>([](auto&, Role& role) {
        auto& mine = role.get<PlansOfRole>();
        auto known = SkillsInBattle(role);              // a raised skill takes its own place
        for (auto& plan : mine.plans) {
            for (i32& skill : plan)
                for (i32 now : known)
                    if (FirstLevelOf(now) == FirstLevelOf(skill)) skill = now;
            std::erase_if(plan, [&](i32 skill) { return !std::ranges::count(known, skill); });
        }
        return SkillPlans::Reply{u8(mine.active), sent(mine.plans)};
    });
    f.practice<SavePlans>(stored);
    f.practice<UsePlan>([](auto& asked, Role& role) {
        auto& mine = role.get<PlansOfRole>();
        if (asked.plan == oneMore) {
            if (mine.plans.size() >= mostPlans) throw Refusal{{"方案已全部解锁", "All plans are unlocked"}};
            Pay(role, Currency::immortalStones, price);
            mine.plans.emplace_back();
        } else if (asked.plan < 1 || asked.plan > mine.plans.size()) throw Refusal{{"没有这个方案", "There is no such plan"}};
        else mine.active = mine.active == asked.plan ? 0 : asked.plan;
    });
}
