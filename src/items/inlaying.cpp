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
Text about(const Wearer& wearer, const EquipmentInfo& piece, int stone, const Text& words) {              // of one more level
    auto& owner = *wearer.is;
    auto* known = inlaid(piece, stone);
    SengokuInfo now = known ? *known : SengokuInfo{stone}, next{stone, u8(now.level + 1)};
    Text more = StoneAmount(stone, StoneValue(next, owner.worth()) - StoneValue(now, owner.worth()));
    Cost cost = InlayCost(piece, stone);
    Text coins = owner.inCoins ? Text(std::to_string(InCoins(cost).coins)) : Amount(cost.coins);
    return words(nameOf(stone), more, StoneFigure(stone), cost.count, coins, home<Bag>().GetBagItemNum(stone), Amount(home<Purse>().HomeCoin));
}

Routine inlay(Wearer wearer, EquipmentInfo piece, int stone) {
    if (!wearer.is->mayMixStones) co_await RefuseIf(WhyNotInlay(piece, stone));
    std::string password = co_await UseItemPasswordSure(about(wearer, piece, stone, wearer.is->words.inlay));
    int slot = co_await wearer.is->inlay({wearer.who, piece.slot(), password, stone});
    auto* now = home<Gear>().FindEquipByType(wearer.who, slot);
    auto* set = now ? inlaid(*now, stone) : nullptr;
    if (!set) co_return;
    PlayAudio("Sound/Game/xiangqian");
    MsgLatest(wearer.isPerson() ? Text{"镶嵌成功，当前镶嵌等级{0}级，{1}等级{2}级", "Inlaid. {1} is level {2} now"}(now->setLevel, nameOf(stone), set->level)
                                : Text{"镶嵌成功", "Inlaid"});
}
}

Routine InlaySomething(Wearer wearer, EquipmentInfo piece) {
    co_await UseItemPasswordSure();
    int stone = co_await Choose({"请选择要镶嵌的魂石类型", "Which stone?"}, piece.kind().stones, nameOf);
    co_await inlay(wearer, piece, stone);
}

Routine ConvertStone(Wearer wearer, EquipmentInfo piece) {
    if (piece.sengoku.empty()) co_await Refuse({"装备没有镶嵌魂石", "It has no stones"});
    SengokuInfo from = piece.sengoku[0];
    Text each = wearer.isPerson() ? Text{"{0}级{1},增加{2}{3}、确定可进行转换", "Level {0} {1}, {2} +{3}, click to convert"} : Text{"{0}级{1}", "Level {0} {1}"};
    auto say = [&](const SengokuInfo& stone) { return StoneWords(stone, wearer.is->worth(), each); };
    if (piece.sengoku.size() > 1 || !wearer.isPerson()) from = co_await Choose({"请选择要转换的魂石", "Convert which stone?"}, piece.sengoku, say);

    std::vector<int> targets = piece.kind().stones;
    std::erase(targets, from.id);
    if (targets.empty()) co_await Refuse({"没有可以转换的魂石", "It has no stone to convert"});
    int to = targets[0];
    if (targets.size() > 1) to = co_await Choose({"请选择要转换的目标魂石类型", "Into which stone?"}, targets, nameOf);

    std::string password = co_await UseItemPasswordSure(Text{"转换魂石后镶嵌等级减1，你确定要将{0}上的{1}级{2}转换为{3}吗？",
        "Convert the level {1} {2} in the {0} to {3}? It loses a level"}(
        piece.kind().name, from.level, nameOf(from.id), nameOf(to)));
    co_await wearer.is->convert({wearer.who, piece.slot(), password, from.id, to});
    PlayAudio("Sound/Game/chaixie");
    Text done{"魂石转换成功", "Stone converted"};
    if (wearer.isRole()) AddSystemChat(done);
    MsgLatest(done);
}

void AddInlaying(const Panel& panel, const Wearer& wearer) {
    panel.Plain([wearer](const EquipmentInfo& piece) {
        return Text{"镶嵌等级{0}级，已镶嵌魂石，{1}", "Inlay level {0}, stones: {1}"}(
            piece.setLevel, piece.sengoku.empty() ? Text{"无", "None"} : StonesOf(piece, wearer.is->worth()));
    });
    panel.Button({"转换魂石", "Convert Stone"}, [wearer](EquipmentInfo piece) { return ConvertStone(wearer, piece); })
        .Detail({"转换已镶嵌的魂石类型", "Turns its stones into others"});
    panel.Plain({"装备镶嵌说明、镶嵌等级受装备等级限制，最高镶嵌等级为装备等级除以10。转换魂石可以把已镶嵌的魂石变成另一种，转换后镶嵌等级减1。",
        "A piece can be inlaid up to a tenth of its own level. Converted, its stones turn into others and lose a level."});
    struct Offered { int stone; Text words; };
    auto offered = [wearer](const EquipmentInfo& piece) {
        Text row = wearer.is->inCoins ? Text{"镶嵌{0}后增加{1}{2}；本次镶嵌需要{4}仙币，是否确定镶嵌？、确定可进行镶嵌", "{0} for {1} more {2}. It takes {4} Immortal Coins, click to inlay"}
            : Text{"镶嵌{0}后增加{1}{2}；本次镶嵌需要{3}个{0}和{4}仙币，是否确定镶嵌？、{0}剩余{5}、确定可进行镶嵌",
                "{0} for {1} more {2}. It takes {4} Immortal Coins and {3} of these stones, you have {5}, click to inlay"};
        std::vector<Offered> all;
        for (int stone : piece.kind().stones) all.push_back({stone, about(wearer, piece, stone, row)});
        return all;
    };
    panel.List({"镶嵌", "Inlay"}, offered, &Offered::stone, &Offered::words, [wearer](const EquipmentInfo& piece, const Offered& each) { return inlay(wearer, piece, each.stone); })
        .Detail(wearer.is->inCoins ? Text{"镶嵌宝石提高对应的属性需要消耗仙币", "Stones add to its figures, for Immortal Coins"}
                                   : Text{"镶嵌对应的宝石提高对应的属性需要消耗材料和仙币", "Stones add to its figures, for materials and Immortal Coins"});
}
