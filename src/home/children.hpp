#pragma once
#include "companions/pets.hpp"
#include "platform/sound.hpp"

#include <algorithm>
#include <array>

// The practice world's children.
struct Child {
    HomeKid body = {};
    std::array<int, 3> inborn = {}, drawn = {};         // the aptitudes from which new ones are drawn · those that nobody has accepted yet
    Place at = {50, 140};                               // at home, while it doesn't follow
};
constexpr int childKinds = 395;                         // object n of a home is a child that looks like pet n + 395

struct Children {
    std::vector<Child> all = {};
    int born = 0;                                       // by which they are told apart

    Child* Find(const std::string& uuid) {
        auto found = std::ranges::find(all, uuid, [](auto& child) { return child.body.uuid; });
        return found == all.end() ? nullptr : &*found;
    }
    Child* Following() {
        auto found = std::ranges::find(all, true, [](auto& child) { return child.body.isBattle; });
        return found == all.end() ? nullptr : &*found;
    }
};
