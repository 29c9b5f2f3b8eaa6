// War spirits: one of each element is worn, within one's command. Others feed them.
#include "common/gate.hpp"
#include "common/handbook.hpp"
#include "common/pickers.hpp"
#include "core/speech.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/war_spirits.hpp"
#include "player.hpp"

namespace {
WarSpirits& mine() { return home<WarSpirits>(); }

std::vector<WarSpirit> resting() {                      // the best first
    std::vector<WarSpirit> all;
    std::ranges::copy_if(mine().all, std::back_inserter(all), [](auto& spirit) { return !spirit.isEquiped; });
    std::ranges::stable_sort(all, std::greater{}, [](auto& spirit) { return std::pair(spirit.star, spirit.lv); });
    return all;
}

std::vector<WarSpirit> places() {                       // of each element, with who is worn there
    std::vector<WarSpirit> all;
    for (u8 type = 1; type <= 6; ++type) {
        auto* worn = mine().Worn(type);
        all.push_back(worn ? *worn : WarSpirit{.type = type});
    }
    return all;
}
bool isThere(const WarSpirit& spirit) { return spirit.id; }
std::string placeKey(const WarSpirit& spirit) { return isThere(spirit) ? spirit.uuid : "empty " + std::to_string(spirit.type); }

// What one hears of a spirit

Text gives(int type, int value) {
    auto ability = GivenBySpirit(type);
    return Text{"{0}+{1}", "{1} {0}"}(FigureOfSpirit(type), Amount(ability, IsPercent(ability) ? value / 10 * 10 : value));
}
Text who(const WarSpirit& spirit) { return Text{"{0}，{1}{2}战灵", "{0}, {1} {2} War Spirit"}(spirit.name(), SpiritGrade(spirit.star), SpiritType(spirit.type)); }
Text level(const WarSpirit& spirit) {
    return Text{"等级:{0},上限:{1}", "Level {0} of {1}"}(spirit.lv, HighestSpirit(home().RoleLv));
}
Text experience(const WarSpirit& spirit) {
    return Text{"经验{0},升级还需经验{1}", "Experience {0}, {1} more to the next level"}(spirit.exp, std::max(0, spirit.NextLevel() - spirit.exp));
}
Text cost(const WarSpirit& spirit) { return Text{"占用统御度:{0}", "Takes {0} command"}(spirit.cost); }
Text base(const WarSpirit& spirit) { return Text{"基础属性:{0}", "Gives {0}, which grows with it"}(gives(spirit.baseType, SpiritValue(spirit.baseValue, spirit.lv))); }
Text gifts(const WarSpirit& spirit) {
    Text all;
    for (auto& gift : spirit.gifts) all += (all.empty() ? Text() : Text{"，", ", "}) + gives(gift.type, gift.value);
    return Text{"附加属性:{0}", "Also gives {0}"}(all);
}
Text members(int suit) {
    auto& is = warSpiritSuits[suit];
    Text all;
    for (int i = 0; auto* each : {&is.spirit1, &is.spirit2, &is.spirit3, &is.spirit4, &is.spirit5, &is.spirit6})
        if (++i <= GetSuitCount(suit)) all += (i == 1 ? Text() : Text{"、", ", "}) + warSpiritKinds[wholeNumber(*each).value_or(0)].name;
    return all;
}
Text suits(const WarSpirit& spirit) {
    Text all;
    for (auto& each : split(spirit.suit, ";")) {
        int id = wholeNumber(each).value_or(0);
        if (!warSpiritSuits.has(id)) continue;
        Text state = !spirit.isEquiped ? Text() : mine().IsActive(id) ? Text{"，已激活", ", active"} : Text{"，未激活", ", not active"};
        all += (all.empty() ? Text() : Text("\n")) + Text{"{0}:{1}，需要{2}同时上阵{3}", "{0}: {1}, with {2} together{3}"}(warSpiritSuits[id].name, warSpiritSuits[id].about, members(id), state);
    }
    return all.empty() ? Text{"组合:无", "No combination"} : all;
}
bool hasGifts(const WarSpirit& spirit) { return !spirit.gifts.empty(); }

Text sayRow(const WarSpirit& spirit) {
    if (!isThere(spirit)) return Text{"{0}战灵为空", "No {0} War Spirit"}(SpiritType(spirit.type));
    return spirit.ShortDec() + Text{"，点击操作", ", click to operate"};
}

// What can be done with one

Routine equip(WarSpirit spirit) {
    if (!spirit.isEquiped && !mine().CanEquip(spirit))
        co_await Refuse({"你当前统御度不足，无法装备战灵，请先提升统御度", "Your command is too low to equip it. Raise it first"});
    Text question = spirit.isEquiped ? Text{"是否卸下{0}战灵，可在战灵道具栏中重新选择装备。", "Unequip {0}? You can equip it again."} : Text{"是否装备{0}战灵？", "Equip {0}?"};
    co_await CreateMakeSelect(question(spirit.name()), {{spirit.isEquiped ? Text{"卸下", "Unequip"} : Text{"装备", "Equip"}}, {{"取消", "Cancel"}, true}});
    co_await net().ask<ChangeWarSpirit>({ChangeWarSpirit::equip, spirit.uuid, spirit.uuid});
    Msg(spirit.isEquiped ? Text{"卸下成功", "Unequipped"} : Text{"装备成功", "Equipped"});
}

void devour(const WarSpirit& spirit) { open("WarSpiritDevourLayer", spirit.uuid); }

Routine devourMany(WarSpirit spirit) {
    co_await UseItemPasswordSure({"一键吞噬将会自动选取1级0经验的C品和B品战灵进行吞噬，每次最多吞噬20个战灵，你确定要继续吗？",
        "This devours up to 20 war spirits of C-grade and B-grade that have learned nothing yet. Continue?"});
    co_await net().ask<ChangeWarSpirit>({ChangeWarSpirit::devourMany, spirit.uuid, ""});
}

void addDeeds(const RowElement<WarSpirit>& spirit) {
    auto about = spirit.Plain({"战灵详情,点击查看", "Details, click to view"}).When(isThere);
    for (auto line : {who, level, experience, cost, base}) about.Plain(line);
    about.Plain(gifts).When(hasGifts);
    about.Plain(suits);
    spirit.Button([](auto& spirit) { return spirit.isEquiped ? Text{"卸下", "Unequip"} : Text{"上阵", "Equip"}; }, equip).When(isThere);
    spirit.Button({"吞噬", "Devour"}, devour).When(isThere);
    spirit.Button({"一键吞噬", "Devour many"}, devourMany).When(isThere);
}

Text command() {
    int most = mine().WarSpiritCapacityMAX, used = mine().WarSpiritCapacity();
    return Text{"统御度{0},已占用{1}点", "Command {0}, {1} of it used"}(most, used) + (most < WarSpirits::mostCommand ? Text{",点击提升", ", click to raise it"} : Text());
}

Routine OnPlusBtnClick() {
    if (net().isOwed(BuyCommand::id)) co_await net().ask<WarSpiritList>();         // the next point may cost more
    int now = mine().WarSpiritCapacityMAX;
    if (now >= WarSpirits::mostCommand) co_await Refuse({"统御度已达最高", "Your command is as high as it can be"});
    auto [currency, price] = BuyCommand::Price(now);
    co_await UseItemPasswordSure(Text{"你现在拥有统御度{0},是否花费{1}提升一点统御度?", "Your command is {0}. Raise it by 1 for {1}?"}(now, Money(currency, price)));
    net().ask<BuyCommand>({}, [paid = Paying(currency, price)](auto&) {
        paid();
        Msg(Text{"统御度{0}", "Command {0}"}(mine().WarSpiritCapacityMAX));
    });
}

// Whom it devours

Routine eat(std::string target, WarSpirit prey) {
    co_await UseItemPasswordSure(Text{"吞噬后目标战灵将消失，确定要吞噬战灵{0}，获得{1}点经验吗？", "Devour {0} for {1} experience? It will be gone."}(prey.name(), prey.Worth()));
    if (prey.star >= 3) co_await CreateMakeSure({"该战灵品阶超过B,你真的确定要吞噬该战灵吗", "It is better than B-grade. Do you really want it devoured?"});
    net().ask<ChangeWarSpirit>({ChangeWarSpirit::devour, target, prey.uuid}, [gone = prey.uuid](auto&) {
        std::erase_if(mine().all, [&](auto& spirit) { return spirit.uuid == gone; });
    });
}
class WarSpiritDevourLayer : public GameBase {
public:
    explicit WarSpiritDevourLayer(const std::string& target) {
        auto prey = [target] {
            auto all = mine().all;
            std::erase_if(all, [&](auto& spirit) { return spirit.isEquiped || spirit.uuid == target; });
            return all;
        };
        auto say = [](auto& spirit) { return Text{"{0}、点击吞噬战灵", "{0}, click to devour"}(spirit.ShortDec()); };
        elements.entersOnlyList = false;
        elements.List({"吞噬战灵选择", "War Spirits to devour"}, prey, &WarSpirit::uuid, say, [target](const WarSpirit& prey) { return eat(target, prey); });
    }
    void Init() override {
        PlayTextSound({"请选择需要吞噬的战灵", "Choose the War Spirit to devour"});
        GameBase::Init();
    }
};

// All there are

void book(ScreenElement& elements) {
    elements.entersOnlyList = false;
    std::vector<Chapter> grades;
    for (auto& kind : warSpiritKinds.all()) {
        Text name = Text{"{0}、点击浏览所有该品阶战灵", "{0}, click to browse them"}(SpiritGrade(kind.star));
        auto grade = std::ranges::find(grades, name, &Chapter::name);
        if (grade == grades.end()) grade = grades.insert(grade, {name, {}});
        grade->entries.push_back(kind.id);
    }
    auto spirit = Handbook(elements, {"品阶", "Grade"}, grades, [](int kind) { return Text{"{0}、点击浏览战灵详情", "{0}, click to hear about it"}(warSpiritKinds[kind].name); });
    for (auto line : {who, cost, base}) spirit.Plain([line](int kind) { return line(NewSpirit(kind)); });
    spirit.Plain([](int kind) { return gifts(NewSpirit(kind)); }).When([](int kind) { return hasGifts(NewSpirit(kind)); });
    spirit.Plain([](int kind) { return suits(NewSpirit(kind)); });
}

class WarSpiritLayer : public GameBase {
public:
    WarSpiritLayer() {
        finishSound = "Sound/UI/warSpirit";
        addDeeds(elements.Plain({"已上阵战灵", "Equipped War Spirits"}).List("", places, placeKey, sayRow));
        elements.Plain(command, OnPlusBtnClick).Detail({"上阵战灵会占用统御度，统御度不够则无法上阵战灵", "War spirits take command while they are equipped"});
        addDeeds(elements.List({"未上阵战灵", "Unequipped War Spirit"}, resting, &WarSpirit::uuid, sayRow));
        elements.Button({"战灵图鉴", "War Spirit Handbook"}, [] { open("WarSpiritWiki"); });
    }
};
}

void warSpiritScreens(Feature& f) {
    f.screen<WarSpiritLayer>("WarSpiritLayer");
    f.screen<WarSpiritDevourLayer>("WarSpiritDevourLayer");
    f.screen("WarSpiritWiki", book);
}
