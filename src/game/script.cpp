#include "game/script.hpp"

#include "core/conductor.hpp"
#include "platform/keys.hpp"
#include "practice/newcomer.hpp"
#include "ui/layout.hpp"

#include <algorithm>
#include <fstream>
#include <iostream>
#include <sstream>
#include <thread>

namespace {
struct NotUnderstood {
    std::string why;
};
struct Failed {
    std::string why;
};

double seconds(const std::string& text) {
    size_t read = 0;
    double value = -1;
    try {
        value = std::stod(text, &read);
    } catch (const std::exception&) {
    }
    if (read != text.size() || !(value >= 0 && value < 1e7)) throw NotUnderstood{"not a time in seconds"};
    return value;
}
// "药商 | Medicine Merchant" is what is heard in the language of the player.
std::string heardAs(const std::string& both) {
    size_t gap = both.find(" | ");
    return gap == both.npos ? both : Text(both.substr(0, gap), both.substr(gap + 3)).str();
}
bool modifies(const std::string& key) { return key == "Ctrl" || key == "Shift" || key == "Alt"; }

// "Ctrl+Right" presses Right beside Ctrl, "W+A" both. A last "+" belongs to the name: "Ctrl+Keypad +".
Input pressed(const std::string& keys) {
    Input input;
    std::string beside;
    for (size_t at = 0, end; at < keys.size(); at = end + 1) {
        end = std::min(keys.find('+', at), keys.size());
        if (end + 1 == keys.size()) end = keys.size();
        std::string key = keys.substr(at, end - at);
        input.held.insert(key);
        if (modifies(key)) beside += key + "+";
        else if (isKey(key)) input.keys.push_back(beside + key);
        else throw NotUnderstood{"no key is called \"" + key + "\""};
    }
    return input;
}
constexpr double agreeWithin = 3;
}

int Script::run(std::istream& in) {
    std::string text;
    bool goesOn = true;
    for (int number = 1; goesOn; ++number) {
        try {
            goesOn = transcript.running() && std::getline(in, text);
            if (goesOn) line(text);
            else if (transcript.running() && !differs.empty()) wait(agreeWithin);
            compare();
        } catch (const NotUnderstood& error) {
            std::cerr << "line " << number << ": " << text << ": " << error.why << "\n";
            return 2;
        } catch (const Failed& error) {
            std::cerr << "line " << number << ": " << text << ": " << error.why << "\n";
            return 1;
        }
    }
    return 0;
}

void Script::compare() {
    std::string now = difference ? difference() : "";
    if (now != differs) differs = now, differsSince = gameTime();
    if (!differs.empty() && gameTime() >= differsSince + agreeWithin) throw Failed{"the practice world knows better:" + differs};
}

void Script::line(const std::string& text) {
    if (text.empty()) return;
    if (text[0] == '#') return comment(text);
    std::istringstream words(text);
    std::string word, argument;
    words >> word;
    std::getline(words >> std::ws, argument);
    if (word != "wait" && word != "listen" && word != "until") transcript.forget();

    if (word == "key" && !argument.empty()) tick(pressed(argument));
    else if (word == "hold") {
        size_t gap = argument.rfind(' ');
        if (gap == std::string::npos) throw NotUnderstood{"hold KEYS SECONDS"};
        hold(argument.substr(0, gap), seconds(argument.substr(gap + 1)));
    } else if (word == "type") tick({.typed = argument});
    else if (word == "shake") tick({.shaken = true});
    else if (word == "close") tick({.closed = true});
    else if (word == "pause" || word == "resume") tick({.paused = word == "pause"});
    else if (word == "focus" && (argument == "on" || argument == "off")) tick({.focused = argument == "on"});
    else if (word == "open" && !argument.empty()) {
        size_t gap = argument.find(' ');
        std::string values = gap == std::string::npos ? "" : argument.substr(gap + 1);
        std::ranges::replace(values, '|', handed::gap);
        conductor().acts();                               // as if a door to it had been pressed
        openNamed(argument.substr(0, gap), values);
        tick();
    } else if (word == "play" && !argument.empty()) {
        std::ifstream steps(argument);
        if (!steps) throw NotUnderstood{"no such file"};
        for (std::string step; transcript.running() && std::getline(steps, step);) line(step);
    } else if (word == "find" && !argument.empty()) find(heardAs(argument));
    else if (word == "clock") {
        auto time = instant(argument);
        if (!time) throw NotUnderstood{"not a time like 2030-03-01T10:00+08:00"};
        transcript.clock(*time);
        tick();
    } else if (word == "wait") wait(seconds(argument));
    else if (word == "listen") listen();
    else if (word == "until" && !argument.empty()) until(heardAs(argument));
    else if (word == "touch") {
        std::istringstream place(argument);
        int id;
        float x, y;
        if (!(place >> id >> x >> y)) throw NotUnderstood{"touch ID X Y"};
        touch(id, x, y);
    } else if (word == "lift") lift(std::atoi(argument.c_str()));
    else if (word == "swipe") swipe(argument);
    else if (word == "tap" && !argument.empty()) tap(heardAs(argument));
    else if (word == "window") {
        Size size;
        if (std::sscanf(argument.c_str(), "%dx%d", &size.width, &size.height) != 2 || size.width < 320 || size.height < 240)
            throw NotUnderstood{"window WIDTHxHEIGHT, from 320x240"};
        transcript.resize(size);
        tick();
    }
    else if (word == "record" && !argument.empty()) record(argument);
    else if (word == "picture" && !argument.empty()) {
        tick();
        transcript.picture(argument);
    }
    else throw NotUnderstood{"not understood"};
}

