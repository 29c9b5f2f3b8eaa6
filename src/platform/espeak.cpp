#include "platform/espeak.hpp"

#include "platform/stretches.hpp"

#include <algorithm>
#include <cmath>
#include <csignal>
#include <cstring>
#include <poll.h>
#include <spawn.h>
#include <stdexcept>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace std::chrono;

namespace {
constexpr auto patience = 3s;               // a voice that says nothing for so long has died
constexpr short audible = 64;

[[noreturn]] void fail(const std::string& what) { throw std::runtime_error("espeak-ng " + what); }

std::string command(int value, char what) { return '\x01' + std::to_string(value) + what; }

// The slider's steps are heard as equal ones: 80 words a minute, 200 in the middle, 600.
int wordsPerMinute(const Manner& how) { return std::max(80, int(200 * std::pow(3, (how.speed - 50) / 50.))); }
}

Espeak::Process::Process(bool chinese) {
    const char* arguments[] = {name, "--stdin", "--stdout", "-b", "1", "-z", "-v", chinese ? "cmn-latn-pinyin" : "en-us", nullptr};
    int ends[2], error = 0;
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends)) fail(std::string("can't be started: ") + std::strerror(errno));
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, ends[1], 0);
    posix_spawn_file_actions_adddup2(&files, ends[1], 1);
    error = posix_spawnp(&id, name, &files, nullptr, const_cast<char**>(arguments), environ);
    posix_spawn_file_actions_destroy(&files);
    close(ends[1]);
    line = ends[0];
    timeval most{1, 0};                     // for one that falls silent within a piece
    setsockopt(line, SOL_SOCKET, SO_RCVTIMEO, &most, sizeof most);
    if (!error) return;
    close(line);
    fail(std::string("can't be started: ") + std::strerror(error));
}

Espeak::Process::~Process() {
    close(line);
    if (!id) return;
    kill(id, SIGKILL);
    waitpid(id, nullptr, 0);
}

bool Espeak::Process::take(const std::string& text) const {
    return send(line, text.data(), text.size(), MSG_NOSIGNAL) == ssize_t(text.size()) && !shutdown(line, SHUT_WR);
}

size_t Espeak::Process::read(std::span<std::byte> into) const {
    return size_t(std::max<ssize_t>(0, recv(line, into.data(), into.size(), MSG_WAITALL)));
}

void Espeak::Process::finish() {
    int status = 0;
    waitpid(std::exchange(id, 0), &status, 0);
    if (!WIFEXITED(status) || WEXITSTATUS(status)) fail("died while it read");
}

struct Espeak::Text : Reading {
    Espeak& voices;
    std::vector<Stretch> parts;
    size_t at = 0;
    int speed;
    std::string commands;                   // for speed and pitch, before each stretch
    std::unique_ptr<Process> process;
    steady_clock::time_point alive;
    std::array<short, 1024> samples;
    std::vector<short> silence;
    int rate = 0;                           // of this stretch, once it is known
    bool heard = false;

    Text(Espeak& voices, const std::string& text, const Manner& how)
        : voices(voices), parts(stretches(text, how.english)), speed(wordsPerMinute(how)),
          commands(command(speed, 'S') + command(std::clamp(50 + 5 * how.pitch, 0, 99), 'P')) {
        begin();
    }

    void begin() {
        auto& [chinese, text, pause] = parts[at];
        std::string all = commands + (chinese ? command(60, 'A') : "") + text;          // both are equally loud then
        process = std::move(voices.waiting[chinese]);
        if (!process || !process->take(all)) {          // it may have died while it waited
            process = std::make_unique<Process>(chinese);
            if (!process->take(all)) fail("takes no text");
        }
        alive = steady_clock::now();
        rate = 0;
    }

    std::optional<Piece> next() override {
        if (heard) voices.prepare();
        if (!process) return {};
        pollfd speech{process->speech(), POLLIN, 0};
        if (!poll(&speech, 1, 10)) {
            if (steady_clock::now() > alive + patience) fail("says nothing");
            return Piece{};
        }
        alive = steady_clock::now();
        std::array<int, 11> head;           // of the WAV stream; the rate is the seventh
        if (!rate && process->read(std::as_writable_bytes(std::span(head)))) rate = head[6];
        size_t count = process->read(std::as_writable_bytes(std::span(samples))) / sizeof(short);
        return count ? Piece{begun(std::span(samples).first(count)), rate} : ended();
    }

    std::span<const short> begun(std::span<const short> piece) {        // the first word is heard at once
        if (heard) return piece;
        auto first = std::ranges::find_if(piece, [](short sample) { return std::abs(sample) > audible; });
        heard = first != piece.end();
        return piece.subspan(size_t(first - piece.begin()));
    }

    std::optional<Piece> ended() {
        process->finish();
        process.reset();
        silence.assign(heard ? size_t(parts[at].pause * 200 / speed * rate) : 0, 0);
        Piece pause{silence, rate};
        if (++at < parts.size()) begin();
        return pause;
    }
};

std::unique_ptr<Reading> Espeak::read(const std::string& text, const Manner& how) { return std::make_unique<Text>(*this, text, how); }

void Espeak::prepare() {
    try {
        for (bool chinese : {false, true})
            if (!waiting[chinese]) waiting[chinese] = std::make_unique<Process>(chinese);
    } catch (const std::exception&) {       // told when it is to read
    }
}
