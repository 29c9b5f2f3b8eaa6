#pragma once
#include "items/gear.hpp"

// Worn gear as messages tell it, of the role and of partners.
struct WornRow {
    EquipmentInfo piece;
    void wire(auto& io) {
        auto time = [&](std::chrono::sys_seconds& time) {
            Ticks ticks = time;
            io(ticks);
            time = ticks;
        };
        io(piece.id);
        for (auto& value : piece.values) io(value);
        io(piece.refineLv, piece.refineNum, piece.setLevel);
        time(piece.skill.time);
        io(piece.skill.id);
        for (u8 type : {1, 2, 6, 3, 4, 5}) {            // nobody lays MP on a weapon
            auto known = std::ranges::find(piece.enchanting, type, &EnchantingInfo::valueType);
            EnchantingInfo laid = known == piece.enchanting.end() ? EnchantingInfo{type} : *known;
            io(laid.value);
            time(laid.time);
            if (known == piece.enchanting.end() && laid.value > 0 && type != 6) piece.enchanting.push_back(laid);
        }
        i16 talent = i16(piece.talent);
        io(talent);
        piece.talent = talent;
    }
};
struct StoneRow { std::string uuid; i32 id, count; u8 slot; i16 level; };
struct WornRows { Rows<WornRow> pieces; Rows<StoneRow> stones; };

WornRows Told(const std::vector<EquipmentInfo>& worn);
std::vector<EquipmentInfo> Worn(const WornRows& told);  // stones where nothing is worn, and pieces that no table has, are left out
