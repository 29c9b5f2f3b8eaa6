#include "game/feature.hpp"

// What helps after a defeat.
void defeatAdvice(Feature& f) {
    f.screen("BattleLose", [](ScreenElement& elements) {
        elements.Plain({"胜败是常事。你可以提升技能，换上更好的装备，或者请伙伴来帮忙。", "Everybody loses now and then. Raise your skills, wear better equipment, or let a partner help."});
        elements.Button({"提升技能", "Raise skills"}, [] { open("Skill"); });
        elements.Button({"更换装备", "Change equipment"}, [] { open("Equipment"); });
        elements.Button({"查看伙伴", "See partners"}, [] { open("Partner"); });
    });
}
