#include "games/panda_board.hpp"

namespace {
int cell(PandaBoard::Side side, int line, int step) {   // the steps of a line begin where the pandas are pushed to
    switch (side) {
        case PandaBoard::left: return line * 3 + step;
        case PandaBoard::right: return line * 3 + 2 - step;
        case PandaBoard::down: return step * 3 + line;
        default: return (2 - step) * 3 + line;
    }
}
}

PandaBoard::Push PandaBoard::push(Side side) {
    Push push;
    for (int line = 0; line < 3; ++line) {
        std::vector<int> row;
        for (int step = 0; step < 3; ++step) {
            int stars = cells[cell(side, line, step)];
            if (!stars) continue;
            push.moved |= int(row.size()) < step;
            row.push_back(stars);
        }
        for (size_t i = 0; i + 1 < row.size(); ++i) {
            if (row[i] != row[i + 1]) continue;
            push.merged.push_back(++row[i]);
            row.erase(row.begin() + long(i) + 1);
        }
        row.resize(3);
        for (int step = 0; step < 3; ++step) cells[cell(side, line, step)] = row[step];
    }
    push.moved |= !push.merged.empty();
    return push;
}

std::vector<int> PandaBoard::empty() const {
    std::vector<int> all;
    for (int i = 0; i < 9; ++i)
        if (!cells[i]) all.push_back(i);
    return all;
}

bool PandaBoard::isStuck() const {
    if (!empty().empty()) return false;
    for (int i = 0; i < 9; ++i)
        if ((i % 3 < 2 && cells[i] == cells[i + 1]) || (i < 6 && cells[i] == cells[i + 3])) return false;
    return true;
}
