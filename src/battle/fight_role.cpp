#include "battle/fight_role.hpp"

#include "core/prefs.hpp"
#include "data/tables.hpp"

#include <algorithm>

namespace {
// A name may be coded: "%m5" is a monster, "%b1,Bao" a pet and "%g2," a partner, with or without a name of its own.
Text decoded(const std::string& sent) {
    std::string code = sent.substr(0, 2), rest = sent.size() > 2 ? sent.substr(2) : "";
    if (code == "%m") {
        auto id = wholeNumber(rest);
        return id ? monsters[*id].name : sent;
    }
    size_t comma = rest.find(',');
    if ((code != "%b" && code != "%g") || comma == rest.npos) return sent;
    auto id = wholeNumber(rest.substr(0, comma));
    Text kind = !id ? sent : code == "%b" ? pets[*id].name : partners[*id].name, given = rest.substr(comma + 1);
    if (given.empty() || given.str() == kind.str()) return kind;
    return prefs().IsShowRealName ? Text("{0}({1})")(given, kind) : given;
}

int percent(i32 now, i32 most) { return most > 0 ? int(std::clamp<i64>(i64(now) * 100 / most, 0, 100)) : 0; }

const Text schools[] = {{"玉虚，", "Yuxu, "}, {"月华，", "Yuehua, "}, {"潮音，", "Chaoyin, "}, {"火云，", "Huoyun, "}, {"无尘，", "Wuchen, "}};
}

FightRole::FightRole(const RolePack& pack)
    : posId(pack.posId), type(pack.type), modelId(pack.modelId.empty() ? "1" : pack.modelId), roleName(decoded(pack.name)), at(FieldPos(posId)) {
    if (type == RolePack::ownPet || type == RolePack::ownKid || type == RolePack::otherPet) {
        auto parts = split(modelId, "_");
        modelId = parts[0];
        if (parts.size() > 1) uuid = parts[1];
    }
    Update(pack);
    mpInited = curMp > 0;
}

void FightRole::Update(const RolePack& pack) {
    maxHp = pack.maxHp, curHp = pack.curHp;
    maxMp = pack.maxMp, curMp = pack.curMp;
    curEp = pack.curEp;
}

bool FightRole::isStill(const FightRole& sent) const {
    bool hasRisen = curHp < 1 && sent.curHp > 0;        // no monster does
    return roleName == sent.roleName && uuid == sent.uuid && (!hasRisen || isRole() || !uuid.empty());
}

bool FightRole::isRole() const { return wholeNumber(modelId).value_or(99) < 11; }
const Model& FightRole::body() const { return models[wholeNumber(modelId).value_or(0)]; }
bool FightRole::HasBuff(int id) const { return std::ranges::count(buffList, id) > 0; }

Text FightRole::CurHpPercent(bool isEnemy) const {
    Text hp = curHp < 1 ? Text{"阵亡", "Died"} : Text{"百分之{0}", "{0}%"}(std::max(1, percent(curHp, maxHp)));
    if (isEnemy) return hp;
    return hp + Text{"，真气百分之{0}，斗气{1}", ", MP {0}%, rage {1}"}(percent(curMp, maxMp), curEp);
}

Text FightRole::ReadAllBuff() const {
    Text all;
    for (int id : buffList)
        if (Text name = GetBuffName(id, prefs().IsShowBuffDes); !name.empty()) all += ", " + name;
    return all;
}

Text FightRole::School() const { return isRole() ? schools[std::max(0, *wholeNumber(modelId) - 1) / 2] : KidMenpai; }

void FightRole::ShowSchool(int skill) {                 // 120101 and 120102 are of the first, 120111 and 120112 of the second
    int school = skill / 10 - 12010, which = skill % 10;
    bool isKids = type == RolePack::otherPet && (modelId == "401" || modelId == "402");
    if (isKids && KidMenpai.empty() && skill > 120100 && school < 5 && (which == 1 || which == 2)) KidMenpai = schools[school];
}

Place FieldPos(int posId) {
    float depth = posId % 12 < 6 ? 2 : 4;               // pets stand in front
    return {2 * float(posId % 6 - 2), isOurs(posId) ? -depth : depth};
}

Text GetTtsPos(int posId) { return isOurs(posId) ? Text{"我{0}", "Our {0}"}(posId + 1) : Text{"敌{0}", "Enemy {0}"}(posId - 11); }

Text GetBuffName(int id, bool withAbout) {
    if (!buffs.has(id)) return {};                      // nobody knows what it does
    auto& buff = buffs[id];
    return withAbout && !buff.about.empty() ? Text("{0}: {1}")(buff.name, buff.about) : buff.name;
}
