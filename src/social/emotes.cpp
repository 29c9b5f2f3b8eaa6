// What one player can do to another in the chat. It travels as a number and a name, and whoever hears it makes the sentence.
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/channels.hpp"

namespace {
Table<Phrase> emotes{"Hudong", {"ID", "Msg"}};

class HudongLayer : public GameBase {
public:
    explicit HudongLayer(const std::string& target) : target(target) {
        auto to = [this](const Text& name, ChatChannel where) {
            elements.Toggle(name, [=, this] { return channel == where; }, [=, this](bool) { channel = where; });
        };
        to({"发送到队伍", "Send to Team"}, ChatChannel::team);
        to({"发送到帮派", "Send to Gang"}, ChatChannel::gang);
        to({"发送到世界", "Send to World"}, ChatChannel::world);
        auto say = [this](const Phrase& emote) { return HandleHudong(home().RoleName, sent(emote)); };
        elements.List({"互动消息", "Emote"}, []() -> auto& { return emotes.all(); }, &Phrase::id, say, [this](Phrase emote) { return send(emote); });
    }

private:
    const std::string target;
    ChatChannel channel = ChatChannel::team;

    std::string sent(const Phrase& emote) const { return std::to_string(emote.id) + ":" + target; }
    Routine send(Phrase emote) {
        co_await SendChat(channel, sent(emote), ChatInfo::emote);
        leave();
    }
};
}

// "12:Ann" from Bob is what Bob does to Ann. One that this client doesn't know stays as it was sent.
std::string HandleHudong(const std::string& who, const std::string& sent) {
    size_t colon = sent.find(':');
    auto emote = colon == sent.npos ? std::nullopt : wholeNumber(sent.substr(0, colon));
    if (!emote || !emotes.has(*emote)) return sent;
    std::string words = emotes[*emote].text.str(), whom = sent.substr(colon + 1), out;
    for (size_t at = 0; at < words.size(); ++at) {
        bool isName = words[at] == '%' && at + 1 < words.size() && (words[at + 1] == 's' || words[at + 1] == 't');
        if (isName) out += words[++at] == 's' ? who : whom;
        else out += words[at];
    }
    return out;
}

void interaction(Feature& f) { f.screen<HudongLayer>("Hudong"); }
