#include "ui/input_sure.hpp"

#include "core/speech.hpp"
#include "core/spoken.hpp"

#include <algorithm>

InputSureLayer::InputSureLayer(Blank what, Answer<std::string> typed) : AskingLayer(std::move(typed)), blank(std::move(what)) {
    holdsWork = true;
    AddWords(elements, GetRichTextString(blank.tip.str()), {"输入框在右边", "Go right to type"});
    elements.Input(blank.name, blank.entry);
    if (blank.maxNum) count();
    int confirm = int(elements.children.size());
    elements.Button({"确定", "Confirm"}, [this] { sure(); });
    elements.Button({"取消", "Cancel"}, [this] { leave(); });
    blank.entry.ended = [this, confirm] { focus.JumpToLayer(elements, confirm); };
}

void InputSureLayer::count() {
    auto number = [this] { return std::atoi(blank.entry.text.c_str()); };
    if (*blank.maxNum || blank.offered)
        elements.Button({"最大数量", "As Many as Possible"}, [this] { setNumber(blank.offered ? blank.offered : most()); })
            .Detail({"设置输入框内容为可以输入的最大数量", "All that you can take"})
            .back = [] {};                              // whoever counts down next to it may have missed
    elements.Button({"增加或减少数量", "More or Fewer"}, [this, number] { setNumber(number() + 1); })
        .Detail({"上滑增加数量，下滑减少数量", "Up takes more, down fewer"})
        .back = [this, number] { setNumber(number() - 1); };
}

int InputSureLayer::most() const { return *blank.maxNum ? *blank.maxNum : 999; }

void InputSureLayer::setNumber(int number) {
    blank.entry.text = std::to_string(std::clamp(number, 1, most()));
    PlayTextSound(Text{"当前数量：{0}", "{0} now"}(blank.entry.text));
}

void InputSureLayer::sure() {
    std::string typed = trimmed(blank.entry.text);
    Text no = refusal(typed);
    no.empty() ? give(typed) : PlayTextSound(no);
}

Text InputSureLayer::refusal(const std::string& typed) const {
    if (typed.empty()) return blank.entry.mayBeEmpty ? Text() : blank.empty;
    if (!blank.maxNum) return {};
    int number = std::atoi(typed.c_str());
    if (number < 1) return blank.none.empty() ? Text{"请输入大于0的整数", "Enter a whole number above 0"} : blank.none;
    if (number > most() && !*blank.maxNum) return Text{"一次最多{0}个", "At most {0} at a time"}(most());
    return number > most() ? blank.tooMany(most()) : Text();
}

Answer<std::string> CreateInputSure(const Blank& blank) {
    Answer<std::string> typed;
    screens().LoadScene<InputSureLayer>(blank, typed);
    return typed;
}

RoutineFor<int> CreateNumberSure(Text tip, Text name, int maxNum, std::string first, int offered, Text none, Text tooMany) {
    constexpr int unlimited = 255;                      // to servers
    Entry entry{.text = std::move(first), .limit = maxNum && !offered ? 9 : 3, .digits = true};
    std::string number = co_await CreateInputSure({std::move(tip), std::move(name), std::move(entry), maxNum, offered == unlimited ? unlimited - 1 : offered, std::move(tooMany), std::move(none)});
    co_return std::atoi(number.c_str());
}
