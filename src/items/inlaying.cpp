// Soul stones: set into a piece, and turned into others.
#include "common/gate.hpp"
#include "common/pickers.hpp"
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "data/tables.hpp"
#include "items/workshop.hpp"
#include "social/chat.hpp"

namespace {
Text nameOf(int stone) { return items[stone].name; }
const SengokuInfo* inlaid(const EquipmentInfo& piece, int stone) {
    auto found = std::ranges::find(piece.sengoku, stone, &SengokuInfo::id);
    return found == piece.sengoku.end() ? nullptr : &*found;
}
Text withLevel(const EquipmentInfo& piece, int stone) { // that it has there
    auto* known = inlaid(piece, stone);
    return known ? Text{"{0}级{1}", "Level {0} {1}"}(known->level, nameOf(stone)) : nameOf(stone);
}
Text gain(const Wearer& wearer, const EquipmentInfo& piece, int stone) {           // of one more level
    auto* known = inlaid(piece, stone);
    SengokuInfo now = known ? *known : SengokuInfo{stone}, next{stone, u8(now.level + 1)};
    return StoneAdds(stone, StoneValue(next, wearer.is->worth()) - StoneValue(now, wearer.is->worth()));
}

struct Offered { int stone; Text name, gain, no; };     // for a piece: what one more level brings, or why there is none
}

Routine InlayStone(Wearer wearer, EquipmentInfo piece, int stone) {
    auto& owner = *wearer.is;
    Cost cost = InlayCost(piece, stone);
    bool isLimitKnown = wearer.isPerson() || IsPracticeWorld();          // else each server has its own
    co_await RefuseIf(WhyNotInlay(piece, stone, isLimitKnown));
    co_await RefuseIf(Lacking(owner, cost));
    std::string password = co_await UseItemPasswordSure(Text{"给{0}镶嵌{1}，{2}，{3}，是否确定镶嵌？", "Inlay the {0} with {1}, for {2}? {3}"}(
        piece.kind().name, nameOf(stone), gain(wearer, piece, stone), PriceAndPurse(owner, cost)));
    int slot = co_await owner.inlay({wearer.who, piece.slot(), password, stone});
    auto* now = home<Gear>().FindEquipByType(wearer.who, slot);
    auto* set = now ? inlaid(*now, stone) : nullptr;
    if (!set) co_return;
    PlayAudio("Sound/Game/xiangqian");
    MsgLatest(Text{"镶嵌成功，当前镶嵌等级{0}级，{1}等级{2}级", "Inlaid. {1} is level {2} now"}(now->setLevel, nameOf(stone), set->level));
}

Routine InlaySomething(Wearer wearer, EquipmentInfo piece) {
    int stone = co_await Choose({"请选择要镶嵌的魂石类型", "Which stone?"}, piece.kind().stones, [&](int stone) { return withLevel(piece, stone); });
    co_await InlayStone(wearer, piece, stone);
}

Routine ConvertStone(Wearer wearer, EquipmentInfo piece) {
    if (piece.sengoku.empty()) co_await Refuse({"装备没有镶嵌魂石", "It has no stones"});
    std::vector<int> stones;
    for (auto& stone : piece.sengoku) stones.push_back(stone.id);
    int from = stones[0];
    if (stones.size() > 1) from = co_await Choose({"请选择要转换的魂石", "Convert which stone?"}, stones, [&](int stone) { return withLevel(piece, stone); });

    std::vector<int> targets = piece.kind().stones;
    std::erase(targets, from);
    if (targets.empty()) co_await Refuse({"没有可以转换的魂石", "It has no stone to convert"});
    int to = targets[0];
    if (targets.size() > 1) to = co_await Choose({"请选择要转换的目标魂石类型", "Into which stone?"}, targets, nameOf);

    std::string password = co_await UseItemPasswordSure(Text{"转换魂石后镶嵌等级减1，你确定要将{0}上的{1}级{2}转换为{3}吗？",
        "Convert the level {1} {2} in the {0} to {3}? It loses a level"}(
        piece.kind().name, inlaid(piece, from)->level, nameOf(from), nameOf(to)));
    co_await wearer.is->convert({wearer.who, piece.slot(), password, from, to});
    PlayAudio("Sound/Game/chaixie");
    Text done{"魂石转换成功", "Stone converted"};
    AddSystemChat(done);
    Msg(done);
}

ScreenElement* AddInlaying(const Panel& panel, const Wearer& wearer) {
    panel.Plain([wearer](const EquipmentInfo& piece) {
        return Text{"镶嵌等级{0}级，已镶嵌魂石，{1}", "Inlay level {0}, stones: {1}"}(
            piece.setLevel, piece.sengoku.empty() ? Text{"无", "None"} : StonesOf(piece, wearer.is->worth()));
    });
    panel.Button({"转换魂石", "Convert Stone"}, [wearer](EquipmentInfo piece) { return ConvertStone(wearer, piece); })
        .Detail({"转换已镶嵌的魂石类型", "Turns its stones into others"});
    panel.Plain({"装备镶嵌说明、镶嵌等级受装备等级限制，最高镶嵌等级为装备等级除以10。转换魂石可以把已镶嵌的魂石变成另一种，转换后镶嵌等级减1。",
        "A piece can be inlaid up to a tenth of its own level. Converted, its stones turn into others and lose a level."});
    auto offered = [wearer](const EquipmentInfo& piece) {
        std::vector<Offered> all;
        for (int stone : piece.kind().stones) all.push_back({stone, withLevel(piece, stone), gain(wearer, piece, stone), WhyNotInlay(piece, stone)});
        return all;
    };
    auto say = [wearer](const Offered& each) {
        Text held = wearer.is->inCoins ? Text() : Text{"，剩余{0}", ", {0} left"}(home<Bag>().GetBagItemNum(each.stone));
        return each.name + held + (each.no.empty() ? Text{"，镶嵌后", ", gives "} + each.gain : Text{"，", ". "} + each.no);
    };
    return &panel.List({"镶嵌", "Inlay"}, offered, &Offered::stone, say, [wearer](const EquipmentInfo& piece, const Offered& each) { return InlayStone(wearer, piece, each.stone); })
        .Detail(wearer.is->inCoins ? Text{"镶嵌宝石提高对应的属性需要消耗仙币", "Stones add to its figures, for Immortal Coins"}
                                   : Text{"镶嵌对应的宝石提高对应的属性需要消耗材料和仙币", "Stones add to its figures, for materials and Immortal Coins"});
}
