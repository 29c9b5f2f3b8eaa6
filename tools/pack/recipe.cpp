/*
 * Turns the text files of content/sounds into SoundRecipes. readRecipes gives each file a Reader,
 * which takes it line by line: a line without indentation begins a recipe, an indented one adds to
 * the recipe begun last, or to the file's defaults if none has begun. Recipes point at others read
 * before them, so the order of folders and lines counts, and the deque must not move its elements.
 * A line that can't be read throws Wrong; readRecipes tells it as a fault, marks the current
 * recipe and goes on.
 */
#include "recipe.hpp"

#include "core/text.hpp"
#include "tables.hpp"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <iomanip>
#include <set>
#include <span>
#include <sstream>
#include <stdexcept>

namespace fs = std::filesystem;

namespace {
using Wrong = std::invalid_argument;
using Recipe = SoundRecipe;
using Layer = Recipe::Layer;
using Note = Recipe::Note;
using Glide = Recipe::Glide;

// The position of a word becomes the enum value. The last two values, recipe and words, have no
// word here; readWave chooses them itself.
constexpr const char* waves[] = {                // in the order of Layer::Wave
    "sine", "triangle", "square", "saw", "noise", "string", "all", "recorded", "instrument"};

constexpr const char* soundFont = "FluidR3Mono_GM";

// Ties a word to the member it sets and to the range that check allows; glides tells whether
// several stops may stand there.
template <typename Owner, typename Value> struct Figure {
    const char* word;
    Value Owner::* where;
    double least, most;
    bool glides = false;
};
constexpr Figure<Layer, Glide> layerFigures[] = {
    {"at", &Layer::at, 0, 60},
    {"every", &Layer::every, 0.001, 60},
    {"times", &Layer::times, 1, 1000},
    {"loose", &Layer::loose, 0, 100},
    {"rise", &Layer::rise, 0, 60},
    {"hold", &Layer::hold, 0, 60},
    {"fade", &Layer::fade, 0.001, 60},
    {"level", &Layer::level, -60, 20, true},
    {"side", &Layer::side, -1, 1},
    {"echo", &Layer::echo, 0.01, 2},
    {"low", &Layer::low, 20, 20000, true},
    {"high", &Layer::high, 20, 20000, true},
    {"bright", &Layer::bright, 1, 90},
    {"narrow", &Layer::narrow, 0.5, 1000, true},
    {"sway", &Layer::sway, 0, 12, true},
    {"pulse", &Layer::pulse, 0.1, 400, true},
    {"pitch", &Layer::pitch, 0.1, 10, true},
};
constexpr Figure<Recipe, double> recipeFigures[] = {
    {"key", &Recipe::key, 20, 5000},
    {"beat", &Recipe::beat, 0.02, 10},
    {"room", &Recipe::room, 0.1, 10},
    {"loop", &Recipe::loop, 0.1, 60},
    {"tone", &Recipe::tone, 0, 99},
    {"speed", &Recipe::speed, 80, 450},
    {"size", &Recipe::size, 0.5, 2},
};

// Counting quotes begins at from, so that must lie outside of them. In "a, b", level 3 the comma
// at 2 is skipped and the one at 6 found. An unclosed quote hides the rest of the text.
size_t findOutside(const std::string& text, char sign, size_t from = 0) {       // of words in quotes
    bool quoted = false;
    for (size_t at = from; at < text.size(); ++at) {
        if (text[at] == '"') quoted = !quoted;
        if (text[at] == sign && !quoted) return at;
    }
    return text.npos;
}

std::vector<std::string> parts(const std::string& line) {       // between commas
    std::vector<std::string> out;
    // The last part has its end at npos: it takes the rest of the line and ends the loop. An empty
    // line or a comma at the end throws too.
    for (size_t at = 0, end = 0; end != line.npos; at = end + 1) {
        end = findOutside(line, ',', at);
        out.push_back(trimmed(line.substr(at, end - at)));
        if (out.back().empty()) throw Wrong("nothing stands between two commas");
    }
    return out;
}

double number(const std::string& text) {        // 440, or the note A4
    // The position of a letter is its distance from C in semitones, with blanks where the sharps
    // lie: D is 2, F is 5, A is 9.
    static const std::string notes = "C D EF G A B";
    if (size_t note = text.empty() || text[0] == ' ' ? notes.npos : notes.find(text[0]); note != notes.npos) {
        bool sharp = text.size() == 3 && text[1] == '#';
        if (text.size() != (sharp ? 3u : 2u) || text.back() < '0' || text.back() > '9') throw Wrong(text + " is no note");
        // Counted from A4: C5 is (0 - 9) / 12 + 1 = 0.25 octaves above it, about 523.25; D#4 is
        // half an octave below, about 311.
        return 440 * std::pow(2, (double(note) + sharp - 9) / 12 + text.back() - '4');
    }
    std::istringstream in(text);
    double value = 0;
    // The number must use up the text, so 3x is refused as well as an empty text.
    if (!(in >> value) || !in.eof()) throw Wrong("\"" + text + "\" is no number");
    return value;
}

Glide glide(std::string text) {
    Glide out;
    out.relative = text.starts_with('x');
    if (out.relative) text.erase(0, 1);
    // Drops the stop that a new Glide begins with. At least one is put in its place, since number
    // throws on empty text; at and the bool operator read the first stop unasked.
    out.stops.clear();
    for (size_t at = 0, end = 0; end != text.npos; at = end + 1) {
        end = text.find('>', at);
        out.stops.push_back(number(text.substr(at, end - at)));
    }
    return out;
}

// A relative glide escapes the range, because its real value depends on the note it multiplies.
void check(const std::string& word, const Glide& value, double least, double most, bool glides) {
    if (value.stops.size() > 1 && !glides) throw Wrong(word + " can't glide");
    for (double stop : value.stops)
        if (!value.relative && (stop < least || stop > most)) throw Wrong(word + " " + std::to_string(stop) + " is out of range");
}

// A tune in figures: 1 to 7 are the steps of the scale, ' and , an octave up and down, . a rest, - holds on.
// Each word lasts a beat, which its notes share.
std::vector<Note> readTune(const std::string& text, const Recipe& recipe, double& length) {
    constexpr int scale[] = {0, 2, 4, 5, 7, 9, 11};
    if (!recipe.key || !recipe.beat) throw Wrong("a tune needs a key and a beat");
    std::vector<Note> notes;
    std::istringstream words(text);
    bool held = false;
    for (std::string word; words >> word;) {
        if (word == "|") continue;
        // Octave signs take no time and are not counted: with a beat of 0.5, the word 5'6 has two
        // slots of 0.25 seconds.
        double slots = double(std::ranges::count_if(word, [](char c) { return std::string("1234567.-").find(c) != std::string::npos; }));
        double slot = recipe.beat / slots, at = length;
        // A word adds a whole beat however many notes share it. length comes from the caller and
        // goes back to it, so a later line goes on where this one stopped.
        length += recipe.beat;
        for (char c : word) {
            // Step 5 lies 7 semitones above the key, which makes it about 1.498 times as high.
            if (c >= '1' && c <= '7') notes.push_back({at, slot, recipe.key * std::pow(2, scale[c - '1'] / 12.0)});
            else if (c == '-' && held) notes.back().length += slot;
            else if ((c == '\'' || c == ',') && held) notes.back().pitch.stops[0] *= c == ',' ? 0.5 : 2;
            else if (c != '.') throw Wrong("\"" + word + "\" is no beat of a tune");
            if (c == '\'' || c == ',') continue;
            // After a rest there is nothing to hold or shift, so a -, ' or , there is refused. The
            // same goes for the start of a line: a note can be held into the next word, but not
            // into the next line.
            held = c != '.';
            at += slot;
        }
    }
    return notes;
}

// Keeps the file's defaults in forAll and copies them into each new recipe. Everything it throws
// is Wrong or comes from the calls it makes; its caller has to catch.
class Reader {                                  // of one file
public:
    Reader(Pack& pack, const SoundSources& sources, SoundRecipes& recipes, const fs::path& file, const std::string& folder)
        : pack(pack), sources(sources), recipes(recipes), first(recipes.size()) {
        forAll.file = file;
        forAll.folder = folder;
        forAll.music = folder == "Music";
    }

