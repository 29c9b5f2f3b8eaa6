#include "core/settings.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "platform/language.hpp"

#include <nlohmann/json.hpp>

// What was said last, in the language of the player's machine. The first service is asked as its own page asks it; where it
// fails, a second one's page is read.
namespace {
// The languages that each service knows, by the names that it gives them. Any other becomes English.
struct Languages {
    std::string names;
    std::map<std::string, std::string> others;

    std::string operator()(const std::string& language) const {
        if (auto other = others.find(language); other != others.end()) return other->second;
        return language.size() == 2 && names.find(language) != names.npos ? language : "en";
    }
};
const Languages first{
    "af ar eu be bg ca cs da nl et fi fr de el hu is id it ja ko lv lt no pl pt ro ru sk sl es sv th tr uk vi",
    {{"zh-Hans", "zh-Hans"}, {"zh-Hant", "zh-Hant"}, {"he", "iw"}, {"nb", "no"}, {"nn", "no"}, {"sr", "sr-Latn"}, {"hr", "sr-Latn"}, {"bs", "sr-Latn"}}};
const Languages second{
    "ar cs da nl fi fr de hu it ja ko pl pt ru es sv th tr vi",
    {{"zh-Hans", "zh-CHS"}, {"zh-Hant", "zh-CHS"}}};

// The shortest text between two others; empty if there is none.
std::string between(const std::string& text, const std::string& before, const std::string& after) {
    size_t from = text.find(before);
    if (from == text.npos) return {};
    from += before.size();
    size_t end = text.find(after, from);
    return end == text.npos ? "" : trimmed(text.substr(from, end - from));
}

std::string without(std::string text, char what) {
    std::erase(text, what);
    return text;
}

class Translator {
public:
    Routine Translate(std::string text) {
        translating = true;
        std::ranges::replace(text, '\n', ' ');
        std::string result = co_await byRequest(text);
        if (result.empty()) result = co_await byPage(text);
        Msg(result.empty() ? Text{"翻译失败", "Translation failed"} : Text(result));
        translating = false;
    }
    bool translating = false;

private:
    // What the service's page hands to its own requests. It holds for a while.
    std::string ig, iid, key, token;
    int requests = 0;

    static std::string site(const char* own) { return settings().text(own).empty() ? "translator" : own; }
    static std::string firstSite() { return Text::english ? site("translator_english") : "translator"; }

    Routine readPage() {
        auto page = co_await http().get(firstSite(), "translator", {}, terms);
        if (!page) co_return;
        auto values = split(between(page.text, "params_AbusePreventionHelper = [", "];"), ",");
        if (values.size() < 2) co_return;
        key = values[0];
        token = without(values[1], '"');
        if (std::string found = between(page.text, "data-iid=\"", "\""); !found.empty()) {
            iid = found;
            requests = 1;
            if (found = between(page.text, "\"ig\":\"", "\","); !found.empty()) ig = found;
        }
    }

    RoutineFor<std::string> byRequest(std::string text) {
        if (ig.empty()) co_await readPage();
        for (int attempt = 0; attempt < 2 && !ig.empty(); ++attempt) {
            if (attempt) co_await readPage();
            std::string path = "ttranslatev3?IG=" + escaped(ig) + "&IID=" + escaped(iid) + "&SFX=" + std::to_string(requests++);
            auto page = co_await http().post(firstSite(), path,
                {{"fromLang", "auto-detect"}, {"to", first(machineLanguage())}, {"text", text}, {"token", token}, {"key", key}}, terms);
            if (!page) co_return {};
            std::string found = between(page.text, "\"text\":\"", "\",\"");
            auto plain = nlohmann::json::parse("\"" + found + "\"", nullptr, false);
            if (plain.is_string() && !found.empty()) co_return plain.get<std::string>();
        }
        ig.clear();
        co_return {};
    }

    RoutineFor<std::string> byPage(std::string text) {
        auto page = co_await http().get(
            site("translator_second"), "text", {{"transfrom", "auto"}, {"transto", second(machineLanguage())}, {"keyword", text}}, terms);
        if (!page) co_return {};
        std::string found = between(page.text, "class=\"trans-sentence\">", "</span>");
        if (found.empty())
            found = between(page.text, "<p id=\"trans-result\" class=\"output-val\" style=\"white-space: pre-line\">", "</p>");
        for (auto [sign, meant] : {std::pair{"&#39;", "'"}, {"&quot;", "\""}, {"&gt;", ">"}, {"&lt;", "<"}, {"&amp;", "&"}})
            replaceAll(found, sign, meant);
        co_return found;
    }
    const WebTerms terms{.seconds = 8};
};

// The practice world's translator knows the names of the game, nothing else.
std::string withNames(std::string text, bool intoChinese) {
    static Table<Named> titles{"Title", {"ID", "TitleName"}};
    std::vector<Text> names;
    auto add = [&](auto& table) {
        for (auto& row : table.all())
            if (!row.name.zh.empty() && !row.name.en.empty()) names.push_back(row.name);
    };
    for (auto* table : {&maps, &npcs, &monsters, &pets, &titles}) add(*table);
    add(items);
    add(skills);
    std::ranges::stable_sort(names, std::greater(), [](auto& name) { return name.zh.size(); });
    for (auto& [zh, en] : names)
        if (size_t at = text.find(intoChinese ? en : zh); at != text.npos)
            text.replace(at, (intoChinese ? en : zh).size(), intoChinese ? zh : en);
    return text;
}
}

void translation(Feature& f) {
    f.door("Translate", [translator = std::make_shared<Translator>()](auto& text) {
        if (!translator->translating && !trimmed(text).empty()) game().routines.start(translator->Translate(text));
    });
    f.page("translator", [](auto&) { return R"(data-iid="practice" "ig":"1", params_AbusePreventionHelper = [1,"1",1];)"; });
    f.page("ttranslatev3", [](auto& fields) {
        std::string translated = withNames(fields["text"], fields["to"].starts_with("zh"));
        return translated == fields["text"] ? "[]" : nlohmann::json{{{"text", translated}, {"to", fields["to"]}}}.dump();
    });
}
