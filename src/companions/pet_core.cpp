// A pet's core: a skill that it learns from it, and switches on and off.
#include "common/gate.hpp"
#include "companions/kinds.hpp"
#include "companions/pet_deeds.hpp"
#include "companions/pet_messages.hpp"
#include "core/chance.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "ui/dialogs.hpp"

namespace {
constexpr int price = 300;                              // points of the core

void learnt(HomePet& pet, const LearnCoreSkill::Reply& now) {
    if (now.how == LearnCoreSkill::learn) pet.InnerAlchemySkillIdNew = now.skill;
    else pet.InnerAlchemySkillId = now.skill, pet.InnerAlchemySkillIdNew = 0;
    if (now.how != LearnCoreSkill::replace) pet.InnerAlchemy -= price;
}

Text stillNeeds(const HomePet& pet, u8 how) {           // before the skill is of use
    bool isNew = how == LearnCoreSkill::learn, rests = !pet.isActiveAlchemy;
    if (!isNew && !rests) return {};
    return Text{"，{0}后才会生效", ", which works once {0}"}(isNew && rests ? Text{"替换激活", "it has replaced the old one and is active"}
        : isNew ? Text{"替换", "it has replaced the old one"} : Text{"激活", "the core is active"});
}

void OnLearnCoreSkill(const LearnCoreSkill::Reply& now) {              // asked for or not
    auto* pet = home<Pets>().FindPet(now.uuid);
    if (!pet) return;
    learnt(*pet, now);
    AskForPets(now.uuid);                               // what is left of its core
    Text skill = GetSkillName(now.skill);
    if (now.how == LearnCoreSkill::replace) Msg({"替换成功", "Replaced"});
    else Msg(Text{"领悟了技能{0}", "Learned {0}"}(skill) + stillNeeds(*pet, now.how));
}
}

Routine LearnCore(HomePet pet) {
    auto how = LearnCoreSkill::learn;
    if (pet.InnerAlchemySkillIdNew) {
        Text fresh = GetSkillName(pet.InnerAlchemySkillIdNew);
        int choice = co_await CreateMakeSelect(Text{"此宠物有未替换的内丹技能{0}，请选择替换或继续领悟", "It has learned {0}, which doesn't count yet. Take it, or learn on?"}(fresh),
            {{{"替换", "Replace"}}, {{"继续领悟", "Learn on"}}});
        if (!choice) how = LearnCoreSkill::replace;
        if (!choice) co_await UseItemPasswordSure(Text{"你确定要用{0}替换{1}吗？", "Replace {1} by {0}?"}(fresh, GetSkillName(pet.InnerAlchemySkillId)));
    }
    if (how == LearnCoreSkill::learn) {
        co_await UseItemPasswordSure(Text{"确认给<color=yellow>{0}</color>花费300内丹领悟一个内丹技能吗？",
            "Spend 300 core points on a skill for <color=yellow>{0}</color>?"}(pet.name()));
    }
    co_await net().ask<LearnCoreSkill>({pet.uuid, how});
}

Routine SwitchCore(HomePet pet) {
    if (!pet.InnerAlchemySkillId) co_await Refuse({"此宠物还未领悟内丹技能", "It has no core skill yet"});
    if (game().isInBattle) co_await Refuse({"战斗中不能切换", "Not during a battle"});
    auto now = co_await AskFor<ActivateCore>({pet.uuid, !pet.isActiveAlchemy}, [](HomePet& pet, auto& now) { pet.isActiveAlchemy = now.isActive == 1; });
    Msg(now.isActive == 1
            ? Text{"已激活内丹技能，内丹技能生效，出战时每场战斗结束将会扣除2点内丹", "The core is active. Its skill works, and each battle costs 2 core points"}
            : Text{"已取消激活内丹技能，内丹技能失效，战斗结束将不会扣除内丹", "The core is at rest. Its skill doesn't work, and costs nothing"});
}

// The practice world's half

namespace {
int somethingNew(const HomePet& pet) {
    std::vector<int> all;
    for (auto& kind : petKinds.all())
        for (int skill : kind.skills)
            if (!IsPlainAttack(skill) && !std::ranges::count(pet.skillList, skill) && skill != pet.InnerAlchemySkillId) all.push_back(skill);
    return all[size_t(Any(int(all.size())))];
}

LearnCoreSkill::Reply learns(const LearnCoreSkill::Request& asked, Role& role) {
    auto& pet = CompanionOf(role, asked.uuid);
    LearnCoreSkill::Reply now{asked.uuid, asked.how, pet.InnerAlchemySkillIdNew};
    if (asked.how == LearnCoreSkill::replace && !now.skill) throw Refusal{{"没有可以替换的技能", "There is no new skill"}};
    if (asked.how != LearnCoreSkill::replace) {
        if (pet.InnerAlchemy < price)
            throw Refusal{Text{"需要300内丹，它只有{0}，喂内丹果实能增加", "That takes 300 core points, and it has {0}. Core Fruits add to them"}(pet.InnerAlchemy)};
        now.how = pet.InnerAlchemySkillId ? LearnCoreSkill::learn : LearnCoreSkill::first;
        now.skill = somethingNew(pet);
    }
    learnt(pet, now);
    return now;
}

ActivateCore::Reply switched(const ActivateCore::Request& asked, Role& role) {
    auto& pet = CompanionOf(role, asked.uuid);
    if (!pet.InnerAlchemySkillId) throw Refusal{{"此宠物还未领悟内丹技能", "It has no core skill yet"}};
    return {asked.uuid, pet.isActiveAlchemy = asked.isActive};
}
}

void petCore(Feature& f) {
    f.on<LearnCoreSkill>(OnLearnCoreSkill);
    f.practice<LearnCoreSkill>(learns);
    f.practice<ActivateCore>(switched);
}
