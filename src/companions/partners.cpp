// Partners: who they are, what they cost, and when they fight.
#include "companions/partners.hpp"

#include "common/figures.hpp"
#include "common/gain.hpp"
#include "common/gate.hpp"
#include "common/strength.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "items/gear.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "town/tale.hpp"
#include "ui/input_sure.hpp"
#include "world/parties.hpp"

namespace {
struct Hire { int id; std::string model; int school, currency, price; Run<i32> skills; int hurt, hp, speed; };
Table<Hire> hires{"Partner", {"ID", "Model", "School", "BuyType", "BuyPrice", "SkillLine", "Hurt", "HP", "Speed"}};
constexpr int mostFighting = 2;

Currency paidIn(int partner) { return hires[partner].currency == 1 ? Currency::immortalStones : Currency::spiritStones; }
int learnt(int skill, int level) { return skill + std::min(9, level / 10); }           // one more level of it every ten of the role's

struct PartnerList {
    static constexpr int id = 3022;
    struct Request { static constexpr Keys<0> keys{}; };
    enum Active : u8 { unknown, rests, fights };
    struct Row {
        i32 id;
        u8 active;
        std::string name;
        void wire(auto& io) {
            io(id, active);
            if (active == rests || active == fights) io(name);
        }
    };
    struct Reply { float equipValue, inlayValue; Rows<Row> partners; };
};
struct InFull { i32 id; u8 active; i32 lingli, xueqi, zhenqi, speed, attack, defense, power; WornRows gear; };
struct OnePartner {
    static constexpr int id = 3020;
    struct Request { i32 partner; static constexpr Keys keys{"PattnerID"}; };
    using Reply = InFull;
};
struct RecruitPartner {
    static constexpr int id = 3021;
    struct Request { i32 partner; static constexpr Keys keys{"PattnerID"}; };
    using Reply = InFull;
};
struct DeployPartner {
    static constexpr int id = 3024;
    struct Request { i32 partner; bool fights; static constexpr Keys keys{"PattnerID", "Active"}; };
    struct Reply { i32 partner; bool fights; i32 order; };
};
struct RenamePartner {
    static constexpr int id = 3031;
    struct Request { u8 partner; std::string name; };
    struct Reply { u8 partner; std::string name; };
};
}

Text HomePartner::name() const { return givenName.empty() ? partners[id].name : givenName; }

HomePartner* Partners::FindPartner(int id) {
    auto partner = std::ranges::find(PartnerList, id, &HomePartner::id);
    return partner == PartnerList.end() ? nullptr : &*partner;
}

// What the server tells

