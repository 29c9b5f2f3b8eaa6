#pragma once
#include "ui/screens.hpp"

// A screen that asks one thing. It closes with the answer, and by itself once nobody waits for that any more.
template <class T> class AskingLayer : public GameBase {
public:
    void ComeBack() override { focus.JumpToLayer(elements, 0); }         // the question itself: nobody knows it any more
    void UpdateLogic() override {
        if (!answer.awaited()) leave();
    }

protected:
    explicit AskingLayer(Answer<T> answer) : answer(std::move(answer)) { asks = hasAnswers = true; }
    void give(T value) {
        answer.give(std::move(value));
        close();
    }

private:
    Answer<T> answer;
};

// What is asked or told. Pressed, it comes again, then how one goes on; whoever presses again meanwhile hears only that.
void AddWords(ScreenElement& elements, const std::string& words, const Text& next);

// One answer of a choice.
struct Option {
    Text name;
    bool declines = false;                              // leaves the question unanswered
    int after = 0;                                      // seconds until it chooses itself
};
class ChoiceLayer : public AskingLayer<int> {
public:
    void Init() override;

protected:
    ChoiceLayer(std::string words, const std::vector<Option>& options, Answer<int> chosen);
    std::string words;
    bool spoken = true;
    void press();                                       // whoever has seconds to answer hears it at once

private:
    Routine chooseLater(ScreenElement& option, int after);
};

// A spoken question and its answers.
//     int choice = co_await CreateMakeSelect(question, {{{"注销登录", "Log out"}}, {{"托管1小时", "Hosted for 1 hour"}}});
//     co_await CreateMakeSure(question);               what follows is only reached when the player confirms
class MakeSelectLayer : public ChoiceLayer {
public:
    MakeSelectLayer(const Text& question, const std::vector<Option>& options, bool mustAnswer, Answer<int> chosen);
};
[[nodiscard]] Answer<int> CreateMakeSelect(const Text& question, const std::vector<Option>& options, bool mustAnswer = false);
[[nodiscard]] Answer<int> CreateMakeSure(const Text& question, bool mustAnswer = false);

// What somebody says, and what can be answered: the form of all talks and menus.
//     int choice = co_await CreateDialog({words, {{{"进入副本", "Enter Instance"}}, {{"返回", "Back"}, true}}});
struct Talk {
    Text words;
    std::vector<Option> options = {};
    bool inConversation = false;                        // one line of several: without options, pressing the words answers with −1
    bool leadsToOptions = false;                        // the last line has some
    bool spoken = true;                                 // not where a recording says them
    int seconds = 0;                                    // until it closes by itself
    Text speaker = {};                                  // stands above it in the picture; else what was pressed
};
class DialogLayer : public ChoiceLayer {
public:
    DialogLayer(const Talk& talk, Answer<int> chosen);

private:
    Routine leaveLater(int seconds);
};
[[nodiscard]] Answer<int> CreateDialog(const Talk& talk);
