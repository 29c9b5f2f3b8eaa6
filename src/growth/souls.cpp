// Realms and life souls: what the server tells of them, and how the practice world keeps them.
#include "growth/souls.hpp"

#include "common/gain.hpp"
#include "common/messages.hpp"
#include "common/reward.hpp"
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "player.hpp"

#include <span>

namespace {
using enum Ability;
constexpr Ability given[] = {magic, speed, HP, MP, attack, defense, accuracy, dodge, critical, toughness, metalStrength, woodStrength, waterStrength,
    fireStrength, earthStrength, metalResistance, woodResistance, waterResistance, fireResistance, earthResistance};
bool isSoul(int item) { return soulKinds.has(item); }
bool isPart(int item) { return item >= Souls::first && item < Souls::firstFragment + Souls::kinds; }
}

Ability GivenBy(const SoulKind& soul) { return given[std::clamp(soul.gives - 1, 0, int(std::size(given)) - 1)]; }
int SoulItem(int soul) {
    auto found = std::ranges::find(soulKinds.all(), soul, &SoulKind::soul);
    return found == soulKinds.all().end() ? Souls::first - 1 + soul : found->item;         // one that no table has keeps its number
}
int SoulNumber(int item) { return soulKinds.has(item) ? soulKinds[item].soul : int(u32(item) - Souls::first + 1); }
int CrystalsOf(int item) {
    constexpr int each[] = {100, 350, 700, 1400, 2800, 20};
    return each[std::clamp((item - Souls::first) / Souls::kinds, 0, 5)];
}

// What the server tells

