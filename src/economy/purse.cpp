#include "economy/purse.hpp"

#include "game/feature.hpp"
#include "player.hpp"

void purse(Feature& f) {
    f.on<SetResource>([](auto& now) {
        auto set = [](i64& value, i64 told) {
            if (told != -1) value = told;
        };
        set(home().purse.Diamond, now.diamond);
        set(home().purse.Ingot, now.ingot);
        set(home().purse.BankGold, now.bank);
        set(home().purse.Gold, now.gold);
    });
}
