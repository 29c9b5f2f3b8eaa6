#include "platform/dispatcher.hpp"

#include "platform/characters.hpp"

#include <algorithm>
#include <chrono>
#include <poll.h>
#include <spawn.h>
#include <stdexcept>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace std::chrono;

namespace {
constexpr auto patience = 2s;               // for an answer

std::string variable(const char* name) { return std::getenv(name) ? std::getenv(name) : ""; }

std::string usualAddress() {
    auto run = variable("XDG_RUNTIME_DIR");
    return (run.empty() ? variable("HOME") + "/.cache" : run) + "/speech-dispatcher/speechd.sock";
}

const char* languageOf(const std::u32string& text, bool english) {          // figures alone are in the game's
    if (std::ranges::any_of(text, [](char32_t c) { return c >= 0x3400 && c < 0xA000; })) return "zh";
    return english || std::ranges::any_of(text, [](char32_t c) { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; }) ? "en" : "zh";
}
}

Dispatcher::Dispatcher() : starter([this] { connect(); }) {}

Dispatcher::~Dispatcher() {
    over = true;
    starter.join();
    if (line >= 0) close(line);
}

void Dispatcher::connect() try {
    std::string given = variable("SPEECHD_ADDRESS"), kind = "unix_socket:";
    bool reached = dial(given.starts_with(kind) ? given.substr(kind.size()) : usualAddress());
    if (!reached && given.empty()) {        // nobody has started it yet
        const char* arguments[] = {"speech-dispatcher", "--spawn", nullptr};
        pid_t id = 0;
        if (posix_spawnp(&id, arguments[0], nullptr, nullptr, const_cast<char**>(arguments), environ)) id = 0;
        for (auto end = steady_clock::now() + 5s; id && !over && steady_clock::now() < end;) {
            if (waitpid(id, nullptr, WNOHANG)) id = 0;
            else std::this_thread::sleep_for(10ms);
        }
        reached = dial(usualAddress());
    }
    if (!reached) fail("can't be reached");
    ask("SET self CLIENT_NAME player:driftmoor:main");
    ask("SET self PRIORITY message");
    ask("SET self NOTIFICATION ALL on");
    for (auto& row : ask("LIST OUTPUT_MODULES"))
        if (row != "espeak-ng") names.push_back(row);               // that one is ours
    for (auto& name : names) learnLanguages(name);
    now = stands;
} catch (const std::exception&) {           // whoever wants to speak will find out
}

// One that tells nothing of itself may speak anything.
void Dispatcher::learnLanguages(const std::string& engine) {
    ask("SET self OUTPUT_MODULE " + engine, true);
    auto voices = ask("LIST SYNTHESIS_VOICES", true);               // "Anna<tab>de-DE<tab>none"
    for (auto [language, other] : {std::pair{"zh", "cmn"}, {"en", "en"}}) {
        auto speaks = [=](const std::string& voice) { return voice.find(std::string("\t") + language) != voice.npos || voice.find(std::string("\t") + other) != voice.npos; };
        if (!voices.empty() && std::ranges::none_of(voices, speaks)) foreign.emplace(engine, language);
    }
}

bool Dispatcher::speaks(const std::string& engine, const std::string& text, bool english) const {
    return now != stands || !foreign.contains({engine, languageOf(characters(text), english)});
}

void Dispatcher::fail(const std::string& why) {
    now = gone;
    throw std::runtime_error("speech-dispatcher " + why);
}

bool Dispatcher::dial(const std::string& path) {
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    if (path.size() >= sizeof address.sun_path) return false;
    std::ranges::copy(path, address.sun_path);
    if (line >= 0) close(line);
    line = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    return line >= 0 && !::connect(line, reinterpret_cast<sockaddr*>(&address), sizeof address);
}

void Dispatcher::send(const std::string& text) {
    if (::send(line, text.data(), text.size(), MSG_NOSIGNAL) != ssize_t(text.size())) fail("is gone");
}

std::optional<std::string> Dispatcher::next(int milliseconds) {
    size_t end = received.find("\r\n");
    if (pollfd waits{line, POLLIN, 0}; end == received.npos && poll(&waits, 1, milliseconds)) {
        char more[1000];
        ssize_t got = recv(line, more, sizeof more, 0);
        if (got <= 0) fail("is gone");
        received.append(more, size_t(got));
        end = received.find("\r\n");
    }
    if (end == received.npos) return {};
    std::string row = received.substr(0, end);
    received.erase(0, end + 2);
    return row;
}

std::vector<std::string> Dispatcher::ask(const std::string& command, bool mayRefuse) {
    send(command + "\r\n");
    std::vector<std::string> rows;
    for (auto end = steady_clock::now() + patience; !over && steady_clock::now() < end;) {
        auto row = next(10);
        if (!row || row->size() < 4 || row->starts_with("7")) continue;         // 7…: news of earlier texts
        if ((*row)[3] == '-') {
            rows.push_back(row->substr(4));
            continue;
        }
        if (owed) {
            --owed;
            rows.clear();
            continue;
        }
        if ((*row)[0] != '2' && !mayRefuse) fail("says " + *row);
        return rows;
    }
    fail("doesn't answer");
}

struct Dispatcher::Text : Reading {
    Dispatcher& line;
    std::string id, about;
    seconds longest;                        // it can last, however slowly it is read
    steady_clock::time_point latest = steady_clock::now() + 5s;         // then it must have begun, or ended
    bool over = false;

    Text(Dispatcher& line, std::string id, seconds longest) : line(line), id(std::move(id)), longest(longest) {}
    ~Text() override {
        if (over) return;
        try {
            line.send("CANCEL self\r\n");
            ++line.owed;
        } catch (const std::exception&) {   // the next text will find out
        }
    }

    std::optional<Piece> next() override {
        auto row = line.next(10);
        if (steady_clock::now() > latest) line.fail("is silent");
        if (!row || row->size() < 4) return Piece{};
        if ((*row)[3] == '-') {             // the text it is about, then who asked for it, then what has happened
            if (about.empty()) about = row->substr(4);
            return Piece{};
        }
        bool mine = std::exchange(about, {}) == id;
        if (mine && row->starts_with("701")) latest = steady_clock::now() + longest;
        over = mine && (row->starts_with("702") || row->starts_with("703"));        // ended or cancelled
        return over ? std::nullopt : std::optional(Piece{});
    }
};

std::unique_ptr<Reading> Dispatcher::read(const std::string& text, const Manner& how) {
    if (now != stands || names.empty()) fail("has no voice");
    auto words = characters(text);
    for (char32_t& c : words)
        if (c < ' ') c = ' ';               // a line with a dot alone would end it
    auto percent = [](int value) { return std::to_string(std::clamp(value, -100, 100)); };
    ask("SET self OUTPUT_MODULE " + (std::ranges::count(names, how.engine) ? how.engine : names[0]));
    ask(std::string("SET self LANGUAGE ") + languageOf(words, how.english));
    ask("SET self VOLUME " + percent(2 * how.volume - 100));
    ask("SET self PITCH " + percent(10 * how.pitch));
    ask("SET self RATE " + percent(2 * how.speed - 100));
    ask("SPEAK");
    auto id = ask((words.starts_with('.') ? "." : "") + bytes(words) + "\r\n.");
    return std::make_unique<Text>(*this, id.empty() ? "" : id[0], seconds(5 + words.size()));
}
