// What one does with mounts.
#include "common/gate.hpp"
#include "companions/horse_messages.hpp"
#include "companions/horses.hpp"
#include "companions/kinds.hpp"
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "ui/dialogs.hpp"

// What the player does

Routine RideOrRest(HomeHorse horse) {
    auto now = co_await net().ask<SelectRide>({horse.uuid});
    if (now.rides == 1) Msg({"骑乘中", "Riding"});
    else if (!now.rides) {
        PlayAudio("Sound/Surround/quxiaoqicheng");
        Msg({"休息中", "Resting"});
    }
}

Routine LetGrow(HomeHorse horse) {
    Text question = Text{"成长达到一定值时坐骑等级自动提升，坐骑等级提升后会根据成长属性不同提升相应的属性，并提升2点气魄。"
                         "是否使用星魂提升当前坐骑的成长值，每次提升需要消耗1个星魂，当前拥有星魂{0}个，确定提升请选择提升方式",
        "The more it grows, the higher its level. Each level raises what it adds to your figures, and gives 2 boldness. "
        "Use Star Souls to let it grow? Each time costs 1 Star Soul. You have {0}. Choose how often:"}(home<Bag>().GetBagItemNum(starSoul));
    int choice = co_await CreateMakeSelect(question, {{{"提升1次", "Once"}}, {{"提升10次", "10 times"}}, {{"提升100次", "100 times"}}});
    const int times[] = {1, 10, 100};
    co_await UseItemPasswordSure();
    auto now = co_await net().ask<AddHorseExp>({horse.uuid, times[choice]});
    MsgLatest(Text{"提升成功，目前等级{0}，成长值{1}", "Now level {0}, growth {1}"}(now.level, now.exp));
}

Routine RaiseStars(HomeHorse horse) {
    if (horse.StarLevel > 2) co_await Refuse({"坐骑已达到最高3星，无法继续提升星级", "It has all 3 stars already"});
    co_await UseItemPasswordSure(Text{"坐骑升星后其等级上限可增加15级，且移动速度提升至{0}，并解锁3个技能，本次升星需要消耗{1}{2}个，请问是否确定升星？",
        "One more star takes {2} {1}{s}. It raises the highest level by 15 and the speed to {0}, and opens 3 skills. Go on?"}(
        paceOf(horse.id, horse.StarLevel + 1), items[starItem(horse.id)].name, horseStars[horse.StarLevel].needs));
    auto now = co_await net().ask<AddHorseStar>({horse.uuid});
    PlayAudio("Sound/Game/shengxing");
    co_await CreateMakeSure(Text{"升星成功！当前坐骑升为{0}星坐骑，移动速度提升至{1}，等级上限增加15级，解锁3个技能栏",
        "Your mount has {0} stars now: speed {1}, 15 more levels and 3 more skills."}(now.stars, paceOf(horse.id, now.stars)));
}

Routine Comprehend(HomeHorse horse) {
    int known = int(LearntSlots(horse).size());
    if (known >= 8) co_await Refuse({"已经领悟全部技能", "It knows all skills already"});
    auto& study = horseStudies[known + 1];
    int choice = co_await CreateMakeSelect(Text{"是否使用给当前坐骑领悟技能？每次领悟需要消耗{0}个月魂，每次领悟有{1}%概率成功，是否确定要领悟？",
        "Let it learn a skill? Each try takes {0} Moon Soul{s}, with a {1}% chance."}(study.souls, study.chance / 100),
        {{{"领悟1次", "One try"}}, {{"领悟10次", "10 tries"}}});
    co_await UseItemPasswordSure();
    auto now = co_await net().ask<GraspSkill>({horse.uuid, u8(choice ? 10 : 1)});
    PlayAudio(now.skill ? "Sound/Game/EnvelopeSucess" : "Sound/Game/EnvelopeFailure");
    if (!now.skill) Msg({"很可惜,失败了", "It didn't learn anything"});
    else Msg(Text{"领悟成功，激活第{0}个技能{1}：{2}", "Learned skill {0}, {1}: {2}"}(known + 1, horseSkills[now.skill].name, horseSkills[now.skill].about));
}

// Another shape, another soul

namespace {
constexpr int anyShape = 12304;                         // what changes into whatever can be changed into

RoutineFor<int> choose(HomeHorse horse, Text words, std::function<bool(const HorseShape&)> fits) {
    Talk talk{words(horseShapes[horse.id].name, horse.name())};
    std::vector<int> all;
    for (auto& shape : horseShapes.all())
        if (shape.changeItem && fits(shape)) all.push_back(shape.id), talk.options.push_back({shape.name});
    if (all.empty()) co_await Refuse({"当前坐骑无法变身", "This mount can't change its shape"});
    co_return all[size_t(co_await CreateDialog(talk))];
}
}

