// Crafts: what they make, and how they are raised. Runes are made here, the rest at its own screen.
#include "growth/crafts.hpp"

#include "common/gate.hpp"
#include "common/reward.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/skill_layer.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "ui/list.hpp"

namespace {
struct RaiseCraft {
    static constexpr int id = 1561;
    struct Request { i32 craft; static constexpr Keys keys{"SkillId"}; };
    struct Reply { i32 coins, craft; };
};
struct MakeRunes {
    static constexpr int id = 1562;
    struct Request { u8 count; };
    struct Reply { i32 coins; Rows<ItemLeft> left; i32 rune; };                // 0: none has come of it
};

struct Product { int id, level; };
Table<Product> products{"Item", {"ItemId", "PlantingStatusModel"}};

struct About { int catalogue; Text is, products, start, detail; };
const About abouts[] = {
    {101, {"可以将药草搭配炼制获得丹药。丹药可以在战斗中使用，可以恢复血气、真气、斗气或解除异常状态和复活倒下的目标。炼丹等级越高，可以炼制的丹药就越多。", "Herbs become pills. Used in battle, they restore HP, MP and rage, end bad states or revive the fallen. Each level brings more kinds."},
        {"可炼制的药品预览", "All Pills"}, {"开始炼丹", "Start Alchemy"}, {"炼药技能等级增加，可以炼出更多的药品", "Each level brings more kinds of pills"}},
    {1061, {"可以将果实搭配烹饪获得食品。食品可以在非战斗中使用，可以补充战斗后自动恢复血气、真气的次数。烹饪等级越高，制作出来的食品效果更好。", "Fruits become food. Eaten outside battle, it fills up your HP and MP after battles. Each level brings better food."},
        {"可烹饪的食品预览", "All Food"}, {"开始烹饪", "Start Cooking"}, {"烹饪技能等级增加，可以烹饪更多的物品", "Each level brings better food"}},
    {0, {"符文是通过一定的咒语和书写手段，将天地灵气凝聚在符文上，使符文具有特定的能力。各大门派都有不同的画符方法，其制作的符文效果也各不相同。画符等级越高，其成功率就越高。",
         "A rune holds the strength of heaven and earth on paper. Each faction writes its own, and each works in its own way. The higher the level, the likelier it succeeds."},
        {}, {}, {"画符技能等级增加，制造出符文的成功率就越高", "Each level makes it likelier to work"}},
};
const About& about(i32 craft) { return abouts[GetCraftType(craft)]; }

bool isRunes(i32 craft) { return GetCraftType(craft) == runeWriting; }
bool makesThings(i32 craft) { return !isRunes(craft); }
double chance(i32 craft) { return 40 + craftLevels[craft].level * 0.5; }       // of a rune, in percent
int highest(i32 craft) {
    while (!craftLevels[craft].isLast && craftLevels.has(craft + 1)) ++craft;
    return craftLevels[craft].level;
}

Text say(i32 craft) { return LevelWords(GetCraftName(craft), craftLevels[craft].level, highest(craft)); }
Text state(i32 craft) {                                 // what it is, its level, what the next one takes
    auto& now = craftLevels[craft];
    Text rate = isRunes(craft) ? Text{"，成功率{0}%", ", {0}% chance"}(chance(craft)) : Text();
    Text is = about(craft).is;
    if (now.isLast) return is + Text{"当前等级为最高级{0}", " It has its highest level{0}"}(rate);
    return is + Text{"当前等级{0}级{1}，升级所需人物等级{2}，", " Level {0}{1}. The next one requires role level {2}"}(now.level, rate, now.roleLevel) +
           Text{"升级需要仙币：{0}，当前拥有仙币：{1}", " and costs {0} Immortal Coins, you have {1}"}(now.price, home<Purse>().HomeCoin);
}

Routine raise(i32 craft) {
    auto& now = craftLevels[craft];
    if (now.isLast) co_await Refuse({"技能已经为最高级", "That is its highest level"});
    if (home().RoleLv < now.roleLevel)
        co_await Refuse({"技能升级所需角色等级不足，请先提升角色等级", "Your own level is too low for that"});
    auto reply = co_await net().ask<RaiseCraft>({craft});
    TellRaised(GetCraftName(reply.craft), craftLevels[reply.craft].level);
}

std::vector<int> catalogue(i32 craft) {
    auto& all = craftLevels[about(craft).catalogue].makes;
    return {all.begin(), all.end()};
}
Text describe(int item, const Text& locked = {}) {
    auto& is = items[item];
    return Text{"{0}{1}，{2}，{3}", "{0}{1}, {2}, {3}"}(is.name, locked, is.quality ? Text{"高级品质", "High Quality"} : Text{"普通品质", "Normal Quality"}, is.about);
}
Text sayProduct(int item) {
    constexpr int firstFood = 11201;                    // below are the pills
    Craft craft = item >= firstFood ? cooking : alchemy;
    int needed = UnlocksAt(item), level = LevelOfCraft(home<Skills>().AuxiliaryList, craft);
    Text locked = level >= needed ? Text() : Text{"，{0}{1}级解锁", ", from {0} level {1} on"}(GetCraftName(BeginnerOf(craft)), needed);
    return describe(item, locked);
}

// Runes

Text materials(i32 craft) {
    auto& now = craftLevels[craft];
    return Text{"制作符文需要材料{0}，剩余{1}，需要仙币{2}，剩余仙币{3}", "A rune takes {0} of it, you have {1}, and {2} Immortal Coins, you have {3}"}(
        now.count, home<Bag>().GetBagItemNum(now.material), now.coins, home<Purse>().HomeCoin);
}
Text runesOf(i32 craft) {                               // one kind of them comes of each try
    Text all;
    for (int rune : craftLevels[craft].makes) all += (all.empty() ? Text() : Text{"、", ", "}) + items[rune].name;
    return Text{"每次画出其中一种：{0}", "Each try brings one kind of these: {0}"}(all);
}

Routine makeRunes(int count) {
    co_await UseItemPasswordSure();
    co_await net().ask<MakeRunes>({u8(count)});
}

void OnGetMakeRune(const MakeRunes::Reply& now) {
    home<Purse>().HomeCoin = now.coins;
    i64 before = home<Bag>().GetBagItemNum(now.rune);
    home<Bag>().SetBagItemNum(StacksOf(now.left));
    PlayAudio(now.rune ? "Sound/Game/zhifuchenggong" : "Sound/Game/zhifushibai");
    if (now.rune) Report().thing(now.rune, home<Bag>().GetBagItemNum(now.rune) - before).tell();
    else Msg({"制作符文失败", "The rune didn't turn out"});
}

// The practice world

i32& learnt(Role& role, i32 craft) {
    auto& all = role.get<Skills>().AuxiliaryList;
    auto found = std::ranges::find(all, craft);
    if (found == all.end()) throw Refusal{{"你没有学过这门手艺", "You haven't learned this craft"}};
    return *found;
}

RaiseCraft::Reply raised(const RaiseCraft::Request& asked, Role& role) {
    i32& craft = learnt(role, asked.craft);
    auto& now = craftLevels[craft];
    if (now.isLast) throw Refusal{{"技能已经为最高级", "That is its highest level"}};
    if (role.level < now.roleLevel) throw Refusal{Text{"升级需要{0}级", "That takes role level {0}"}(now.roleLevel)};
    Pay(role, Currency::coins, now.price);
    return {Balance(Currency::coins, role), ++craft};
}

MakeRunes::Reply made(const MakeRunes::Request& asked, Role& role) {
    auto& known = role.get<Skills>().AuxiliaryList;
    auto craft = std::ranges::find_if(known, isRunes);
    if (craft == known.end()) throw Refusal{{"你没有学过画符", "You haven't learned to write runes"}};
    auto& now = craftLevels[*craft];
    int count = std::clamp<int>(asked.count, 1, 20);
    auto stacks = Spend(role, i64(count) * now.coins, {{now.material, count * now.count}});
    int runes = 0;
    for (int i = 0; i < count; ++i) runes += Any(1000) < int(chance(*craft) * 10);
    i32 rune = runes ? now.makes[size_t(Any(int(now.makes.size())))] : 0;
    if (runes) stacks.push_back(role.get<Bag>().Give(rune, runes));
    return {Balance(Currency::coins, role), ItemsLeftOf(stacks), rune};
}
}