    // Indentation is looked for in the untrimmed text, while blank lines and those beginning with
    // # are dropped first, indented or not.
    void readLine(const std::string& text, int number) {
        std::string line = trimmed(text);
        if (line.empty() || line[0] == '#') return;
        if (text[0] == ' ' || text[0] == '\t') {
            // text gathers what the sound depends on. Where a line merely names something, such as
            // a speaker, a recording or a table cell, the methods below add what stands behind the
            // name.
            current().text += line + "\n";
            readPart(line, current());
        } else readHead(line, number);
    }

    // A fault among the defaults marks forAll as faulty, and the recipes copied from it later are
    // faulty too.
    Recipe& current() { return recipes.size() == first ? forAll : recipes.back(); }

private:
    Pack& pack;
    const SoundSources& sources;
    SoundRecipes& recipes;
    size_t first;                               // of this file
    Recipe forAll;                              // what stands before the first name

    static std::string explained(const std::string& line) {     // what comes after the colon is for people, so it must be there
        size_t colon = line.find(':');
        if (colon == line.npos || trimmed(line.substr(colon + 1)).empty()) throw Wrong("\": what it is for\" is missing");
        return line.substr(0, colon);
    }

    static bool called(const Recipe& recipe, const std::string& name) { return std::ranges::find(recipe.names, name) != recipe.names.end(); }