Routine ChangeShape(HomeHorse horse) {
    int item = horseShapes[horse.id].changeItem;
    if (!item) co_await Refuse({"当前坐骑无法变身", "This mount can't change its shape"});
    int target = co_await choose(horse, {"当前坐骑的原身是{0}，现身是{1}，变身后仅改变坐骑外观，坐骑属性和技能不会发生变化，请选择你要变身的目标。",
        "Born as {0}, now {1}. This only changes how it looks and sounds. What shall it become?"},
        [=](auto& shape) { return shape.id != horse.model && (item == anyShape || shape.changeItem == item); });
    auto& shape = horseShapes[target];
    co_await UseItemPasswordSure(Text{"将{0}变身为{1}需要{2}个{3}，你确定要变身吗？", "Turn {0} into {1} for {2} {3}{s}?"}(
        horse.name(), shape.name, shape.changeCount, items[shape.changeItem].name));
    net().tell<SwitchModel>({horse.uuid, u8(target), SwitchModel::shape});
}

Routine ChangeSoul(HomeHorse horse) {
    int item = horseShapes[horse.id].changeItem;
    int target = co_await choose(horse, {"当前坐骑的原身是{0}，现身是{1}，变魂后会改变原身、属性和技能，如变身过则现身不会变化，请选择你要变魂的目标。",
        "Born as {0}, now {1}. A new soul changes what it can do. Whose shall it be?"},
        [=](auto& shape) { return shape.id != horse.id && shape.changeItem == item; });
    Text also = target == rarest ? Text{"和{0}", " and {0}"}(Money(Currency::immortalStones, soulStones)) : Text();
    co_await UseItemPasswordSure(Text{"将原身{0}变魂为{1}需要{2}个{3}{4}，你确定要变魂吗？", "Give {0} the soul of {1} for {2} {3}{s}{4}?"}(
        horseShapes[horse.id].name, horseShapes[target].name, soulItems(target), items[item].name, also));
    net().ask<SwitchModel>({horse.uuid, u8(target), SwitchModel::soul},
        [paid = Paying(Currency::immortalStones, target == rarest ? soulStones : 0)](auto&) { paid(); }, Wait::quiet);
}

// Parting

namespace {
void gone(const std::string& uuid) {
    std::erase_if(home<Stable>().HorseList, [&](auto& horse) { return horse.uuid == uuid; });
    if (!home<Stable>().Ridden()) home().HorseId = 0;
}
}

Routine ReleaseHorse(HomeHorse horse) {
    int stones = StonesFor(horse.id, true);
    if (!stones) co_await CreateMakeSure({"该坐骑放生后无法获得灵石，是否继续放生", "You get no Spirit Stones for this mount. Release it all the same?"});
    Text brings = stones ? Text{"并获得{0}灵石", " and get {0} Spirit Stone{s}"}(stones) : Text{"且不会获得灵石", " and get no Spirit Stones"};
    Text which = Text{"{0}({1}星{2}级){3}", "{0}, {1} star{s}, level {2},{3}"}(horse.name(), int(horse.StarLevel), horse.level, brings);
    co_await CreateMakeSure(Text{"是否确认放生当前坐骑{0}，放生后无法找回。", "Release {0}? It won't come back."}(which));
    std::string password = co_await UseItemPasswordSure(Text{"您真的确认放生当前坐骑{0}吗？", "Are you really sure you want to release {0}?"}(which));
    auto leaves = [uuid = horse.uuid](auto&) { gone(uuid); };
    if (stones) net().ask<ReleaseHorseForStones>({horse.uuid, password}, leaves);
    else net().ask<ReleaseForNothing>({horse.uuid, password}, leaves);
}

// The first one is the groom's gift

namespace {
Routine FirstMount() {
    if (home<Stable>().HorseList.empty()) co_await net().ask<HorseList>();             // it may only be on its way
    if (!home<Stable>().HorseList.empty()) co_return void(open("HorseRiding"));
    const int gifts[] = {4, 2, 1, 6, 5};
    Talk talk{{"都是好脚力，也都挑人。摸摸它们，哪一匹跟你走？", "All of them are sure of foot, and choosy. Let them smell your hand. Which one goes with you?"}};
    for (int kind : gifts) talk.options.push_back({horseShapes[kind].name});
    int kind = gifts[co_await CreateDialog(talk)];
    co_await net().ask<ExchangeHorse>({0, kind});
}
}

void horseDeeds(Feature& f) { f.door("Groom", [](auto&) { return FirstMount(); }); }
