#include "ui/dialogs.hpp"

#include "core/audio.hpp"
#include "core/speech.hpp"
#include "core/spoken.hpp"

MakeSelectLayer::MakeSelectLayer(const Text& written, std::vector<Option> options, bool must, Answer<int> chosen)
    : question(GetRichTextString(ReplaceSymbol(written.str()))), chosen(chosen) {
    asks = true;
    mustAnswer = must;
    if (must) operations[FingerDown] = [] {};
    elements.Plain(question);
    for (int i = 0; i < int(options.size()); ++i) {
        auto& [name, declines, after] = options[i];
        elements.Plain(name, [this, i, declines = declines] { declines ? leave() : choose(i); });
        if (after) run(chooseLater(i, after));
    }
}

void MakeSelectLayer::Init() {
    PlayTextSound(question);
    PlayAudio(finishSound);
    focus.JumpToLayer(elements, 0, false);
}

void MakeSelectLayer::choose(int option) {
    chosen.give(option);
    close();
}

Routine MakeSelectLayer::chooseLater(int option, int after) {
    co_await wait(after);
    choose(option);
}

Answer<int> CreateMakeSelect(const Text& question, std::vector<Option> options, bool mustAnswer) {
    Answer<int> chosen;
    screens().LoadScene<MakeSelectLayer>(question, std::move(options), mustAnswer, chosen);
    return chosen;
}

Answer<int> CreateMakeSure(const Text& question, bool mustAnswer) {
    return CreateMakeSelect(question, {{{"确定", "Confirm"}}, {{"取消", "Cancel"}, true}}, mustAnswer);
}
