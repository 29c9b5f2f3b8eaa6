#include "data/server_text.hpp"

#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"

#include <algorithm>

namespace {
template <auto& table> Text nameIn(int id) { return table[id].name; }
struct Code {
    std::string_view code;
    Text (*name)(int id);
};
const Code codes[] = {
    {"%p", nameIn<items>},
    {"%n", nameIn<npcs>},
    {"%e", nameIn<dungeonNpcs>},
    {"%m", nameIn<monsters>},
    {"%s", nameIn<maps>},
    {"%a", nameIn<schedule>},
    {"%t", nameIn<tasks>},
    {"%c", TitleName},
    {"%f", GetSchoolNameBySchoolId},
    {"%b", nameIn<pets>},
    {"%g", nameIn<partners>},
    {"%h", nameIn<mountModels>},
    {"%j", RealmName},
    {"%q", nameIn<equips>},
    {"%z", GetSkillName},
    {"%o", nameIn<teamTargets>},
    {"%wq", [](int id) { return questions[id].question; }},
    {"%w0", [](int id) { return questions[id].answer; }},
    {"%w1", [](int id) { return questions[id].option1; }},
    {"%w2", [](int id) { return questions[id].option2; }},
    {"%w3", [](int id) { return questions[id].option3; }},
};

Text numbered(const std::string& ids) {                         // "741-742"
    Text all;
    for (auto& id : split(ids, "-")) {
        if (id.empty()) continue;
        auto number = wholeNumber(id);
        all += (all.empty() ? "" : " ") + (number ? phrases[*number].text : Text(id));
    }
    return all;
}

Text moment(const std::string& value) {                         // "%u2030-03-01 10:05:00"
    auto time = serverTime(value.substr(2));
    return time ? Text(dated(*time, "%-m月%-d日%-H时%-M分"), SaidTime(*time).en) : Text(value);
}

Text filling(const std::string& value) {                        // what isn't understood stays as it was sent
    if (value.starts_with("%u")) return moment(value);
    if (value.starts_with("%l")) return numbered(value.substr(2));
    for (auto& [code, name] : codes)
        if (value.starts_with(code))
            if (auto id = wholeNumber(value.substr(code.size()))) return name(*id);
    return value;
}

Text filled(int languageID, const std::vector<std::string>& param) {
    std::vector<Text> values;
    for (auto& value : param) values.push_back(filling(value));
    values.resize(std::max(values.size(), size_t(10)));         // a missing one leaves its place empty
    return phrases[languageID].text(values);
}

Text unknown(int languageID) { return Text{"错误{0}", "Error {0}"}(languageID); }

struct Numbered {
    int id;
    std::string param;
};
std::optional<Numbered> numberedText(const std::string& msg) {  // "741", "741,30", in letters "741|30"
    size_t end = std::min(msg.find_first_of(",|"), msg.size());
    auto id = wholeNumber(msg.substr(0, end));
    if (!id) return {};
    return Numbered{*id, msg.substr(std::min(end + 1, msg.size()))};
}

bool beginsWithFigure(const std::string& msg) {                 // "150,000 coins", which isn't text 150
    size_t end = msg.find_first_not_of("0123456789,");
    auto groups = split(msg.substr(0, end), ",");
    bool areThousands = groups.size() > 1 && groups[0].size() <= 3 && std::all_of(groups.begin() + 1, groups.end(), [](auto& group) { return group.size() == 3; });
    return end != msg.npos && areThousands;
}
bool fits(const Numbered& text) {                               // there is a place for each filling, and none is left over
    auto has = [&](size_t place) { return phrases[text.id].text.zh.find("{" + std::to_string(place)) != std::string::npos; };
    size_t fillings = split(text.param, ",").size();
    return has(fillings - 1) && !has(fillings);
}
}

Text ParseServerString(const std::string& msg) {
    auto text = numberedText(msg);
    bool isMeant = text && phrases.has(text->id) && (!beginsWithFigure(msg) || fits(*text));
    return isMeant ? filled(text->id, split(text->param, ",")) : Text(msg);
}

Text ParseServerString(int languageID, const std::string& paramStr) {
    if (phrases.has(languageID)) return filled(languageID, split(paramStr, ","));
    auto other = numberedText(paramStr);
    bool isKnown = other ? phrases.has(other->id) : !paramStr.empty();
    return isKnown ? ParseServerString(paramStr) : unknown(languageID);
}

void Msg(int languageID, bool isPlayTts, const std::vector<std::string>& param) {
    Msg(phrases.has(languageID) ? filled(languageID, param) : unknown(languageID), isPlayTts);
}
