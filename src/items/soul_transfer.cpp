// A soul turning bead makes one value of a piece into another: not its main one, and not boldness.
#include "common/gate.hpp"
#include "common/role_level.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "items/smith.hpp"
#include "items/workshop.hpp"
#include "social/chat.hpp"

namespace {
struct PreviewTransfer {
    static constexpr int id = 3351;
    struct Request { u8 slot, from, to; };              // values, counted from 1
    struct Reply { i16 value; };
};
struct TransferSoul {
    static constexpr int id = 3350;
    struct Request { u8 slot, from, to; std::string password; };
    struct Reply { u8 slot, from, to; i16 value; i32 bead, free, limited; };
};
constexpr int turnable = 6, bead = 20100;               // of the seven values · what it takes

Text valueWords(int which, int value) { return Text{"{0}{1}", "{0} {1}"}(gearValueNames[which], value); }

std::vector<int> sources(const EquipmentInfo& piece) {
    std::vector<int> all;
    for (int i = 0; i < turnable; ++i)
        if (piece.values[i] > 0 && i != MainValue(piece.id)) all.push_back(i);
    return all;
}
std::vector<int> targets(const EquipmentInfo& piece) {
    std::vector<int> all;
    for (int i = 0; i < turnable; ++i)
        if (piece.values[i] < 1) all.push_back(i);
    return all;
}

Text say(const EquipmentInfo& piece) {
    return Text{"{0}、{1}级 {2},点击选择需要转化的副属性", "{0}, level {1} {2}, click to convert one of its figures"}(
        piece.kind().name, piece.kind().level, EquipmentTypeToString(piece.slot()));
}

class ZhuanHunLayer : public GameBase {                 // a piece, one of its values, what that shall become, and what the piece would have then
public:
    ZhuanHunLayer() {
        auto piece = elements.List({"装备", "Equipment"}, []() -> auto& { return home<Gear>().worn[ownGear]; }, &EquipmentInfo::slot, say);
        piece->Detail({"角色拥有的所有装备", "All that you wear"});
        piece.Before([](const EquipmentInfo& piece) -> Routine {
            if (sources(piece).empty()) co_await Refuse({"该装备没有可转化的副属性", "It has no second figure to convert."});
        });
        auto from = piece.List({"装备属性", "Its Figures"}, sources, std::identity(),
            [piece](int value) { return valueWords(value, piece.row()->values[value]) + Text{"点击转化", ", click to convert"}; });
        auto to = from.List({"转化属性", "Convert to"}, [piece](int) { return targets(*piece.row()); }, std::identity(),
            [](int value) { return Text{"转化为{0}", "Convert to {0}"}(gearValueNames[value]); });
        to.Before([=, this](int into) { return preview(*piece.row(), *from.row(), into); });
        to.Plain([=, this](int into) { return after(*piece.row(), *from.row(), into); }, [=, this](int into) { return transfer(*piece.row(), *from.row(), into); });
    }

private:
    int worth = 0;                                      // of the new value

    Routine preview(EquipmentInfo piece, int from, int to) {
        worth = (co_await net().ask<PreviewTransfer>({u8(piece.slot()), u8(from + 1), u8(to + 1)})).value;
    }
    Text after(const EquipmentInfo& piece, int from, int to) {
        Text all;
        for (int value : sources(piece)) all += (all.empty() ? Text() : Text{"，", ", "}) + (value == from ? valueWords(to, worth) : valueWords(value, piece.values[value]));
        return Text{"转魂后属性为:{0},上滑确认", "It would have {0}. Up confirms"}(all);
    }
    Routine transfer(EquipmentInfo piece, int from, int to) {
        std::string password = co_await UseItemPasswordSure();
        auto now = co_await net().ask<TransferSoul>({u8(piece.slot()), u8(from + 1), u8(to + 1), password});
        Text done = Text{"转魂珠使用成功,{0}的{1}点{2}转化为{3}点{4}", "{0}'s {1} {2} became {3} {4}"}(
            piece.kind().name, piece.values[from], gearValueNames[from], now.value, gearValueNames[to]);
        leave();
        AddSystemChat(done);
        Msg(done);
    }
};

void turned(const TransferSoul::Reply& now) {
    home<Bag>().SetBagItemNum({{"", now.bead, now.free, now.limited}});
    auto* piece = home<Gear>().FindEquipByType(ownGear, now.slot);
    auto isValue = [](int value) { return value > 0 && value <= int(GearValues().size()); };
    if (piece && isValue(now.from) && isValue(now.to)) piece->values[now.from - 1] = 0, piece->values[now.to - 1] = now.value;
}

// The practice world. What a point is worth is what a soul stone gives of it.

i16 worthOf(const EquipmentInfo& piece, int from, int to) {
    static constexpr int weights[turnable] = {6, 40, 15, 4, 4, 2};
    auto known = sources(piece), free = targets(piece);
    if (!std::ranges::count(known, from) || !std::ranges::count(free, to)) throw Refusal{{"不能这样转化", "This can't be converted"}};
    return i16(std::max(1, piece.values[from] * weights[to] / weights[from]));
}
}

void soulTransfer(Feature& f) {
    f.screen<ZhuanHunLayer>("ZhuanHun");
    f.on<TransferSoul>(turned);
    f.practice<PreviewTransfer>([](auto& asked, Role& role) {
        return PreviewTransfer::Reply{worthOf(WornPiece(role.get<Gear>().worn[ownGear], asked.slot), asked.from - 1, asked.to - 1)};
    });
    f.practice<TransferSoul>([](auto& asked, Role& role) {
        auto& piece = WornPiece(role.get<Gear>().worn[ownGear], asked.slot);
        i16 value = worthOf(piece, asked.from - 1, asked.to - 1);
        auto left = role.get<Bag>().Spend(bead, 1).back();
        piece.values[asked.from - 1] = 0, piece.values[asked.to - 1] = value;
        TellRoleInfo(role);
        return TransferSoul::Reply{asked.slot, asked.from, asked.to, value, bead, left.ItemNum, left.ItemLimitNum};
    });
}
