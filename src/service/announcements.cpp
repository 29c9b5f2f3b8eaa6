#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "game/feature.hpp"
#include "social/chat.hpp"

// What the server tells by itself for everyone to hear.
namespace {
struct SystemMessage {
    static constexpr int id = 5002;
    struct Reply { std::string words; bool inChat; };
};

void announce(const SystemMessage::Reply& message) {
    if (message.inChat) AddSystemChat(ParseServerString(message.words));
    afterBattle([words = ParseServerString(message.words)] { Msg(words); });
}
}

void announcements(Feature& f) {
    f.on<SystemMessage>(announce);
}