    const Recipe* find(const std::string& name, const Recipe& reader) const {       // further up in this file, or one that all play
        // Searching backwards lets a recipe of this file go before a player of the same name. The
        // reader itself is left out, so no recipe plays itself.
        for (size_t i = recipes.size(); i-- > 0;)
            if (&recipes[i] != &reader && (i >= first || recipes[i].folder.empty()) && called(recipes[i], name)) return &recipes[i];
        return nullptr;
    }

    void readHead(const std::string& line, int number) {
        // Added before its names are read, so that a fault in the head marks this recipe and not
        // the one before.
        recipes.push_back(forAll);
        Recipe& recipe = recipes.back();
        recipe.line = number;
        std::istringstream names(explained(line));
        for (std::string name; names >> name;) {
            if (name.find_first_of("/.,\"") != name.npos) throw Wrong("\"" + name + "\" is no name");
            // The new recipe is searched too, so a name written twice in one head is found. Other
            // files may use the same name.
            for (size_t i = first; i < recipes.size(); ++i)
                if (called(recipes[i], name)) throw Wrong(name + " is there twice");
            recipe.names.push_back(name);
        }
    }

    // The fixed words are tried first. Of the rest, a colon outside quotes means a layer with a
    // tune; without one, readFigures may claim the line, and what it declines is read as a layer.
    void readPart(const std::string& line, Recipe& recipe) {
        if (line.starts_with("softer ")) recipe.softer = ::number(explained(line.substr(7)));
        else if (line.starts_with("dull:")) recipe.dull = !explained(line).empty();
        else if (line == "placed") recipe.placed = true;
        else if (line.starts_with("cast ")) readCast(line.substr(5), recipe);
        else if (line.starts_with("|")) extendTune(line, recipe);
        else if (findOutside(line, ':') != line.npos || !readFigures(line, recipe)) recipe.layers.push_back(readLayer(line, recipe));
    }

    void readCast(const std::string& line, Recipe& recipe) {        // B hero, G heroine
        for (auto& part : parts(line)) {
            std::istringstream words(part);
            std::string begin, name;
            words >> begin >> name;
            recipe.cast.emplace_back(begin, speaker(name, recipe));
        }
    }

    const Recipe* speaker(const std::string& name, Recipe& recipe) {
        const Recipe* found = find(name, recipe);
        if (!found || found->voice.empty()) throw Wrong("nobody is called \"" + name + "\"");
        // A change to the speaker thereby changes the text of those who use him.
        recipe.text += found->text;
        return found;
    }

    // False comes back just for an unknown first word, before anything was set, so the line can
    // still be a layer: "sine A4, fade 1" is declined at sine. An unknown word after a known one
    // throws.
    static bool readFigures(const std::string& line, Recipe& recipe) {      // those of the whole sound: "key D4, beat 0.5"
        bool any = false;
        for (auto& part : parts(line)) {
            std::istringstream words(part);
            std::string word, value;
            words >> word >> value;
            auto figure = std::ranges::find(recipeFigures, word, &Figure<Recipe, double>::word);
            if (word == "voice") recipe.voice = value;
            else if (figure != std::end(recipeFigures)) {
                // Stored first and checked afterwards; a value out of range stays in the recipe,
                // which the fault then marks as faulty.
                recipe.*figure->where = ::number(value);
                check(word, recipe.*figure->where, figure->least, figure->most, false);
            } else if (any) throw Wrong("\"" + part + "\" is not understood");
            else return false;
            any = true;
        }
        return true;
    }

