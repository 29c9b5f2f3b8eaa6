// A child: who it is, what it can do, and what can be done for it.
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/skills.hpp"
#include "home/kids.hpp"
#include "items/gear.hpp"
#include "player.hpp"

namespace {
Routine trainSpeed(HomeKid kid) {
    co_await TurnSpeedTraining(kid.uuid, !kid.speedDown, {"此子女的速度指挥修炼", "your child"});
    net().ask<KidOrder>({KidOrder::check, 0, kid.uuid}, Wait::quiet);
}

Routine equip(HomeKid kid) {
    home<GearWork>() = {};
    co_await open("KidEquipment", kid.uuid, kid.belongName != home().RoleName);
    if (home<GearWork>().isDone) net().ask<KidOrder>({KidOrder::check, 0, kid.uuid}, Wait::quiet);        // it may be stronger by now
}

Text sayDraw(const HomeKid& kid, int which) {
    auto& draw = home<Kids>().draws[kid.uuid];
    i64 stars = starsGift * kid.star, inborn = draw.inborn[size_t(which)], drawn = draw.drawn[size_t(which)];
    Text now = Text{"当前{0}资质{1}", "{0} aptitude {1}"}(aptitudes[which].name, kid.*aptitudes[which].now);
    Text range = Text{"，{0}资质区间{1}到{2}", ", between {1} and {2}"}(aptitudes[which].name, inborn * 9 / 10 + stars, inborn * 11 / 10 + stars);
    return (drawn ? Text{"重置后{0}资质{1}，", "New {0} aptitude {1}, "}(aptitudes[which].name, drawn + stars) : Text()) + now + range;
}

class KidLayer : public GameBase {
public:
    explicit KidLayer(std::string uuid) : uuid(std::move(uuid)) {
        finishSound = home().myRole % 2 ? "Sound/Game/baba" : "Sound/Game/mama";
        auto small = [this] { return !kid().faction; };
        auto grown = [this] { return kid().faction != 0; };

        button([](auto& kid) { return kid.isBattle ? Text{"放回家中", "Rest"} : Text{"携带出游", "Follow"}; }, FollowOrRest).When(grown);
        plain([](auto& kid) {
            Text level = kid.faction ? Text{"，{0}级", ", level {0}"}(kid.level) : Text();
            return kid.name() + level + Text{",点击修改子女名称", ", click to rename"};
        }, RenameKid);
        plain([](auto& kid) { return Text{"性别{0},点击修改子女性别", "Gender {0}, click to change"}(kid.id == boy ? Text{"男", "Male"} : Text{"女", "Female"}); }, ChangeKidsGender);
        plain([](auto& kid) { return kid.faction ? Text{"门派{0}", "Faction {0}"}(GetSchoolNameBySchoolId(kid.faction)) : Text{"未成年", "Not grown up yet"}; });
        plain([](auto& kid) { return Text{"归属{0}", "Belongs to {0}"}(kid.belongName); });
        plain([](auto& kid) { return Text{"{0}星，点击提升星级", "{0} star{s}, click to upgrade"}(int(kid.star)); }, RaiseKidsStar).When(grown);
        attributes(elements.Plain({"属性信息", "Attributes"}).When(grown));
        plain([](auto&) { return Text{"装备信息", "Equipment"}; }, equip).When(grown);
        elements.List({"技能", "Skill"}, [this] { return SkillsOf(kid(), {"装备技能{0}", "Equip Skill {0}"}); }, [](auto& known) { return known.what.en; }, SayKnown, [](auto& known) { PlayTextSound(SayKnown(known)); }).When(grown);
        for (int which = 0; which < 3; ++which)
            plain([which](auto& kid) { return Text{"{0}资质{1}", "{0} Aptitude {1}"}(aptitudes[which].name, kid.*aptitudes[which].now); });

        auto& draw = elements.Button({"重置资质", "Renew Aptitudes"}, {}).When(grown).Before([this] { return OpenDraw(this->uuid); });
        for (int which = 0; which < 3; ++which) draw.Plain([this, which] { return sayDraw(kid(), which); });
        draw.Button({"保存资质", "Save"}, [this] { return KeepDrawnAptitudes(kid()); });
        draw.Button({"重置资质", "Reset"}, [this] { return DrawAptitudesAnew(kid()); });
        button({"转换门派", "Change Faction"}, ChangeKidsFaction).When(grown);
        button({"转换资质", "Swap Aptitudes"}, SwapAptitudes).When(grown);
        button({"学习技能", "Learn Skill"}, TeachKid).When(grown);

        button({"学习", "Study"}, [](HomeKid kid) { return SpendTheDay(kid, KidOrder::learn); }).When(small);
        button({"锻炼", "Exercise"}, [](HomeKid kid) { return SpendTheDay(kid, KidOrder::practise); }).When(small);
        button({"玩耍", "Play"}, [](HomeKid kid) { return SpendTheDay(kid, KidOrder::play); }).When(small);
        button({"喂养", "Feed"}, FeedKid).When(small);
        button({"举办成年礼", "Come of age"}, ComeOfAge).When([this] { return !kid().faction && !kid().daysLeft; });
        button({"过继", "Give up for adoption"}, Disown);
    }
    void UpdateLogic() override {
        if (!KnownKid(uuid)) leave();                   // it has gone
    }

private:
    std::string uuid;

