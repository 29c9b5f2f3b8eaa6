// What can become of a child that has come of age: another faction, skills, stars, demon spirit, new aptitudes.
#include "common/gate.hpp"
#include "companions/pet_deeds.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "home/kids.hpp"
#include "items/bag.hpp"
#include "ui/dialogs.hpp"

#include <algorithm>

namespace {
bool knows(const HomeKid& kid, int skill) { return std::ranges::count(kid.skillList, skill) > 0; }
void askAgain(const std::string& uuid) { net().ask<KidOrder>({KidOrder::check, 0, uuid}, Wait::quiet); }
}

Routine ChangeKidsFaction(HomeKid kid) {
    Talk talk{{"转换门派需要1个门派转换卡，请选择要转换的门派", "Another faction takes 1 Faction Change Card. Which one?"}};
    std::vector<int> others;
    for (int faction = 1; faction <= 5; ++faction)
        if (faction != kid.faction) others.push_back(faction), talk.options.push_back({factions[faction - 1].name});
    int chosen = others[size_t(co_await CreateDialog(talk))];
    auto& [name, first, second] = factions[chosen - 1];
    Text how = kid.knowsSecond ? Text{"，", ", "} : Text{"，使用门派辅导手册后可学得技能", ", and by a Tutoring Manual "};
    co_await UseItemPasswordSure(Text{"加入{0}门派可学得技能{1}{2}{3}，你确定要加入此门派吗？", "{0} teaches {1}{2}{3}. Join it?"}(name, first, how, second));
    co_await net().ask<KidOrder>({KidOrder::changeGroup, u8(chosen), kid.uuid});
    AskForBag();
    Msg({"转换门派成功", "Its faction has changed"});
}

Routine SwapAptitudes(HomeKid kid) {
    struct Pair { Text name, question; };
    static const Pair pairs[] = {
        {{"灵力资质与血气资质", "Magic & HP"}, {"你确定要交换该子女的初始灵力资质和血气资质吗？", "Swap the first magic and HP aptitudes?"}},
        {{"灵力资质与速度资质", "Magic & Speed"}, {"你确定要交换该子女的初始灵力资质和速度资质吗？", "Swap the first magic and speed aptitudes?"}},
        {{"血气资质与速度资质", "HP & Speed"}, {"你确定要交换该子女的初始血气资质和速度资质吗？", "Swap the first HP and speed aptitudes?"}},
    };
    Talk talk{{"交换子女初始资质需要1个子女换骨丹（仙石商店购买获得），交换后当前资质不会变化，重置资质时将按照交换后的初始资质来生成当前资质，请选择要交换的资质",
        "Swapping two aptitudes takes 1 Bone Pill. It shows when they are renewed the next time. Which two?"}};
    for (auto& pair : pairs) talk.options.push_back({pair.name});
    int chosen = co_await CreateDialog(talk);
    co_await UseItemPasswordSure(pairs[chosen].question);
    co_await net().ask<KidOrder>({KidOrder::changeZizhi, u8(chosen + 1), kid.uuid});
    AskForBag();
    Msg({"转换资质成功", "Aptitudes swapped"});
}

