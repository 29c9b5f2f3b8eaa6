#include "games/formation.hpp"

#include "core/chance.hpp"

#include <algorithm>
#include <vector>

Formation::Formation() {
    std::vector<int> free;
    for (int cell = 0; cell < cells; ++cell) free.push_back(cell);
    auto draw = [&](int& where) {
        auto drawn = free.begin() + Any(int(free.size()));
        where = *drawn;
        free.erase(drawn);
    };
    std::ranges::for_each(essences, draw);
    std::ranges::for_each(demons, draw);
}

int Formation::DemonsAround(int cell) const {
    return int(std::ranges::count_if(demons, [cell](int demon) {
        int columns = std::abs(demon % side - cell % side), rows = std::abs(demon / side - cell / side);
        return demon != cell && columns <= 1 && rows <= 1;
    }));
}
int Formation::essenceIn(int cell) const {
    auto found = std::ranges::find(essences, cell);
    return found == essences.end() ? -1 : int(found - essences.begin());
}
bool Formation::hasDemon(int cell) const { return std::ranges::count(demons, cell); }
bool Formation::isWon() const {
    return std::ranges::all_of(essences, [this](int cell) { return isOpen[size_t(cell)]; });
}
