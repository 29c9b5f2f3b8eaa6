// Recipes for sounds: read, and rendered where they have changed. content/sounds/README.md tells how they are written.
#include "pack.hpp"
#include "synth.hpp"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <set>
#include <sstream>
#include <stdexcept>

namespace fs = std::filesystem;

namespace {
struct Recipe {
    std::string name;
    int line;
    double softer = 0;
    std::vector<Layer> layers = {};
};
using Fault = std::invalid_argument;

constexpr const char* waves[] = {"sine", "triangle", "square", "saw", "noise"};     // in the order of Layer::Wave

struct Figure {
    const char* word;
    Glide Layer::* where;
    double least, most;
    bool glides;
};
constexpr Figure pitch{"pitch", &Layer::pitch, 1, 20000, true};
constexpr Figure figures[] = {
    {"at", &Layer::at, 0, 60, false},
    {"rise", &Layer::rise, 0, 60, false},
    {"hold", &Layer::hold, 0, 60, false},
    {"fade", &Layer::fade, 0.001, 60, false},
    {"level", &Layer::level, -60, 20, false},
    {"low", &Layer::low, 20, 20000, true},
    {"high", &Layer::high, 20, 20000, true},
    {"band", &Layer::band, 20, 20000, true},
    {"narrow", &Layer::narrow, 0.5, 100, true},
};

double number(const std::string& text) {    // 440, or the note A4
    static const std::string notes = "C D EF G A B";
    if (size_t note = text.empty() ? notes.npos : notes.find(text[0]); note != notes.npos) {
        bool sharp = text.size() == 3 && text[1] == '#';
        if (text.size() != (sharp ? 3u : 2u) || text.back() < '0' || text.back() > '9') throw Fault(text + " is no note");
        return 440 * std::pow(2, (double(note) + sharp - 9) / 12 + text.back() - '4');
    }
    std::istringstream in(text);
    double value = 0;
    if (!(in >> value) || !in.eof()) throw Fault("\"" + text + "\" is no number");
    return value;
}

void set(Layer& layer, const Figure& figure, const std::string& text) {
    size_t glide = text.find('>');
    Glide value(number(text.substr(0, glide)));
    if (glide != text.npos) {
        if (!figure.glides) throw Fault(std::string(figure.word) + " can't glide");
        value.to = number(text.substr(glide + 1));
    }
    auto [least, most] = std::minmax(value.from, value.to);
    if (least < figure.least || most > figure.most) throw Fault(std::string(figure.word) + " " + text + " is out of range");
    layer.*figure.where = value;
}

Layer readLayer(const std::string& line) {      // "sine A5>E5, fade 0.05, level -6"
    Layer layer;
    std::istringstream parts(line);
    for (std::string part; std::getline(parts, part, ',');) {
        std::istringstream words(part);
        std::string word, value, more;
        words >> word >> value >> more;
        if (!more.empty()) throw Fault("a comma is missing before \"" + more + "\"");
        if (auto wave = std::ranges::find(waves, word); wave != std::end(waves)) {
            layer.wave = Layer::Wave(wave - waves);
            if (layer.wave != Layer::noise) set(layer, pitch, value);
        } else if (auto figure = std::ranges::find(figures, word, &Figure::word); figure != std::end(figures)) set(layer, *figure, value);
        else throw Fault("\"" + word + "\" is not understood");
    }
    return layer;
}

// The part before the colon; what comes after it is for people, so it must be there.
std::string explained(const std::string& line) {
    size_t colon = line.find(':');
    if (colon == line.npos || line.find_first_not_of(" \t\r", colon + 1) == line.npos) throw Fault("\": what it is for\" is missing");
    return line.substr(0, colon);
}

void readLine(const std::string& line, int number, std::vector<Recipe>& recipes) {
    size_t first = line.find_first_not_of(" \t\r");
    if (first == line.npos || line[first] == '#') return;
    if (first == 0) {
        std::string name = explained(line);
        if (name.find_first_of(" \t/.") != name.npos) throw Fault("\"" + name + "\" is no name");
        if (std::ranges::find(recipes, name, &Recipe::name) != recipes.end()) throw Fault(name + " is there twice");
        recipes.push_back({name, number});
    } else if (recipes.empty()) throw Fault("a name must come first");
    else if (line.compare(first, 7, "softer ") == 0) recipes.back().softer = ::number(explained(line.substr(first + 7)));
    else recipes.back().layers.push_back(readLayer(line));
}

std::vector<Recipe> readRecipes(Pack& pack, const fs::path& file) {
    std::vector<Recipe> recipes;
    std::ifstream in(file);
    int number = 0;
    for (std::string line; std::getline(in, line);) {
        try {
            readLine(line, ++number, recipes);
        } catch (const Fault& error) {
            pack.fault(file, number, error.what());
        }
    }
    return recipes;
}
}

void packSounds(Pack& pack) {
    std::set<fs::path> wanted;
    for (auto& entry : fs::directory_iterator(pack.content / "sounds")) {
        const fs::path& file = entry.path();
        if (file.extension() != ".txt") continue;
        fs::path folder = pack.out / "Sound" / file.stem();
        fs::create_directories(folder);
        for (auto& recipe : readRecipes(pack, file)) {
            fs::path made = folder / (recipe.name + ".wav");
            wanted.insert(made);
            if (pack.current(made, file)) continue;
            try {
                if (!writeSound(made, render(recipe.layers, recipe.softer))) throw Fault(made.string() + " can't be written");
            } catch (const Fault& error) {
                pack.fault(file, recipe.line, recipe.name + ": " + error.what());
            }
        }
    }
    if (pack.faults) return;
    std::vector<fs::path> outdated;
    for (auto& entry : fs::recursive_directory_iterator(pack.out / "Sound"))
        if (entry.is_regular_file() && !wanted.contains(entry.path())) outdated.push_back(entry.path());
    for (auto& file : outdated) fs::remove(file);
}
