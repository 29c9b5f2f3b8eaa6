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

struct Rune { u8 type; int value, item; };              // which of the values
const Rune runes[] = {{1, 0, 10201}, {2, 1, 10202}, {3, 3, 10205}, {4, 4, 10206}, {5, 5, 10204}};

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

Text states(const EquipmentInfo& piece, const Text& none) {
    Text all;
    for (auto& rune : runes)
        if (auto* each = laid(piece, rune)) all += Text{"，{0}加{1}，持续到{2}", ", {0} +{1} until {2}"}(gearValueNames[rune.value], each->value, until(*each));
    return all.empty() ? none : all;
}

Routine enchant(EquipmentInfo piece, Rune rune) {
    auto [from, to] = range(rune, piece.kind().level);
    Text name = gearValueNames[rune.value];
    auto* before = laid(piece, rune);
    Text question = before ? Text{"当前已经有{0}附魔状态，当前武器{0}附魔范围为{1}到{2}，是否确定要重新进行{0}附魔?", "It has {0} already. This weapon can get {1} to {2}. Enchant it anew?"}
                           : Text{"当前无{0}附魔状态，当前武器{0}附魔范围为{1}到{2}，是否确定要进行{0}附魔?", "It has no {0} yet. This weapon can get {1} to {2}. Enchant it?"};
    bool mayLose = before && before->value >= from + (to - from) / 2;
    if (mayLose) co_await UseItemPasswordSure(question(name, from, to));
    else co_await CreateMakeSure(question(name, from, to));
    int slot = co_await AskSmith<Enchant>({ownGear, GearSlot::weapon}, {rune.type, ""}, [](EquipmentInfo& piece, const Enchant::Reply& now) {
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

Text EnchantmentsOf(const EquipmentInfo& piece) { return Text{"附魔属性", "Enchantments"} + states(piece, {"，未附魔", ", not enchanted"}); }

void AddEnchanting(const Panel& panel) {
    panel.Plain([](const EquipmentInfo& piece) { return Text{"当前附魔状态，{0}，{1}级{2}", "{0}, level {1}{2}"}(piece.kind().name, piece.kind().level, states(piece, {"，无附魔", ", not enchanted"})); });
    panel.Plain({"附魔说明、只有武器可以附魔。一件武器最多同时拥有五种附魔属性，每种持续24小时。可以重复附魔，以最后一次为准。",
        "Only weapons can be enchanted, with up to five figures, each for 24 hours. Done again, the last one counts."});
    for (int i : {1, 0, 2, 3, 4}) {                     // HP first
        auto& rune = runes[i];
        Text name = gearValueNames[rune.value];
        panel.Plain([name, rune] { return Text{"{0}符文、{1}", "{0} Rune, {1}"}(name, home<Bag>().GetBagItemNum(rune.item)); });
        panel.Button(Text{"{0}附魔", "{0} Enchant"}(name), [rune](EquipmentInfo piece) { return enchant(piece, rune); }).Detail(Text{"增加{0}的符文附着在武器", "{0} for a day"}(name));
    }
}

void enchanting(Feature& f) {
    f.on<Enchant>([](auto& now) { home<Bag>().SetBagItemNum(StacksOf({now.rune})); });
    f.practice<Enchant>([](auto& asked, Role& role) {
        auto rune = std::ranges::find(runes, asked.type, &Rune::type);
        if (rune == std::end(runes)) throw Refusal{{"没有这种符文", "There is no such rune"}};
        auto& piece = WornPiece(role.get<Gear>().worn[ownGear], GearSlot::weapon);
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
