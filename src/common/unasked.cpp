#include "common/unasked.hpp"

#include "core/conductor.hpp"
#include "core/spoken.hpp"
#include "player.hpp"
#include "ui/typing.hpp"
#include "world/guide.hpp"

namespace {
constexpr double breath = 3;                            // seconds: first one hears where one is

struct Mentioned {                                      // to the role that plays
    std::vector<Text> atEntry;
    bool hasEntered = false;                            // who comes back after a lost connection has heard it
    Said said = {};
};

Routine sayWhatWaits() {
    auto isThere = whoPlays();
    co_await until([&] { return !isThere() || (!home().isEntering && home<Guide>().isAt(GuideProcess::finsh)); });
    co_await wait(breath);                              // other answers come meanwhile
    if (!isThere()) co_return;
    auto& [things, hasEntered, said] = home<Mentioned>();
    hasEntered = true;
    Text all;
    for (auto& thing : things) all += all.empty() ? thing : Text{"，", ", "} + thing;
    Mention(all);
}
}

void MentionAtEntry(const Text& words) {
    auto& [things, hasEntered, said] = home<Mentioned>();
    if (!home().UserID || hasEntered) return;
    if (things.empty()) game().routines.start(sayWhatWaits());
    things.push_back(words);
}

void Mention(const Text& words, const std::string& about, std::function<bool()> matters) {
    auto& said = home<Mentioned>().said;
    std::string text = ForTheVoice(words.str());
    bool isSaid = said && !said->isOver() && said->text == text;           // what has waited twice is still one piece of news
    if (text.empty() || isSaid) return;
    said = conductor().say({.text = text, .kind = Saying::news, .channel = Channel::chat, .about = about,
        .matters = [isThere = whoPlays(), matters] { return isThere() && (!matters || matters()); }});
}

Until AfterTyping() {
    return until([] { return !Typing::instance(); });
}
