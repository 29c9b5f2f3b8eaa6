/*
 * Reads texts aloud on two channels, each with a thread of its own that starts on first use.
 * Callers put texts in a channel's queue; its reader takes them one by one, has an engine make the
 * sound and hands the pieces to the mixer. One mutex guards the shared state and is let go while
 * an engine works, so callers don't wait for it. A hush raises the channel's count, by which a
 * reader notices that its text is out of date.
 */
#include "platform/voice.hpp"

#include "platform/log.hpp"

using namespace std::chrono_literals;

namespace {
constexpr int ahead = 50;                   // pieces read before they are heard: two seconds

bool isOurs(const Manner& how) { return how.engine.empty() || how.engine == Espeak::name; }
}

Voice::~Voice() {
    {
        // Set under the lock, so that no reader can miss it between its test and its wait.
        // Silencing makes those in the middle of a text give up. The joins come after the lock is
        // released, since the readers need it to finish.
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
    if (interrupt) silence(0), silence(1);
    channels.at(size_t(channel)).next.push_back(text);
    start(channel);
}

void Voice::hush(int channel) {
    std::lock_guard lock(mutex);
    silence(channel);
    changed.notify_all();
}

void Voice::manner(int channel, const Manner& how) {
    std::lock_guard lock(mutex);
    Channel& c = channels.at(size_t(channel));
    c.manner = how;
    mixer.speechVolume(channel, how.volume);
    lost.erase(how.engine);                 // whoever chooses it again may have mended it
    if (!isOurs(how)) findOthers(c);
    // Starts the reader even without a text, so that the engine can be prepared before the first
    // one.
    start(channel);
}

std::vector<std::string> Voice::engines() {
    std::lock_guard lock(mutex);
    Channel& c = channels[0];
    auto now = std::chrono::steady_clock::now();
    // Each call moves the time on, so a list that asks again within a second doesn't set off
    // another search.
    if (now > std::exchange(asked, now) + 1s) findOthers(c);        // the list has just been opened
    auto names = c.others->engines();
    names.insert(names.begin(), Espeak::name);
    return names;
}

std::string Voice::replaced() {
    std::lock_guard lock(mutex);
    return std::exchange(news, {});
}

void Voice::start(int channel) {
    auto& reader = channels[size_t(channel)].reader;
    if (!reader.joinable()) reader = std::thread([this, channel] { readAll(channel); });
    changed.notify_all();
}

// The caller holds the mutex. A count, unlike a flag, still tells the old text from a new one that
// is queued right after.
void Voice::silence(int channel) {
    Channel& c = channels[size_t(channel)];
    c.next.clear();
    ++c.hushed;
    mixer.hush(channel);
}

void Voice::findOthers(Channel& c) {
    // A reader in the middle of a text keeps the old one alive by its own pointer.
    if (!c.others || c.others->state() == Dispatcher::gone) c.others = std::make_shared<Dispatcher>();
}

bool Voice::speaking(int channel) {
    std::lock_guard lock(mutex);
    Channel& c = channels[size_t(channel)];
    return c.reading || !c.next.empty() || mixer.speaking(channel);
}

void Voice::readAll(int channel) {
    Channel& c = channels[size_t(channel)];
    c.espeak.prepare();
    std::unique_lock lock(mutex);
    for (;;) {
        changed.wait(lock, [&] { return over || !c.next.empty(); });
        if (over) return;
        std::string text = std::move(c.next.front());
        c.next.pop_front();
        // Set under the same lock that took the text out, so speaking() finds no gap between queue
        // and reading.
        c.reading = true;
        read(channel, text, lock);
        c.reading = false;
    }
}

// The player's engine, and once that is gone, the other kind.
void Voice::read(int channel, const std::string& text, std::unique_lock<std::mutex>& lock) {
    Channel& c = channels[size_t(channel)];
    bool connects = c.others && c.others->state() == Dispatcher::connecting;        // nobody waits for that
    bool isForeign = c.others && !c.others->speaks(c.manner.engine, text, c.manner.english);         // then a voice that has the language
    bool ours = isOurs(c.manner) || connects || isForeign, known = !isForeign && lost.contains(c.manner.engine);
    // An engine known to be lost swaps the order: ours false and known true gives true, so
    // espeak-ng goes first and the lost one is only the second try. The name is copied above
    // because the manner may change while the lock is open.
    std::string engine = c.manner.engine, why = read(channel, text, ours != known, lock);
    if (why.empty()) return;
    bool fresh = lost.insert(engine).second;
    if (fresh) LogError(why);
    if (read(channel, text, ours == known, lock).empty() && fresh) news = isOurs({engine}) ? Espeak::name : engine;
}

// Gives what went wrong.
std::string Voice::read(int channel, const std::string& text, bool ours, std::unique_lock<std::mutex>& lock) {
    Channel& c = channels[size_t(channel)];
    if (!ours && !c.others) findOthers(c);
    Manner how = c.manner;
    auto others = c.others;
    int began = c.hushed;
    while (!ours && others->state() == Dispatcher::connecting && c.hushed == began) changed.wait_for(lock, 20ms);
    // Hushed while waiting is no failure: an empty answer keeps the caller from trying the other
    // engine.
    if (c.hushed != began) return {};
    lock.unlock();
    std::string why;
    try {
        auto reading = ours ? c.espeak.read(text, how) : others->read(text, how);
        for (bool wanted = true; wanted;) {
            auto piece = reading->next();
            if (!piece) break;
            lock.lock();
            // The piece was made without the lock, so a hush may have come meanwhile; then it must
            // not reach the mixer.
            wanted = c.hushed == began;
            if (wanted) mixer.speech(channel, piece->samples, piece->rate);
            while (c.hushed == began && mixer.speaking(channel) > ahead) changed.wait_for(lock, 20ms);
            lock.unlock();
        }
    } catch (const std::exception& error) {
        why = error.what();
    }
    // The caller counts on holding the lock again, after an error too.
    lock.lock();
    return why;
}
