// What people wear, the role itself or a partner, and the workshop for it.
#include "core/conductor.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "items/workshop.hpp"

namespace {
Text current(const EquipmentInfo& piece) { return Text{"当前属性，{0}，{1}", "Now, {0}, {1}"}(Summary(piece), ValuesOf(piece)); }
bool isWeapon(const EquipmentInfo& piece) { return piece.slot() == 1; }

class EquipmentLayer : public GameBase {
public:
    // Begins with what takes this material, or with recasting, at this piece or the first that can take it. 0: with the list.
    EquipmentLayer(Wearer wearer, int material, int slot = 0) : wearer(std::move(wearer)), material(material), slot(slot) {
        finishSound = "Sound/UI/zhuangbei";
        auto piece = elements.List({"装备", "Equipment"}, [this]() -> auto& { return this->wearer.worn(); }, &EquipmentInfo::slot, say);
        pieces = piece.operator->();
        piece->Detail({"角色拥有的所有装备", "All that you wear"});
        auto about = piece.Plain({"信息", "Information"});
        about.Plain(Summary);
        about.Plain([](const EquipmentInfo& piece) { return Text{"基础属性，", "Base figures, "} + ValuesOf(piece); });
        about.Plain([this](const EquipmentInfo& piece) {
            return Text{"镶嵌属性，", "From its stones, "} + (piece.sengoku.empty() ? Text{"未镶嵌", "none"} : StonesOf(piece, this->wearer.is->worth()));
        });
        std::map<int, ScreenElement*> steps;             // by the type of what they take
        steps[spirits] = addForging(piece.Plain({"锻造", "Forge"}));
        steps[0] = AddRecasting(piece.Plain({"重铸", "Recast"}), this->wearer);
        steps[souls] = addRefining(piece.Plain({"精炼", "Refine"}));
        steps[stones] = AddInlaying(piece.Plain({"镶嵌", "Inlay"}), this->wearer);
        if (this->wearer.isRole()) {
            about.Plain(BlessingOf);
            about.Plain(EnchantmentsOf).When(isWeapon);
            steps[essences] = AddBlessing(piece.Plain({"开光", "Bless"}));
            steps[runes] = AddEnchanting(piece.Plain({"附魔", "Enchant"}).When(isWeapon), material);
        }
        if (material || slot) wanted = steps[items[material].type];
    }

    void Init() override {
        GameBase::Init();
        if (!wanted) return;
        auto& worn = wearer.worn();
        auto piece = std::ranges::find_if(worn, [this](auto& piece) { return slot ? piece.slot() == slot : takes(piece); });
        if (piece == worn.end()) return Msg(Text{"你的装备都不能使用{0}", "Nothing that you wear can take the {0}"}(items[material].name));
        Say(say(*piece), Saying::where, Channel::chat);
        focus.JumpToLayer(*pieces, int(piece - worn.begin()), false);
        auto* panel = wanted->parent;
        focus.JumpToLayer(*panel->parent, placeOf(*panel), false);
        focus.JumpToLayer(*panel, placeOf(*wanted), !wanted->rows);
        if (wanted->rows) focus.JumpToLayer(*wanted, rowOf(*wanted, material));
    }

private:
    enum Type { stones = 4, runes = 6, spirits, souls, essences };
    const Wearer wearer;
    const int material, slot;
    ScreenElement *pieces, *wanted = nullptr;           // wanted: what is done with the material

    static int placeOf(const ScreenElement& element) {
        auto& all = element.parent->children;
        return int(std::ranges::find(all, &element, &std::unique_ptr<ScreenElement>::get) - all.begin());
    }
    static int rowOf(const ScreenElement& list, int material) {
        int row = list.size() - 1;
        while (row > 0 && list.rows->key(row) != std::to_string(material)) --row;
        return row;
    }

    bool takes(const EquipmentInfo& piece) const {
        switch (items[material].type) {
            case stones: return WhyNotInlay(piece, material).empty();
            case runes: return isWeapon(piece);
            case spirits: return WhyNotForge(piece, home().RoleLv).empty();
            case souls: return WhyNotRefine(piece).empty();
            default: return true;
        }
    }

    static Text say(const EquipmentInfo& piece) {
        return Text{"{0}、{1}级 {2}", "{0}, level {1} {2}"}(piece.kind().name, piece.kind().level, EquipmentTypeToString(piece.slot()));
    }
    auto with(auto step) {                              // a step for the pressed piece
        return [this, step](EquipmentInfo piece) { return step(wearer, piece); };
    }

    Text takes() const { return wearer.is->inCoins ? Text{"仙币", "Immortal Coins"} : Text{"材料和仙币", "materials and Immortal Coins"}; }

    ScreenElement* addForging(const Panel& panel) {
        panel.Plain(current);
        panel.Plain({"装备锻造说明、装备锻造后等级提升10级，基础属性不变，但属性范围扩大，重铸后可以得到更高的属性。",
            "Forging raises its level by 10. Its figures stay, but recast it can get higher ones."});
        auto question = panel.Plain(with(ForgeQuestion), with(Forge));
        if (!wearer.is->inCoins) panel.Plain([] { return SpiritsInStock(); });
        panel.Button({"锻造", "Forge"}, with(Forge))
            .Detail(Text{"锻造装备可提升装备等级，并不增加属性，需要消耗{0}", "Raises its level, not its figures, for {0}"}(takes()));
        return question.operator->();
    }
    ScreenElement* addRefining(const Panel& panel) {
        panel.Plain(current);
        panel.Plain(Text{"装备精炼说明、精炼等级最高12级，每提升1级，基础属性增加2.5%乘以该等级。精炼消耗{0}，有可能失败，失败后精炼等级不变，连续失败一定次数后，下次精炼必定成功。",
            "Refining takes {0}, up to refine level 12. Each level adds 2.5% times that level. It can fail, which changes nothing; after some failures in a row it is sure to work."}(takes()));
        auto question = panel.Plain(with(RefineQuestion), with(Refine));
        if (!wearer.is->inCoins) panel.Plain([] { return InStock(10111); });
        panel.Button({"精炼", "Refine"}, with(Refine))
            .Detail(Text{"精炼装备可提高装备的属性，需要消耗{0}", "Raises its figures, for {0}"}(takes()));
        return question.operator->();
    }
};
}

void equipmentScreens(Feature& f) {
    f.screen("Equipment", [](int material, int slot) { return std::make_unique<EquipmentLayer>(Wearer{&rolesGear, ownGear}, material, slot); });
    f.screen("PattnerEquipment", [](int partner) { return std::make_unique<EquipmentLayer>(Wearer{&partnersGear, PartnersGear(partner)}, 0); });
}
