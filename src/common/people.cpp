#include "common/people.hpp"

#include "common/unasked.hpp"
#include "core/conductor.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "ui/dialogs.hpp"

#include <set>

// Questions

namespace {
std::set<std::pair<u32, std::string>> asked;            // and not answered yet

struct Open {                                           // one of them
    const std::pair<u32, std::string> question;
    ~Open() { asked.erase(question); }
};

enum Choice { yes, no, later };

Routine put(PlayersQuestion question, int& chosen) {
    std::vector<Option> options{{question.yes}, {question.no, false, question.seconds}};
    if (!question.later.empty()) options.push_back({question.later});
    chosen = co_await CreateMakeSelect(question.words, options, true);
    if (chosen != yes) screens().SayWhere();
}

Routine ask(u32 player, PlayersQuestion question, std::function<void(bool)> answer) {
    Open open{{player, question.words.str()}};
    Said turn;
    if (question.seconds) question.seconds = co_await SecondsLeft(question.words, question.seconds);
    else co_await Heard(turn = conductor().say({.kind = Saying::news, .isPersonal = true}));
    bool isOver = turn ? turn->state == Word::lost : !question.seconds;
    int chosen = question.later.empty() ? no : later;
    if (!isOver) co_await attempt(put(question, chosen));
    if (chosen != later) answer(chosen == yes);
}
}

void AskedBy(u32 player, const PlayersQuestion& question, std::function<void(bool)> answer) {
    if (player && player == home().RoleId) return;      // nobody asks himself
    if (home<Chat>().blocked.contains(player)) return answer(false);
    if (asked.emplace(player, question.words.str()).second) runForRole(ask(player, question, std::move(answer)));
}

// Who they are

std::string Tamed(std::string text, size_t most) {
    if (text.size() > most) {
        while ((text[most] & 0xC0) == 0x80) --most;     // never half a character
        text.resize(most);
    }
    replaceAll(text, "<", "＜");
    return text;
}

Text GetGender(int kind) { return kind % 2 ? Text{"男", "Male"} : Text{"女", "Female"}; }

Text Presence(i64 away) {
    if (!away) return {"在线", "Online"};
    if (away < 60) return Text{"托管{0}分钟", "On autopilot for {0} minute{s}"}(away);
    return Text{"离线{0}", "Offline {0}"}(GetTimeDes(unsigned(away)));
}
