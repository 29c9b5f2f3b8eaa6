#include "items/gear_messages.hpp"

#include "platform/log.hpp"

WornRows Told(const std::vector<EquipmentInfo>& worn) {
    WornRows told;
    for (auto& piece : worn) {
        told.pieces.push_back({piece});
        for (auto& stone : piece.sengoku) told.stones.push_back({std::to_string(stone.id), stone.id, 1, u8(piece.slot()), stone.level});
    }
    return told;
}

std::vector<EquipmentInfo> Worn(const WornRows& told) {
    std::vector<EquipmentInfo> worn;
    for (auto& [piece] : told.pieces) {
        if (equipKinds.has(piece.id)) worn.push_back(piece);
        else LogError("a piece of gear that no table has: " + std::to_string(piece.id));
    }
    std::ranges::stable_sort(worn, {}, &EquipmentInfo::slot);
    for (auto& stone : told.stones) {
        auto piece = std::ranges::find(worn, stone.slot, &EquipmentInfo::slot);
        if (piece != worn.end()) piece->sengoku.push_back({stone.id, u8(stone.level)});
    }
    return worn;
}
