#pragma once
#include "account/attributes.hpp"

#include <vector>

// What a role of the practice world can do and bear, or a pet, or whoever else fights: one sum, which its sheet and every battle ask.
struct Strength : Attributes {                           // HP and MP: as much as it can have
    Attributes percent = {};                            // how much more there is of HP, MP and the four basic ones in the end

    void grow(int level, int hp = 100, int attack = 100, int defense = 100, int speed = 100);      // percent of a role's
    Attributes whole() const;
};

// A feature adds its share with one line beside what gives it:
//     const Share<Role> mount{[](const Role& role, Strength& sum) { sum.HP += …, sum.percent.Speed += 5; }};
template <class Who> struct Share {
    using Adds = void (*)(const Who& who, Strength& sum);
    explicit Share(Adds adds) { all().push_back(adds); }
    static std::vector<Adds>& all() {
        static std::vector<Adds> shares;
        return shares;
    }
};

template <class Who> Attributes StrengthOf(const Who& who) {
    Strength sum;
    for (auto add : Share<Who>::all()) add(who, sum);
    return sum.whole();
}
