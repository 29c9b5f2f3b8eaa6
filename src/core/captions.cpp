#include "core/captions.hpp"

#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "core/spoken.hpp"
#include "core/zither.hpp"

#include <algorithm>

namespace {
double shownFor(const std::string& text) { return 2 + 0.1 * length(GetRichTextString(text)); }        // so that it can be read

// Names come from players: letters, digits and "_" stay in their folder.
bool isName(const std::string& text) {
    auto fits = [](unsigned char c) { return std::isalnum(c) || c == '_'; };
    return !text.empty() && std::ranges::all_of(text, fits);
}
}

void Captions::show(const std::string& text) {
    if (!text.empty()) put({text, gameTime() + shownFor(text)});
}

void Captions::ShowRegionName(const std::string& name) { put({name, gameTime() + 3, true}); }

void Captions::put(const Caption& caption) {            // a region is said as well: its name stands there once
    std::erase_if(shown, [&](auto& before) { return before.text == caption.text || (before.region && caption.region); });
    shown.push_back(caption);
}

void Captions::tick() {
    routines.tick();
    std::erase_if(shown, [](auto& caption) { return gameTime() >= caption.until; });
}

void Captions::broadcast(const std::string& line, bool first) {
    first ? waiting.push_front(line) : waiting.push_back(line);
    if (!std::exchange(broadcasting, true)) routines.start(broadcastAll());
}

Routine Captions::broadcastAll() {
    static const std::string mark = "@BGM = ";
    while (!waiting.empty()) {
        std::string line = waiting.front(), sound;
        waiting.pop_front();
        if (size_t at = line.find(mark); at != line.npos) {
            sound = line.substr(at + mark.size());
            line.resize(at);
        }
        if (sound.starts_with(':')) routines.start(PlayGuzheng(sound.substr(1)));
        else PlayAudio(isName(sound) ? "Sound/Wish/" + sound : "Sound/Game/guangboxiaoxi");
        Msg(line, false);
        auto isNew = within(20);                        // not once a long battle is over: it stands in its channel
        conductor().say({.text = ForTheVoice(line), .kind = Saying::hint,                 // also to whoever stands in a talk
            .channel = Channel::chat, .isSeen = true, .matters = isNew});
        co_await wait(shownFor(line));
    }
    broadcasting = false;
}

void BroadMsg(const Text& text, bool isInsert) {
    std::string line = text.str();
    replaceAll(line, "\n", "：");
    if (!line.empty()) Captions::instance().broadcast(line, isInsert);
}

void ShowRegionName(const Text& name) {
    if (name.empty()) return;
    platform().show(name.str());
    Captions::instance().ShowRegionName(name.str());
}