namespace {
void keep(const std::vector<StackLeft>& left) { home<Bag>().SetBagItemNum(StacksOf(left)); }
void wear(int grid, int item) {
    auto& grids = home<Souls>().soulGridList;
    if (grid >= 1 && grid <= int(grids.size())) grids[size_t(grid - 1)] = item;
}

void tellRealm(int realm) {
    Msg(Phrase::newRealm, false, {"%j" + std::to_string(realm)});
    conductor().say({.text = "", .kind = Saying::brought, .recording = "Sound/Game/shengjile"});
    Say(Text{"{0}境界，命魂格{1}个", "Realm {0}, {1} place{s} for souls"}(RealmName(realm), realms[realm].grids), Saying::brought, Channel::chat);
}
void reach(int realm, bool isNews) {
    int before = std::exchange(home<Souls>().UpLv, realm);
    if (isNews && realm > before) afterBattle([=] { tellRealm(realm); });
}
void OnGetFlyUpInfo(const GetFlyUpInfo::Reply& told) {
    auto& mine = home<Souls>();
    home<Purse>().Merits = told.merits;
    mine.SoulEnergy = told.crystals;
    mine.soulGridList = {};
    for (auto& [grid, soul] : told.souls) wear(grid, SoulItem(soul));
    reach(told.realm & 255, mine.UpLv);                 // the first answer only says where one stands
}

// The practice world

constexpr int firstSoul = 14104, meritScroll = 13212, scrollsMerit = 1000, bagOfFragments = 13236;

const Share<Role> worn{[](const Role& role, Strength& sum) {
    for (i32 item : role.get<Souls>().soulGridList)
        if (item) Add(GivenBy(soulKinds[item]), sum, soulKinds[item].value);
    sum.VitalityValue += role.get<Souls>().vitality;
    sum.EvilValue += role.get<Souls>().evil;
}};

GetFlyUpInfo::Reply info(const Role& role) {
    auto& his = role.get<Souls>();
    GetFlyUpInfo::Reply reply{his.UpLv, Balance(Currency::merit, role), his.SoulEnergy, {}};
    for (u8 grid = 1; i32 item : his.soulGridList) {
        if (item) reply.souls.push_back({grid, SoulNumber(item)});
        ++grid;
    }
    return reply;
}

SynthesizeSoul::Reply synthesized(const SynthesizeSoul::Request& asked, Role& role) {
    auto recipe = std::ranges::find_if(soulRecipes.all(), [&](auto& each) { return each.soul && each.soul == asked.soul; });
    if (recipe == soulRecipes.all().end()) throw Refusal{{"没有这种命魂", "There is no such soul"}};
    auto& his = role.get<Souls>();
    if (int missing = recipe->crystals - his.SoulEnergy; missing > 0)
        throw Refusal{Text{"还差{0}命魂结晶，分解命魂或碎片可获得", "{0} soul crystal{s} short. Break down souls or fragments to get some"}(missing)};
    auto stacks = Spend(role, recipe->coins, {{recipe->material, recipe->count}});
    his.SoulEnergy -= recipe->crystals;
    stacks.push_back(role.get<Bag>().Give(recipe->item, 1));
    return {Balance(Currency::coins, role), his.SoulEnergy, LeftOf<u8>(stacks)};
}

DecomposeSoul::Reply decomposed(const DecomposeSoul::Request& asked, Role& role) {
    if (!isPart(asked.item)) throw Refusal{{"这不是命魂", "This is no soul"}};
    auto stacks = role.get<Bag>().Spend(asked.item, std::max(1, asked.count));
    i32 crystals = role.get<Souls>().SoulEnergy += CrystalsOf(asked.item) * std::max(1, asked.count);
    return {crystals, LeftOf<u8>(stacks)};
}

MountSoul::Reply mounted(const MountSoul::Request& asked, Role& role) {
    auto& his = role.get<Souls>();
    int item = SoulItem(asked.soul);
    if (!isSoul(item) || his.wears(item)) throw Refusal{{"这个命魂不能装备", "This soul can't be equipped"}};
    if (soulKinds[item].realm > his.UpLv) throw Refusal{Text{"需要{0}境界", "It needs the realm {0}"}(RealmName(soulKinds[item].realm))};
    auto grids = std::span(his.soulGridList).first(size_t(his.grids()));
    auto free = std::ranges::find(grids, 0);
    if (free == grids.end()) throw Refusal{{"没有空的命魂格，先卸下一个，或提升境界", "No place is free. Unequip a soul first, or reach the next realm"}};
    auto stacks = role.get<Bag>().Spend(item, 1);
    *free = item;
    TellRoleInfo(role);
    return {u8(free - grids.begin() + 1), asked.soul, LeftOf<u8>(stacks)};
}
UnMountSoul::Reply unmounted(const UnMountSoul::Request& asked, Role& role) {
    auto& grids = role.get<Souls>().soulGridList;
    int item = SoulItem(asked.soul);
    auto grid = std::ranges::find(grids, item);
    if (grid == grids.end()) throw Refusal{{"这个命魂没有装备", "This soul isn't equipped"}};
    *grid = 0;
    TellRoleInfo(role);
    return {u8(grid - grids.begin() + 1), LeftOf<u8>({role.get<Bag>().Give(item, 1)})};
}

// Metal, water, wood, fire and earth, as their souls and fragments are numbered within each level
constexpr int elements[] = {10, 6, 3, 7, 11};
int turned(int item, int add) {
    int level = (item - Souls::first) / Souls::kinds, kind = (item - Souls::first) % Souls::kinds + 1;
    auto* element = std::ranges::find(elements, kind);
    return element == std::end(elements) ? item : Souls::first + level * Souls::kinds + elements[(element - elements + add) % 5] - 1;
}
SoulTransfer::Reply transferred(const SoulTransfer::Request& asked, Role& role) {
    if (asked.add > 4) throw Refusal{{"不能这样转换", "They can't be converted like that"}};
    Pay(role, Currency::immortalStones, SoulTransfer::price);
    for (i32& item : role.get<Souls>().soulGridList)
        if (item) item = turned(item, asked.add);
    auto& bag = role.get<Bag>();
    std::vector<HomeBagInfoItem> stacks;
    for (int item = Souls::first; item < Souls::firstFragment + Souls::kinds; ++item) {
        if (turned(item, 1) == item) continue;
        auto* held = bag.FindItemByUUID(std::to_string(item));
        int becomes = turned(item, asked.add);
        stacks.push_back({std::to_string(becomes), becomes, held ? held->ItemNum : 0, held ? held->ItemLimitNum : 0});
    }
    bag.SetBagItemNum(stacks);
    TellRoleInfo(role);
    auto left = LeftOf(stacks);
    return {asked.add, {left.begin(), left.end()}};
}

struct MeritScroll {
    static constexpr int id = 1568;
    struct Reply { i32 gain, merit; u8 realm, count; };
};
void riseBy(Role& role, int merits) {
    auto& his = role.get<Souls>();
    int atoned = std::min(his.evil, merits);
    his.evil -= atoned;
    if (atoned) TellRoleInfo(role);
    i32 has = Gain(role, Currency::merit, merits - atoned);
    for (int next; (next = realms[his.UpLv].merits) && has >= next; ++his.UpLv) has = Pay(role, Currency::merit, next);
}
void used(Role& role, int item, int count) {
    if (item == meritScroll) {
        riseBy(role, scrollsMerit * count);
        role.tell<MeritScroll>({scrollsMerit * count, Balance(Currency::merit, role), u8(role.get<Souls>().UpLv), u8(count)});
        role.tell<GetFlyUpInfo>(info(role));
    }
    if (item == bagOfFragments)
        for (int i = 0; i < count; ++i) GiveReward(role, Souls::firstFragment + Any(Souls::kinds));
}
}

