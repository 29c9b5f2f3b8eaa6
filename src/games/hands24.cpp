#include "games/hands24.hpp"

#include <cmath>

double Reckon(double left, int operation, double right) {
    switch (operation) {
        case 0: return left + right;
        case 1: return left - right;
        case 2: return left * right;
        default: return left / right;
    }
}

bool Is24(double number) { return std::abs(number - 24) < 1e-9; }

bool Makes24(const Hand& numbers) {
    if (numbers.size() == 1) return Is24(numbers[0]);
    for (size_t i = 0; i < numbers.size(); ++i)
        for (size_t j = 0; j < numbers.size(); ++j) {
            if (i == j) continue;
            Hand rest;
            for (size_t k = 0; k < numbers.size(); ++k)
                if (k != i && k != j) rest.push_back(numbers[k]);
            rest.push_back(0);
            for (int operation = 0; operation < 4; ++operation) {
                rest.back() = Reckon(numbers[i], operation, numbers[j]);
                if (Makes24(rest)) return true;
            }
        }
    return false;
}

const std::vector<Hand>& Hands24() {
    static const std::vector<Hand> all = [] {
        std::vector<Hand> hands;
        for (int a = 1; a <= 10; ++a)
            for (int b = a; b <= 10; ++b)
                for (int c = b; c <= 10; ++c)
                    for (int d = c; d <= 10; ++d)
                        if (Hand hand{double(a), double(b), double(c), double(d)}; Makes24(hand)) hands.push_back(hand);
        return hands;
    }();
    return all;
}
