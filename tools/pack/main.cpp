// Packs content: build/pack CONTENT OUT
#include "pack.hpp"

#include <iostream>

int main(int count, char** words) {
    if (count != 3) {
        std::cerr << "pack CONTENT OUT\n";
        return 2;
    }
    try {
        Pack pack{words[1], words[2]};
        packSounds(pack);
        return pack.faults ? 1 : 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
