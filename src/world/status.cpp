// What one wants to know at a glance: the place, the role, its pet.
#include "account/attributes.hpp"
#include "companions/pets.hpp"
#include "data/tables.hpp"
#include "player.hpp"
#include "world/my_world.hpp"
#include "world/orientation.hpp"

namespace {
// "，血气80/120", and nothing of what the server hasn't told yet
Text pair(const Text& name, i64 now, i64 most) { return most ? Text{"，{0}{1}/{2}", ", {0} {1}/{2}"}(name, now, most) : Text(); }

Text role() {
    auto& my = home();
    auto& can = home<Attributes>();
    return Text{"{0}，{1}级", "{0}, level {1}"}(my.RoleName, my.RoleLv) + pair({"血气", "HP"}, can.HP, can.HPLimit) +
           pair({"真气", "MP"}, can.MP, can.MPLimit) + pair({"经验", "experience"}, my.CurExp, roleGrowth[my.RoleLv].exp);
}
Text pet() {
    auto* pet = home<Pets>().FindBattlePet();
    if (!pet) return {"宠物未上场", "No pet"};
    return Text{"宠物{0}，{1}级，血气{2}，真气{3}", "Pet {0}, level {1}, HP {2}, MP {3}"}(pet->name(), pet->level, pet->xueqi, pet->zhenqi) +
           pair({"经验", "experience"}, pet->exp, petGrowth[pet->level].exp);
}
}

void MyWorldLayer::status() {
    upper.root.Plain([this] {
        int line = home().CurMapId <= MapId::lastOfTheWorld ? home().CurMapLine : 0;       // other maps have none
        return line ? Text{"{0}，{1}线", "{0}, line {1}"}(world.map.name, line) : world.map.name;
    });
    upper.root.Plain(position, CopyPosition);
    upper.root.Plain(role);
    upper.root.Plain(pet);
}
