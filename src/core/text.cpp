#include "core/text.hpp"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

std::string Text::shortest(double number, int digits) {
    char out[40];
    std::snprintf(out, sizeof out, "%.*g", digits, number);
    return out;
}

namespace {
// "2 Healing Salves", "3 Boxes", "2 Grey Wolves", but "2 Reviving Incense"
void makeMany(std::string& text) {
    constexpr std::string_view uncounted = " Deer Dew Experience Fish Ginseng Incense Jerky Milk Mint Osmanthus Paper Powder Rain Revival Smoke Soup Survival Tea Water Wine ";
    auto ends = [&](auto... endings) { return (text.ends_with(endings) || ...); };
    size_t blank = text.rfind(' ');
    if ((ends('s') && !ends("ss", "us")) || uncounted.find(" " + text.substr(blank + 1) + " ") != uncounted.npos) return;
    if (ends("lf", "eaf", "Thief")) text.replace(text.size() - 1, 1, "ves");
    else if (ends(" Ox")) text += "en";
    else if (ends('y') && !ends("ay", "ey", "oy")) text.replace(text.size() - 1, 1, "ies");
    else text += ends('x', "ch", "sh", "ss", "us") ? "es" : "s";
}
}

std::string Text::fill(const std::string& form, const std::vector<std::string>& values) {
    std::string out, count;
    for (size_t i = 0; i < form.size(); ++i) {
        size_t end = form[i] == '{' ? form.find('}', i) : std::string::npos;
        std::string_view inside = end == std::string::npos ? "" : std::string_view(form).substr(i + 1, end - i - 1);
        if (inside == "s") {
            if (count != "1") makeMany(out);
            i = end;
            continue;
        }
        size_t which = inside.empty() ? values.size() : size_t(inside[0] - '0');
        bool decimals = inside.size() == 4 && inside[1] == ':' && inside[2] == 'F';
        if (which >= values.size() || !(inside.size() == 1 || decimals)) {
            out += form[i];
            continue;
        }
        if (decimals) {
            char number[340];
            std::snprintf(number, sizeof number, "%.*f", std::clamp(inside[3] - '0', 0, 9), std::atof(values[which].c_str()));
            out += number;
        } else out += values[which];
        if (wholeNumber<long long>(values[which])) count = values[which];
        i = end;
    }
    return out;
}

Text Text::operator()(const std::vector<Text>& values) const {
    std::vector<std::string> chinese, foreign;
    for (auto& value : values) {
        chinese.push_back(value.zh);
        foreign.push_back(value.en);
    }
    return {fill(zh, chinese), fill(en, foreign)};
}

int length(std::string_view text) {
    return int(std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xC0) != 0x80; }));
}

std::string trimmed(std::string_view text) {
    for (size_t before = text.npos; before != text.size();) {
        before = text.size();
        for (std::string_view blank : {" ", "\t", "\r", "\n", "　"}) {
            if (text.starts_with(blank)) text.remove_prefix(blank.size());
            if (text.ends_with(blank)) text.remove_suffix(blank.size());
        }
    }
    return std::string(text);
}

std::string lower(std::string text) {
    for (char& c : text)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return text;
}

void replaceAll(std::string& text, std::string_view what, std::string_view by) {
    std::string out;
    size_t from = 0;
    for (size_t at; (at = text.find(what, from)) != text.npos; from = at + what.size()) out.append(text, from, at - from).append(by);
    if (from) text = out.append(text, from);
}

std::vector<std::string> split(std::string_view text, std::string_view separators) {
    std::vector<std::string> parts;
    for (size_t from = 0, end = 0; end != text.npos; from = end + 1) {
        end = text.find_first_of(separators, from);
        parts.emplace_back(text.substr(from, end - from));
    }
    return parts;
}
