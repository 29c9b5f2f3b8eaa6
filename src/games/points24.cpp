// The bookstore deals four numbers, and the player makes 24 of them, a talk for each step.
#include "games/points24.hpp"

#include "core/chance.hpp"
#include "game/feature.hpp"
#include "games/game_won.hpp"
#include "games/offers.hpp"
#include "ui/dialogs.hpp"

#include <cmath>

double Reckon(double left, int operation, double right) {
    switch (operation) {
        case 0: return left + right;
        case 1: return left - right;
        case 2: return left * right;
        default: return left / right;
    }
}

bool Is24(double number) { return std::abs(number - 24) < 1e-9; }

bool Makes24(const Hand& numbers) {
    if (numbers.size() == 1) return Is24(numbers[0]);
    for (size_t i = 0; i < numbers.size(); ++i)
        for (size_t j = 0; j < numbers.size(); ++j) {
            if (i == j) continue;
            Hand rest;
            for (size_t k = 0; k < numbers.size(); ++k)
                if (k != i && k != j) rest.push_back(numbers[k]);
            rest.push_back(0);
            for (int operation = 0; operation < 4; ++operation) {
                rest.back() = Reckon(numbers[i], operation, numbers[j]);
                if (Makes24(rest)) return true;
            }
        }
    return false;
}

const std::vector<Hand>& Hands24() {
    static const std::vector<Hand> all = [] {
        std::vector<Hand> hands;
        for (int a = 1; a <= 10; ++a)
            for (int b = a; b <= 10; ++b)
                for (int c = b; c <= 10; ++c)
                    for (int d = c; d <= 10; ++d)
                        if (Hand hand{double(a), double(b), double(c), double(d)}; Makes24(hand)) hands.push_back(hand);
        return hands;
    }();
    return all;
}

namespace {
constexpr int enough = 5;                               // hands won in a row that the server hears of
const Text operations[] = {{"加", "plus"}, {"减", "minus"}, {"乘以", "times"}, {"除以", "divided by"}};
const Text again{"重做本题", "Start over"};

Text said(double number) {
    if (std::isnan(number)) return {"非数字", "not a number"};
    if (std::isinf(number)) return number > 0 ? Text{"正无穷大", "infinity"} : Text{"负无穷大", "minus infinity"};
    return Text("{0}")(float(number));
}

struct Sum {
    double left = 0, right = 0, result = 0;
    int operation = 0;
    Text words(const Text& form) const { return form(said(left), operations[operation], said(right), said(result)); }
};

// One of the numbers, which is then taken; −1: begin the hand anew.
RoutineFor<int> take(Text words, std::vector<double> numbers, bool mayRedo) {
    Talk talk{words};
    for (double number : numbers) talk.options.push_back({said(number)});
    if (mayRedo) talk.options.push_back({again});
    int chosen = co_await CreateDialog(talk);
    co_return chosen < int(numbers.size()) ? chosen : -1;
}

// Plays a hand to its end; gives the last sum, or none when it is to begin anew.
RoutineFor<std::optional<Sum>> play(std::vector<double> numbers) {
    const Text which{"请选择一个数字", "Choose a number"};
    Sum sum;
    Text words = which;
    while (numbers.size() > 1) {
        int left = co_await take(words, numbers, numbers.size() < 4);
        if (left < 0) co_return std::nullopt;
        sum.left = numbers[left];
        numbers.erase(numbers.begin() + left);

        Talk talk{{"请选择运算符号", "Choose plus, minus, times or divided by"}};
        for (auto& name : operations) talk.options.push_back({name});
        talk.options.push_back({again});
        sum.operation = co_await CreateDialog(talk);
        if (sum.operation > 3) co_return std::nullopt;

        int right = co_await take(which, numbers, true);
        if (right < 0) co_return std::nullopt;
        sum.right = numbers[right];
        numbers.erase(numbers.begin() + right);

        sum.result = Reckon(sum.left, sum.operation, sum.right);
        numbers.insert(numbers.begin(), sum.result);
        words = sum.words({"{0}{1}{2}等于{3}", "{0} {1} {2} is {3}"});
    }
    co_return sum;
}

Routine On24Point() {
    co_await OfferGame({"这里有无数算二十四点的难题，您要来挑战闯关吗？",
                           "Make 24 out of four numbers: there is no end of such puzzles here. Will you try?"},
        {"我要挑战", "I'll try"},
        {"合理利用加减乘除和题目给出的四个数字，算出24点。",
            "Add, subtract, multiply or divide the four numbers until they make 24."});
    std::vector<double> hand = Hands24()[Any(int(Hands24().size()))];
    for (int passed = 0;;) {
        auto sum = co_await play(hand);
        if (!sum) continue;
        if (!Is24(sum->result)) {
            co_await CreateDialog({sum->words({"{0}{1}{2}等于{3}，闯关失败", "{0} {1} {2} is {3}, not 24"}),
                {{{"我要重新答题", "Try again"}}}});
            continue;
        }
        if (++passed == enough) net().tell<PointsWon>();
        Text words = sum->words({"{0}{1}{2}等于{3}，闯关成功，", "{0} {1} {2} is {3}. Right! "});
        co_await CreateDialog({words + Text{"您已经闯过{0}关", "{0} solved so far."}(passed),
            {{{"我要挑战下一题", "The next one"}}}});
        hand = Hands24()[Any(int(Hands24().size()))];
    }
}
}

void points24(Feature& f) {
    f.door("TalkNpc622", [](auto&) { game().routines.start(On24Point()); });
}
