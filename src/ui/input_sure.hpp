#pragma once
#include "ui/dialogs.hpp"

// Something to fill in: std::string name = co_await CreateInputSure({tip, {"帮派名称", "Gang Name"}, {.limit = 5}});
struct Blank {
    Text tip, name;                                     // heard first · of the field
    Entry entry = {};
    std::optional<int> maxNum = {};                     // it is a number, to be counted up and down; 0: nobody knows how many there are
    int offered = 0;                                    // what "maximum quantity" gives, if not maxNum
    Text tooMany = {"该物品只有{0}个，请输入正确的数量", "There are only {0}"};
    Text none = {};                                     // said to numbers below 1, if not the usual
    Text empty = {"输入内容为空", "Nothing has been typed"};
};
class InputSureLayer : public AskingLayer<std::string> {
public:
    InputSureLayer(Blank blank, Answer<std::string> typed);

private:
    Blank blank;

    void count();
    int most() const;
    void setNumber(int number);
    void sure();
    Text refusal(const std::string& typed) const;
};
Answer<std::string> CreateInputSure(const Blank& blank);

// A number from 1 to maxNum, or to 999 where nobody knows how many there are. What is `offered` has three digits.
RoutineFor<int> CreateNumberSure(Text tip, Text name, int maxNum, std::string first = "1", int offered = 0, Text none = {}, Text tooMany = Blank().tooMany);
