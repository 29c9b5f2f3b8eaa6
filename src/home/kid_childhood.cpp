// How a child grows up: its name, its meals, its days, and the day on which it comes of age.
#include "common/gate.hpp"
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "home/kids.hpp"
#include "ui/dialogs.hpp"

#include <algorithm>

// clang-format off
const Faction factions[5] = {
    {{"玉虚山", "Yuxu Mountain"}, {"两仪剑煞（金系，单体攻击两次）", "Dual Sword Evil, metal, hits one enemy twice"}, {"玄冰镜（水系，单体攻击吸血）", "Ice Mirror, water, drains one enemy"}},
    {{"月华林", "Yuehua Forest"}, {"生命绽放（木系，单体持续治疗）", "Life Bloom, wood, heals one ally round by round"}, {"幽冥鬼火（火系，单体攻击中毒）", "Nether Fire, fire, poisons one enemy"}},
    {{"潮音湖", "Chaoyin Lake"}, {"复苏之雨（水系，群体持续治疗）", "Revival Rain, water, heals many round by round"}, {"傍花拂柳（木系，单体治疗）", "Willow Brush, wood, heals one ally"}},
    {{"火云山", "Huoyun Mountain"}, {"流星火雨（火系，群体攻击）", "Meteor Fire, fire, hits many"}, {"崩裂（土系，单体攻击破防）", "Landslide, earth, hits one enemy and breaks its defense"}},
    {{"无尘洞", "Wuchen Cave"}, {"画地为牢（土系，单体封印）", "Earth Prison, earth, seals one enemy"}, {"晃仙（金系，单体混乱）", "Dazzle Immortal, metal, dazes one enemy"}},
};
// clang-format on

Routine FollowOrRest(HomeKid kid) {
    auto now = co_await net().ask<KidOrder>({u8(kid.isBattle ? KidOrder::unfollow : KidOrder::follow), 0, kid.uuid});
    Msg(now.kid.isBattle ? Text{"{0}已携带出游，在战斗中宠物未上阵时使用防御指令可召唤出阵", "{0} is following. Defend when no pet is in battle to summon them."}(kid.name())
                         : Text{"{0}已放回家中", "{0} is resting at home."}(kid.name()));
}

Routine ChangeKidsGender(HomeKid kid) {
    co_await UseItemPasswordSure({"修改性别需要花费1个天青丹，确定修改性别吗？", "Change the gender for 1 Azure Pill?"});
    co_await AskFor<ChangeGender>({kid.uuid}, [](HomePet& kid, auto& now) { kid.id = now.kind; }, KnownKid);
    Msg({"子女改变性别成功", "Changed"});
}

Routine FeedKid(HomeKid kid) {
    Talk talk{{"请选择喂食的食物", "Choose what to feed"}};
    for (int food = 0; food < 3; ++food) talk.options.push_back({items[firstMeal + food].name});
    int food = co_await CreateDialog(talk);
    int left = std::max(0, mostMeals - kid.*meals[food]);
    co_await CreateMakeSure(Text{"喂食{0}可增加子女100点{1}资质，最多可喂20次，还可喂{0}{2}次，你确定要继续吗？",
        "{0} adds 100 {1} aptitude, 20 times at most. {2} more time{s}. Go on?"}(items[firstMeal + food].name, aptitudes[food].name, left));
    if (!left) co_await Refuse({"不能再喂养此食品了", "The child has had enough of that"});
    co_await AskFor<FeedPet>({kid.uuid, food, FeedPet::lifespan, 1}, [food](HomeKid& kid, auto& now) {
        kid.*aptitudes[food].now = u16(now.now);
        ++(kid.*meals[food]);
    }, KnownKid);
    Msg({"喂养成功", "Fed"});
}

Routine SpendTheDay(HomeKid kid, KidOrder::Deed how) {
    struct Way { Text name, done; const char* sound; };
    static const Way ways[] = {
        {{"学习", "Study"}, {"学习成功", "Studied"}, "Sound/Game/study"},
        {{"锻炼", "Exercise"}, {"锻炼成功", "Exercised"}, "Sound/Game/practice"},
        {{"玩耍", "Play"}, {"玩耍成功", "Played"}, "Sound/Game/play"},
    };
    auto& way = ways[how];
    co_await CreateMakeSure(Text{"每日只能选择学习、锻炼、玩耍中的一种互动操作1次，互动10次后子女可举办成年礼参与战斗，当前还可互动{0}次，{1}1次可增加子女100点{2}资质，你确定要选择{1}吗？",
        "One thing a day: study, exercise or play. After ten, your child can come of age, {0} to go. {1} adds 100 {2} aptitude. {1}?"}(kid.daysLeft, way.name, aptitudes[how].name));
    if (!kid.daysLeft) co_await Refuse({"不能再进行互动操作了", "You can't do that anymore"});
    co_await net().ask<KidOrder>({how, 0, kid.uuid});
    Msg(way.done);
    PlayAudio(way.sound, {.voice = true});
}

Routine ComeOfAge(HomeKid kid) {
    Talk talk{{"成年后，子女资质将在当前资质上下百分之10波动，之后可通过刷新资质来重新生成资质。请选择要加入的门派", "Grown up, each aptitude may change by up to 10%. It can be renewed later. Which faction?"}};
    for (auto& faction : factions) talk.options.push_back({faction.name});
    int chosen = co_await CreateDialog(talk);
    auto& [name, first, second] = factions[chosen];
    co_await CreateMakeSure(Text{"加入{0}门派可学得技能{1}，使用门派辅导手册后可学得技能{2}，你确定要加入此门派吗？", "{0} teaches {1}, and by a Tutoring Manual {2}. Join it?"}(name, first, second));
    if (std::ranges::any_of(meals, [&](auto meal) { return kid.*meal < mostMeals; }))
        co_await CreateMakeSure({"该子女还可以继续喂养以提升更多资质，你确定现在就要举办成年礼吗？成年后无法再通过喂食提升资质。",
            "Your child can still be fed for more aptitude, but not once grown up. Hold the ceremony now?"});
    co_await net().ask<KidOrder>({KidOrder::chooseGroup, u8(chosen + 1), kid.uuid});
    Msg({"恭喜你的子女已经成年，可以携带出游，在战斗中宠物未上阵时通过防御指令召唤子女",
        "Your child has come of age and can travel with you. Defend while no pet is in battle, and they step in"});
}

Routine Disown(HomeKid kid) {
    std::string password = co_await UseItemPasswordSure(Text{"子女无法过继给其他玩家角色，确认过继子女<color=yellow>{0}</color>给系统吗？过继后子女将无法找回，相当于宠物放生。",
        "Give <color=yellow>{0}</color> up? Nobody can bring the child back."}(kid.name()));
    co_await CreateMakeSure(Text{"您真的确认要过继子女<color=yellow>{0}</color>给系统吗？", "Really give up <color=yellow>{0}</color>?"}(kid.name()));
    net().ask<ReleaseForPill>({kid.uuid, password}, [uuid = kid.uuid](auto&) {
        if (auto& fighting = home<Pets>().fightingKid; fighting && fighting->uuid == uuid) fighting = nullptr;
        home<Kids>().known.erase(uuid);
        Msg({"过继成功", "The child has another home now"});
    });
}
