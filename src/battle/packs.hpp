#pragma once
#include "net/message.hpp"

#include <optional>

// What the server tells of a battle, and how it is kept. Each record begins with the place of the fighter it is about; as it is
// sent, that is the camp, 1 or 2, in the high four bits and the slot, 0 to 11, in the low ones.
template <class T> using Few = Rows<T, u8>;

struct RolePack {                                       // a fighter who comes, changes or, with the model "0", goes
    enum Type : u8 { otherRole, ownRole, ownPet, summoned, stranger, ownKid, otherPet };
    u8 posId;
    i32 curHp, maxHp, curMp, maxMp, curEp, RoleId;
    std::string name;
    u8 type;
    std::string modelId;
};
struct BuffChangePack {                                 // a state that comes over a fighter, or leaves
    u8 posId, isGet;
    i16 buffId;
};
struct BuffEffectPack {                                 // what a state does
    enum Type : u8 { changesHp = 23, revives = 50, revivesToo = 51, diesAndGoes = 254, dies = 255 };
    static constexpr i16 environment = -1;              // no state: the environment changes
    u8 posId;
    i16 buffId;
    u8 effectType;
    i32 effectValue, hp, mp, ep;
    Few<BuffChangePack> buffChangeList;
};
struct SayPack {
    enum Time : u8 { atAction = 2, atBlow = 4, afterwards = 5, beforehand = 6, notice = 128 };       // notice: only for the player who stands there
    u8 posId, activeTime;
    std::string sayStr;
};
struct ActionTargetPack {
    enum Effect : u16 { isDuck = 1, isCrits = 2, isDefence = 4, isDead = 8, hitType1 = 16, hitType2 = 32, getHp = 64, isTraceHit = 128,
                        isBlock = 256, nonTarget = 512, isProtected = 1024, isProtector = 2048 };
    u8 posId = 0, order = 0;                            // order: the stage, from 1
    u16 effect = 0;
    i32 hpChange = 0, hp = 0, ep = 0, mp = 0;
    Few<BuffChangePack> buffChangeList = {};
    Few<BuffEffectPack> buffEffectList = {};
    Few<SayPack> sayList = {};
};
struct ActionPack {
    enum Forbid : u8 {                                  // all but these refuse it: done, escaped, notEscaped, petCalled, counterattack
        done, targetIsHidden = 32, isDazed, isMetalSealed, isWoodSealed, isWaterSealed, isFireSealed, isEarthSealed, isSealed, isSilenced, isResting,
        noSuchItem, refusedSilently, lacksMp = 204, lacksRage = 206, isNotReady, noItemsLeft = 209, escaped = 221, notEscaped, petCalled, standsAlready,
        hasFallen, itemNeedsFallen, wrongTarget, noSuchPet = 229, refusedSilentlyToo, isHaunted, counterattack
    };
    u8 posId = 0;
    i32 skillId = 0;
    u8 forbid = 0;
    Few<BuffEffectPack> effectsBefore = {};
    i32 hpChange = 0, hp = 0, ep = 0, mp = 0;
    Few<ActionTargetPack> targets = {};
    Few<BuffEffectPack> effectsAfter = {};
    Few<RolePack> roleList = {};
    Few<SayPack> sayList = {};
};
struct SkillChangePack {
    u8 posId, isGet;
    i32 skillId;
};
struct UsedItemPack {
    u8 posId;
    std::string uuid;
    i32 free, limited;                                  // what is left of it
};
struct RoundPack {
    u8 round = 0, winner = 0;                           // winner: a camp, 0 while the battle goes on
    Few<RolePack> rolesBefore = {};
    Few<BuffChangePack> changesBefore = {};
    Few<BuffEffectPack> effectsBefore = {};
    Few<ActionPack> actionList = {};
    Few<BuffEffectPack> effectsAfter = {};
    Few<BuffChangePack> changesAfter = {};
    Few<RolePack> rolesAfter = {};
    Few<SkillChangePack> skillChanges = {};
    Few<SayPack> sayList = {};
    Few<UsedItemPack> usedItems = {};
};

struct StartRolePack {                                  // a fighter as a battle begins, with what the player's own role has at hand
    struct SkillId { i32 id; };
    struct CoolDown { i32 size = 6; i16 rounds = 0; };
    struct BuffId { i16 id; };
    RolePack role = {};
    Few<SkillId> skills = {};
    std::vector<CoolDown> coolDowns = {};
    Few<BuffId> buffList = {};
    u8 usePropTimes = 0;
    Run<std::string, u8> summonedPets = {};
    void wire(auto& io) {
        std::apply(io, members(role));
        io(skills);
        coolDowns.resize(skills.size());                // records like the skills; one count holds for both
        for (auto& each : coolDowns) io(each.size, each.rounds);
        io(buffList, usePropTimes, summonedPets);
    }
};
struct StartPack {
    enum Flag : u8 { hasEnvironment = 16, isPvp = 32, isHideBtn = 64, hasTip = 128 };
    std::string battleUuid;                             // empty: the player only watches
    u8 flag;
    std::string tip;
    i32 environment;
    u8 round;
    Few<StartRolePack> roleList;
    void wire(auto& io) {
        io(battleUuid, flag);
        if (flag & hasTip) io(tip);
        if (flag & hasEnvironment) io(environment);
        io(round, roleList);
    }
};

// A whole battle as the player sees it: the own side on places 0 to 11, the other on 12 to 23, and winner 1 is the own side.
// Whoever has one can play it again.
struct BattlePack {
    StartPack start;
    std::vector<RoundPack> rounds = {};
    u8 myCamp = 1;
    std::optional<int> myPos = {};                      // the own role's place; none for who only watches
};
BattlePack seen(StartPack start, u32 RoleId, u32 WatchBattleRoleId);
RoundPack seen(RoundPack round, const BattlePack& battle, u32 RoleId);

std::optional<int> GetPosId(u8 campPos, u8 myCamp);     // none where nobody can stand
u8 GetCampPos(int posId, u8 myCamp);
inline bool isOurs(int posId) { return posId < 12; }        // places are counted from the player's side on
