// Life souls: the grids that wear them, those in the bag, and what can be made of them.
#include "common/gate.hpp"
#include "common/handbook.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/souls.hpp"
#include "player.hpp"
#include "ui/input_sure.hpp"

namespace {
Text about(int item) { return soulKinds[item].about; }
bool isFragment(const BagRow& row) { return row.ItemID >= Souls::firstFragment; }

// What it gives. HP and MP have names of their own here.
struct Pool { Ability is; Text ofSoul, ofFragment; };
const Pool pools[] = {{Ability::HP, {"生命值", "HP"}, {"血气上限", "max HP"}}, {Ability::MP, {"真气值", "MP"}, {"真气上限", "max MP"}}};
Text figure(const SoulKind& soul, Text Pool::*name = &Pool::ofSoul) {
    auto ability = GivenBy(soul);
    auto pool = std::ranges::find(pools, ability, &Pool::is);
    return pool == std::end(pools) ? NameOf(ability) : pool->*name;
}
Text fragmentOf(int item) { return figure(soulKinds[item - Souls::firstFragment + Souls::first], &Pool::ofFragment); }

// The grids

struct Grid { int number; i32 item; };
std::vector<Grid> grids() {
    std::vector<Grid> all;
    for (i32 item : home<Souls>().soulGridList) all.push_back({int(all.size()) + 1, item});
    return all;
}
Text amount(const SoulKind& soul) {                     // "10点", "1%"
    auto ability = GivenBy(soul);
    return IsPercent(ability) ? Amount(ability, soul.value) : Text{"{0}点", "{0}"}(soul.value);
}

Text sayGrid(const Grid& grid) {
    if (grid.item) {
        Text what = about(grid.item).empty() ? Text() : Text{"、{0}", ", {0}"}(about(grid.item));
        return Text{"{0}{1}、点击可卸下命魂", "{0}{1}, click to unequip"}(items[grid.item].name, what);
    }
    return grid.number > home<Souls>().grids() ? Text{"未解锁", "Locked"} : Text{"命魂格为空", "Nothing here"};
}

Routine takeOff(Grid grid) {
    if (!grid.item) co_return PlayTextSound(sayGrid(grid));
    auto& soul = soulKinds[grid.item];
    co_await CreateMakeSelect(Text{"是否卸下{0}命魂，卸下后{1}属性将会减少{2}，可在命魂道具栏中重新选择装备。",
        "Unequip {0}? You lose {2} {1}. You can equip it again from your souls."}(items[grid.item].name, figure(soul), amount(soul)),
        {{{"卸下", "Unequip"}}, {{"取消", "Cancel"}, true}});
    co_await net().ask<UnMountSoul>({SoulNumber(grid.item)});
    Msg({"卸下成功", "Unequipped"});
}

// Those in the bag

std::vector<BagRow> inBag() {                           // the best first, fragments last
    constexpr int soul = 27;
    auto all = home<Bag>().BagItemsByCondition([](auto& stack) { return items[stack.ItemID].type == soul; });
    std::ranges::stable_sort(all, {}, [](auto& row) { return std::pair(isFragment(row), -row.ItemID); });
    return all;
}
Text sayRow(const BagRow& row) {
    if (isFragment(row)) return Text{"{0}、增加{1}、剩余{2}", "{0}, for {1}, {2} left"}(row.name(), fragmentOf(row.ItemID), row.count());
    return Text{"{0}、{1}、剩余{2}", "{0}, {1}, {2} left"}(row.name(), about(row.ItemID), row.count());
}

Routine putOn(BagRow row) {
    auto& soul = soulKinds[row.ItemID];
    auto& mine = home<Souls>();
    if (isFragment(row)) co_await Refuse({"命魂碎片无法装备", "Soul fragments can't be equipped"});
    if (mine.wears(row.ItemID))
        co_await Refuse(Text{"相同的异兽命魂只能装备一个，您已装备了一个{0}命魂，无法重复装备", "You wear {0} already, and only one of each can be equipped"}(row.name()));
    if (mine.UpLv < soul.realm)
        co_await Refuse(Text{"你当前实力不足，无法装备{0}命魂，请先提升到{1}境界", "You can't equip {0} yet. Reach the realm {1} first"}(row.name(), RealmName(soul.realm)));
    co_await CreateMakeSelect(Text{"是否装备{0}命魂？装备后{1}属性将会增加{2}。", "Equip {0}? It adds {2} {1}."}(row.name(), figure(soul), amount(soul)),
        {{{"装备", "Equip"}}, {{"取消", "Cancel"}, true}});
    co_await net().ask<MountSoul>({soul.soul});
    Msg({"装备成功", "Equipped"});
}

Routine breakDown(BagRow row) {
    int most = row.count();
    int count = std::min(most, co_await CreateNumberSure({"请输入分解数量：", "How many?"}, {"分解数量", "Quantity"}, 0, "1", most));
    co_await UseItemPasswordSure(Text{"分解{0}个{1}，预计可获得{2}命魂结晶，是否确定分解？", "Break down {0} {1}{s} for {2} soul crystal{s}?"}(
        count, row.name(), count * CrystalsOf(row.ItemID)));
    co_await net().ask<DecomposeSoul>({row.ItemID, count});
}

// Souls of one element become those of another, and the others move on with them

const Text elements[] = {{"金强（青鸟）", "metal"}, {"水强（虎蛟）", "water"}, {"木强（毕方）", "wood"}, {"火强（九尾狐）", "fire"}, {"土强（角龙）", "earth"}};
constexpr int five = int(std::size(elements));

Routine OnTransButtonClick() {
    Talk from{{"五行转换功能会将你的所有增加五行强化属性的命魂和命魂碎片互相转换类型，转换需要100仙石，请选择你要转换的五行强化属性",
        "For 100 Immortal Stones, your souls and fragments of elemental strengths turn into those of other elements. Which element do you want to change?"}};
    for (auto& element : elements) from.options.push_back({element});
    int source = co_await CreateDialog(from);

    Talk to{Text{"你选择了{0}，请选择你要转换的目标属性", "What shall {0} become?"}(elements[source])};
    for (int step = 0; step < five; ++step)
        if (step != source) to.options.push_back({elements[step]});
    int target = co_await CreateDialog(to);
    target += target >= source;

    int add = (target - source + five) % five;
    Text others;
    for (int each = 0; each < five; ++each)
        if (each != source) others += (others.empty() ? Text() : Text{"，", ", "}) + Text{"{0}转换为{1}", "{0} becomes {1}"}(elements[each], elements[(each + add) % five]);
    co_await CreateDialog({Text{"你选择将{0}转换为{1}，同时会出现以下转换：{2}。此转换会应用于你的所有对应类型的命魂和命魂碎片，你确定要转换吗？",
        "You turn {0} into {1}. With it, {2}. This holds for all your souls and fragments of elemental strengths. Go on?"}(elements[source], elements[target], others),
        {{{"确定转换", "Convert"}}}});
    co_await UseItemPasswordSure();
    if (home<Purse>().Xianshi < SoulTransfer::price) co_await Refuse({"仙石不足", "You have too few Immortal Stones"});
    net().ask<SoulTransfer>({u8(add)}, [paid = Paying(Currency::immortalStones, SoulTransfer::price)](auto&) { paid(); });
}

class SoulLayer : public GameBase {
public:
    SoulLayer() {
        finishSound = "Sound/UI/soul";
        elements.List({"命魂格栏共{0}项", "{0} places for souls"}, grids, &Grid::number, sayGrid, takeOff);
        elements.Plain([] { return Text{"剩余命魂结晶{0}、分解命魂可获得命魂结晶", "{0} soul crystal{s} left. Break down souls to get more"}(home<Souls>().SoulEnergy); });
        auto soul = elements.List({"命魂道具栏", "Soul Item List"}, inBag, &BagRow::key, sayRow);
        soul.Button({"装备", "Equip"}, putOn);
        soul.Button({"分解", "Break down"}, breakDown);
        elements.Button({"合成", "Make a soul"}, [] { open("SoulSynthesize"); });
        elements.Button({"五行转换", "Elemental Conversion"}, OnTransButtonClick);
        elements.Button({"图鉴", "Handbook"}, [] { open("SoulWiki"); });
    }
};

// What can be made

int owned(const SoulRecipe& recipe) { return int(std::min<i64>(home<Bag>().GetBagItemNum(recipe.material), 1'000'000)); }
std::vector<SoulRecipe> possible(int level, bool isWhole) {            // those whose material is there, or all of it
    std::vector<SoulRecipe> all;
    int now = 0;
    for (auto& recipe : soulRecipes.all()) {
        if (!recipe.soul) now = recipe.item;
        else if (now == level && owned(recipe) >= (isWhole ? recipe.count : 1)) all.push_back(recipe);
    }
    return all;
}
Text sayRecipe(const SoulRecipe& recipe) {
    return Text{"{0}、拥有合成材料{1}需要合成材料{2}", "{0}, {1} of {2} materials"}(items[recipe.item].name, owned(recipe), recipe.count);
}
Text describe(const SoulRecipe& recipe) {
    return Text{"{0}。{1}。装备需求境界：{2}", "{0}. {1}. Requires the realm {2}"}(about(recipe.item), items[recipe.item].about, RealmName(soulKinds[recipe.item].realm)) +
           Text{"，合成需要{0}{2}，目前拥有{1}", ". Takes {2} {0}{s}, you have {1}"}(items[recipe.material].name, owned(recipe), recipe.count) +
           Text{"，合成需要命魂点数{1}，目前拥有{0}", "; {1} soul crystal{s}, you have {0}"}(home<Souls>().SoulEnergy, recipe.crystals) +
           Text{"，合成需要仙币{1}，目前拥有{0}", "; {1} Immortal Coins, you have {0}"}(home<Purse>().HomeCoin, recipe.coins);
}
Routine synthesize(SoulRecipe recipe) {
    co_await UseItemPasswordSure();
    co_await net().ask<SynthesizeSoul>({recipe.soul});
}

class SoulSynthesizeLayer : public GameBase {
public:
    SoulSynthesizeLayer() {
        Text words{"{1}级异兽命魂列表，符合条件命魂{0}，总命魂种类20", "Level {1} souls, materials for {0} of 20 kinds"};
        for (int level = 1; level <= 5; ++level) {
            auto soul = elements.List(words("{0}", level), [this, level] { return possible(level, isShow); }, &SoulRecipe::item, sayRecipe);
            soul.Plain(describe);
            soul.Button({"合成", "Make a soul"}, synthesize);
        }
        elements.Toggle({"只显示可合成", "Show only what can be made"}, [this] { return isShow; }, [this](bool on) { isShow = on; });
    }

private:
    bool isShow = false;                                // only what all material is there for
};

// All there are

void book(ScreenElement& elements) {
    elements.entersOnlyList = false;
    std::vector<Chapter> levels;
    for (int level = 5; level >= 1; --level) {
        auto& chapter = levels.emplace_back(Chapter{Text{"{0}级命魂，点击浏览所有该等级命魂", "Level {0} souls, click to browse them"}(level), {}});
        for (int kind = 0; kind < Souls::kinds; ++kind) chapter.entries.push_back(Souls::first + (level - 1) * Souls::kinds + kind);
    }
    auto soul = Handbook(elements, {"命魂等级", "Soul Level"}, levels, [](int soul) { return Text{"{0}，{1}", "{0}, {1}"}(items[soul].name, about(soul)); });
    soul.Plain([](int soul) { return items[soul].name; });
    soul.Plain([](int soul) { return items[soul].about; });
}
}

void soulScreens(Feature& f) {
    f.screen<SoulLayer>("Soul");
    f.screen<SoulSynthesizeLayer>("SoulSynthesize");
    f.screen("SoulWiki", book);
}