int LevelOfCraft(const std::vector<i32>& known, int craft) {
    auto found = std::ranges::find(known, craft, GetCraftType);
    return found == known.end() ? 0 : craftLevels[*found].level;
}
int UnlocksAt(int product) { return products[product].level; }

void AddCrafts(ScreenElement& screen) {
    auto craft = screen.List({"辅助技能", "Crafts"}, []() -> auto& { return home<Skills>().AuxiliaryList; }, GetCraftType, say);
    craft->Detail({"烹饪炼药等级技能列表以及详细信息", "Cooking, alchemy and rune writing"});
    craft.Plain(state);
    craft.Button({"升级", "Upgrade"}, raise).Detail([](i32 craft) { return about(craft).detail; });
    craft.List([](i32 craft) { return about(craft).products; }, catalogue, std::identity(), sayProduct, [](int) {}).When([craft] {
        auto now = craft.row();
        return now && makesThings(*now);
    });
    craft.Button([](i32 craft) { return about(craft).start; }, [](i32 craft) { open("Product", GetCraftType(craft)); }).When(makesThings);
    craft.Plain([](i32 craft) { return describe(craftLevels[craft].material); }).When(isRunes);
    craft.Plain(runesOf).When(isRunes);
    craft.Plain(materials).When(isRunes);
    for (int count : {1, 5, 20})
        craft.Button(Text{"制作{0}个符文", "Make {0} rune{s}"}(count), [count] { return makeRunes(count); }).When(isRunes);
}

void craftTab(Feature& f) {
    f.on<RaiseCraft>([](auto& now) {
        home<Purse>().HomeCoin = now.coins;
        for (i32& craft : home<Skills>().AuxiliaryList)
            if (GetCraftType(craft) == GetCraftType(now.craft)) craft = now.craft;
    });
    f.on<MakeRunes>(OnGetMakeRune);
    f.practice<RaiseCraft>(raised);
    f.practice<MakeRunes>(made);
}
