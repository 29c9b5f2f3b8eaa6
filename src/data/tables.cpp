#include "data/tables.hpp"

template class Table<Phrase>;
template class Table<Named>;
template class Table<Item>;
template class Table<Skill>;
template class Table<Model>;
template class Table<Buff>;
template class Table<Growth>;
template class Table<Question>;

namespace {
struct Class {
    int id, school;
};
Table<Class> classes{"Establish", {"ID", "School"}};

struct Level {
    int level, opens;
    bool isLast;
};
Table<Level> levels{"PlayerLv", {"PlayerLv", "OpenTime", "MaxLv"}};

struct PassiveSkill {
    static inline const Text byNumber = Skill::byNumber;
    int id;
    Text name, about;
};
Table<PassiveSkill> passiveSkills{"PassiveSkill", {"PetSkillID", "PetSkillName", "Dec"}};
constexpr int firstPassiveSkill = 1'000'000;

Table<Named> titles{"Title", {"ID", "TitleName"}}, realms{"MeritsUp", {"UpLv", "Name"}};

struct PetEquipSkill {
    int id, slot, skill;
};
Table<PetEquipSkill> petEquipSkills{"PetEquipSkill", {"ID", "Position", "Skill"}};

const Text elements[] = {{"金", "Metal"}, {"木", "Wood"}, {"水", "Water"}, {"火", "Fire"}, {"土", "Earth"}};
const Text crafts[] = {{"炼丹", "Alchemy"}, {"烹饪", "Cooking"}, {"画符", "Rune Writing"}};
}

Text GetSkillName(int id) { return id < firstPassiveSkill ? skills[id].name : passiveSkills[id].name; }
Text TitleName(int id) { return titles[id].name; }
Text RealmName(int id) { return realms[id].name; }
Text GetSkillDec(int id) { return id < firstPassiveSkill ? skills[id].about : passiveSkills[id].about; }
int GetCostMp(int skill, int roleLevel) { return int(skills[skill].mp * float(roleLevel)); }

std::string stage(const std::string& list, int number) {
    auto stages = split(list, ";");
    return number < 0 || number >= int(stages.size()) || stages[size_t(number)] == "0" ? "" : stages[size_t(number)];
}

Text GetTypeName(int element) { return element >= 1 && element <= 5 ? elements[element - 1] : Text(); }

std::vector<int> GetChangeSkillList(int slot) {
    std::vector<int> found;
    for (auto& row : petEquipSkills.all())
        if (row.slot == slot) found.push_back(row.skill);
    return found;
}

int GetCraftType(int auxiliary) { return std::clamp(auxiliary / 1000, 0, 2); }
Text GetCraftName(int auxiliary) { return crafts[GetCraftType(auxiliary)]; }

int GetSchool(int roleClass) { return classes[roleClass].school; }
Text GetSchoolNameBySchoolId(int school) { return school >= 1 && school <= 5 ? maps[school].name : Text(); }     // each school has a map
Text GetSchoolNameByModelId(int roleClass) { return GetSchoolNameBySchoolId(GetSchool(roleClass)); }

int GetNowLimitDay(int day) {
    int opened = 1;
    for (auto& level : levels.all()) {
        if (level.opens > day) break;
        opened = level.opens;
    }
    return opened;
}

int GetNextLimitDay(int day) {
    for (auto& level : levels.all())
        if (level.opens > day) return level.opens;
    return 1;
}

int GetMaxPlayerLv(int limitDay) {
    int highest = 1;
    for (auto& level : levels.all())
        if (level.opens == limitDay) highest = level.level;
    return highest;
}

int GetMaxLv() {
    for (auto& level : levels.all())
        if (level.isLast) return level.level;
    return 200;
}
