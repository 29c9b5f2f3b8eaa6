// Packs content: build/pack CONTENT OUT. With a settings file behind it the database gets that file's name and key.
#include "pack.hpp"

#include "core/settings.hpp"

#include <iostream>

int main(int count, char** words) {
    if (count != 3 && count != 4) {
        std::cerr << "pack CONTENT OUT [SETTINGS]\n";
        return 2;
    }
    try {
        Settings settings(count == 4 ? words[3] : "");
        Pack pack{words[1], words[2]};
        packTables(pack);
        packMaps(pack);
        packSounds(pack);
        pack.finish();
        return pack.faults ? 1 : 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
