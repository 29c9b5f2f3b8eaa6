#pragma once
#include "ui/screens.hpp"

#include <deque>

// Fields to fill in, and an element that sends them. With success the form closes; refused or incomplete, it stays.
class FormLayer : public GameBase {
protected:
    FormLayer() { holdsWork = true; }
    Entry& Field(const Text& name, Entry entry = {});
    Entry& NewPassword(const Text& name, const Text& repeat);                  // two fields
    void Choice(const Text& name, const std::vector<Text>& options, int& chosen, const std::vector<Text>& about = {});        // about: each of them
    void Send(const Text& name, std::function<Routine()> send);               // disabled while it runs
    void done(const Text& outcome);

private:
    std::deque<Entry> entries;
    std::vector<std::function<Text()>> checks;          // why the form can't be sent; each leads to its field
    bool sending = false;

    void check(int element, std::function<Text()> fault);
    Routine submit(std::function<Routine()> send);
};

void HearFirst(const Text& outcome);                    // and then where one is now

inline const Text accountName{"账号", "Account"}, passwordName{"密码", "Password"}, submitName{"提交", "Submit"};
