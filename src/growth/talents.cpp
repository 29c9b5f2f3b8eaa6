// Talents: of each level one is active. Two special ones are drawn, and drawn anew.
#include "growth/talents.hpp"

#include "common/gate.hpp"
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "core/chance.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/skill_layer.hpp"
#include "items/bag.hpp"
#include "items/gear.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"
#include "ui/list.hpp"

namespace {
constexpr int schoolsOwn = 200;                         // and the school's number
constexpr int pill = 12412, book = 12413;

struct TalentList {
    static constexpr int id = 3071;
    struct Request {};
    struct Reply { Bytes active, learnt; u8 special1, drawn1, special2, drawn2; };
};
struct ChangeTalent {                                   // learnt by its number; a special place has 101 or 102, 10 more draws anew, 20 more takes that
    static constexpr int id = 3072;
    struct Request { u8 talent; };
    struct Reply { u8 talent; };
};
struct ActivateTalent {
    static constexpr int id = 3073;
    struct Request { u8 talent; };
    struct Reply { u8 talent, removed; };
};
constexpr int firstPlace = 101, toDraw = 10, toTake = 20;
bool isSpecial(int talent) { return talent >= firstPlace; }            // or the place for one

std::vector<int> all(auto fits) {
    std::vector<int> found;
    for (auto& talent : talents.all())
        if (fits(talent)) found.push_back(talent.id);
    return found;
}

// What it costs

Text listed(int count, int books) {                     // for a row
    Text more = books ? Text{"，行军策{0}个", ", {0} Strategy Book{s}"}(books) : Text();
    return Text{"天赋丹{0}个", "{0} Talent Pill{s}"}(count) + more;
}
Text pills(int count, int books) {                      // for a question
    Text more = books ? Text{"，{0}个行军策", " and {0} Strategy Book{s}"}(books) : Text();
    return Text{"{0}个天赋丹", "{0} Talent Pill{s}"}(count) + more;
}
Text toLearn(int talent) { return pills(talents[talent].pills, talents[talent].books); }
Text toChange(int talent) { return pills(talents[talent].switchPills, talents[talent].switchBooks); }

// Asks the server for a change of what was meant, whatever is shown by then.
Answer<bool> change(int talent, std::function<void(int now)> store) {
    return net().ask<ChangeTalent>({u8(talent)}, [store](auto& now) {
        store(now.talent);
        AskForBag();
    });
}

// The school's

Routine learn(int talent) {
    co_await CreateMakeSure(Text{"领悟此天赋需要{0}，你确定要继续吗？", "Learn this talent for {0}?"}(toLearn(talent)));
    co_await change(talent, [](int now) {
        if (!home<Talents>().isLearnt(now)) home<Talents>().learnt.push_back(u8(now));
    });
    Msg(Text{"你领悟了{0}", "You learned {0}"}(talents[talent].name));
}

Routine activate(int talent) {
    if (home<Talents>().rival(talent))
        co_await UseItemPasswordSure(Text{"你已经激活了同等级其他天赋，切换激活此天赋后会卸下同等级其他天赋，切换需要{0}，你确定要继续吗？",
            "It replaces the other talent of this level for {0}. Switch?"}(toChange(talent)));
    else co_await CreateMakeSure({"你确定要激活此天赋吗？", "Activate this talent?"});
    co_await net().ask<ActivateTalent>({u8(talent)});
    Msg(Text{"{0}已激活", "{0} is active"}(talents[talent].name));
}

Text say(int talent) {
    auto& mine = home<Talents>();
    auto& is = talents[talent];
    Text state;
    if (!mine.isLearnt(talent))
        state = is.level > home().RoleLv ? Text{"，领悟需要角色等级{0}", ", requires role level {0}"}(is.level)
                                         : Text{"，领悟需要{0}，点击领悟", ", learning it takes {0}, click to learn"}(listed(is.pills, is.books));
    else if (!mine.isActive(talent))
        state = (mine.rival(talent) ? Text{"，切换激活需要{0}", ", switching to it takes {0}"}(listed(is.switchPills, is.switchBooks)) : Text()) + Text{"，点击激活", ", click to activate"};
    return Text{"{0}，{1}级天赋，{2}{3}", "{0}, level {1} talent, {2}{3}"}(is.name, is.level, is.about, state);
}

Routine press(int talent) {
    auto& mine = home<Talents>();
    if (mine.isActive(talent)) co_return PlayTextSound(say(talent));
    if (mine.isLearnt(talent)) co_return co_await activate(talent);
    if (int level = talents[talent].level; level > home().RoleLv)
        co_await Refuse(Text{"领悟需要角色等级{0}", "Requires role level {0}"}(level));
    co_await learn(talent);
}

// The two special places

Talents::Special& at(int place) { return home<Talents>().special[size_t(place)]; }
bool hasTalent(int place) { return at(place).talent; }
Text describe(int talent) { return Text{"{0}，{1}", "{0}, {1}"}(talents[talent].name, talents[talent].about); }
int opens(int place) { return talents[firstPlace + place].level; }

Text sayPlace(int place) {
    if (hasTalent(place)) return Text{"特殊天赋{0}{1}", "Special Talent {0} {1}"}(place + 1, describe(at(place).talent));
    if (home().RoleLv < opens(place)) return Text{"特殊天赋{0}未领悟，{1}级可领悟", "Special Talent {0} not learned, unlocks at level {1}"}(place + 1, opens(place));
    return Text{"特殊天赋{0}未领悟，点击领悟", "Special Talent {0} not learned, click to learn"}(place + 1);
}

Routine learnPlace(int place) {
    if (hasTalent(place)) co_return;                    // pressed, it opens
    if (home().RoleLv < opens(place)) co_return PlayTextSound(sayPlace(place));
    co_await CreateMakeSure(Text{"领悟此天赋需要{0}，你确定要继续吗？", "Learn this talent for {0}?"}(toLearn(firstPlace + place)));
    co_await change(firstPlace + place, [place](int now) { at(place).talent = now; });
    Msg(Text{"你领悟了{0}", "You learned {0}"}(talents[at(place).talent].name));
}
Routine draw(int place) {
    co_await UseItemPasswordSure(Text{"重置天赋会从特殊天赋池中随机抽取天赋，替换后才会生效，重置需要{0}，你确定要继续吗？",
        "Draw another one for {0}? It only counts once you take it"}(toChange(firstPlace + place)));
    co_await change(firstPlace + place + toDraw, [place](int now) { at(place).drawn = now; });
    Msg(Text{"你领悟了{0}，替换后生效", "You drew {0}. It counts once you take it"}(talents[at(place).drawn].name));
}
Routine take(int place) {
    co_await UseItemPasswordSure({"你确定要使用重置后的天赋替换原天赋吗", "Take the new talent in place of the old one?"});
    co_await change(firstPlace + place + toTake, [place](int) { at(place) = {at(place).drawn}; });
    Msg({"替换成功", "Replaced"});
}
Text drawn(int place) {
    return at(place).drawn ? Text{"重置后天赋{0}", "New talent {0}"}(describe(at(place).drawn)) : Text{"还未重置天赋", "Draw another one first"};
}

// The practice world

struct TalentEffect { int id, hp, mp, magic, attack, defense, speed, hit, dodge, critical, toughness, seals, steadiness; };
Table<TalentEffect> talentEffects{"TalentEffect", {"ID", "HP", "MP", "Mana", "Attack", "Defense", "Speed", "Hit", "Dodge", "Crit", "Toughness", "Seal", "Ward"}};

const Share<Role> figures{[](const Role& role, Strength& sum) {
    int school = GetSchool(role.kind);
    auto& known = role.get<Talents>();
    std::vector<int> working{schoolsOwn + school, known.special[0].talent, known.special[1].talent};
    std::ranges::copy_if(known.active, std::back_inserter(working), [school](int talent) { return talents[talent].school == school; });
    for (auto& piece : role.get<Gear>().of(ownGear)) working.push_back(piece.talent);
    for (int talent : working) {
        auto& adds = talentEffects[talent];
        sum.percent.HP += adds.hp, sum.percent.MP += adds.mp, sum.percent.Dexterity += adds.magic;
        sum.percent.Attack += adds.attack, sum.percent.Defense += adds.defense, sum.percent.Speed += adds.speed;
        sum.Hit += i16(adds.hit), sum.Dodge += i16(adds.dodge), sum.Crit += i16(adds.critical), sum.Toughness += i16(adds.toughness);
        sum.FengQiang += i16(adds.seals), sum.FengKang += i16(adds.steadiness);
    }
}};

void pay(Role& role, int pills, int books) { Spend(role, 0, {{pill, pills}, {book, books}}); }

int drawFor(const Talents& known) {
    auto pool = SpecialTalents();
    std::erase_if(pool, [&](int talent) {
        return std::ranges::any_of(known.special, [talent](auto& place) { return place.talent == talent || place.drawn == talent; });
    });
    return pool[size_t(Any(int(pool.size())))];
}

ChangeTalent::Reply changed(const ChangeTalent::Request& asked, Role& role) {
    auto& known = role.get<Talents>();
    int talent = asked.talent, step = isSpecial(talent) ? (talent - firstPlace) / 10 * 10 : 0, place = talent - firstPlace - step;
    auto& cost = talents[talent - step];
    bool isPlace = place == 0 || place == 1;
    if (isSpecial(talent) ? !isPlace || step > toTake : cost.school != GetSchool(role.kind)) throw Refusal{{"没有这个天赋", "There is no such talent"}};
    if (role.level < cost.level) throw Refusal{Text{"领悟需要角色等级{0}", "Requires role level {0}"}(cost.level)};

    if (!isSpecial(talent)) {
        if (known.isLearnt(talent)) throw Refusal{{"你已经领悟了这个天赋", "You know this talent already"}};
        pay(role, cost.pills, cost.books);
        known.learnt.push_back(asked.talent);
        return {asked.talent};
    }
    auto& special = known.special[size_t(place)];
    if (!step == !!special.talent) throw Refusal{{"你已经领悟了这个天赋", "You know this talent already"}};
    if (step == toTake) {
        if (!special.drawn) throw Refusal{{"还未重置天赋", "Draw another one first"}};
        special = {special.drawn};
    } else {
        pay(role, step ? cost.switchPills : cost.pills, step ? cost.switchBooks : cost.books);
        (step ? special.drawn : special.talent) = drawFor(known);
    }
    TellRoleInfo(role);
    return {u8(step == toDraw ? special.drawn : special.talent)};
}

ActivateTalent::Reply activated(const ActivateTalent::Request& asked, Role& role) {
    auto& known = role.get<Talents>();
    if (!known.isLearnt(asked.talent)) throw Refusal{{"你还没有领悟这个天赋", "You haven't learned this talent yet"}};
    if (known.isActive(asked.talent)) throw Refusal{{"这个天赋已激活", "This talent is active already"}};
    int rival = known.rival(asked.talent);
    if (rival) pay(role, talents[asked.talent].switchPills, talents[asked.talent].switchBooks);
    std::erase(known.active, u8(rival));
    known.active.push_back(asked.talent);
    TellRoleInfo(role);
    return {asked.talent, u8(rival)};
}
}

