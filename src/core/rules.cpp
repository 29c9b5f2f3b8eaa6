#include "core/rules.hpp"

#include "core/store.hpp"
#include "core/text.hpp"
#include "platform/characters.hpp"
#include "platform/log.hpp"

#include <cstring>
#include <fstream>
#include <optional>

namespace fs = std::filesystem;

namespace {
constexpr size_t longest = 10'000;                      // bytes; rules that feed each other end here

constexpr const char* usualLines[] = {
    ";此文件配置可以对游戏朗读内容进行自定义文本朗读替换翻译，每一行对应一条替换规则",
    ";a=b表示朗读a时将a替换为b，可使用{参数名称}的形式来作为可变参数，两个参数之间至少需要间隔一个字符，例如：“{方位}米{名称}=注意！{名称}出现在{方位}米处”，那么在朗读“北10米世界首领”时就会变成“注意！世界首领出现在北10米处”",
    ";a>b表示将含有a的文本中的a替换为b，例如：“玉虚山>大宝剑”，那么在朗读“敌1玉虚山”时就会变成“敌1大宝剑”",
    ";以下是可能导致某些语音库崩溃的文本，已进行替换",
    ";This file configuration can perform custom text reading replacement translation for game reading content, and each line corresponds to a replacement rule.",
    ";A=B means that A is replaced with B when reading A. You can use the form of {parameter name} as a variable parameter. At least one character is required between the two parameters. For example, \"{dir} {dis} meters {name}=be careful! {name} appears at {dir} away {dis} meters\". Then, when reading \"North 10 meters Boss\", it will become \"be careful! Boss appears at North away 10 meters\".",
    ";A>B means that A in the text containing A is replaced with B. For example, \"Yuxushan>Big sword\". Then, when reading \"Enemy 1 Yuxushan\", it will become \"Enemy 1 Big sword\".",
    ";The following are the texts that may lead to the crash of some Speech library, they have been replaced.",
    "",
    "tzsche>tzsch e",
    "~>…",
    "edhesday>e dhesday",
    "]> ]",
    "］> ］",
};

bool isLetter(char c) { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; }

size_t find(const std::string& text, const std::string& what, size_t from) {        // faster than std::string's, where many rules look
    auto* found = static_cast<const char*>(memmem(text.data() + from, text.size() - from, what.data(), what.size()));
    return found ? size_t(found - text.data()) : text.npos;
}

// Splits at {names}: "{a}米{b}" has "", "米" and "" around them.
void splitAtNames(const std::string& text, std::vector<std::string>& names, std::vector<std::string>& between) {
    size_t at = 0;
    for (size_t open; (open = text.find('{', at)) != text.npos;) {
        size_t close = text.find('}', open);
        if (close == text.npos) break;
        between.push_back(text.substr(at, open - at));
        names.push_back(text.substr(open, close + 1 - open));
        at = close + 1;
    }
    between.push_back(text.substr(at));
}

// What each name stands for, as little as possible; none if the text has another form.
std::optional<std::vector<std::string>> values(const std::string& text, const std::string& small, const std::vector<std::string>& between) {
    std::vector<std::string> found;
    if (!small.starts_with(between.front()) || !small.ends_with(between.back())) return {};
    size_t at = between.front().size(), last = text.size() - between.back().size();
    for (size_t i = 1; i < between.size(); ++i) {
        size_t end = i + 1 < between.size() ? find(small, between[i], at) : last;
        if (end == text.npos || end < at || end > last) return {};
        found.push_back(text.substr(at, end - at));
        at = end + between[i].size();
    }
    return found;
}

std::string filled(const std::string& form, const std::vector<std::string>& names, const std::vector<std::string>& values) {
    std::vector<std::string> wanted, between;
    splitAtNames(form, wanted, between);
    std::string out = between[0];
    for (size_t i = 0; i < wanted.size(); ++i) {
        auto known = std::ranges::find(names, wanted[i]);
        out += (known == names.end() ? " " : values[size_t(known - names.begin())]) + between[i + 1];
    }
    return out;
}
}

