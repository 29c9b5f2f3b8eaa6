// What the server tells of the role itself: its attributes, its level, its name, and what a defeat has cost.
#include "account/attributes.hpp"
#include "account/entering.hpp"
#include "common/gain.hpp"
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "core/conductor.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "social/chat.hpp"

namespace {
struct RoleInfo {
    static constexpr int id = 1011;
    struct Request {};
    struct Reply {
        Attributes a;
        i16 homeLevel;
        i32 homeExp;
        i16 level;
        i32 exp;
        std::string name, gang;
        Ticks opened;
        void wire(auto& io) {
            io(a.HP, a.MP, a.Dexterity, a.Speed, a.Attack, a.Defense);
            io(a.JinStrengthen, a.MuStrengthen, a.ShuiStrengthen, a.HuoStrengthen, a.TuStrengthen);
            io(a.JinResistance, a.MuResistance, a.ShuiResistance, a.HuoResistance, a.TuResistance);
            io(a.QiPo, a.HPLimit, a.MPLimit, homeLevel, homeExp, level, exp, name, gang, opened);
            io(a.Hit, a.Dodge, a.Crit, a.Toughness, a.FengQiang, a.FengKang, a.VitalityValue, a.EvilValue, a.Power);
        }
    };
};
struct RoleInfoChange {
    static constexpr int id = 1012;
    struct Reply { i32 hp, hpLimit, mp, mpLimit; i16 level; i32 exp; };
};
struct Rename {
    static constexpr int id = 1016;
    struct Request { std::string name; static constexpr Keys keys{"RoleName"}; };
    struct Reply { std::string name; };
};
struct DeathLostExp {
    static constexpr int id = 1037;
    struct Reply { i32 exp; u8 nothing; };
};

void OnRequestRoleInfo(const RoleInfo::Reply& reply) {
    home<Attributes>() = reply.a;
    home().CurExp = reply.exp;
    home().RoleName = reply.name;
    if (!reply.gang.empty()) home().GangName = reply.gang;
    home().ServerOpenDateTime = reply.opened;
    SetRoleLv(reply.level);
}
void OnCallRoleInfoChange(const RoleInfoChange::Reply& now) {
    auto& mine = home<Attributes>();
    mine.HP = now.hp;
    mine.HPLimit = now.hpLimit;
    mine.MP = now.mp;
    mine.MPLimit = now.mpLimit;
    home().CurExp = now.exp;
    SetRoleLv(now.level);
}

void OnDeathLostExp(const DeathLostExp::Reply& lost) {
    afterBattle([lost] {
        Text words = lost.nothing ? Text{"你阵亡了，没有损失经验", "You were defeated but lost no experience"}
                                  : Text{"你阵亡了，损失{0}经验", "You were defeated and lost {0} experience"}(lost.exp);
        AddSystemChat(words);
        Msg(words);
    });
}

struct ToldLevel { int level = 0; };                    // that the player knows of
void tellLevel() {                                      // a quest that ends with the battle may have raised it once more
    int level = home().RoleLv;
    if (std::exchange(home<ToldLevel>().level, level) >= level) return;
    Msg(Phrase::newLevel, false, {std::to_string(level)});
    conductor().say({.text = "", .kind = Saying::brought, .recording = "Sound/Game/shengjile"});
    Say(Text{"{0}级", "Level {0}"}(level), Saying::brought, Channel::chat);
}

RoleInfo::Reply roleInfo(const RoleInfo::Request&, Role& role) {
    std::chrono::sys_seconds midnight = std::chrono::floor<std::chrono::days>(OpenSince(role) + std::chrono::hours(8));         // the server's
    return {StrengthOf(role), 1, 0, i16(role.level), role.exp, role.name, role.get<Clan>().name.str(), midnight - std::chrono::hours(8)};
}

Rename::Reply renamed(const Rename::Request& asked, Role& role) {
    constexpr int cards = 4;
    NeedFreeName(asked.name);
    if (role.get<Bag>().GetBagItemNum(renameCard) < cards) throw Refusal{{"改名卡不足4个，灵石商店有售", "You need 4 Rename Cards. The spirit stone shop sells them"}};
    role.get<Bag>().Spend(renameCard, cards);
    role.name = asked.name;
    return {asked.name};
}
}

Routine LearnRoleInfo(Wait wait) { co_await net().ask<RoleInfo>({}, wait); }
void TellRoleInfo(Role& role) {
    auto now = StrengthOf(role);
    role.tell<RoleInfoChange>({now.HP, now.HPLimit, now.MP, now.MPLimit, i16(role.level), role.exp});
}

void SetRoleLv(int level) {
    if (level < 1 || level > 65535) return;             // no role has it, whatever a server says
    int before = std::exchange(home().RoleLv, level), &told = home<ToldLevel>().level;
    if (!before || level < told) told = level;          // what is lost and won again is told again
    if (level > told) afterBattle(tellLevel);
}

void roleInfo(Feature& f) {
    f.atEntry<RoleInfo>();
    f.on<RoleInfo>(OnRequestRoleInfo);
    f.on<RoleInfoChange>(OnCallRoleInfoChange);
    f.on<DeathLostExp>(OnDeathLostExp);
    f.door("RoleRename", [](auto& name) { net().ask<Rename>({name}, [](auto&) {}); });
    f.on<Rename>([](auto& renamed) {
        home().RoleName = renamed.name;
        AskForBag();
        Msg({"改名成功", "Renamed"});
    });
    f.practice<RoleInfo>([](auto& asked, Role& role) { return roleInfo(asked, role); });
    f.practice<Rename>(renamed);
}
