#include "games/offers.hpp"

#include "common/pickers.hpp"
#include "common/unasked.hpp"
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "game/game.hpp"
#include "home/farm.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"

Routine OfferGame(Text greeting, Text begin, Text rules) {
    while (co_await CreateDialog({greeting, {{begin}, {{"查看规则", "View rules"}}}}))
        co_await CreateDialog({rules, {{{"我知道了", "I see"}}}});
}

namespace {
struct Step { std::function<void()> play; double told = gameTime(); };
struct Told { std::vector<Step> steps; };               // and not played yet

struct Now {                                            // one of them is played
    static inline const Now* is = nullptr;
    const double told;
    explicit Now(double told) : told(told) { is = this; }
    ~Now() { is = nullptr; }
};

Routine play() {
    co_await AfterTyping();
    for (auto& step : std::exchange(home<Told>().steps, {})) {
        Now now(step.told);
        step.play();
    }
}
}

double ToldAt() { return Now::is ? Now::is->told : gameTime(); }

void OnceFree(std::function<void()> step) {
    auto& steps = home<Told>().steps;
    steps.push_back({std::move(step)});
    if (steps.size() == 1) afterBattle([] { game().routines.start(play()); });
}
void PlayOn(std::function<void()> step) { home<Told>().steps.empty() ? step() : OnceFree(std::move(step)); }

void PlayOutcome(bool isWon) { PlayAudio(isWon ? "Sound/Game/ChessWin" : "Sound/Game/ChessLose"); }

namespace {
Routine tell(Text words, Text farewell) { co_await CreateDialog({words, {{farewell}}}); }
}
void TellResult(Text words, Text farewell) { game().routines.start(tell(std::move(words), std::move(farewell))); }

Routine AtTable(GameTable table, u32 host) {
    enum { withHost = -1, inviting, practising, helping };
    bool isGuest = !home<Farm>().IsMyField();
    while (true) {
        Talk talk{{"要不要邀请周围玩家来玩一局呢。", "Shall somebody near you join in?"}};
        if (host) talk.options.push_back({{"和棋翁玩一局", "Play the old chess player"}});
        talk.options.insert(talk.options.end(), {{{"邀请周围玩家", "Invite nearby players"}}, {{"人机练习", "Practice against a robot"}}});
        for (auto& help : table.help) talk.options.push_back({help.asks});
        int chosen = co_await CreateDialog(talk) - (host ? 1 : 0);
        if (chosen == withHost) co_return table.invite(host);
        if (chosen >= helping) {
            co_await CreateDialog({table.help[size_t(chosen - helping)].words, {{{"返回", "Return"}}}});
            continue;
        }
        if (isGuest) co_await Refuse(chosen == inviting ? table.notInvite : table.notPlay);
        if (chosen == practising) co_return table.practise();
        table.invite((co_await CreateSelectMapPlayer()).roleId);
        co_return Msg({"已向对方发送邀请", "They are invited"});
    }
}
