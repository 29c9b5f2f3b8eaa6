#include "service/announcements.hpp"

#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "game/feature.hpp"
#include "social/chat.hpp"

namespace {
void announce(const SystemMessage::Reply& message) {
    if (message.inChat) AddSystemChat(ParseServerString(message.words));
    afterBattle([words = ParseServerString(message.words)] { Msg(words); });
}
}

void announcements(Feature& f) {
    f.on<SystemMessage>(announce);
}
