#include "world/folk.hpp"

#include "data/tables.hpp"
#include "player.hpp"

int HeadOfSchool(int roleClass) {
    int school = GetSchool(roleClass);
    return headsOfSchools[school >= 1 && school <= 5 ? school - 1 : 4];
}

const std::string& SpokenLine::voice() const {
    static const std::string none;
    auto& voice = home().myRole % 2 ? boy : girl;
    return voice == "0" ? none : voice;
}

Text SpokenLine::name() const { return speaker.zh == "r" ? Text(home().RoleName) : speaker; }

std::vector<SpokenLine> LinesOf(int group) {
    std::vector<SpokenLine> all;
    for (auto& line : spokenLines.all())
        if (line.group == group && (!line.school || line.school == GetSchool(home().myRole))) all.push_back(line);
    return all;
}
