#pragma once
#include "net/members.hpp"

#include <bit>
#include <vector>

// Which row has an id. All ids lie side by side in memory, so that a look-up in a large table waits for it only once.
class Places {
public:
    void clear() { slots.assign(2, {}); }
    void fill(const auto& rows) {                       // of two equal ids the first counts
        slots.assign(std::bit_ceil(rows.size() * 2 + 2), {});
        for (size_t i = 0; i < rows.size(); ++i) {
            int id = std::get<0>(members(rows[i]));
            if (auto& slot = slots[find(id)]; slot.row < 0) slot = {id, int(i)};
        }
    }
    int operator[](int id) const { return slots[find(id)].row; }        // −1: none

private:
    struct Slot {
        int id = 0, row = -1;
    };
    std::vector<Slot> slots = std::vector<Slot>(2);
    size_t find(int id) const {
        size_t at = size_t(unsigned(id) * 2654435769u) >> (33 - std::bit_width(slots.size()));
        while (slots[at].row >= 0 && slots[at].id != id) at = (at + 1) & (slots.size() - 1);
        return at;
    }
};
