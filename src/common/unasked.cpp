#include "common/unasked.hpp"

#include "core/spoken.hpp"
#include "player.hpp"
#include "ui/input_sure.hpp"
#include "ui/typing.hpp"
#include "world/guide.hpp"

#include <algorithm>

namespace {
constexpr double breath = 3;                            // seconds: first one hears where one is
constexpr double answering = 3;                         // to choose, once one has heard a question
constexpr double betweenWords = 1;                      // that one writes

struct Waiting {                                        // for the role that plays
    std::vector<Words> things;
    Said said = {};                                     // all of them
};

Text whatWaits() {
    Text all;
    for (auto& thing : home<Waiting>().things)
        if (Text now = thing(); !now.empty()) all += all.empty() ? now : Text{"，", ", "} + now;
    return all;
}

Routine sayWhatWaits() {
    co_await until([] { return !home().isEntering && home<Guide>().isAt(GuideProcess::finished); });
    co_await wait(breath);                              // other answers come meanwhile
    auto& said = home<Waiting>().said;
    Text told = whatWaits();                            // what one has seen to by the time that it begins isn't told
    for (said = Mention(told, "entry"); said && !said->isOver(); co_await nextTick())
        if (Text now = whatWaits(); now != told && said->state == Word::waits) said = Mention(told = now, "entry");
}
}

Said Mention(const Text& words, const std::string& about, std::function<bool()> matters) {
    return conductor().say({.text = ForTheVoice(words.str()), .kind = Saying::news, .channel = Channel::chat, .about = about,
        .matters = [isThere = whoPlays(), matters] { return isThere() && matters(); }});
}

void MentionAtEntry(Words words) {
    auto& [things, said] = home<Waiting>();
    if (!home().UserID) return;
    if (said && said->state != Word::waits) things.clear(), said.reset();          // he knows them: this has come while the line was lost
    bool isFirst = things.empty();
    std::erase_if(things, [about = WithoutFigures(words())](auto& thing) { return WithoutFigures(thing()) == about; });        // a lost connection asks anew
    things.push_back(std::move(words));
    if (isFirst) runForRole(sayWhatWaits());
}

Until AfterTyping() {
    return {[isThere = whoPlays()] {
        bool writes = Typing::instance() || screens().GetSceneLayerController<InputSureLayer>();          // its button comes next
        return !isThere() ? Ready::never : writes ? Ready::no : Ready::yes;
    }};
}

Routine TurnToAsk() {
    co_await AfterTyping();
    co_await Heard(Turn(Saying::told));
}

std::shared_ptr<void> AskAlone(std::weak_ptr<void>& question) {
    if (!question.expired()) return {};
    std::shared_ptr<void> asks = std::make_shared<bool>();
    question = asks;
    return asks;
}

RoutineFor<int> SecondsLeft(Text question, int seconds) {
    double begun = gameTime();
    int needed = int(ReadingTime(question.str()) + answering);
    auto isWriting = [] { return Typing::instance() && gameTime() < screens().acted + betweenWords; };
    co_await until([=, latest = begun + seconds - needed] {
        return conductor().admits(Saying::hint) && (!isWriting() || gameTime() >= latest);         // a talk goes on after it
    });
    int left = seconds - int(gameTime() - begun);
    co_return left < std::min(seconds, needed) ? 0 : left;
}
