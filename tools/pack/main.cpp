// Packs content: build/pack CONTENT OUT. With a settings file behind them, the database gets the name and key set there.
// build/pack --check CONTENT OUT CODE tells what is wrong with the packed sounds, and which of them code names in vain.
#include "pack.hpp"

#include "core/settings.hpp"

#include <iostream>

int main(int count, char** words) {
    try {
        if (count == 5 && std::string(words[1]) == "--check") {
            Pack pack{words[2], words[3]};
            checkSounds(pack, words[4]);
            return pack.faults ? 1 : 0;
        }
        if (count != 3 && count != 4) {
            std::cerr << "pack CONTENT OUT [SETTINGS]\npack --check CONTENT OUT CODE\n";
            return 2;
        }
        Settings settings(words[1], count == 4 ? words[3] : "");
        Pack pack{words[1], words[2]};
        pack.write("settings.json", whole(pack.content / "settings.json"));
        packTables(pack);
        packMaps(pack);
        packSounds(pack);
        if (!pack.faults) pack.finish();
        return pack.faults ? 1 : 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
