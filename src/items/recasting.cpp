// Recasting gives a piece other values. The result waits until the player has decided, on the server as well.
#include "common/gate.hpp"
#include "companions/partners.hpp"
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "growth/talents.hpp"
#include "items/workshop.hpp"
#include "ui/screens.hpp"

namespace {
float share(const Wearer& wearer) { return wearer.is->inCoins ? home<Partners>().equipValue : 1; }

Text ranges(const Wearer& wearer, const EquipmentInfo& piece) {
    Text all;
    for (int i : {1, 0, 2, 3, 4, 5, 6}) {
        if (piece.values[i] < 1) continue;
        auto [from, to] = RecastRange(piece.id, i, share(wearer));
        all += Text{"，{0}加{1}到{2}", ", {0} +{1} to {2}"}(gearValueNames[i], from, to);
    }
    return piece.slot() == GearSlot::cloak && !wearer.is->inCoins ? all + Text{"，有较低概率出现特殊天赋", ", perhaps a special talent"} : all;
}

// What the player decides on
struct Undecided {
    Wearer wearer{};
    EquipmentInfo result = {};                          // the piece as it would be

    const EquipmentInfo* worn() const { return home<Gear>().FindEquipByType(wearer.who, result.slot()); }
};

const EquipmentInfo& piece(bool isNew) {
    static const EquipmentInfo none;
    auto* worn = home<Undecided>().worn();
    return isNew ? home<Undecided>().result : worn ? *worn : none;
}

class RecastResultLayer : public GameBase {
public:
    RecastResultLayer() {
        for (bool isNew : {true, false}) {
            elements.Plain(isNew ? Text{"重铸后属性", "After recasting"} : Text{"当前属性", "Now"});
            for (int value : {1, 2, 0, 3, 4, 5, 6})
                elements.Plain([=] { return OneValue(piece(isNew), value); }).When([=] { return piece(isNew).values[value] > 0; });
            elements.Plain([=] { return TalentWords(piece(isNew).talent); }).When([=] { return piece(isNew).talent > 0; });
        }
        elements.Button({"保存", "Save"}, [this] { return decide(true, {"你确定要保存属性吗？", "Take the new ones?"}); });
        elements.Button({"放弃保存", "Keep the old ones"}, [this] { return decide(false, {"你确定要放弃保存属性吗？", "Keep the old ones?"}); });
        elements.Button({"暂不决定", "Decide Later"}, [this] { leave(); });
        elements.back = [this] { focus.ExecuteCurAction(); };          // only a button closes this
    }

private:
    Routine decide(bool isKept, Text question) {
        auto [wearer, result] = home<Undecided>();
        Work work{wearer.who, result.slot(), co_await UseItemPasswordSure(question)};
        work.times = isKept;
        bool isNew = co_await wearer.is->decide(work) && isKept;               // the server may have none any more
        Late anyway(false);                             // nothing is left to decide
        leave();
        MsgLatest(isNew ? Text{"已保存新属性", "It has the new figures"} : Text{"已保留原来的属性", "It keeps the old figures"});
    }
};

Routine praise(int values) {
    for (; values; --values) {
        PlayAudio("Sound/Game/fubenjiangli");
        co_await wait(0.5);
    }
}
}

void ShowRecast(const Wearer& wearer, const EquipmentInfo& result, bool isNew) {
    afterBattle([=] {
        auto* worn = home<Gear>().FindEquipByType(wearer.who, result.slot());
        if (!worn) return;                              // there is none, or that isn't worn any more
        home<Undecided>() = {wearer, result};
        home<Undecided>().result.refineLv = worn->refineLv;
        auto& screen = screens().LoadScene<RecastResultLayer>();
        if (!isNew) return Msg(Phrase::recastWaits);
        MsgLatest({"重铸成功，请选择是否保存重铸后的属性", "Recast. Do you take it?"});
        int splendid = 0;
        for (int i = 0; i < int(result.values.size()); ++i) splendid += IsSplendid(result.values[i], RecastRange(result.id, i, share(wearer)));
        screen.run(praise(splendid));
    });
}

Routine Recast(Wearer wearer, EquipmentInfo piece, int times) {
    if (co_await wearer.is->waiting({wearer.who, piece.slot()})) co_return;    // that must be decided first
    Work work{wearer.who, piece.slot(), co_await UseItemPasswordSure(Text{"您本次选择了{0}倍重铸，需要消耗{1}，是否确定重铸?",
        "Recast it with {0} portion{s}, for {1}?"}(times, Price(*wearer.is, RecastCost(piece, times))))};
    work.times = times;
    co_await wearer.is->recast(work);
}

void AddRecasting(const Panel& panel, const Wearer& wearer) {
    panel.Plain(CurrentValues);
    panel.Plain([wearer](const EquipmentInfo& piece) { return Text{"当前属性范围{0}", "Range{0}"}(ranges(wearer, piece)); });
    panel.Plain([wearer](const EquipmentInfo& piece) {
        Text first = piece.slot() == GearSlot::cloak && wearer.is->inCoins ? Text{"披风必定生成气魄属性，伙伴气魄会增加等值的攻击和防御。",
            "A cloak always gets boldness, which raises a partner's attack and defense. "} : Text();
        return first + Text{"装备重铸只是对装备重新生成属性，不保证一定比重铸之前的好，重铸时使用的道具越多，生成高属性的概率越大，本次基础重铸需要消耗{0}，是否确认重铸？",
            "Recast, it gets new figures, which may be worse. More material makes good ones likelier. It takes {0} at least. Recast it?"}(
            Price(*wearer.is, RecastCost(piece, 1)));
    });
    if (!wearer.is->inCoins) panel.Plain([](const EquipmentInfo& piece) { return InStock(RecastCost(piece, 1).item); });
    for (int times : {1, 5, 10})
        panel.Button(Text{"重铸{0}倍", "Recast with {0} portion{s}"}(times), [wearer, times](EquipmentInfo piece) { return Recast(wearer, piece, times); })
            .Detail(Text{"使用{0}倍数量{1}重铸", "Takes {0} portion{s} of {1}."}(times, wearer.is->inCoins ? Text{"仙币", "Immortal Coins"} : Text{"道具", "items"}) +
                    (times < 10 ? Text{"，倍数越大属性高概率越大", " The more, the likelier good figures."} : Text()));
}
