// The mounts, and a book of all kinds.
#include "common/figures.hpp"
#include "companions/horses.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"

namespace {
Text say(const HomeHorse& horse) {
    return Text{"{0},星级{1}等级{2}，{3}", "{0}, {1} star{s}, level {2}, {3}"}(horse.name(), int(horse.StarLevel), horse.level,
        horse.isRide ? Text{"骑乘中", "Riding"} : Text{"休息中", "Resting"});
}

Text tenths(int value) { return Text(value % 10 ? "{0}.{1}" : "{0}")(value / 10, value % 10); }
Text growth(const HomeHorse& horse) {
    auto& kind = horseKinds[horse.id];
    return Text{"{0}{1}星、灵力成长{2}、血气成长{3}、真气成长{4}、速度成长{5}", "{0}, {1} star{s}. Each level adds {2} magic, {3} HP, {4} MP and {5} speed"}(
        horse.name(), int(horse.StarLevel), tenths(kind.hurtGrow), tenths(kind.hpGrow), tenths(kind.mpGrow), tenths(kind.speedGrow));
}
Text level(const HomeHorse& horse) {
    Text more = horse.StarLevel < 3 ? Text{"坐骑升星后其等级上限增加15级,", "another star allows 15 more, "} : Text();
    return Text{"当前等级{0},上限等级{1},{2}当前成长值{3},升级所需成长值{4},星级{5}", "level {0} of {1}, {2}growth {3} of {4}, {5} star{s}"}(
        horse.level, horse.most(), more, horse.exp, horseLevels[horse.level].needs, int(horse.StarLevel));
}

// What it brings

Text pace(const HomeHorse& horse) { return paceOf(horse.id, horse.StarLevel); }
const Figure<HomeHorse> stats[] = {
    {{"坐骑属性", "Mount figures"}, {}},
    {{"移动速度{0}", "Walking speed {0}"}, {pace}},
    {{"增加灵力{0}", "{0} magic"}, {&HomeHorse::lingli}},
    {{"增加血气上限{0}", "{0} more HP"}, {&HomeHorse::xueqi}},
    {{"增加真气上限{0}", "{0} more MP"}, {&HomeHorse::zhenqi}},
    {{"增加速度{0}", "{0} more speed"}, {&HomeHorse::speed}},
    {{"增加闪避{0}", "{0} more dodge"}, {&HomeHorse::horseDodge}},
    {{"增加命中0", "0 more accuracy"}, {}},             // no kind adds any
    {{"增加暴击概率{0}", "{0} more critical"}, {&HomeHorse::horseCrit}},
    {{"五行属性", "Five elements"}, {}},
    {{"金系强化{0}", "Metal strength {0}"}, {&HomeHorse::jin}},
    {{"木系强化{0}", "Wood strength {0}"}, {&HomeHorse::mu}},
    {{"水系强化{0}", "Water strength {0}"}, {&HomeHorse::shui}},
    {{"火系强化{0}", "Fire strength {0}"}, {&HomeHorse::huo}},
    {{"土系强化{0}", "Earth strength {0}"}, {&HomeHorse::tu}},
    {{"气魄{0}", "Boldness {0}"}, {&HomeHorse::boldness}},
};
Text figures(const HomeHorse& horse) {
    Text all;
    for (auto& figure : stats) all += figure(horse) + Text{"、", ", "};
    return all + Text{"确定可进入详细朗读", "click to hear them one by one"};
}

struct Slot { int place, skill; Text state; };
std::vector<Slot> slots(const HomeHorse& horse) {
    std::vector<Slot> all;
    for (int place = 0; place < 8; ++place) {
        Text state = !isOpen(place, horse.StarLevel) ? Text{"，未解锁", ", locked"} : hasLearnt(horse, place) ? Text() : Text{"，未领悟", ", not learned"};
        all.push_back({place, skillsOf(horse.id)[size_t(place)], Text{"，{0}星", ", {0} star{s}"}(opensWith(place)) + state});
    }
    return all;
}
Text saySlot(const Slot& slot) {
    auto& skill = horseSkills[slot.skill];
    if (skill.name.empty()) return {"技能为空", "No skill here yet"};
    return Text{"天赋技能{0}，{1}{2}，{3}", "Talent Skill {0}, {1}{2}, {3}"}(slot.place + 1, skill.name, slot.state, skill.about);
}

Text none() {                                           // and who gives one away, as far as that is known
    if (!IsPracticeWorld()) return {"你没有任何坐骑", "You have no mount yet"};
    Text from = home().RoleLv < groomsLevel ? Text{"，{0}级起", ", from level {0} on"}(groomsLevel) : Text();
    return Text{"你没有任何坐骑。主城的{0}送第一匹{1}", "You have no mount yet. The {0} in the main city gives you your first{1}"}(npcs[groom].name, from);
}

class HorseLayer : public GameBase {
public:
    HorseLayer() {
        finishSound = "Sound/UI/Horse";
        auto mine = []() -> auto& { return home<Stable>().HorseList; };
        auto horse = elements.List({"坐骑", "Mount"}, mine, &HomeHorse::uuid, say);
        horse->When([mine] { return !mine().empty(); });
        horse.Plain(growth);
        horse.Plain(level);
        horse.List({"坐骑技能列表共{0}项", "Mount skills, {0} items"}, slots, &Slot::place, saySlot, [](const Slot& slot) { PlayTextSound(saySlot(slot)); })
            .Anew().Detail({"坐骑技能信息详情上滑进入", "Up leads to its skills"});
        AddFigures(horse.Plain(figures).Anew(), stats);
        horse.Button([](auto& horse) { return horse.isRide ? Text{"休息", "Rest"} : Text{"骑乘", "Ride"}; }, RideOrRest)
            .Detail({"坐骑骑乘和休息状态的切换", "Ride it, or let it rest"});
        horse.Button({"升星", "Raise the Stars"}, RaiseStars).Detail({"提升坐骑的星级，解锁技能栏和坐骑等级限制", "More stars open skills and higher levels"});
        horse.Button({"放生", "Release"}, ReleaseHorse).Detail({"放生坐骑", "Release the mount"});
        horse.Button({"提升", "Upgrade"}, LetGrow).Detail({"提升坐骑的属性，附加到人物属性上", "Raises what it adds to your own figures"});
        horse.Button({"领悟", "Learn a skill"}, Comprehend).Detail({"领悟坐骑技能，技能有属性加成", "Skills add to your figures"});
        horse.Button({"变魂", "New soul"}, ChangeSoul).Detail({"变换为其他坐骑，属性与技能更换", "What it can do changes, not how it looks"});
        horse.Button({"变身", "New shape"}, ChangeShape).Detail({"将外观更换为其他同级别坐骑，属性与技能不变", "How it looks and sounds changes, not what it can do"});
        elements.Plain(none).When([mine] { return mine().empty(); });
        elements.Button({"坐骑图鉴", "Mount Handbook"}, [] { open("HorseWiki"); });
    }
};

// The book

const std::vector<int> described = {4, 2, 1, 6, 5, 3, 7, 8};

struct Grows { Text words, detail; int HorseKind::*first, HorseKind::*grow; };
const Grows grows[] = {
    {{"基础血气{0}，成长血气{1}", "{0} HP, and {1} more each level"}, {"成长血气表示每次提升等级增加的血气", "What you gain in HP with each of its levels"}, &HorseKind::hp, &HorseKind::hpGrow},
    {{"基础真气{0}，成长真气{1}", "{0} MP, and {1} more each level"}, {"成长真气表示每次提升等级增加的真气", "What you gain in MP with each of its levels"}, &HorseKind::mp, &HorseKind::mpGrow},
    {{"基础灵力{0}，成长灵力{1}", "{0} magic, and {1} more each level"}, {"成长灵力表示每次提升等级增加的灵力", "What you gain in magic with each of its levels"}, &HorseKind::hurt, &HorseKind::hurtGrow},
    {{"基础速度{0}，成长速度{1}", "{0} speed, and {1} more each level"}, {"成长速度表示每次提升等级增加的速度", "What you gain in speed with each of its levels"}, &HorseKind::speed, &HorseKind::speedGrow},
};
struct Element { Text words; int HorseKind::*value; };
const Element elementsOf[] = {
    {{"金系强化{0}", "Metal strength {0}"}, &HorseKind::jin}, {{"木系强化{0}", "Wood strength {0}"}, &HorseKind::mu},
    {{"水系强化{0}", "Water strength {0}"}, &HorseKind::shui}, {{"火系强化{0}", "Fire strength {0}"}, &HorseKind::huo},
    {{"土系强化{0}", "Earth strength {0}"}, &HorseKind::tu},
};

void book(ScreenElement& elements) {
    auto kind = elements.List({"坐骑图鉴", "Mount Handbook"}, []() -> auto& { return described; }, std::identity(), [](int kind) { return horseShapes[kind].name; });
    kind.Plain([](int kind) { return Text{"坐骑名称：{0}", "{0}"}(horseShapes[kind].name); });
    kind.Plain([](int kind) { return Text{"基础移动速度{0}，成长移动速度1", "Walks at {0}, and 1 faster with each star"}(paceOf(kind, 1)); })
        .Detail({"成长移动速度表示每次提升星级增加的移动速度", "How much faster it walks with each star"});
    for (auto& each : grows)
        kind.Plain([&each](int kind) { return each.words(horseKinds[kind].*each.first, tenths(horseKinds[kind].*each.grow)); }).Detail(each.detail);
    for (auto& each : elementsOf) kind.Plain([&each](int kind) { return each.words(horseKinds[kind].*each.value); });
    kind.List({"技能列表", "Skill List"}, [](int kind) {
        std::vector<Slot> all;
        for (int skill : skillsOf(kind)) all.push_back({int(all.size()), skill, {}});
        return all;
    }, &Slot::place, saySlot, [](const Slot& slot) { PlayTextSound(saySlot(slot)); });
}
}

void horseScreens(Feature& f) {
    f.screen<HorseLayer>("HorseRiding");
    f.screen("HorseWiki", book);
}
