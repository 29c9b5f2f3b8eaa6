#pragma once
#include "items/workshop.hpp"

// What pets and children wear, as the server tells it.
struct CompanionGear {
    static constexpr int id = 2609;
    struct Request { std::string who; static constexpr Keys keys{"petUUID"}; };
    struct Stone { std::string uuid; i32 id; u8 level; };
    struct Piece {
        EquipmentInfo e;
        void wire(auto& io) {
            io(e.id);
            for (int value = 0; value < 6; ++value) io(e.values[value]);       // without boldness
            Rows<Stone, u8> stones;
            for (auto& stone : e.sengoku) stones.push_back({std::to_string(stone.id), stone.id, stone.level});
            io(e.refineLv, e.setLevel, stones);
            e.sengoku.clear();
            for (auto& stone : stones) e.sengoku.push_back({stone.id, stone.level});
            for (auto* skills : {&e.petSkill, &e.petTempSkill, &e.petWishSkill}) io((*skills)[0], (*skills)[1]);
            io(e.singleSkillTimes, e.notWishSkillTimes);
        }
    };
    struct Reply { Rows<Piece> pieces; };
};

Answer<bool> AskCompanionGear(const std::string& who);  // what it wears now
std::vector<EquipmentInfo>& GearOfCompanion(Role& role, const std::string& uuid);      // the practice world's

// The skills of a piece: drawn anew, and wished for
Routine RerollSkills(Wearer wearer, EquipmentInfo piece);
Routine WishForSkills(Wearer wearer, EquipmentInfo piece);
Text SkillNames(const std::array<i32, 2>& skills);      // "撕咬、舔伤"
