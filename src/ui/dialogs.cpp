#include "ui/dialogs.hpp"

#include "core/audio.hpp"
#include "core/captions.hpp"
#include "core/conductor.hpp"
#include "core/spoken.hpp"
#include "ui/coaching.hpp"

void AddWords(ScreenElement& elements, const std::string& words, const Text& next) {
    elements.Plain(words).press = [=, repeated = Said()]() mutable {
        bool pressesOn = repeated && !repeated->isOver();
        repeated = pressesOn ? nullptr : Say(words, Saying::where);
        if (pressesOn) Say(Coached(next), Saying::where);
        else conductor().say({.text = Coached(next).str(), .kind = Saying::hint, .isBound = true, .matters = WhileHere()});
    };
}

ChoiceLayer::ChoiceLayer(std::string text, const std::vector<Option>& options, Answer<int> chosen)
    : AskingLayer(std::move(chosen)), words(std::move(text)) {
    hasAnswers = !options.empty();
    AddWords(elements, words, options.empty() ? Text{"请按下光标返回", "Press down to go back"} : Text{"选项在右边", "Your answers are to the right"});
    for (int i = 0; i < int(options.size()); ++i) {
        auto& [name, declines, after] = options[i];
        auto& option = elements.Plain(name, [this, i, declines = declines] { declines ? leave() : give(i); });
        if (!after) continue;
        press();
        run(chooseLater(option, after));
    }
}

void ChoiceLayer::press() {
    isPressing = true;
    conductor().acts();
}

void ChoiceLayer::Init() {
    conductor().say({.text = spoken ? words : "", .kind = Saying::told, .isBound = true});
    if (!spoken) Captions::instance().heard = words;    // a recording says them, and the picture; nobody talks into it
    PlayAudio(finishSound);
    focus.JumpToLayer(elements, 0, false);
}

Routine ChoiceLayer::chooseLater(ScreenElement& option, int after) {
    co_await wait(after);
    option.press();
}

MakeSelectLayer::MakeSelectLayer(const Text& question, const std::vector<Option>& options, bool must, Answer<int> chosen)
    : ChoiceLayer(ForTheVoice(question.str()), options, std::move(chosen)) {
    mustAnswer = must;
    if (must) operations[Back] = [this] { ComeBack(); };
}

Answer<int> CreateMakeSelect(const Text& question, const std::vector<Option>& options, bool mustAnswer) {
    Answer<int> chosen;
    screens().LoadScene<MakeSelectLayer>(question, options, mustAnswer, chosen);
    return chosen;
}

Answer<int> CreateMakeSure(const Text& question, bool mustAnswer) {
    return CreateMakeSelect(question, {{{"确定", "Confirm"}}, {{"取消", "Cancel"}, true}}, mustAnswer);
}

DialogLayer::DialogLayer(const Talk& talk, Answer<int> chosen)
    : ChoiceLayer(GetRichTextString(talk.words.str()), talk.options, std::move(chosen)) {
    hasAnswers |= talk.leadsToOptions;
    spoken = talk.spoken;
    headline = talk.speaker;
    isRemark = talk.options.empty() && !talk.inConversation;
    if (!talk.inConversation) finishSound = "Sound/System/click2";
    else if (talk.options.empty()) elements.children[0]->press = [this] { give(-1); };
    if (!talk.seconds) return;
    press();
    run(leaveLater(talk.seconds));
}

Routine DialogLayer::leaveLater(int seconds) {
    co_await wait(seconds);
    leave();
}

Answer<int> CreateDialog(const Talk& talk) {
    Answer<int> chosen;
    if (Late::is && talk.spoken && talk.options.size() < 2) Msg(talk.words);          // there is nothing to choose: he hears it where he is now
    screens().LoadScene<DialogLayer>(talk, chosen);
    return chosen;
}
