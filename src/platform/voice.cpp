#include "platform/voice.hpp"

#include "platform/log.hpp"

#include <atomic>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <optional>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {
constexpr auto patience = 2s;               // so long a text waits for the other channel

struct Stretch {                            // a piece of a text for one voice
    bool chinese;
    std::string text;
};

char32_t character(const std::string& text, size_t at, size_t end) {
    unsigned char first = static_cast<unsigned char>(text[at]);
    char32_t code = end - at == 1 ? first : first & (0x7Fu >> (end - at));
    while (++at < end) code = code << 6 | (text[at] & 0x3F);
    return code;
}

std::optional<bool> isChinese(char32_t c) {     // neither: figures and signs, which go with the words before them
    if ((c >= 0x3400 && c < 0xA000) || (c >= 0xF900 && c < 0xFB00) || (c >= 0x20000 && c < 0x40000)) return true;
    if (((c | 0x20) >= 'a' && (c | 0x20) <= 'z') || (c >= 0xC0 && c < 0x250)) return false;
    return {};
}

std::vector<Stretch> stretches(const std::string& text, bool chinese) {
    std::vector<Stretch> parts{{chinese, ""}};
    bool words = false;
    for (size_t at = 0, end; at < text.size(); at = end) {
        for (end = at + 1; end < text.size() && end < at + 4 && (text[end] & 0xC0) == 0x80;) ++end;
        if (auto voice = isChinese(character(text, at, end))) {
            if (words && *voice != parts.back().chinese) parts.emplace_back();
            parts.back().chinese = *voice;
            words = true;
        }
        parts.back().text.append(text, at, end - at);
    }
    return parts;
}

std::string harmless(const std::string& text) {     // control characters and [[ would be commands to the voice
    std::string out;
    for (char c : text) {
        if (c == '[' && out.ends_with('[')) out += ' ';
        out += static_cast<unsigned char>(c) < ' ' && c != '\n' ? ' ' : c;
    }
    return out;
}

// Starts the program, whose speech comes as a WAV stream. Gives an error number where that fails.
int start(const Stretch& words, bool last, int& program, int& speech) {
    std::vector<const char*> arguments{"espeak-ng", "--stdin", "--stdout", "-b", "1", "-v"};
    if (words.chinese) arguments.insert(arguments.end(), {"cmn-latn-pinyin", "-a", "60"});      // as loud as the other at 100
    else arguments.insert(arguments.end(), {"en-us", "-a", "100"});
    if (!last) arguments.push_back("-z");                                                       // no pause at its end
    arguments.push_back(nullptr);

    std::string clean = harmless(words.text);
    int text = memfd_create("text", MFD_CLOEXEC), ends[2] = {-1, -1}, error = 0;
    if (text < 0 || pipe2(ends, O_CLOEXEC) || write(text, clean.data(), clean.size()) < 0) error = errno;
    else {
        lseek(text, 0, SEEK_SET);
        posix_spawn_file_actions_t files;
        posix_spawn_file_actions_init(&files);
        posix_spawn_file_actions_adddup2(&files, text, 0);
        posix_spawn_file_actions_adddup2(&files, ends[1], 1);
        error = posix_spawnp(&program, arguments[0], &files, nullptr, const_cast<char**>(arguments.data()), environ);
        posix_spawn_file_actions_destroy(&files);
    }
    close(text);
    close(ends[1]);
    if (error) close(ends[0]);
    speech = ends[0];
    return error;
}
}

void readAloud(const std::string& text, const std::function<void(int)>& running,
               const std::function<bool(std::span<const short>, int)>& take) {
    static std::atomic<bool> chinese, missing;          // the last words were Chinese: figures alone are read like them
    auto parts = stretches(text, chinese);
    chinese = parts.back().chinese;
    bool wanted = true;
    for (auto& part : parts) {
        int program = 0, speech = 0;
        if (int error = start(part, &part == &parts.back(), program, speech)) {
            if (!missing.exchange(true)) LogError(std::string("no voice: espeak-ng can't be started: ") + std::strerror(error));
            return;
        }
        running(program);
        std::FILE* stream = fdopen(speech, "rb");
        std::array<int, 11> head{};         // of the WAV stream; the rate is the seventh
        std::array<short, 1024> piece;
        size_t count = std::fread(head.data(), sizeof head, 1, stream);
        while (wanted && count && (count = std::fread(piece.data(), sizeof(short), piece.size(), stream)))
            wanted = take(std::span(piece).first(count), head[6]);
        std::fclose(stream);
        running(0);
        waitpid(program, nullptr, 0);
        if (!wanted) return;
    }
}

Voice::~Voice() {
    {
        std::lock_guard lock(mutex);
        over = true;
        for (int c = 0; c < int(channels.size()); ++c) silence(c);
    }
    changed.notify_all();
    for (auto& c : channels)
        if (c.reader.joinable()) c.reader.join();
}

void Voice::speak(int channel, bool interrupt, const std::string& text) {
    std::lock_guard lock(mutex);
    Channel& c = channels.at(size_t(channel));
    if (interrupt) silence(channel);
    c.next.push_back({text, !interrupt});
    if (!c.reader.joinable()) c.reader = std::thread([this, channel] { read(channel); });
    changed.notify_all();
}

void Voice::hush(int channel) {
    std::lock_guard lock(mutex);
    silence(channel);
}

void Voice::silence(int channel) {
    Channel& c = channels.at(size_t(channel));
    c.next.clear();
    ++c.hushed;
    if (c.program) kill(c.program, SIGKILL);
    mixer.hush(channel);
}

bool Voice::busy(int channel) {
    Channel& c = channels[size_t(channel)];
    return c.reading || (!c.next.empty() && !c.next.front().waits) || mixer.speaking(channel);
}

void Voice::read(int channel) {
    Channel& c = channels[size_t(channel)];
    std::unique_lock lock(mutex);
    for (;;) {
        changed.wait(lock, [&] { return over || !c.next.empty(); });
        if (over) return;
        auto utterance = std::move(c.next.front());
        c.next.pop_front();
        int began = c.hushed;
        auto end = std::chrono::steady_clock::now() + patience;
        while (utterance.waits && c.hushed == began && busy(1 - channel) && std::chrono::steady_clock::now() < end)
            changed.wait_for(lock, 20ms);
        if (c.hushed != began) continue;
        c.reading = true;
        read(channel, utterance, lock);
        c.reading = false;
    }
}

void Voice::read(int channel, const Utterance& utterance, std::unique_lock<std::mutex>& lock) {
    Channel& c = channels[size_t(channel)];
    int began = c.hushed;
    lock.unlock();
    readAloud(
        utterance.text,
        [&](int program) {
            std::lock_guard known(mutex);
            c.program = program;
        },
        [&](std::span<const short> piece, int rate) {
            std::lock_guard known(mutex);
            if (c.hushed != began) return false;
            mixer.speech(channel, piece, rate);
            return true;
        });
    lock.lock();
}
