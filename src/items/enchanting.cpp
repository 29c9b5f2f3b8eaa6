// A rune laid on the weapon adds to one value for a day.
#include "common/gate.hpp"
#include "common/role_level.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "items/smith.hpp"
#include "items/workshop.hpp"
#include "ui/dialogs.hpp"

namespace {
struct Enchant {
    static constexpr int id = 2307;
    struct Request { u8 type; std::string password; };
    struct Reply {
        i32 equip;
        StackLeft rune;
        std::array<i16, 6> values;                      // mana, HP, MP, attack, defense, speed
        std::array<Ticks, 6> times;
        void wire(auto& io) {
            io(equip, rune);
            for (auto& value : values) io(value);
            for (auto& time : times) io(time);
        }
    };
};
constexpr int weapon = 1;

struct Rune { u8 type; int value, item; };              // which of the values
const Rune runes[] = {{2, 1, 10202}, {1, 0, 10201}, {3, 3, 10205}, {4, 4, 10206}, {5, 5, 10204}};

Range range(const Rune& rune, int level) {
    switch (rune.type) {
    case 1: return {level / 2 + 1, level + 10};
    case 2: return {level * 10 + 100, level * 20 + 100};
    case 5: return {level / 6 + 5, level / 4 + 5};
    default: return {level / 5 + 5, level / 3 + 5};
    }
}

bool holds(const EnchantingInfo& each) { return platform().now() < each.time + enchantmentLasts; }
const EnchantingInfo* laid(const EquipmentInfo& piece, const Rune& rune) {
    auto each = std::ranges::find(piece.enchanting, rune.type, &EnchantingInfo::valueType);
    return each == piece.enchanting.end() || !holds(*each) ? nullptr : &*each;
}
Text until(const EnchantingInfo& each) { return SaidTime(each.time + enchantmentLasts); }

Routine enchant(EquipmentInfo piece, Rune rune) {
    co_await RefuseIf(home<Bag>().Lacks(rune.item, 1));
    auto [from, to] = range(rune, piece.kind().level);
    Text name = gearValueNames[rune.value];
    auto* before = laid(piece, rune);
    Text question = Text{"给{0}附魔，{1}加{2}到{3}，需要1个{4}，你有{5}个{6}，是否确定附魔？", "Enchant the {0} with {2} to {3} {1}? It takes 1 {4}, you have {5}{6}"}(
        piece.kind().name, name, from, to, items[rune.item].name, home<Bag>().GetBagItemNum(rune.item),
        before ? Text{"，现在加{0}，会被换掉", ". The {0} of now are replaced"}(before->value) : Text());
    bool mayLose = before && before->value >= from + (to - from) / 2;
    if (mayLose) co_await UseItemPasswordSure(question);
    else co_await CreateMakeSure(question);
    int slot = co_await AskSmith<Enchant>({ownGear, weapon}, {rune.type, ""}, [](EquipmentInfo& piece, const Enchant::Reply& now) {
        piece.enchanting.clear();
        for (auto& rune : runes)
            if (now.values[rune.value] > 0) piece.enchanting.push_back({rune.type, now.values[rune.value], now.times[rune.value]});
    });
    PlayAudio("Sound/Game/CastCover");
    auto* now = home<Gear>().FindEquipByType(ownGear, slot);
    auto* got = now ? laid(*now, rune) : nullptr;
    if (!got) co_return;
    Msg(Text{"附魔成功，{0}加{1}，持续到{2}。", "Enchanted with {1} {0} until {2}"}(name, got->value, until(*got)));
    if (got->value >= from + (to - from) * 4 / 5) PlayAudio("Sound/Game/fubenjiangli");
}
}

Text EnchantmentsOf(const EquipmentInfo& piece) {
    Text all;
    for (auto& rune : runes)
        if (auto* each = laid(piece, rune)) all += Text{"，{0}加{1}，持续到{2}", ", {0} +{1} until {2}"}(gearValueNames[rune.value], each->value, until(*each));
    return Text{"附魔属性", "Enchantments"} + (all.empty() ? Text{"，未附魔", ", not enchanted"} : all);
}

ScreenElement* AddEnchanting(const Panel& panel, int wanted) {
    ScreenElement* found = nullptr;
    panel.Plain(EnchantmentsOf);
    panel.Plain({"附魔说明、只有武器可以附魔。一件武器最多同时拥有五种附魔属性，每种持续24小时。可以重复附魔，以最后一次为准。",
        "Only weapons can be enchanted, with up to five figures, each for 24 hours. Done again, the last one counts."});
    for (auto& rune : runes) {
        Text name = gearValueNames[rune.value];
        auto button = panel.Button([name, rune] { return Text{"{0}附魔，{0}符文{1}个", "{0} Enchant, {1} rune{s}"}(name, home<Bag>().GetBagItemNum(rune.item)); },
            [rune](EquipmentInfo piece) { return enchant(piece, rune); })
            .Detail(Text{"增加{0}的符文附着在武器", "{0} for a day"}(name));
        if (rune.item == wanted) found = button.operator->();
    }
    return found;
}

void enchanting(Feature& f) {
    f.on<Enchant>([](auto& now) { home<Bag>().SetBagItemNum(StacksOf({now.rune})); });
    f.practice<Enchant>([](auto& asked, Role& role) {
        auto rune = std::ranges::find(runes, asked.type, &Rune::type);
        if (rune == std::end(runes)) throw Refusal{{"没有这种符文", "There is no such rune"}};
        auto& piece = WornPiece(role.get<Gear>().worn[ownGear], weapon);
        auto left = role.get<Bag>().Spend(rune->item, 1).back();
        auto [from, to] = range(*rune, piece.kind().level);
        std::erase_if(piece.enchanting, [&](auto& each) { return each.valueType == rune->type || !holds(each); });
        piece.enchanting.push_back({rune->type, i16(from + Any(to - from + 1)), RightNow()});
        TellRoleInfo(role);
        Enchant::Reply now{piece.id, {left.ItemUUID, left.ItemNum, left.ItemLimitNum}, {}, {}};
        for (auto& each : piece.enchanting) {
            int value = std::ranges::find(runes, each.valueType, &Rune::type)->value;
            now.values[value] = each.value, now.times[value] = each.time;
        }
        return now;
    });
}