bool Rise(Role& role) {
    auto& his = role.get<Souls>();
    if (his.UpLv) return false;
    his.UpLv = 1;
    role.tell<GetFlyUpInfo>(info(role));
    TellGains(role, {role.get<Bag>().Give(firstSoul, 1)});
    return true;
}

void GainMerits(Role& role, int merits) {
    riseBy(role, merits);
    role.tell<GetFlyUpInfo>(info(role));
}

void GainEvil(Role& role, int evil) {
    auto& his = role.get<Souls>();
    if (!his.UpLv) return;                              // nobody counts before
    his.evil += evil;
    TellRoleInfo(role);
}

void GainVitality(Role& role, int vitality) {
    auto& his = role.get<Souls>();
    if (!his.UpLv) return;
    his.vitality += vitality;
    TellRoleInfo(role);
    role.tell<Notice>({Text{"获得{0}活力", "You have gained {0} vitality"}(vitality).str()});
}

void souls(Feature& f) {
    f.atEntry([] {
        if (home().IsFly()) net().ask<GetFlyUpInfo>({}, Wait::untilThere);
    });
    for (auto* screen : {"Role", "Soul"})               // the server doesn't tell when it has changed
        f.besideScreen<GetFlyUpInfo>(screen, []() -> Routine {
            if (home().IsFly()) co_await net().ask<GetFlyUpInfo>();
        });
    f.on<GetFlyUpInfo>(OnGetFlyUpInfo);
    f.refused([](auto& no) {                            // who asks for the souls says so
        constexpr int noSoul = 540;
        if (no.code == noSoul) home<Souls>().isTipSoul = true;
        return no.code == noSoul;
    });
    f.on<SynthesizeSoul>([](auto& now) {
        home<Purse>().HomeCoin = now.coins;
        home<Souls>().SoulEnergy = now.crystals;
        keep(now.left);
        Msg({"合成成功", "Made"});
    });
    f.on<DecomposeSoul>([](auto& now) {
        home<Souls>().SoulEnergy = now.crystals;
        keep(now.left);
        Msg({"分解成功", "Broken down"});
    });
    f.on<MountSoul>([](auto& now) {
        keep(now.left);
        wear(now.grid, SoulItem(now.soul));
    });
    f.on<UnMountSoul>([](auto& now) {
        keep(now.left);
        wear(now.grid, 0);
    });
    f.on<SoulTransfer>([](auto& now) {
        keep(now.left);
        net().ask<GetFlyUpInfo>({}, Wait::untilThere);  // what is worn now is the server's to say
        Msg({"转换成功", "Converted"});
    });

    f.on<MeritScroll>([](auto& used) {
        home<Purse>().Merits = used.merit;
        Report().won([used](i64 times) {
            return Text{"使用了{0}个{1}，获得{2}功德", "Used {0} {1}{s}, gained {2} merit"}(times * used.count, items[meritScroll].name, times * used.gain);
        }).tell();
        if (used.realm > home<Souls>().UpLv) reach(used.realm, true);
    });

    f.practice<GetFlyUpInfo>([](auto&, Role& role) { return info(role); });
    f.practice<SynthesizeSoul>(synthesized);
    f.practice<DecomposeSoul>(decomposed);
    f.practice<MountSoul>(mounted);
    f.practice<UnMountSoul>(unmounted);
    f.practice<SoulTransfer>(transferred);
    practice().used.push_back(used);
}