    Layer readLayer(std::string line, Recipe& recipe) {     // "sine A5>E5, fade 0.05, level -6", with ": 5 6 1'" behind it a tune
        Layer layer;
        // Words that are spoken may contain colons, so only one outside quotes begins a tune.
        size_t colon = findOutside(line, ':');
        std::string tune = colon == line.npos ? "" : line.substr(colon + 1);
        auto words = parts(line.substr(0, colon));
        readWave(words[0], layer, recipe);
        for (auto& word : std::span(words).subspan(1)) readFigure(word, layer);
        // A tune replaces the pitches read beside the wave. Without either, one note of zeros
        // stands in, so a layer has at least one.
        if (colon != line.npos) layer.notes = readTune(tune, recipe, layer.tune);
        else if (layer.notes.empty()) layer.notes.push_back({0, 0, 0});
        if (layer.each && layer.notes.size() != recipe.names.size()) throw Wrong("each name needs its note");
        return layer;
    }

    // Takes the first part of a layer: a wave, an earlier recipe by name, or quoted words at once.
    // The stream goes on behind that first word, so what follows it is read as pitches,
    // recordings, a preset or a table cell.
    void readWave(const std::string& part, Layer& layer, Recipe& recipe) {
        std::istringstream words(part);
        std::string word;
        if (part[0] != '"') words >> word;
        if (auto wave = std::ranges::find(waves, word); wave != std::end(waves)) layer.wave = Layer::Wave(wave - waves);
        else if (!word.empty()) {
            layer.plays = find(word, recipe);
            if (!layer.plays) throw Wrong("\"" + word + "\" is not understood");
            recipe.text += layer.plays->text;
            // Sources of the played recipe count for this one as well, and take refuses those
            // whose licences don't go together.
            for (auto* source : layer.plays->sources) take(*source, recipe);
            // A recipe with a voice speaks; any other is played as an instrument.
            layer.wave = layer.plays->voice.empty() ? Layer::recipe : Layer::words;
        } else layer.wave = Layer::words;
        if (layer.wave == Layer::words) readWords(part, words, layer, recipe);
        if (layer.wave == Layer::instrument) {
            layer.font = file(soundFont, recipe);
            words >> std::quoted(layer.preset);
        }
        if (layer.wave == Layer::recorded)
            for (std::string name; words >> name;) {            // horse-canter, or horse-canter@0.34 from there on
                size_t at = std::min(name.find('@'), name.size());
                double from = at < name.size() ? ::number(name.substr(at + 1)) : 0;
                layer.notes.push_back({0, 0, 1, file(name.substr(0, at), recipe), from});
            }
        else if (layer.wave != Layer::words)
            for (std::string pitch; words >> pitch;) {
                // Catches "sine A4 fade 1", which would otherwise be told as a wrong number.
                if (std::ranges::find(layerFigures, pitch, &Figure<Layer, Glide>::word) != std::end(layerFigures))
                    throw Wrong("a comma is missing before \"" + pitch + "\"");
                layer.notes.push_back({0, 0, glide(pitch)});
                check(word, layer.notes.back().pitch, 1, 20000, true);
            }
    }

    const fs::path& file(const std::string& name, Recipe& recipe) const {
        auto& [path, source] = sources.find(name);
        take(*source, recipe);
        // The size stands for the recording in the text, without reading the file.
        recipe.text += std::to_string(fs::file_size(path));
        return path;
    }

    static void take(const SoundSource& source, Recipe& recipe) {
        for (auto* other : recipe.sources)
            if (!source.goesWith(*other))
                throw Wrong(source.package + " is under " + source.licence + ", " + other->package + " under " + other->licence + ": no sound may be both");
        recipe.sources.insert(&source);
    }

    void readWords(const std::string& part, std::istringstream& more, Layer& layer, Recipe& recipe) {
        std::string table, key, column;
        size_t open = part.find('"');
        // No quotes and three more words name a table cell; fewer end below as missing words.
        if (open == part.npos && more >> table >> key >> column) return readCell(table, key, column, layer, recipe);
        // Takes up to two quoted texts, Chinese first. In "a" "b" the first runs from 0 to 2 and
        // the next begins at 4. A missing or unclosed second leaves the English empty, while a
        // missing first throws.
        for (auto& says : layer.says) {
            size_t close = open == part.npos ? open : part.find('"', open + 1);
            if (close == part.npos) break;
            says = part.substr(open + 1, close - open - 1);
            open = part.find('"', close + 1);
        }
        if (layer.says[0].empty()) throw Wrong("the words are missing");
    }