    const HomeKid& kid() const {
        static const HomeKid nobody;
        auto* known = KnownKid(uuid);
        return known ? *known : nobody;
    }
    using Says = std::function<Text(const HomeKid&)>;
    using Deed = std::function<Routine(HomeKid)>;
    ScreenElement& plain(Says says, Deed deed = {}, ScreenElement* to = nullptr) {
        auto words = [this, says] { return says(kid()); };
        auto& group = to ? *to : elements;
        return deed ? group.Plain(words, [this, deed] { return deed(kid()); }) : group.Plain(words);
    }
    ScreenElement& button(Says says, Deed deed) {
        return elements.Button([this, says] { return says(kid()); }, [this, deed] { return deed(kid()); });
    }
    ScreenElement& button(const Text& name, Deed deed) { return button([name](auto&) { return name; }, std::move(deed)); }

    void attributes(ScreenElement& group) {
        plain([](auto& kid) { return Text{"战斗力{0}", "Power {0}"}(kid.power); }, {}, &group);
        plain([](auto& kid) { return Text{"血气{0}", "HP {0}"}(kid.xueqi); }, {}, &group);
        plain([](auto& kid) { return Text{"真气{0}", "MP {0}"}(kid.zhenqi); }, {}, &group);
        plain([](auto& kid) { return Text{"灵力{0}", "Magic {0}"}(kid.lingli); }, {}, &group);
        plain([](auto& kid) { return Text{"速度{0}", "Speed {0}"}(kid.speed); }, {}, &group);
        plain([](auto& kid) { return SpeedSwitch(kid.speedDown); }, trainSpeed, &group);
        plain([](auto& kid) { return Text{"攻击{0}", "Attack {0}"}(kid.atk); }, {}, &group);
        plain([](auto& kid) { return Text{"防御{0}", "Defense {0}"}(kid.def); }, {}, &group);
        plain([](auto& kid) { return Text{"魔灵等级{0}，点击提升", "Demon Spirit level {0}, click to upgrade"}(kid.molin); }, RaiseKidsSpirit, &group)
            .Detail({"使用魔灵药水提升魔灵等级", "Demon Spirit Potions raise it."});
        group.Button({"重置魔灵等级", "Reset Demon Spirit Level"}, [this] { return ResetKidsSpirit(kid()); });
    }
};

RoutineFor<std::unique_ptr<KidLayer>> meet(std::string uuid) {
    auto now = co_await net().ask<KidOrder>({KidOrder::check, 0, uuid});
    if (!now.kid.id) co_await Refuse({"孩子已经不在家了", "The child is no longer at home"});
    co_return std::make_unique<KidLayer>(now.kid.uuid);
}
}

void kidScreen(Feature& f) { f.screen("Kid", meet); }