Routine TeachKid(HomeKid kid) {
    struct Lesson { Text name; int skill, other; KidOrder::Deed deed; u8 what; int item; };
    const Lesson lessons[] = {
        {{"门派辅助技能", "Faction Support Skill"}, SecondSkill(kid.faction), 0, KidOrder::skill, 0, tutoringManual},
        {{"神功·绝处逢生", "Divine Art: Survival"}, survival, revival, KidOrder::artOfSurvival, 0, bookOfSurvival},
        {{"神功·起死回生", "Divine Art: Revival"}, revival, survival, KidOrder::artOfRevival, 1, bookOfRevival},
    };
    Talk talk{{"请选择要学习的技能", "Which skill?"}};
    for (auto& lesson : lessons) talk.options.push_back({lesson.name});
    auto lesson = lessons[co_await CreateDialog(talk)];
    if (knows(kid, lesson.skill)) co_await Refuse({"该子女已经学会此技能了", "It knows this skill already."});
    Text replaces = lesson.other && knows(kid, lesson.other) ? Text{"，学习后将会替换已经学习的{0}", ", will replace {0}"}(GetSkillName(lesson.other)) : Text();
    Text thing = items[lesson.item].name + (lesson.other ? Text{"", " Book"} : Text());
    co_await CreateMakeSure(Text{"{0}，{1}，学习此技能需要1个{2}{3}，你确定要继续吗？", "{0}, {1}. Learning it takes 1 {2}{3}. Go on?"}(
        GetSkillName(lesson.skill), GetSkillDec(lesson.skill), thing, replaces));
    co_await net().ask<KidOrder>({lesson.deed, lesson.what, kid.uuid});
    AskForBag();
    Msg({"学习技能成功", "Learned"});
}

// As pets do it

namespace {
const Kin child{{"子女", "Child"}, {"改名成功", "Renamed"}, [](auto& uuid) -> HomePet* { return KnownKid(uuid); }, [](auto&) { return int(jadeFruit); }, false, askAgain};
}
Routine RenameKid(HomeKid kid) { return Rename(kid, &child); }
Routine RaiseKidsStar(HomeKid kid) { return AddStarTo(kid, &child); }
Routine RaiseKidsSpirit(HomeKid kid) { return RaiseSpiritOf(kid, &child); }
Routine ResetKidsSpirit(HomeKid kid) { return ResetSpiritOf(kid, &child); }

// New aptitudes: they are drawn first, and then kept or not.

namespace {
enum Step : u8 { opens = 1, draws, accepts };

Answer<TurnYoungPet::Reply> ask(const std::string& uuid, Step how) {
    return AskFor<TurnYoungPet>({uuid, how}, [=](HomePet& kid, auto& now) {
        auto& pending = home<Kids>().draws[uuid];
        std::array<i64, 3> fresh{now.lingliGiftMax, now.xueqiGiftMax, now.speedGiftMax};
        if (how == opens) pending.inborn = {now.lingliGift, now.xueqiGift, now.speedGift};
        pending.drawn = how == accepts ? std::array<i64, 3>() : fresh;
        if (how != accepts) return;
        kid.xueqi = now.xueqi, kid.zhenqi = now.zhenqi, kid.lingli = u16(now.lingli), kid.speed = u16(now.speed), kid.power = now.power;
        for (size_t i = 0; i < 3; ++i) kid.*aptitudes[i].now = u16(fresh[i] + starsGift * kid.star);
    }, KnownKid);
}
}

Routine OpenDraw(std::string uuid) { co_await ask(uuid, opens); }

Routine DrawAptitudesAnew(HomeKid kid) {
    co_await UseItemPasswordSure({"重新生成子女资质需要一个羊脂果，确定要继续吗？", "Renew the aptitudes with 1 Jade Fruit?"});
    auto now = co_await ask(kid.uuid, draws);
    home<Bag>().SetBagItemNum({{"", now.pill, now.free, now.limited}});
    Msg({"重置成功，向左查看资质变化，保存资质后生效", "New aptitudes. Go left to hear them; they only count once saved"});
    auto& [inborn, drawn] = home<Kids>().draws[kid.uuid];
    int high = 0;
    for (size_t i = 0; i < 3; ++i) high += 100 * drawn[i] >= 108 * inborn[i];
    co_await PlayBonusSound(high);
}
Routine KeepDrawnAptitudes(HomeKid kid) {
    if (!home<Kids>().draws[kid.uuid].drawn[0]) co_await Refuse({"请先重置资质", "Renew the aptitudes first"});
    co_await UseItemPasswordSure({"你确定要使用新的资质替换老的资质吗？", "Replace the old aptitudes by the new ones?"});
    co_await ask(kid.uuid, accepts);
    Msg({"保存成功", "Saved"});
}