    // What stands in a table is said as it is read there: "storyteller Dungeon 1 Story".
    void readCell(const std::string& table, const std::string& key, const std::string& column, Layer& layer, Recipe& recipe) {
        for (auto& t : readTables(pack))
            for (auto& row : t.rows)
                for (size_t i = 0; i + 1 < row.cells.size(); ++i)
                    if (t.name == table && row.cells[0] == key && t.columns[i].name == column) {
                        layer.says[0] = row.cells[i];
                        layer.says[1] = row.cells[i + 1];
                    }
        if (layer.says[0].empty()) throw Wrong("nothing stands there");
        recipe.text += layer.says[0] + layer.says[1];
    }

    static void readFigure(const std::string& part, Layer& layer) {
        std::istringstream words(part);
        std::string word, value, more;
        words >> word;
        if (word == "steady" || word == "each") {
            (word == "steady" ? layer.steady : layer.each) = true;
            return;
        }
        auto figure = std::ranges::find(layerFigures, word, &Figure<Layer, Glide>::word);
        if (word == "band") {
            while (words >> value) check(word, layer.band.emplace_back(glide(value)), 20, 20000, true);
        } else if (figure != std::end(layerFigures)) {
            // A missing value leaves the text empty, which number refuses.
            words >> value;
            layer.*figure->where = glide(value);
            check(word, layer.*figure->where, figure->least, figure->most, figure->glides);
        } else throw Wrong("\"" + word + "\" is not understood");
        // Band has used up its values by now, the others took one; a word that is left belongs to
        // the next figure.
        if (words >> more) throw Wrong("a comma is missing before \"" + more + "\"");
    }

    static void extendTune(const std::string& line, Recipe& recipe) {
        // The length of the tune is above zero once readTune has read a beat, so zero means that
        // the last layer has none.
        if (recipe.layers.empty() || !recipe.layers.back().tune) throw Wrong("there is no tune to go on with");
        Layer& layer = recipe.layers.back();
        // Passing the length so far makes the new notes begin there: after four beats of 0.5 the
        // next line starts at 2 seconds.
        for (auto& note : readTune(line, recipe, layer.tune)) layer.notes.push_back(note);
    }
};
}

// Between two positive stops it moves by equal ratios, otherwise in a straight line. 660>880>440
// at 0.75 is halfway from 880 to 440, about 622; -6>-12 at 0.5 is -9.
double SoundRecipe::Glide::at(double part) const {
    if (stops.size() == 1) return stops[0];
    double place = std::clamp(part, 0.0, 1.0) * double(stops.size() - 1);
    // Part 1 would begin a stretch behind the last stop; capped, it ends the last stretch instead.
    size_t i = std::min(size_t(place), stops.size() - 2);
    double from = stops[i], to = stops[i + 1], way = place - double(i);
    return from > 0 && to > 0 ? from * std::pow(to / from, way) : from + (to - from) * way;
}

SoundRecipes readRecipes(Pack& pack, const SoundSources& sources) {
    SoundRecipes recipes;
    auto read = [&](const fs::path& file, const std::string& folder) {
        Reader reader(pack, sources, recipes, file, folder);
        std::ifstream in(file);
        int number = 0;
        for (std::string line; std::getline(in, line);) {
            try {
                reader.readLine(line, ++number);
            } catch (const Wrong& error) {
                pack.fault(file, number, error.what());
                reader.current().faulty = true;
            }
        }
    };
    // Players come first, because find looks for them from the other files and sees just what has
    // been read. A star gives way to the file's name: System.txt in the sounds folder itself
    // becomes Sound/System.
    for (auto& [folder, makes] : {std::pair("players", ""), {"", "Sound/*"}, {"voices", "Voice/*"}, {"music", "Music"}}) {
        // The set sorts the files, since a directory comes in no certain order.
        std::set<fs::path> files;
        if (fs::path place = pack.content / "sounds" / folder; fs::exists(place))
            for (auto& entry : fs::directory_iterator(place))
                if (entry.path().extension() == ".txt") files.insert(entry.path());
        for (auto& file : files) {
            std::string name = makes;
            if (name.ends_with('*')) name.replace(name.size() - 1, 1, file.stem());
            read(file, name);
        }
    }
    return recipes;
}
