// The sheet of another player, or what others see of one's own: the link to it can be sent in the chat.
#include "common/strength.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/abilities.hpp"
#include "practice/fellows.hpp"

namespace {
struct ViewPlayerAttr {
    static constexpr int id = 1566;
    struct Request { i32 role; static constexpr Keys keys{"RoleId"}; };
    struct Reply {
        u32 id;
        std::string name;
        u8 kind, level;
        i32 power;
        u32 hp, mp;
        std::array<u16, int(lastOnSheets) - int(firstBasic) + 1> others;       // in the order of all sheets
        void wire(auto& io) {
            io(id, name, kind, level, power, hp, mp);
            for (auto& each : others) io(each);
        }
    };
};

Text shown(Ability ability, int value) {                // a chance without its tenths, but for those of seals
    bool isChance = ability >= Ability::accuracy && ability <= Ability::toughness;
    return Amount(ability, isChance ? value / 10 * 10 : value);
}

class PlayerAttrLayer : public GameBase {
public:
    explicit PlayerAttrLayer(const ViewPlayerAttr::Reply& player) {
        finishSound = "Sound/UI/Detail";
        auto add = [this](const Text& name, const auto& value) { elements.Plain(Text{"{0}：{1}", "{0}: {1}"}(name, value)); };
        add({"角色名称", "Name"}, player.name);
        add({"门派", "Faction"}, GetSchoolNameByModelId(player.kind));
        add({"角色ID", "ID"}, player.id);
        add({"等级", "Level"}, player.level);
        add({"战斗力", "Power"}, player.power);
        add(NameOf(Ability::HP), player.hp);
        add(NameOf(Ability::MP), player.mp);
        for (auto value = player.others.begin(); auto ability : AbilitiesFrom(firstBasic, lastOnSheets)) add(NameOf(ability), shown(ability, *value++));
    }
};

// The practice world

ViewPlayerAttr::Reply seen(const Role& role) {
    auto can = StrengthOf(role);
    ViewPlayerAttr::Reply reply{role.id, role.name, u8(role.kind), u8(role.level), can.Power, u32(can.HP), u32(can.MP), {}};
    for (auto value = reply.others.begin(); auto ability : AbilitiesFrom(firstBasic, lastOnSheets)) *value++ = u16(std::min(ValueOf(ability, can), 65535));
    return reply;
}
ViewPlayerAttr::Reply view(const ViewPlayerAttr::Request& asked, Role& role) {
    u32 id = u32(asked.role);
    if (auto known = practice().roles.find(id); known != practice().roles.end()) return seen(known->second);
    auto* fellow = FindFellow(id);
    if (!fellow) throw Refusal{{"找不到这位玩家", "This player can't be found"}};
    return seen(AsRole(*fellow, role));
}
}

void playerSheet(Feature& f) {
    f.screen<PlayerAttrLayer, ViewPlayerAttr>("PlayerAttr");
    f.practice<ViewPlayerAttr>(view);
}
