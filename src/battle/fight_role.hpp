#pragma once
#include "battle/packs.hpp"
#include "core/text.hpp"
#include "data/tables.hpp"
#include "platform/sound.hpp"

// One who fights, and what is said of him.
struct FightRole {
    enum State { hidden = 5, silenced = 10, sealed = 13, haunted, thorny, leashed = 19, resting = 28, firstThunder = 1310, lastThunder = 1314 };

    explicit FightRole(const RolePack& pack);
    void Update(const RolePack& pack);                  // new figures
    bool isStill(const FightRole& sent) const;          // or has another come in its place?

    int posId, type;
    std::string modelId, uuid;                          // uuid: of pets and children
    Text roleName;
    i32 maxHp = 0, curHp = 0, maxMp = 0, curMp = 0, curEp = 0;
    bool mpInited = false;                              // it has had MP before
    std::vector<int> buffList = {};
    Text KidMenpai = {};                                // a child's school, once it has shown what it can
    Place at;                                           // where it stands now: who strikes may run there

    bool isRole() const;                                // a person's, not a monster's or an animal's body
    const Model& body() const;
    bool HasBuff(int id) const;                         // a State, or another one
    Text CurHpPercent(bool isEnemy) const;              // of an enemy one only sees the HP
    Text ReadAllBuff() const;
    Text School() const;
    void ShowSchool(int skill);                         // of a child
};

Place FieldPos(int posId);                              // its own place on the field. The player listens from behind the own side
Text GetTtsPos(int posId);                              // 我7, 敌1
constexpr bool IsThunder(int buff) { return buff >= FightRole::firstThunder && buff <= FightRole::lastThunder; }          // which gathers, stroke by stroke
Text GetBuffName(int id, bool withAbout);               // 振奋: 造成的伤害提高20%
