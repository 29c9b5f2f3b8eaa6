// What is given away today: a tab for each activity that runs, with its rewards, and what one has to do for them.
#include "common/reward.hpp"
#include "common/unasked.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/welfare_tabs.hpp"
#include "game/feature.hpp"
#include "player.hpp"

Text Pieces(int item, int count) { return Text{"{0}个{1}", "{0} {1}{s}"}(count, items[item].name); }

int WelfareTab::FirstOpen() const {
    auto all = rewards();
    auto open = std::ranges::find(all, Claim::open, &Claim::state);
    return open == all.end() ? -1 : int(open - all.begin());
}
int WelfareTab::Waiting() const { return runs() ? int(std::ranges::count(rewards(), Claim::open, &Claim::state)) : 0; }

namespace {
std::vector<const WelfareTab*> tabs() {                 // in the order in which one meets them
    std::vector<const WelfareTab*> all;
    for (auto* some : {&eventTabs, &giftTabs})
        for (auto& tab : *some) all.push_back(&tab);
    return all;
}

// Everything that waits today in one go: what the tabs give, signing in, the rewards for being active, and what lies in the letters.
Routine claimAll() {
    OneReport all;
    Report().done({"没有可以领取的了", "There is nothing left to claim"}).tell();
    for (auto* tab : tabs()) {
        if (!tab->Waiting()) continue;
        if (tab->ask) co_await attempt(tab->ask());
        for (auto& reward : tab->rewards())
            if (reward.state == Claim::open) co_await attempt(tab->claim(reward.id));
    }
    for (auto* door : {"ClaimSignIn", "ClaimActivity", "ClaimMail"}) open(door);
}

// Inside, one begins where there is something to take.
class FuliLayer : public GameBase {
public:
    FuliLayer() {
        finishSound = "Sound/UI/Award";
        elements.Plain({"全部领取，连同签到和邮件", "Claim everything, with the check-in and the mail"}, claimAll);
        auto all = tabs();
        for (auto* tab : all) add(*tab);
    }

private:
    void add(const WelfareTab& tab) {
        auto name = [&tab] {
            int waiting = tab.Waiting();
            return waiting ? tab.name + Text{"，{0}份可领", ", {0} to claim"}(waiting) : tab.name;
        };
        auto& element = elements.Plain(name).When(tab.runs);
        for (auto& line : tab.lines) element.Plain(line).When([&line] { return !line().empty(); });
        if (tab.above) tab.above(element);
        int before = int(element.children.size());
        if (tab.claim) AddClaims(element, tab.rewards, tab.claim);
        if (tab.below) tab.below(element);
        element.Before([=, &tab, &element] { return enter(tab, element, before); });
    }
    static Routine enter(const WelfareTab& tab, ScreenElement& element, int before) {
        if (tab.ask) co_await tab.ask();
        element.current = tab.FirstOpen() < 0 ? 0 : before + tab.FirstOpen();
    }
};

RoutineFor<std::unique_ptr<FuliLayer>> openWelfare() {
    co_await net().ask<ActivityInfo>();
    co_return std::make_unique<FuliLayer>();
}

Routine tellWhatWaits() {
    auto isThere = whoPlays();
    co_await net().ask<ActivityInfo>({}, Wait::untilThere);
    co_await wait(1);                                   // the stages come meanwhile
    if (!isThere()) co_return;
    int all = 0;
    for (auto* tab : tabs()) all += tab->Waiting();
    if (all) Mention(Text{"{0}份福利可领", "{0} bonus{s} to claim"}(all), Urgency::atEntry);
}
}

void welfareScreen(Feature& f) {
    f.screen("Fuli", openWelfare);
    f.atEntry([] { game().routines.start(tellWhatWaits()); });
}
