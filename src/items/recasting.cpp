// Recasting gives a piece other values. The result waits until the player has decided, on the server as well.
#include "common/gate.hpp"
#include "companions/partners.hpp"
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "data/server_text.hpp"
#include "growth/abilities.hpp"
#include "growth/talents.hpp"
#include "items/workshop.hpp"
#include "ui/screens.hpp"

namespace {
float share(const Wearer& wearer) { return wearer.is->inCoins ? home<Partners>().equipValue : 1; }

Text ranges(const Wearer& wearer, const EquipmentInfo& piece) {
    Text all;
    for (int i = 0; i < int(piece.values.size()); ++i) {
        auto [from, to] = RecastRange(piece.id, i, share(wearer));
        if (to) all += Text{"，{0}加{1}到{2}", ", {0} +{1} to {2}"}(gearValueNames[i], from, to);
    }
    constexpr int cloak = 9;
    if (piece.slot() == cloak && !wearer.is->inCoins) all += Text{"，有较低概率出现特殊天赋", ", perhaps a special talent"};
    return all;
}

// What the player decides on
struct Undecided {
    Wearer wearer{};
    EquipmentInfo result = {};                          // of which piece, its values and talent

    const EquipmentInfo* worn() const { return home<Gear>().FindEquipByType(wearer.who, result.slot()); }
};

int before(int value) {
    auto* piece = home<Undecided>().worn();
    return piece ? piece->values[value] : 0;
}
Text difference() {                                     // between what it has and what it could have
    constexpr Ability abilities[] = {Ability::magic, Ability::HP, Ability::MP, Ability::attack, Ability::defense, Ability::speed, Ability::boldness};
    auto& [wearer, result] = home<Undecided>();
    auto* piece = home<Undecided>().worn();
    auto whole = [&](int value) { return value + RefineShare(value, piece ? piece->refineLv : 0); };
    Text all;
    for (int i = 0; i < int(result.values.size()); ++i)
        if (int more = whole(result.values[i]) - whole(before(i))) all += (all.empty() ? Text() : Text{"，", ", "}) + Change(abilities[i], more);
    return all.empty() ? Text{"属性不变", "nothing changes"} : all;
}
Text say(int value) {                                   // which of the seven
    auto* piece = home<Undecided>().worn();
    int now = home<Undecided>().result.values[value], share = piece ? RefineShare(now, piece->refineLv) : 0;
    return Text{"{0}加{1}", "{0} +{1}"}(gearValueNames[value], now) + (share ? Text{"，精炼加{0}", ", refine plus {0}"}(share) : Text()) +
           Text{"，当前{0}", ", now {0}"}(before(value));
}

class RecastResultLayer : public GameBase {
public:
    RecastResultLayer() {
        elements.Plain([] { return Text{"重铸后属性，{0}，点击保存", "After recasting, {0}, click to save"}(difference()); }, [this] { return save(); });
        for (int value : {1, 2, 0, 3, 4, 5, 6})
            elements.Plain([value] { return say(value); }).When([value] { return home<Undecided>().result.values[value] > 0 || before(value) > 0; });
        elements.Plain([] { return talent(home<Undecided>().result.talent); }).When([] { return home<Undecided>().result.talent > 0; });
        elements.Plain([] {
            auto* piece = home<Undecided>().worn();
            return Text{"当前属性，{0}", "Now, {0}"}(piece ? ValuesOf(*piece) : Text());
        });
        elements.Button({"保存", "Save"}, [this] { return save(); });
        elements.Button({"放弃保存", "Keep the old ones"}, [this] { return decide(false, {"你确定要放弃保存属性吗？", "Keep the old ones?"}); });
        elements.Button({"暂不决定", "Decide Later"}, [this] { leave(); });
        elements.back = [this] { focus.ExecuteCurAction(); };          // only a button closes this
    }

private:
    static Text talent(int id) { return Text{"{0}：{1}", "{0}: {1}"}(talents[id].name, talents[id].about); }

    Routine save() { return decide(true, {"你确定要保存属性吗？", "Take the new ones?"}); }
    Routine decide(bool isKept, Text question) {
        auto [wearer, result] = home<Undecided>();
        Work work{wearer.who, result.slot(), co_await UseItemPasswordSure(question)};
        work.times = isKept;
        co_await wearer.is->decide(work);
        leave();
        MsgLatest(isKept ? Text{"已保存新属性", "It has the new figures"} : Text{"已保留原来的属性", "It keeps the old figures"});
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
        if (!home<Gear>().FindEquipByType(wearer.who, result.slot())) return;  // there is none, or that isn't worn any more
        home<Undecided>() = {wearer, result};
        auto& screen = screens().LoadScene<RecastResultLayer>();
        if (!isNew) return Msg(744);
        MsgLatest({"重铸成功，请选择是否保存重铸后的属性", "Recast. Do you take it?"});
        int splendid = 0;
        for (int i = 0; i < int(result.values.size()); ++i) splendid += IsSplendid(result.values[i], RecastRange(result.id, i, share(wearer)));
        screen.run(praise(splendid));
    });
}

Routine Recast(Wearer wearer, EquipmentInfo piece, int times) {
    if (co_await wearer.is->waiting({wearer.who, piece.slot()})) co_return;    // that must be decided first
    Cost cost = RecastCost(piece, times);
    co_await RefuseIf(Lacking(*wearer.is, cost));
    Text question = Text{"{0}倍重铸{1}，{2}，是否确定重铸？", "Recast the {1} with {0} portion{s}? {2}"}(times, piece.kind().name, PriceAndPurse(*wearer.is, cost));
    Work work{wearer.who, piece.slot(), co_await UseItemPasswordSure(question)};
    work.times = times;
    co_await wearer.is->recast(work);
}

ScreenElement* AddRecasting(const Panel& panel, const Wearer& wearer) {
    panel.Plain([](const EquipmentInfo& piece) { return Text{"当前属性，{0}", "Now, {0}"}(ValuesOf(piece)); });
    panel.Plain([wearer](const EquipmentInfo& piece) { return Text{"当前属性范围{0}", "Range{0}"}(ranges(wearer, piece)); });
    panel.Plain([wearer](const EquipmentInfo& piece) {
        constexpr int cloak = 9;
        Text first = piece.slot() == cloak && wearer.is->inCoins ? Text{"披风必定生成气魄属性，伙伴气魄会增加等值的攻击和防御。",
            "A cloak always gets boldness, which raises a partner's attack and defense. "} : Text();
        return first + Text{"装备重铸只是对装备重新生成属性，不保证一定比重铸之前的好，重铸时使用的道具越多，生成高属性的概率越大，基础重铸需要{0}",
            "Recast, it gets new figures, which may be worse. More material makes good ones likelier. It takes {0} at least"}(
            Price(*wearer.is, RecastCost(piece, 1)));
    }, [wearer](EquipmentInfo piece) { return Recast(wearer, piece, 1); });
    if (!wearer.is->inCoins) panel.Plain([] { return SpiritsInStock(); });
    ScreenElement* first = nullptr;
    for (int times : {1, 5, 10}) {
        auto button = panel.Button(Text{"重铸{0}倍", "Recast with {0} portion{s}"}(times), [wearer, times](EquipmentInfo piece) { return Recast(wearer, piece, times); })
            .Detail(Text{"使用{0}倍数量{1}重铸，倍数越大属性高概率越大", "Takes {0} portion{s} of {1}. The more, the likelier good figures."}(
                times, wearer.is->inCoins ? Text{"仙币", "Immortal Coins"} : Text{"道具", "items"}));
        if (!first) first = button.operator->();
    }
    return first;
}