int Talents::rival(int talent) const {
    auto& wanted = talents[talent];
    auto found = std::ranges::find_if(active, [&](int other) { return other != talent && talents[other].level == wanted.level && talents[other].school == wanted.school; });
    return found == active.end() ? 0 : *found;
}

std::vector<int> TalentsOf(int school) {
    return all([school](auto& talent) { return !isSpecial(talent.id) && (!talent.school || talent.school == school); });
}
std::vector<int> SpecialTalents() {
    return all([](auto& talent) { return isSpecial(talent.id) && talent.id < schoolsOwn; });
}
Text SchoolTalent(int school) { return Text{"门派天资：{0}", "Faction Talent: {0}"}(describe(schoolsOwn + school)); }

void AddTalents(ScreenElement& screen) {
    auto school = [] { return GetSchool(home().myRole); };
    auto& tab = screen.Plain({"天赋技能", "Talent Skills"}).Detail({"查看天赋技能", "View Talent Skills"});
    tab.Plain([school] { return SchoolTalent(school()); });
    tab.List({"门派天赋", "Faction Talent"}, [school] { return TalentsOf(school()); }, std::identity(), say, press)
        .Detail({"查看门派招式天赋详细信息，同等级天赋只能选择激活其一，激活后天赋才会生效",
            "Of each level, one talent can be active"});
    for (int place : {0, 1}) {
        auto isLearnt = [place] { return hasTalent(place); };
        auto& talent = tab.Plain([place] { return sayPlace(place); }, [place] { return learnPlace(place); }).Anew();
        talent.Button({"重置", "Reset"}, [place] { return draw(place); }).When(isLearnt);
        talent.Plain([place] { return drawn(place); }).When(isLearnt);
        talent.Button({"替换", "Replace"}, [place] { return take(place); }).When(isLearnt).Enabled([place] { return at(place).drawn != 0; });
    }
    tab.Button({"查看特殊天赋池", "View Special Talent Pool"}, [] { open("TalentList"); });
}

void talentTab(Feature& f) {
    f.besideScreen<TalentList>("Skill");
    f.on<TalentList>([](auto& now) {
        home<Talents>() = {now.learnt, now.active, {{{now.special1, now.drawn1}, {now.special2, now.drawn2}}}};
    });
    f.on<ActivateTalent>([](auto& now) {
        auto& active = home<Talents>().active;
        std::erase(active, now.removed);
        if (!std::ranges::count(active, now.talent)) active.push_back(now.talent);
        AskForBag();
    });
    f.practice<TalentList>([](auto&, Role& role) {
        auto& [learnt, active, special] = role.get<Talents>();
        return TalentList::Reply{active, learnt, u8(special[0].talent), u8(special[0].drawn), u8(special[1].talent), u8(special[1].drawn)};
    });
    f.practice<ChangeTalent>(changed);
    f.practice<ActivateTalent>(activated);
}
