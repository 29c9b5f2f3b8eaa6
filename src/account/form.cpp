#include "account/form.hpp"

#include "core/digest.hpp"
#include "core/speech.hpp"

Entry& FormLayer::Field(const Text& name, Entry entry) {
    auto& field = entries.emplace_back(std::move(entry));
    int here = int(elements.children.size());
    field.ended = [this, here] { focus.JumpToLayer(elements, here + 1); };
    elements.Input(name, field);
    if (!field.mayBeEmpty)
        check(here, [&field] { return trimmed(field.text).empty() ? Text{"输入内容为空", "Nothing has been typed"} : Text(); });
    return field;
}

Entry& FormLayer::NewPassword(const Text& name, const Text& repeat) {
    auto& first = Field(name, {.hidden = true});
    int here = int(elements.children.size());
    check(here - 1, [&] {
        return IsPassword(first.text) && trimmed(first.text) == first.text
                   ? Text()
                   : Text{"密码只能用字母、数字、符号和汉字，首尾不能有空格",
                         "A password has letters, digits, signs or Chinese characters, and no blanks at its ends"};
    });
    auto& again = Field(repeat, {.hidden = true});
    check(here, [&] { return first.text == again.text ? Text() : Text{"两次输入的密码不一致", "The two passwords differ"}; });
    return first;
}

void FormLayer::Choice(const Text& name, const std::vector<Text>& options, int& chosen, const std::vector<Text>& about) {
    auto& group = elements.Plain([name, options, &chosen] { return Text{"{0}：{1}", "{0}: {1}"}(name, options[size_t(chosen)]); });
    for (int i = 0; i < int(options.size()); ++i)
        group.Plain(about.empty() ? options[size_t(i)] : Text{"{0}，{1}", "{0}: {1}"}(options[size_t(i)], about[size_t(i)]), [this, &chosen, i] {
            chosen = i;
            focus.JumpToLayer(elements);
        });
}

void FormLayer::Send(const Text& name, std::function<Routine()> send) {
    elements.Button(name, [this, send = std::move(send)] { run(submit(send)); }).Enabled([this] { return !sending; });
}

void FormLayer::done(const Text& outcome) {
    bool isHeard = screens().Top() == this;
    leave();
    isHeard ? HearFirst(outcome) : Msg(outcome);
}

void HearFirst(const Text& outcome) {
    Msg(outcome, false);
    PlayTextSound(outcome);
}

void FormLayer::check(int element, std::function<Text()> fault) {
    checks.push_back([this, element, fault = std::move(fault)] {
        Text what = fault();
        if (!what.empty()) focus.JumpToLayer(elements, element);
        return what;
    });
}

Routine FormLayer::submit(std::function<Routine()> send) {
    for (auto& check : checks)
        if (Text fault = check(); !fault.empty()) co_return Msg(fault);
    sending = true;
    co_await attempt(send());
    sending = false;
}