namespace {
void OnGetList(const PartnerList::Reply& now) {
    auto& mine = home<Partners>();
    mine = {{}, now.equipValue, now.inlayValue};
    u8 order = 0;
    for (auto& [id, active, name] : now.partners) {
        bool isKnown = active == PartnerList::rests || active == PartnerList::fights;
        u8 state = active == PartnerList::fights ? order++ : isKnown ? HomePartner::resting : HomePartner::unknown;
        mine.PartnerList.push_back({.id = id, .state = state, .givenName = name});
    }
    std::ranges::stable_sort(mine.PartnerList, {}, [](auto& partner) { return std::pair(partner.state, partner.id); });
}
void OnGetOnePartner(const InFull& now) {
    auto* partner = home<Partners>().FindPartner(now.id);
    if (!partner) return;
    partner->lingli = now.lingli, partner->xueqi = now.xueqi, partner->zhenqi = now.zhenqi, partner->speed = now.speed;
    partner->attack = now.attack, partner->defense = now.defense, partner->power = now.power;
    home<Gear>().worn[PartnersGear(now.id)] = Worn(now.gear);
}

// What the player does

bool isMan(int partner) { return models[wholeNumber(hires[partner].model).value_or(0)].gender; }

Routine deploy(HomePartner partner) {
    auto now = co_await net().ask<DeployPartner>({partner.id, !partner.fights()});
    Msg(now.fights ? Text{"出战成功", "{0} fights at your side now"}(partner.name()) : Text{"休息成功", "{0} rests now"}(partner.name()));
}

Routine recruit(HomePartner partner) {
    Currency currency = paidIn(partner.id);
    co_await UseItemPasswordSure(Text{"招募{0}需要{1}，你拥有{2}，你确定要招募吗？", "Recruit {0} for {1}? You have {2}"}(
        partner.name(), Money(currency, hires[partner.id].price), Balance(currency)));
    co_await net().ask<RecruitPartner>({partner.id}, [paid = Paying(currency, hires[partner.id].price)](auto&) { paid(); });
    Msg({"招募成功", "Recruited"});
}

Routine act(HomePartner partner) { return partner.isKnown() ? deploy(partner) : recruit(partner); }
Text next(const HomePartner& partner) {
    return !partner.isKnown() ? Text{"招募", "Recruit"} : !partner.fights() ? Text{"出战", "Fight"} : Text{"休息", "Rest"};
}

Routine rename(HomePartner partner) {
    if (!partner.isKnown()) co_return;
    std::string name = co_await CreateInputSure({{"本次改名需要花费1个改名卡，请输入新的伙伴名，最多6个字：",
        "A new name takes 1 Rename Card. Up to 6 characters:"}, {"伙伴名", "Partner Name"}, {.limit = 6}});
    co_await UseItemPasswordSure(Text{"本次改名需要花费1个改名卡，确定改名为<color=yellow>{0}</color>吗？",
        "Rename them to <color=yellow>{0}</color> for 1 Rename Card?"}(name));
    co_await net().ask<RenamePartner>({u8(partner.id), name});
    Msg({"改名成功", "Renamed"});
}

// The screen

Text gender(int partner) { return isMan(partner) ? Text{"男", "Male"} : Text{"女", "Female"}; }
Text school(int partner) { return GetSchoolNameBySchoolId(hires[partner].school); }

Text say(const HomePartner& partner) {
    Text state = !partner.isKnown() ? Text{"未招募", "Not with you yet"} : !partner.fights() ? Text{"未出战", "Resting"} : Text{"已出战", "Fighting"};
    return Text{"{0}，{1}，{2}，{3}", "{0}, {1}, {2}, {3}"}(partner.name(), state, school(partner.id), gender(partner.id));
}
Text who(const HomePartner& partner) {
    return Text{"{0}，{1}，{2}{3}", "{0}, {1}, {2}{3}"}(partner.name(), school(partner.id), gender(partner.id),
        partner.isKnown() ? Text{"，点击改名", ", click to rename"} : Text());
}

bool isKnown(const HomePartner& partner) { return partner.isKnown(); }
bool hasFigures(const HomePartner& partner) { return partner.xueqi > 0; }       // as far as the server has told them
template <auto member> int gift(const HomePartner& partner) { return hires[partner.id].*member; }
const Figure<HomePartner> figures[] = {
    {{"战斗力{0}", "power {0}"}, {&HomePartner::power}, {}, hasFigures},
    {{"血气{0}", "HP {0}"}, {&HomePartner::xueqi}, {}, hasFigures},
    {{"真气{0}", "MP {0}"}, {&HomePartner::zhenqi}, {}, hasFigures},
    {{"灵力{0}", "magic {0}"}, {&HomePartner::lingli}, {}, hasFigures},
    {{"速度{0}", "Speed {0}"}, {&HomePartner::speed}, {}, hasFigures},
    {{"攻击{0}", "attack {0}"}, {&HomePartner::attack}, {}, hasFigures},
    {{"防御{0}", "defense {0}"}, {&HomePartner::defense}, {}, hasFigures},
    {{"灵力资质{0}", "magic aptitude {0}"}, {gift<&Hire::hurt>}},
    {{"血气资质{0}", "HP aptitude {0}"}, {gift<&Hire::hp>}},
    {{"速度资质{0}", "Speed aptitude {0}"}, {gift<&Hire::speed>}},
};

struct Quickness { int id, velocity, efficiency; };     // in tenths of a percent
Table<Quickness> quickness{"Skill", {"ID", "Velocity", "Efficiency"}};
Text saySkill(const HomePartner& partner, int place) {
    auto& line = hires[partner.id].skills;
    if (place >= int(line.size())) return Text{"技能{0}空", "No skill {0} yet"}(place + 1);
    int skill = learnt(line[size_t(place)], home().RoleLv);
    auto& [id, velocity, efficiency] = quickness[skill];
    return Text{"技能{0}{1}（{2}系）：{3}，速率{4}%，效率{5}%", "Skill {0}: {1}, {2}, {3}, speed {4}%, efficiency {5}%"}(
        place + 1, GetSkillName(skill), GetTypeName(skills[skill].type), GetSkillDec(skill), velocity / 10.f, efficiency / 10.f);
}

Routine knowAll(HomePartner partner) {                  // one's own figures; he can be sent to fight without them
    if (partner.isKnown() && !hasFigures(partner)) co_await attempt(net().ask<OnePartner>({partner.id}));
}

Routine equip(HomePartner partner) {
    if (home<Gear>().of(PartnersGear(partner.id)).empty()) co_await net().ask<OnePartner>({partner.id});
    co_await open("PattnerEquipment", partner.id);
    co_await net().ask<OnePartner>({partner.id});       // it is stronger by now
}

class PartnerLayer : public GameBase {
public:
    explicit PartnerLayer(const PartnerList::Reply&) {
        finishSound = "Sound/UI/Partner";
        auto partner = elements.List({"伙伴", "Partner"}, []() -> auto& { return home<Partners>().PartnerList; }, &HomePartner::id, say).Before(knowAll);
        partner.Button(next, act);
        partner.Button({"装备", "Equip"}, equip).Enabled(isKnown);
        partner.Plain({"提示：在打绝大部分非玩家对战的战斗时，如队伍人数不满，将会使用队长的出战伙伴来补全队伍人数",
            "Tip: in most battles against monsters, if the team is not full, the captain's partners fill it."});
        partner.Plain(who, rename);
        AddFigures(partner, figures);
        for (int place = 0; place < 4; ++place) partner.Plain([place](const HomePartner& partner) { return saySkill(partner, place); });
        if (auto& all = home<Partners>().PartnerList; !all.empty() && all[0].isKnown()) net().ask<OnePartner>({all[0].id}, Wait::quiet);
    }
};

// The practice world's half

struct Companion { int id, level; const std::vector<EquipmentInfo>& gear; };
const Share<Companion> hired{[](const Companion& who, Strength& sum) {
    auto& is = hires[who.id];
    sum.grow(who.level, is.hp / 14, is.hurt / 14, 80, is.speed / 11);          // a little less than the role itself
    AddGear(who.gear, sum);
    sum.Attack += sum.QiPo, sum.Defense += sum.QiPo;
}};
const std::vector<EquipmentInfo>& gearOf(const Role& role, int id) { return GearOfPartner(const_cast<Role&>(role), id); }     // all come with some
Attributes strength(const Role& role, int id) { return StrengthOf(Companion{id, role.level, gearOf(role, id)}); }

bool isSought(const Role& role, int partner) {          // the story has yet to find her
    constexpr int littleLamp = 1, broughtBack = 10016;
    return partner == littleLamp && role.get<Tale>().quest <= broughtBack && !role.get<Hired>().names.contains(partner);
}
std::vector<int> everybody(const Role& role) {
    std::vector<int> all;
    for (auto& hire : hires.all())
        if (!isSought(role, hire.id)) all.push_back(hire.id);
    return all;
}
u8 activeOf(const Hired& mine, int id) {
    return std::ranges::count(mine.fighting, id) ? PartnerList::fights : mine.names.contains(id) ? PartnerList::rests : PartnerList::unknown;
}
PartnerList::Reply listed(const PartnerList::Request&, Role& role) {
    auto& mine = role.get<Hired>();
    PartnerList::Reply all{partnersShare, 1, {}};
    auto add = [&](int id) { all.partners.push_back({id, activeOf(mine, id), mine.names.contains(id) ? mine.names[id] : ""}); };
    for (int id : mine.fighting) add(id);
    for (int id : everybody(role))
        if (!std::ranges::count(mine.fighting, id)) add(id);
    return all;
}
InFull full(const Role& role, int id) {
    auto can = strength(role, id);
    return {id, activeOf(role.get<Hired>(), id), can.Dexterity, can.HP, can.MP, can.Speed, can.Attack, can.Defense, can.Power,
        Told(gearOf(role, id))};
}
std::string& owned(Role& role, int id) {
    auto& names = role.get<Hired>().names;
    if (!names.contains(id)) throw Refusal{{"你还没有招募这个伙伴", "You haven't recruited them yet"}};
    return names[id];
}

InFull recruited(const RecruitPartner::Request& asked, Role& role) {
    auto& names = role.get<Hired>().names;
    if (!hires.has(asked.partner) || names.contains(asked.partner) || isSought(role, asked.partner)) throw Refusal{{"不能招募", "They can't be recruited"}};
    Pay(role, paidIn(asked.partner), hires[asked.partner].price);
    names[asked.partner];
    return full(role, asked.partner);
}

DeployPartner::Reply deployed(const DeployPartner::Request& asked, Role& role) {
    owned(role, asked.partner);
    auto& fighting = role.get<Hired>().fighting;
    std::erase(fighting, asked.partner);
    if (asked.fights && int(fighting.size()) >= mostFighting) throw Refusal{{"最多2名伙伴同时出战", "Two partners at most can fight at your side"}};
    if (asked.fights) fighting.push_back(asked.partner);
    return {asked.partner, asked.fights, i32(fighting.size()) - 1};
}

RenamePartner::Reply renamed(const RenamePartner::Request& asked, Role& role) {
    auto& name = owned(role, asked.partner);
    if (asked.name.empty()) throw Refusal{{"名字不能为空", "They need a name"}};
    role.get<Bag>().Spend(renameCard, 1);
    return {asked.partner, name = asked.name};
}
}

