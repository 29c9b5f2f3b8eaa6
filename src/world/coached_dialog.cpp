// What somebody says to a newcomer, who learns how to answer. Only the first answer leads on.
#include "core/conductor.hpp"
#include "core/speech.hpp"
#include "core/spoken.hpp"
#include "player.hpp"
#include "ui/coaching.hpp"
#include "world/guide.hpp"
#include "world/talks.hpp"

namespace {
class CoachedDialog : public DialogLayer {
public:
    CoachedDialog(const Talk& talk, const Answer<int>& chosen) : DialogLayer(talk, chosen), talk(talk) {
        for (size_t i = 2; i < elements.children.size(); ++i) elements.children[i]->press = [] { PlayTextSound(toFirst); };
        if (!talk.options.empty())
            elements.children[0]->press = [this, repeat = elements.children[0]->press] {           // which tells where the answers are
                repeat();
                rested = std::numeric_limits<double>::infinity();
            };
        operations[Back] = [this] {
            if (this->talk.options.empty() && !this->talk.inConversation) usual(Back);
            else Msg({"正在进行新手引导", "The newcomer guide is still going on"});
        };
    }
    void UpdateLogic() override {
        DialogLayer::UpdateLogic();
        if (auto* now = focus.Focused(); std::exchange(focused, now) != now) rested = gameTime();
        bool onWords = focused == elements.children[0].get(), isFirst = !talk.options.empty() && focused == elements.children[1].get();
        if (std::exchange(hinted, gameTime() >= rested + (onWords ? std::max(4.0, ReadingTime(words)) : 1)) || !hinted) return;
        if (isFirst) hint({"请按上光标确定进行任务追踪", "Press up to follow the quest"});
        else if (onWords && !talk.options.empty()) hint({"请按左右光标切换到操作按钮", "Go right to the answers"});
        else if (onWords && talk.inConversation) hint({"请按上光标进入下段对话", "Press up to hear what comes next"});
    }

private:
    static inline const Text toFirst{"请把焦点左右滑动切换到主线任务选项", "Go left or right to the answer about the main quest"};
    void hint(const Text& words) {
        conductor().say({.text = Coached(words).str(), .kind = Saying::hint, .channel = Channel::chat, .isBound = true, .matters = WhileHere()});
    }

    const Talk talk;
    ScreenElement* focused = nullptr;
    double rested = 0;                                  // since when the focus is there
    bool hinted = false;
};
}

Answer<int> CreateNpcDialog(const Talk& talk) {
    if (!home<Guide>().isAt(GuideProcess::task)) return CreateDialog(talk);
    Answer<int> chosen;
    screens().LoadScene<CoachedDialog>(talk, chosen);
    return chosen;
}
