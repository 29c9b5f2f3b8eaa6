#pragma once
#include <charconv>
#include <concepts>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// Every sentence in Chinese and English. One text alone serves both languages.
struct Text {
    std::string zh, en;

    Text(std::string both = "") : zh(both), en(std::move(both)) {}
    Text(const char* both) : Text(std::string(both)) {}
    Text(std::string zh, std::string en) : zh(std::move(zh)), en(std::move(en)) {}

    static inline bool english = false;        // the player's language, the same for the whole run
    const std::string& str() const { return english ? en : zh; }
    bool empty() const { return str().empty(); }

    Text& operator+=(const Text& more) {
        zh += more.zh;
        en += more.en;
        return *this;
    }
    friend Text operator+(Text a, const Text& b) { return a += b; }
    bool operator==(const Text&) const = default;

    // Fills {0}, {0:F1}, a number with one decimal, and {s}: "{0} day{s}" is 1 day or 2 days. Other braces stay as they stand.
    Text operator()(const auto&... values) const {
        return {fill(zh, {said(values).zh...}), fill(en, {said(values).en...})};
    }
    Text operator()(const std::vector<Text>& values) const;

private:
    static Text said(const Text& text) { return text; }
    static Text said(const std::string& text) { return text; }
    static Text said(const char* text) { return text; }
    template <class Number>
        requires std::is_arithmetic_v<Number>
    static Text said(Number number) {
        if constexpr (std::is_integral_v<Number>) return std::to_string(number);
        else return shortest(double(number), std::is_same_v<Number, float> ? 7 : 15);
    }
    static std::string shortest(double number, int digits);
    static std::string fill(const std::string& form, const std::vector<std::string>& values);
};

// Characters, not bytes.
int length(std::string_view text);

std::string trimmed(std::string_view text);              // without blanks at both ends
std::string lower(std::string text);                     // its English letters
void replaceAll(std::string& text, std::string_view what, std::string_view by);
template <class Number = int> std::optional<Number> wholeNumber(std::string_view text) {            // none if there is anything else in it
    Number number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return !text.empty() && error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

// The parts between separators, empty ones too: "1:3;5" with ";:" is 1, 3 and 5.
std::vector<std::string> split(std::string_view text, std::string_view separators);

// What an element says: a fixed text, or one asked for each time it is spoken.
struct Words : std::function<Text()> {
    Words() = default;
    Words(Text text) : function([text = std::move(text)] { return text; }) {}
    Words(const char* both) : Words(Text(both)) {}
    Words(std::string both) : Words(Text(std::move(both))) {}
    Words(const char* zh, const char* en) : Words(Text(zh, en)) {}
    template <std::invocable Ask> Words(Ask ask) : function([ask = std::move(ask)] { return Text(ask()); }) {}
};
