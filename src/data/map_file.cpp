#include "data/map_file.hpp"

#include <algorithm>
#include <istream>
#include <set>
#include <sstream>
#include <stdexcept>

namespace {
using Fault = std::invalid_argument;

// One line: its kind, key and place are read, the other words are taken by those who know them.
struct Written {
    std::string kind, key;
    std::vector<float> place;
    std::vector<std::string> words;
    Text name;

    explicit Written(const std::string& text) {
        auto columns = split(text, "|");
        std::istringstream in(columns[0]);
        std::string numbers;
        in >> kind >> key >> numbers;
        if (!numbers.empty()) place = figures(numbers);
        for (std::string word; in >> word;) words.push_back(word);
        if (columns.size() == 1) return;
        name = Text(trimmed(columns[1]), columns.size() == 3 ? trimmed(columns[2]) : "");
        if (columns.size() != 3 || name.zh.empty() || name.en.empty()) throw Fault("a name is Chinese | English");
    }

    bool flag(const char* word) { return std::erase(words, word) > 0; }
    std::string value(const std::string& name) {                // of music=m6
        auto word = std::ranges::find_if(words, [&](auto& w) { return w.starts_with(name + "="); });
        if (word == words.end()) return "";
        std::string value = word->substr(name.size() + 1);
        words.erase(word);
        return value;
    }
    std::vector<float> values(const std::string& name, std::vector<float> usual) {              // as many as are usual
        auto text = value(name);
        if (text.empty()) return usual;
        auto given = figures(text);
        if (given.size() != usual.size())
            throw Fault(name + "=" + text + ": it takes " + std::to_string(usual.size()) + (usual.size() == 1 ? " number" : " numbers"));
        return given;
    }

    Area rectangle() const {
        if (place.size() != 4 || place[2] <= 0 || place[3] <= 0) throw Fault("a " + kind + " lies at x,z,width,depth");
        return {place[0], place[1], place[2], place[3]};
    }
    Area wholeMap() const {
        Area all = rectangle();
        if (all.x < 0 || all.z < 0 || all.x + all.width > 1000 || all.z + all.depth > 1000) throw Fault("a map lies between 0 and 1000");
        return all;
    }
    Circle circle() const {
        if (place.size() != 3 || place[2] < 0) throw Fault("a " + kind + " lies at x,z,radius");
        return {{place[0], place[1]}, place[2]};
    }

    static std::vector<float> figures(const std::string& list) {
        std::vector<float> all;
        for (auto& number : split(list, ",")) {
            std::istringstream in(number);
            float value;
            if (!(in >> value) || !in.eof()) throw Fault("\"" + number + "\" is no number");
            all.push_back(value);
        }
        return all;
    }
};

GroundType ground(Written& line) {
    constexpr const char* words[] = {"grass", "gravel", "dirt", "water", "snow"};
    for (auto* word : words)
        if (line.flag(word)) return GroundType(std::ranges::find(words, word) - words);
    throw Fault("a region is grass, gravel, dirt, water or snow");
}

void add(MapFile& map, Written& line) {
    const std::string &kind = line.kind, &key = line.key;
    if (kind == "map") map.area = line.wholeMap(), map.music = line.value("music");
    else if (kind == "region") map.regions.push_back({key, line.name, line.rectangle(), ground(line), line.value("music")});
    else if (kind == "wall") map.walls.push_back({key, line.name, line.rectangle()});
    else if (kind == "gate") map.gates.push_back({key, line.name, line.rectangle(), line.flag("shut")});
    else if (kind == "mark") map.marks.push_back({key, line.name, line.circle()});
    else if (kind == "npc") {
        if (line.name.empty()) throw Fault("an npc needs a name");
        map.people.push_back(
            {key, line.name, line.circle(), line.values("dir", {0})[0], line.flag("nav"), line.flag("name"), line.flag("first")});
    } else if (kind == "sound") {
        auto pause = line.values("pause", {0, 0}), sector = line.values("sector", {0, 360});
        bool voice = line.flag("voice"), loops = line.flag("loop");
        if (line.words.empty()) throw Fault("which sound?");
        map.noises.push_back({key, line.circle(), line.words[0], voice, loops, pause[0], pause[1], sector[0], sector[1]});
        line.words.erase(line.words.begin());
    } else throw Fault("\"" + kind + "\" is not understood");
    if (!line.words.empty()) throw Fault("\"" + line.words[0] + "\" is not understood");
    if (!map.area.holds({line.place[0], line.place[1]})) throw Fault(key + " lies outside the map");
}
}

MapFile readMap(std::istream& in, const std::function<void(int line, const std::string& what)>& fault) {
    MapFile map;
    std::set<std::string> keys;
    int number = 0;
    for (std::string text; std::getline(in, text);) {
        ++number;
        if (size_t first = text.find_first_not_of(" \t\r"); first == text.npos || text[first] == '#') continue;
        try {
            Written line(text);
            if (!keys.insert(line.kind + " " + line.key).second) throw Fault(line.key + " is there twice");
            add(map, line);
        } catch (const Fault& error) {
            fault(number, error.what());
        }
    }
    return map;
}
