// What is given away today: a tab for each activity that runs, with its rewards, and what one has to do for them.
#include "data/tables.hpp"
#include "economy/welfare_tabs.hpp"
#include "game/feature.hpp"

Text Pieces(int item, int count) { return Text{"{0}个{1}", "{0} {1}{s}"}(count, items[item].name); }

namespace {
constexpr size_t most = 31;                             // rewards in a tab

class FuliLayer : public GameBase {
public:
    FuliLayer() {
        finishSound = "Sound/UI/Award";
        for (auto* tabs : {&eventTabs, &giftTabs})
            for (auto& tab : *tabs) add(tab);
    }

private:
    void add(const WelfareTab& tab) {
        auto& element = elements.Plain(tab.name).When(tab.runs).Anew();
        if (tab.ask) element.Before(tab.ask);
        for (auto& line : tab.lines) element.Plain(line).When([&line] { return !line().empty(); });
        if (tab.above) tab.above(element);
        for (size_t i = 0; tab.rewards && i < most; ++i) {
            auto now = [i, &tab] {
                auto all = tab.rewards();
                return i < all.size() ? all[i] : Reward();
            };
            element.Plain([=, &tab] { return say(tab, now()); }, [=, &tab] { return tab.claim(now().id); })
                .Enabled([=] { return now().state == Reward::open; })
                .When([=] { return now().id != 0; });
        }
        if (tab.below) tab.below(element);
    }
    static Text say(const WelfareTab& tab, const Reward& reward) {
        const Text states[] = {{"未达成", "not reached"}, tab.open, {"已领取", "Claimed"}};
        const Text& state = states[reward.state];
        Text both{"{0}，{1}", "{0}, {1}"};
        return tab.saysStateFirst ? both(state, reward.words) : both(reward.words, state);
    }
};

RoutineFor<std::unique_ptr<FuliLayer>> openWelfare() {
    co_await net().ask<ActivityInfo>();
    co_return std::make_unique<FuliLayer>();
}
}

void welfareScreen(Feature& f) { f.screen("Fuli", openWelfare); }
