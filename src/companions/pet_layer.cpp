// The pets: who they are, what they can do, and what can be done for them.
#include "common/figures.hpp"
#include "companions/kinds.hpp"
#include "companions/pet_deeds.hpp"
#include "companions/pet_messages.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/skills.hpp"
#include "player.hpp"

namespace {
Text say(const HomePet& pet) {
    Text state = pet.isBattle ? Text{"出战中", "Fighting"} : pet.isPracticing ? Text{"练功中", "practicing"} : Text{"未出战", "Resting"};
    return Text{"{0}、等级{1}、{2}{3}", "{0}, Level {1}, {2}{3}"}(pet.name(), pet.level, isMutated(pet.id) ? Text{"变异、", "Mutated, "} : Text(), state);
}
Text next(const HomePet& pet) {                         // what pressing the first button does
    return pet.isBattle ? Text{"休战", "Rest"} : pet.isPracticing ? Text{"停止练功", "Stop"} : Text{"出战", "Fight"};
}

// Figures

Text life(const HomePet& pet) { return pet.isImmortal() ? Text{"永生", "Immortal"} : Text("{0}")(pet.life); }
int toNext(const HomePet& pet) { return petGrowth[pet.level].exp; }

Text summary(const HomePet& pet) {
    return Text{"{0}，等级{1}，血气{2}上限{2}，真气{3}上限{3}，经验{4}升级所需经验{5}，灵力{6}，速度{7}，攻击{8}，防御{9}",
        "{0}, level {1}, HP {2}, MP {3}, experience {4} of {5}, magic {6}, speed {7}, attack {8}, defense {9}"}(
        pet.name(), pet.level, pet.xueqi, pet.zhenqi, pet.exp, toNext(pet), pet.lingli, pet.speed, pet.atk, pet.def) + Text{"，寿命{0}", ", lifespan {0}"}(life(pet));
}

Text experience(const HomePet& pet) {
    i64 need = i64(toNext(pet)) - pet.exp;
    if (need >= 0) return Text{"经验{0}，升级还需要经验{1},增加经验请按确定", "{0} experience, {1} more to the next level, click to feed it"}(pet.exp, need);
    return Text{"经验{0}，当前已经达到等级上限,当前经验已超过升级经验{1},增加经验请按确定",
        "{0} experience, no higher level is open yet, {1} beyond it, click to feed it"}(pet.exp, -need);
}
Text lifespan(const HomePet& pet) {
    return pet.isImmortal() ? life(pet) : Text{"寿命{0}增加寿命请按确定", "lifespan {0}, click to increase"}(pet.life);
}

const Figure<HomePet> growth[] = {
    {{"{0}，等级{1}", "{0}, level {1}"}, {&HomePet::name, &HomePet::level}},
    {{"{0}星，点击提升星级", "{0} star{s}, click to upgrade"}, {&HomePet::star}, {}, {}, AddStar},
    {{"改名", "Rename"}, {}, {"更改宠物名字", "Give it another name."}, {}, RenameThePet},
    {{"战斗力{0}", "power {0}"}, {&HomePet::power}},
    {{"血气{0}，血气上限{0}", "HP {0}"}, {&HomePet::xueqi}},
    {{"真气{0}，真气上限{0}", "MP {0}"}, {&HomePet::zhenqi}},
    {"{0}", {experience}, {"喂食经验丹增加宠物经验", "Experience Pills raise it."}, {}, FeedExperience},
    {{"魔灵等级{0},点击提升", "Demon Spirit level {0}, click to upgrade"}, {&HomePet::molin},
        {"使用魔灵药水提升魔灵等级", "Demon Spirit Potions raise it."}, {}, RaiseDemonSpirit},
    {{"重置魔灵等级", "Reset Demon Spirit Level"}, {}, {"重置魔灵等级到0", "Back to 0, for 70% of the potions."}, {}, ResetDemonSpirit},
    {{"灵力{0}", "magic {0}"}, {&HomePet::lingli}},
    {{"攻击{0}", "attack {0}"}, {&HomePet::atk}},
    {{"速度{0}", "Speed {0}"}, {&HomePet::speed}},
};
const Figure<HomePet> needs[] = {
    {{"防御{0}", "defense {0}"}, {&HomePet::def}},
    {"{0}", {lifespan}, {"增加宠物寿命，宠物战斗减少1点寿命，战斗中死亡减少10点寿命，神兽不用考虑寿命问题",
        "Each battle takes 1 from it, and each defeat 10. Divine beasts live forever."}, {}, FeedLife},
    {{"内丹{0}增加内丹请按确定", "core {0}, click to increase"}, {&HomePet::InnerAlchemy},
        {"增加宠物内丹，可用于领悟内丹技能，宠物每场战斗减少2点内丹，内丹为0后内丹技能不再生效",
            "Core points pay for core skills. While the core is active, each battle takes 2; at 0 the skill stops working."}, {}, FeedCore},
};

Routine trainSpeed(HomePet pet) { return TurnSpeedTraining(pet.uuid, !pet.speedDown, {"此宠物的速度指挥修炼", "this pet"}); }

// Aptitudes

Text gifts(const HomePet& pet) {
    return Text{"宠物灵力资质{0}上限{1}，宠物血气资质{2}上限{3}，宠物速度资质{4}上限{5}", "Aptitudes: magic {0} of {1}, HP {2} of {3}, speed {4} of {5}"}(
        pet.lingliGift, pet.lingliGiftMax, pet.xueqiGift, pet.xueqiGiftMax, pet.speedGift, pet.speedGiftMax);
}
void addAptitudes(const RowElement<HomePet>& group) {
    for (auto& aptitude : aptitudes)
        group.Plain([&aptitude](const HomePet& pet) {
            return Text{"宠物{0}资质{1}，上限{2}", "{0} aptitude {1}, limit {2}"}(aptitude.name, pet.*aptitude.now, pet.*aptitude.most);
        }, [&aptitude](const HomePet& pet) { PlayTextSound(aptitudeRange(aptitude.name, aptitude.from(pet), aptitude.to(pet))); });
    group.Plain({"向右选择操作", "Go right to choose what to do"});
    group.Button({"还童", "Rebirth"}, TurnYoung).Detail({"重新生成宠物资质，宠物等级不变", "New aptitudes for it. Its level stays."});
    auto better = group.Button({"提升宠物资质", "Improve Aptitude"}, {}).Anew().Detail({"提升宠物资质", "Improves one of its aptitudes."});
    for (int i = 0; i < int(std::size(aptitudes)); ++i) {
        better.Plain([i](const HomePet& pet) { return Text{"{0}、当前{1}资质{2}", "{0}, {1} aptitude {2}"}(i + 1, aptitudes[i].name, pet.*aptitudes[i].now); });
        better.Button(Text{"提升{0}资质", "Improve {0} Aptitude"}(aptitudes[i].name), [i](const HomePet& pet) { return IncreaseAptitude(pet, i); })
            .Detail(Text{"提升宠物当前{0}资质，增加宠物{0}属性", "Raises its {0}"}(aptitudes[i].name));
    }
}

// Places for skills: five talents, the core's, and two from each piece that it wears

constexpr int talentPlaces = 5, gearPlaces = 6;
Text saySkill(const HomePet& pet, int place) {
    auto at = [](const auto& all, int i) { return i < int(all.size()) ? all[size_t(i)] : 0; };
    int worn = place - talentPlaces;
    KnownSkill known = place < talentPlaces ? KnownSkill{Text{"天赋技能{0}", "Talent Skill {0}"}(place + 1), at(pet.skillList, place)}
        : !worn ? KnownSkill{{"内丹技能", "Core Skill"}, pet.InnerAlchemySkillId}
                : KnownSkill{Text{"宠物装备技能{0}", "Pet Equip Skill {0}"}(worn), at(GearSkills(home<Gear>().worn[pet.uuid]), worn - 1)};
    if (!known.skill) return worn ? Text{"技能为空", "No skill here yet"} : Text{"内丹技能为空", "No core skill yet"};
    return place < talentPlaces ? SayKnown(known) : SayWithoutCost(known);
}

Routine equip(HomePet pet) {
    co_await open("PetEquipment", pet.uuid);
    if (home<GearWork>().isDone) AskForPets(pet.uuid);
}

class PetLayer : public GameBase {
public:
    PetLayer() {
        finishSound = "Sound/UI/Pet";
        home<DemonQuestions>() = {}, home<GearWork>() = {};
        auto pet = elements.List({"宠物", "Pet"}, [] { return home<Pets>().PetToArray(); }, &HomePet::uuid, say);
        pet.Button(next, FightOrRest).Detail({"宠物战斗状态和休战状态的切换，或停止练功中的宠物", "Sends it into battle or lets it rest, or calls it back from practice"});
        auto figures = pet.Plain(summary);
        AddFigures(figures, growth);
        figures.Plain([](const HomePet& pet) { return SpeedSwitch(pet.speedDown); }, trainSpeed);
        AddFigures(figures, needs);
        auto group = pet.Plain(gifts, [this] { focus.JumpToLayer(*aptitudes, int(std::size(::aptitudes))); });              // behind them is what can be done
        aptitudes = group.operator->();
        addAptitudes(group);
        pet.Plain([](const HomePet& pet) { return Text{"宠物装备栏，共{0}项", "Pet Equipment, {0} item{s}"}(home<Gear>().worn[pet.uuid].size()); }, equip)
            .Detail({"宠物装备信息详情上滑进入", "Up leads to what it wears"});
        auto skills = pet.Plain({"宠物技能栏，共10项", "Pet Skills, 10 items"}).Detail({"宠物技能信息详情上滑进入", "Up leads to its skills"});
        for (int place = 0; place < talentPlaces + 1 + gearPlaces; ++place) skills.Plain([place](const HomePet& pet) { return saySkill(pet, place); });
        pet.Button({"领悟内丹技能", "Learn a Core Skill"}, LearnCore)
            .Detail({"花费300内丹随机领悟内丹技能，必定为高级技能", "A random skill for 300 core points, always an advanced one"});
        pet.Button([](auto& pet) { return pet.isActiveAlchemy ? Text{"取消激活", "Deactivate"} : Text{"激活内丹", "Activate the Core"}; }, SwitchCore)
            .Detail({"激活内丹技能后，每场战斗会扣除2点内丹，取消激活内丹技能后，内丹技能失效，但战斗后不会扣除内丹",
                "While it is active, each battle takes 2 core points. At rest, it does nothing and costs nothing."});
        pet.Button({"放生", "Release"}, ReleasePet)
            .Detail({"放生宠物后，将无法找回，但是可以获得灵石或宠物经验", "It won't come back, and leaves Spirit Stones or experience"});
        elements.Plain([] { return Text{"宠物携带数量上限{0}，点击提升", "You can carry {0} pets, click for one more"}(home<Pets>().OwnPetMaxNum); }, CarryMorePets);
        elements.Button({"宠物图鉴", "Pet Handbook"}, [] { open("PetWiki"); });
    }

private:
    ScreenElement* aptitudes;
};
}

void petScreen(Feature& f) { f.screen<PetLayer>("Pet"); }