// What a script needs stands in its head: "# role: level 60, coins 500, 10111 20" for whoever stands in the world without an
// account, or for the role of one, which has to enter again, and "# closed: Equipment" for what isn't to open, whether there is a room behind that door by now or not.
void Script::comment(const std::string& text) {
    size_t gap = text.find(": ");
    std::string what = text.substr(0, gap), wanted = gap == text.npos ? "" : text.substr(gap + 2);
    if (what == "# closed")
        for (auto& name : split(wanted, ",")) screens().doors.erase(trimmed(name));
    try {
        if (what == "# role") Become(RoleOfScript(), wanted);
    } catch (const std::invalid_argument& error) {
        throw NotUnderstood{error.what()};
    }
    transcript.comment(text);
}

void Script::tick(Input input) {
    if (game.awaitsOutside() || listening) std::this_thread::sleep_for(std::chrono::duration<double>(1.0 / Clock::ticksPerSecond));
    input.touches = std::exchange(touches, {});
    transcript.tick(gameTime() + 1.0 / Clock::ticksPerSecond);
    game.Update(input);
}

void Script::touch(int id, float x, float y) {
    auto phase = fingers.contains(id) ? Touch::Moved : Touch::Began;
    touches.push_back(fingers[id] = {id, x, y, phase});
}

void Script::lift(int id) {
    auto finger = fingers.extract(id);
    if (!finger) throw NotUnderstood{"this finger isn't on the screen"};
    finger.mapped().phase = Touch::Ended;
    touches.push_back(finger.mapped());
}

// "right", "left 2 top", or round a corner: "down-left"
void Script::swipe(const std::string& how) {
    static const std::map<std::string, std::pair<int, int>> steps = {{"left", {-30, 0}}, {"right", {30, 0}}, {"up", {0, 30}}, {"down", {0, -30}}};
    std::istringstream words(how);
    std::string way, half, leg;
    int count = 1;
    words >> way;
    if (!(words >> count)) words.clear(), count = 1;
    words >> half;
    bool top = half == "top";
    if (way.empty() || count < 1 || count > 9 || !(top || half.empty() || half == "bottom"))
        throw NotUnderstood{"swipe DIRECTION FINGERS top|bottom"};

    int x = int(Layout::wide() / 2), y = top ? 540 : 180;
    auto move = [&](int right, int up) {
        x += right;
        y += up;
        for (int finger = 1; finger <= count; ++finger) touch(-finger, float(x + 60 * finger), float(y));
        tick();
    };
    move(0, 0);
    for (std::istringstream legs(way); std::getline(legs, leg, '-');) {
        auto step = steps.find(leg);
        if (step == steps.end()) throw NotUnderstood{"not left, right, up or down"};
        for (int i = 0; i < 5; ++i) move(step->second.first, step->second.second);
    }
    for (int finger = 1; finger <= count; ++finger) lift(-finger);
    tick();
}

// A finger taps where these words stand in the picture, and no other tap follows.
void Script::tap(const std::string& words) {
    auto* top = screens().Top();
    auto seen = top ? Layout::instance().spots(*top) : std::vector<Spot>();
    constexpr int never = 6;
    auto misses = [&](auto& spot) {                     // what says just that is meant, or begins so, and what can be pressed
        size_t at = spot.tile.text.find(words);
        return at == words.npos ? never : (spot.tile.text == words ? 0 : at == 0 ? 2 : 4) + (spot.part ? 0 : 1);
    };
    auto spot = std::ranges::min_element(seen, {}, misses);
    if (spot != seen.end() && misses(*spot) == never) spot = seen.end();
    if (spot == seen.end()) {
        std::string there;
        for (auto& each : seen) there += (there.empty() ? "" : " | ") + each.tile.text;
        throw Failed{"not in the picture: " + there};
    }
    auto [x, y, width, height] = spot->tile.place;
    float scale = 720 / float(platform().size().height);
    touch(1, float(x + width / 2) * scale, 720 - float(y + height / 2) * scale);
    tick();
    lift(1);
    wait(0.3);
}

void Script::wait(double seconds) {
    double end = gameTime() + seconds - 1e-6;
    do tick();
    while (gameTime() < end && transcript.running());
}

// As a player who lets others finish.
void Script::listen() {
    double end = gameTime() + 120;
    do wait(0.5);
    while (!conductor().isIdle() && gameTime() < end && transcript.running());
}

void Script::hold(const std::string& keys, double seconds) {
    Input input = pressed(keys);
    double end = gameTime() + seconds - 1e-6;
    for (tick(input), input.keys.clear(); gameTime() < end && transcript.running();) tick(input);
}

void Script::until(const std::string& text) {
    listening = net().isOutside();
    double end = gameTime() + 10;
    while (!transcript.heard(text)) {
        if (gameTime() >= end || !transcript.running()) {
            transcript.note("timeout " + text);
            throw Failed{"not heard"};
        }
        tick();
    }
    listening = false;
}

void Script::record(const std::string& file) {
    try {
        transcript.record(file);
    } catch (const std::exception& error) {
        throw Failed{error.what()};
    }
    tick();
}

// Goes right until an element is heard that begins with the text, at the end once more from the first.
void Script::find(const std::string& text) {
    auto here = [&] {
        auto* top = screens().Top();
        return top ? top->Where().str() : std::string();
    };
    int same = 0;
    for (bool again = false; !here().starts_with(text);) {
        std::string before = here();
        transcript.forget();
        tick({.keys = {"Right"}});
        same = here() == before ? same + 1 : 0;
        bool end = transcript.heard("sound Sound/System/edge");
        if (same >= 20 || (end && again)) throw Failed{"not there"};
        if (end) {
            again = true;
            tick({.keys = {"PageUp"}});
        }
    }
    tick();
}