std::vector<Ally> AlliesOf(const Role& role) {
    std::vector<Ally> all;
    for (int id : role.get<Hired>().fighting) {
        auto& is = hires[id];
        Ally ally{id, role.get<Hired>().names.at(id), is.model, is.school, strength(role, id), {}};
        for (int skill : is.skills) ally.skills.push_back(learnt(skill, role.level));
        all.push_back(std::move(ally));
    }
    return all;
}

std::vector<Ally> AlliesBeside(const Role& role) {
    auto* party = Parties::instance().of(role.id);
    if (!party || !party->followers.contains(role.id)) return AlliesOf(role);
    if (auto* captain = FindRole(party->captain())) return AlliesOf(*captain);
    auto* captain = FindFellow(party->captain());
    return captain ? AlliesOf(AsRole(*captain, role)) : AlliesOf(role);
}

Hired Hired::first(const Role& role) {
    constexpr int since = 24;                           // the level from which on partners can be hired
    Hired hired;
    if (!FindFellow(role.id) || role.level < since) return hired;
    auto& one = hires.all()[role.id % hires.all().size()];
    hired.names[one.id];
    hired.fighting = {one.id};
    return hired;
}

void companions(Feature& f) {
    f.screen<PartnerLayer, PartnerList>("Partner");
    f.on<PartnerList>(OnGetList);
    f.on<OnePartner>(OnGetOnePartner);
    f.on<RecruitPartner>([](auto& now) {
        OnGetOnePartner(now);
        if (auto* partner = home<Partners>().FindPartner(now.id)) partner->state = HomePartner::resting;
    });
    f.on<DeployPartner>([](auto& now) {
        if (auto* partner = home<Partners>().FindPartner(now.partner)) partner->state = now.fights ? u8(now.order) : HomePartner::resting;
    });
    f.on<RenamePartner>([](auto& now) {
        if (auto* partner = home<Partners>().FindPartner(now.partner)) partner->givenName = now.name;
        AskForBag();
    });
    f.practice<PartnerList>(listed);
    f.practice<OnePartner>([](auto& asked, Role& role) { return owned(role, asked.partner), full(role, asked.partner); });
    f.practice<RecruitPartner>(recruited);
    f.practice<DeployPartner>(deployed);
    f.practice<RenamePartner>(renamed);
    f.offer(auntSu, {"找个帮手", "Find company for the road"}, "Partner", 24);
}
