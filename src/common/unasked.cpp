#include "common/unasked.hpp"

#include "core/conductor.hpp"
#include "core/spoken.hpp"
#include "player.hpp"
#include "ui/input_sure.hpp"
#include "ui/typing.hpp"
#include "world/guide.hpp"

namespace {
constexpr double breath = 3;                            // seconds: first one hears where one is

struct Waiting {                                        // for the role that plays
    std::vector<Text> things;
    bool isTold = false;                                // who comes back after a lost connection has heard it
};

Routine sayWhatWaits() {
    auto isThere = whoPlays();
    co_await until([&] { return !isThere() || (!home().isEntering && home<Guide>().isAt(GuideProcess::finsh)); });
    co_await wait(breath);                              // other answers come meanwhile
    if (!isThere()) co_return;
    home<Waiting>().isTold = true;
    Text all;
    for (auto& thing : home<Waiting>().things) all += all.empty() ? thing : Text{"，", ", "} + thing;
    Mention(all);
}
}

void Mention(const Text& words, const std::string& about, std::function<bool()> matters) {
    conductor().say({.text = ForTheVoice(words.str()), .kind = Saying::news, .channel = Channel::chat, .about = about,
        .matters = [isThere = whoPlays(), matters] { return isThere() && matters(); }});
}

void MentionAtEntry(const Text& words) {
    auto& [things, isTold] = home<Waiting>();
    if (isTold || !home().UserID) return;
    things.push_back(words);
    if (things.size() == 1) game().routines.start(sayWhatWaits());
}

Until AfterTyping() {
    return until([] { return !Typing::instance() && !screens().GetSceneLayerController<InputSureLayer>(); });           // its button comes next
}