void ReplacementRules::Table::put(Rule rule) {
    auto [place, fresh] = places.try_emplace(rule.from, rules.size());
    if (fresh) rules.push_back(std::move(rule));
    else rules[place->second].to = std::move(rule.to);
}
const ReplacementRules::Rule* ReplacementRules::Table::find(const std::string& from) const {
    auto place = places.find(from);
    return place == places.end() ? nullptr : &rules[place->second];
}

void ReplacementRules::add(const std::string& line) {
    if (line.empty() || line[0] == ';') return;
    if (size_t at = line.find('=', 1); at != line.npos) {           // there must be something to replace
        Rule rule{line.substr(0, at), line.substr(at + 1)};
        splitAtNames(rule.from, rule.names, rule.between);
        for (auto& literal : rule.between) literal = lower(literal);
        bool names = !rule.names.empty(), alone = names && rule.from == rule.names[0];
        bool adjoin = names && std::find(rule.between.begin() + 1, rule.between.end() - 1, "") != rule.between.end() - 1;
        if (!alone && !adjoin) whole.put(std::move(rule));          // they would fit every text
    } else if (at = line.find('>', 1); at != line.npos) {
        Rule rule{line.substr(0, at), line.substr(at + 1)};
        rule.word = isLetter(rule.from.front()) || isLetter(rule.from.back());
        if (rule.word) rule.between = {lower(rule.from)};
        parts.put(std::move(rule));
    }
}

std::string ReplacementRules::apply(std::string text) const {
    if (auto* rule = whole.find(text)) return rule->to;
    std::string small = lower(text);
    for (auto& rule : whole.rules) {
        auto found = rule.names.empty() ? std::nullopt : values(text, small, rule.between);
        if (!found) continue;
        text = filled(rule.to, rule.names, *found);
        small = lower(text);
        break;
    }
    for (auto& rule : parts.rules) {
        auto& where = rule.word ? small : text;
        auto& what = rule.word ? rule.between[0] : rule.from;
        bool changed = false;
        for (size_t at = 0; text.size() < longest && (at = find(where, what, at)) != text.npos;) {
            size_t end = at + what.size();
            if (rule.word && ((at && isLetter(text[at - 1])) || (end < text.size() && isLetter(text[end])))) {
                ++at;
                continue;
            }
            text.replace(at, what.size(), rule.to);
            if (rule.word) small.replace(at, what.size(), lower(rule.to));
            at += rule.to.size();
            changed = true;
        }
        if (changed && !rule.word) small = lower(text);
    }
    return text;
}

std::string Localization::usual() {
    std::string text;
    for (auto* line : usualLines) text += (text.empty() ? "" : "\r\n") + std::string(line);
    return text;
}

Localization::Localization(const fs::path& documents, const fs::path& home) {
    if (load(documents) || load(home)) return;
    add(usual());
}

bool Localization::load(const fs::path& folder) {
    std::error_code failed;
    fs::create_directories(folder, failed);
    fs::path path = folder / "localization.txt";
    try {
        if (!fs::exists(path)) writeWhole(path, usual());
        if (!fs::is_regular_file(path)) throw std::runtime_error("it is no file");
        std::ifstream in(path, std::ios::binary);
        in.exceptions(std::ios::badbit | std::ios::failbit);
        add({std::istreambuf_iterator<char>(in), {}});
    } catch (const std::exception& error) {
        readable = readable && !fs::exists(path, failed);
        LogError("can't read " + path.string() + ": " + error.what());
        return false;
    }
    file = path;
    return true;
}

void Localization::add(const std::string& content) {
    constexpr std::string_view mark = "\xEF\xBB\xBF";      // that some editors write
    for (auto& line : split(std::string_view(content).substr(content.starts_with(mark) ? mark.size() : 0), "\r\n")) {
        if (bytes(characters(line)) != line) {
            readable = false;
            continue;
        }
        rules.add(line);
        inTraditional.add(ToTraditionalChinese(line));
    }
}
