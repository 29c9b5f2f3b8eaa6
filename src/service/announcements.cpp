#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "game/feature.hpp"
#include "player.hpp"

// What the server tells by itself: something for everyone to hear, and what is left in the player's purse.
namespace {
struct SystemMessage {
    static constexpr int id = 5002;
    struct Reply { std::string words; u8 inChat; };
};
struct Purse {
    static constexpr int id = 5001;
    struct Reply { i32 diamond, ingot; i64 bank, gold; };
};

void announce(const SystemMessage::Reply& message) {
    if (message.inChat == 1 && screens().find("ChatKq")) open("AddSystemChat", message.words);
    afterBattle([words = ParseServerString(message.words)] { Msg(words); });
}

void SetResource(const Purse::Reply& purse) {
    auto set = [](auto& value, auto now) {
        if (now != -1) value = now;                     // −1: as it was
    };
    set(home().Diamond, purse.diamond);
    set(home().Ingot, purse.ingot);
    set(home().BankGold, purse.bank);
    set(home().Gold, purse.gold);
}
}

void announcements(Feature& f) {
    f.on<SystemMessage>(announce);
    f.on<Purse>(SetResource);
}
