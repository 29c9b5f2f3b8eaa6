#pragma once
#include "ui/screens.hpp"

// One answer of a choice.
struct Option {
    Text name;
    bool declines = false;                              // leaves the question unanswered
    int after = 0;                                      // seconds until it chooses itself
};

// A spoken question and its answers. The newest replaces an older one, unless that must be answered.
class MakeSelectLayer : public GameBase {
public:
    MakeSelectLayer(const Text& question, std::vector<Option> options, bool mustAnswer, Answer<int> chosen);
    void Init() override;

private:
    Text question;
    Answer<int> chosen;
    void choose(int option);
    Routine chooseLater(int option, int after);
};

// int choice = co_await CreateMakeSelect(question, {{{"注销登录", "Log out"}}, {{"托管1小时", "Hosted for 1 hour"}}});
Answer<int> CreateMakeSelect(const Text& question, std::vector<Option> options, bool mustAnswer = false);
// co_await CreateMakeSure(question); what follows is only reached when the player confirms
Answer<int> CreateMakeSure(const Text& question, bool mustAnswer = false);
