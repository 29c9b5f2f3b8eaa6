#include "common/stronger.hpp"

#include "core/conductor.hpp"
#include "game/environment.hpp"
#include "growth/abilities.hpp"
#include "player.hpp"

namespace {
constexpr double patience = 0.5;                        // longer than that nobody waits for the figures

struct LastStep {                                       // that was told, and what the role was before it
    Said said;
    std::optional<Attributes> before;
};

Text difference(Attributes before, Attributes now) {
    for (auto* each : {&before, &now}) each->HP = each->HPLimit, each->MP = each->MPLimit;
    auto more = [&](Ability ability) { return ValueOf(ability, now) - ValueOf(ability, before); };
    constexpr Ability resistances[] = {Ability::metalResistance, Ability::woodResistance, Ability::waterResistance, Ability::fireResistance, Ability::earthResistance};
    i32 alike = more(resistances[0]);
    if (!std::ranges::all_of(resistances, [&](auto each) { return more(each) == alike; })) alike = 0;
    Text all;
    auto add = [&all](const Text& words) { all += (all.empty() ? Text() : Text{"，", ", "}) + words; };
    for (auto ability : AbilitiesFrom(Ability::HP, lastOnSheets))
        if (bool isOneOfAll = alike && std::ranges::count(resistances, ability); more(ability) && !isOneOfAll) add(Change(ability, more(ability)));
    if (alike) add(Change({"五行抗性", "resistance to all elements"}, std::to_string(std::abs(alike)), alike > 0));
    return all;
}

Routine askBehind(Figures after) {                      // so that both answers come together
    co_await wait(0.01);
    AskFigures(after, Wait::shown);
}
Routine tellOnceKnown(Figures before, Figures now, Text done, Text next, std::shared_ptr<bool> isTold) {
    double since = gameTime();
    co_await until([=] { return *now || gameTime() > since + patience; });
    auto& [said, then] = home<LastStep>();
    std::string about = WithoutFigures(done);
    if (!said || said->state == Word::heard || said->about != about) then = *before;
    Text more = then && *now ? difference(*then, **now) : Text();
    if (!done.empty() && !more.empty()) more = Text{"，", ", "} + more;
    if (Text words = done + more + next; !words.empty()) said = MsgLatest(words, about);
    *isTold = true;
}
}

Stronger::Stronger() {
    AskFigures(before, Wait::quiet);
    game().routines.start(askBehind(after));
}
Until Stronger::tell(const Text& done, const Text& next) const {
    auto isTold = std::make_shared<bool>();
    game().routines.start(tellOnceKnown(before, after, done, next, isTold));
    return until([isTold] { return *isTold; });
}
