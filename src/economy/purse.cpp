#include "economy/purse.hpp"

#include "game/feature.hpp"
#include "player.hpp"

Purse Purse::first(const Role&) { return {.HomeCoin = 100'000, .Xianshi = 300, .Lingshi = 5'000, .Gold = 30'000}; }

void purse(Feature& f) {
    f.on<SetResource>([](auto& now) {
        auto set = [](i64& value, i64 told) {
            if (told != -1) value = told;
        };
        set(home<Purse>().Diamond, now.diamond);
        set(home<Purse>().Ingot, now.ingot);
        set(home<Purse>().BankGold, now.bank);
        set(home<Purse>().Gold, now.gold);
    });
}
