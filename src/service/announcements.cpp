#include "core/conductor.hpp"
#include "data/server_text.hpp"
#include "game/feature.hpp"
#include "social/chat.hpp"

// What the server tells by itself for everyone to hear.
namespace {
struct SystemMessage {
    static constexpr int id = 5002;
    struct Reply { std::string words; u8 inChat; };
};

void announce(const SystemMessage::Reply& message) {
    Text words = ParseServerString(message.words);
    if (message.inChat == 1 && !words.empty()) AddSystemChat(words);
    afterBattle([words] { Msg(words, {.answersNobody = true, .isGain = true}); });           // it may stand nowhere else
}
}

void announcements(Feature& f) {
    f.on<SystemMessage>(announce);
}
