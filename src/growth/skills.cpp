// How the client learns what its role can, and what a role of the practice world begins with.
#include "growth/skills.hpp"

#include "common/messages.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/crafts.hpp"
#include "platform/log.hpp"
#include "player.hpp"

namespace {
struct SkillLists {
    static constexpr int id = 1551;
    struct Request {};
    struct Inner { i32 id; };
    struct Known { i32 id; bool isWorn; };
    struct Training { i32 id, exp; bool isMain; std::chrono::sys_seconds ends; };
    struct Reply {
        Rows<Inner> inner;
        u16 mostWorn;
        Rows<Known> school;
        Rows<Training> trainings;
        i16 lessons;
        bool isSlower;
        i32 alchemy, cooking, runes;                    // 0: not learnt
    };
};

struct Row { int id; };
Table<Row> innerRows{"Inner", {"ID"}}, trainingRows{"Research", {"ID"}};

struct SkillsTold { int day = 0; };                     // the server's

void OnGetSkillList(const SkillLists::Reply& told) {
    home<SkillsTold>().day = ServerDay();
    auto& mine = home<Skills>() = {};
    auto add = [](auto& list, HomeSkill skill, bool isKnown) {
        if (isKnown) list.push_back(skill);
        else LogError("a skill that no table has: " + std::to_string(skill.id));
    };
    for (auto& [id] : told.inner) add(mine.InnerList, {id}, innerRows.has(id));
    for (auto& [id, isWorn] : told.school) add(mine.SectList, {id, isWorn}, skills.has(id));
    for (auto& [id, exp, isMain, ends] : told.trainings) add(mine.PracticeList, {id, isMain, exp, ends}, trainingRows.has(id));
    for (i32 craft : {told.alchemy, told.cooking, told.runes})
        if (craft > 0) mine.AuxiliaryList.push_back(craft);
    for (auto* list : {&mine.InnerList, &mine.SectList}) std::ranges::sort(*list, {}, &HomeSkill::id);
    mine.lessonsLeft = told.lessons;
    mine.SpeedDown = told.isSlower;
}

struct Step { int id, unlock, next; };                  // from which level of the role on · which one the skill's next level needs
Table<Step> schoolSteps{"Skill", {"ID", "PlayerUnlockLv", "PlayerUseLv"}};
constexpr int apart = 100;                              // two skills of a school: in between are the levels of the first

// Who fought before skills had to be learnt knows all that his level allows.
i32 highest(i32 id, int level) {
    while (schoolSteps.has(id + 1) && schoolSteps[id].next && schoolSteps[id].next <= level) ++id;
    return id;
}

SkillLists::Reply lists(const SkillLists::Request&, Role& role) {
    auto& his = role.get<Skills>();
    SkillLists::Reply all{};
    all.mostWorn = schoolSkills, all.lessons = i16(LessonsLeft(role)), all.isSlower = his.SpeedDown;
    for (auto& inner : his.InnerList) all.inner.push_back({inner.id});
    for (auto& skill : SchoolSkills(role)) all.school.push_back({skill.id, true});
    for (auto& [id, isMain, exp, ends] : his.PracticeList) all.trainings.push_back({id, exp, isMain, ends});
    i32* crafts[] = {&all.alchemy, &all.cooking, &all.runes};
    for (i32 craft : his.AuxiliaryList) *crafts[GetCraftType(craft)] = craft;
    return all;
}
}

i32 SchoolSkill(int school, int which) { return SchoolAttack(school) + apart * which; }
i32 FirstLevelOf(i32 schoolSkill) { return schoolSkill - (schoolSkill - 1) % apart; }

Skills Skills::first(const Role& role) {
    Skills all;
    all.AuxiliaryList = {BeginnerOf(alchemy), BeginnerOf(cooking), BeginnerOf(runeWriting)};
    for (int type = 1; type <= 6; ++type) all.InnerList.push_back({1000 * type + 1});
    for (int type = 1; type <= 4; ++type) all.PracticeList.push_back({100 * type + 1, type == 2});          // attack first
    bool isNew = role.level == 1 && !role.exp;
    for (int i = 0; i < schoolSkills; ++i) {
        i32 id = SchoolSkill(GetSchool(role.kind), i);
        all.SectList.push_back({isNew || schoolSteps[id].unlock > role.level ? id : highest(id, role.level)});
    }
    return all;
}

// Who has changed his school is as far there as he was in the old one.
std::vector<HomeSkill>& SchoolSkills(Role& role) {
    auto& known = role.get<Skills>().SectList;
    for (int i = 0; i < schoolSkills; ++i) {
        i32 first = SchoolSkill(GetSchool(role.kind), i);
        if (i == int(known.size())) known.push_back({first});
        int levels = known[i].id - FirstLevelOf(known[i].id);
        while (levels && !schoolSteps.has(first + levels)) --levels;
        known[i].id = first + levels;
    }
    return known;
}

std::vector<i32> SkillsInBattle(Role& role) {
    std::vector<i32> all;
    for (auto& skill : SchoolSkills(role))
        if (schoolSteps[skill.id].unlock <= role.level) all.push_back(skill.id);
    return all;
}

void skillLists(Feature& f) {
    f.atEntry<SkillLists>({"Skill", "SkillPlanLayer"});
    f.on<SkillLists>(OnGetSkillList);
    f.beforeScreen("Skill", []() -> Routine {           // each day has new lessons, and nobody tells when it begins
        if (home<SkillsTold>().day != ServerDay()) co_await attempt(net().ask<SkillLists>());
    });
    f.on<ChangeSchool>([](auto& told) {                 // who has joined another school can other things
        if (told.immortalStones != -1) net().ask<SkillLists>({}, Wait::untilThere);
    });
    f.practice<SkillLists>(lists);
}
