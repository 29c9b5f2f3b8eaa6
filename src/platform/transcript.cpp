/*
 * Turns what the game puts out into lines with the virtual time in front, and answers its
 * questions from remembered state instead of from devices. Time moves only in tick(), which also
 * writes the lines of delayed sounds that have come due. Where a recording runs, the same calls
 * reach its mixer as well. Whatever goes on, such as loops, music, volume and the listener, is
 * kept as a step under a name, so that record() can bring a fresh mixer to the present state.
 */
#include "platform/transcript.hpp"

#include "platform/folders.hpp"
#include "platform/log.hpp"
#include "platform/painter.hpp"
#include "platform/recording.hpp"

#include <SDL.h>
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <ostream>
#include <regex>

using namespace std::chrono;

namespace {
std::string figure(const char* form, double number) {
    char text[32];
    std::snprintf(text, sizeof text, form, number);
    return text;
}
// 1.239 becomes "1.24" and 2.5 stays "2.5", as %g drops zeros at the end.
std::string hundredths(float x) { return figure("%.9g", std::round(double(x) * 100) / 100 + 0.0); }        // + 0.0: never "-0"

system_clock::duration span(double seconds) { return round<system_clock::duration>(duration<double>(seconds)); }
}

Transcript::Transcript(std::ostream& out, std::filesystem::path folder)
    : out(out), content(folder.empty() ? contentFolder() : std::move(folder)) {}
Transcript::~Transcript() = default;

void Transcript::tick(double now) {
    if (recording) recording->tick(now);
    time = now;
    // The margin catches sums of doubles: a sound due at 0.1 + 0.2, a hair above 0.3, still comes
    // with tick(0.3). The time is set before this, so the line bears the time of the tick and not
    // that of the sound.
    for (; !later.empty() && later.begin()->first < now + 1e-6; later.erase(later.begin())) note(later.begin()->second.second);
}

void Transcript::record(const std::filesystem::path& file) {
    recording.reset();                      // its mixer is the only one
    recording = std::make_unique<Recording>(file, content, time);
    // The map goes by name, and that order matters: "loop 3" comes before "loop 3 changed", and
    // "music" before "music level" and "music paused", so each change finds what it changes.
    for (auto& [what, step] : lasting) step(recording->mixer);
}

void Transcript::picture(const std::filesystem::path& file) const {
    Canvas canvas(window, drawn.quality);
    paint(drawn, canvas);
    if (SDL_SaveBMP(canvas.surface(), file.c_str())) throw std::runtime_error(SDL_GetError());
}

// Does the step now if there is a recording, and keeps it for a later one. A newer step under the
// same name takes the place of the older.
void Transcript::last(const std::string& what, Lasting step) {
    if (recording) step(recording->mixer);
    lasting[what] = std::move(step);
}

void Transcript::note(const std::string& line) {
    recent.push_back(oneLine(line));
    // std::endl flushes, so the lines written so far are out even if the program ends abruptly.
    out << figure("%.3f ", time) << recent.back() << std::endl;
}
void Transcript::comment(const std::string& text) { out << text << std::endl; }

bool Transcript::heard(const std::string& text) const {
    return std::any_of(recent.begin(), recent.end(), [&](auto& line) { return line.find(text) != line.npos; });
}

void Transcript::speak(int channel, bool interrupt, const std::string& text) {
    if (recording) recording->speak(channel, interrupt, text, manners.at(size_t(channel)));
    // An interruption ends both channels, so this has to come before the new text's own end is
    // set.
    if (interrupt) spoken = {};
    if (takesTime) spoken[size_t(channel)] = time + ReadingTime(text, manners[size_t(channel)]);
    note((interrupt ? "say " : "queue ") + std::to_string(channel) + " " + text);
}
void Transcript::hush(int channel) {
    if (recording) recording->hush(channel);
    spoken[size_t(channel)] = 0;
    note("hush " + std::to_string(channel));
}
// Without a recording the end is only reckoned by speak(). If speech takes no time, that stays 0
// and the channel counts as silent at once.
bool Transcript::speaking(int channel) { return recording ? recording->speaking(channel) : time < spoken[size_t(channel)]; }

double Transcript::play(int sound, const std::string& name, const Sound& how) {
    std::string line = "sound " + name + (how.at ? " @" + hundredths(how.at->x) + "," + hundredths(how.at->z) : "") +
                       (how.pitch != 1 ? " ×" + figure("%.4g", how.pitch) : "");
    // Reach is judged from where the listener is now, even for a sound that begins later. One out
    // of reach gets no line, but the recording's mixer still has it.
    bool heard = !how.at || distance(*how.at, here) < how.reach;
    if (heard && how.delay > 0) later.emplace(time + how.delay, std::pair(sound, line));
    else if (heard) note(line);

    if (how.loops) last("loop " + std::to_string(sound), [=](Mixer& mixer) { mixer.play(sound, name, how); });
    else if (recording) recording->mixer.play(sound, name, how);
    auto file = recordingOf(content, name, how);
    if (!file) return 0;
    // Each file is measured once; later calls find its length here. Pitch shortens the result: 3
    // seconds at pitch 1.5 give 2. Without a file it is 0.
    auto [length, fresh] = lengths.try_emplace(*file, 0);
    if (fresh) length->second = soundLength(*file);
    return length->second / how.pitch;
}

void Transcript::change(int sound, const Sound& how) {
    // Has a name of its own, since a later recording needs the step that starts the loop as well
    // as its latest change.
    if (how.loops) last("loop " + std::to_string(sound) + " changed", [=](Mixer& mixer) { mixer.change(sound, how); });
    else if (recording) recording->mixer.change(sound, how);
}

void Transcript::stop(int sound) {
    // A delayed sound that is stopped before its time never gets a line.
    std::erase_if(later, [&](auto& waiting) { return waiting.second.first == sound; });
    std::string loop = "loop " + std::to_string(sound);
    lasting.erase(loop);
    lasting.erase(loop + " changed");
    if (recording) recording->mixer.stop(sound);
}

void Transcript::listen(Place at, float heading) {
    here = at;
    last("listener", [=](Mixer& mixer) { mixer.listen(at, heading); });
}
void Transcript::volume(const Volumes& volumes) {
    last("volume", [=](Mixer& mixer) { mixer.volume(volumes); });
}
void Transcript::speakers(Speakers kind) {
    if (kind == Speakers::surround) kind = Speakers::stereo;        // a recording has two channels
    last("speakers", [=](Mixer& mixer) { mixer.speakers(kind); });
}

void Transcript::music(const std::string& name, const std::filesystem::path& file) {
    note("music " + (file.empty() ? "stop" : name));
    // Level and pause belonged to the music before. Left here, they would be laid on the new piece
    // in a recording that begins later.
    lasting.erase("music level");
    lasting.erase("music paused");
    last("music", [=](Mixer& mixer) { mixer.music(file); });
}
void Transcript::pauseMusic(bool on) {
    note(on ? "music pause" : "music resume");
    last("music paused", [=](Mixer& mixer) { mixer.pauseMusic(on); });
}
void Transcript::fadeMusic(float level) {
    last("music level", [=](Mixer& mixer) { mixer.fadeMusic(level); });
}

void Transcript::show(const std::string& caption) { note("show " + caption); }
void Transcript::log(const std::string& line) { note("log " + line); }
bool Transcript::copy(const std::string& text) {
    note("copy " + text);
    copied = text;
    return true;
}
bool Transcript::browse(const std::string& address) { return note("url " + address), true; }
void Transcript::reader(bool speaks) {
    // Only a change makes a line; repeating the same state is silent.
    if (std::exchange(read, speaks) != speaks) note(speaks ? "reader resume" : "reader pause");
}
void Transcript::vibrate() { note("vibrate"); }
void Transcript::sent(int message, const std::string& fields) {
    note("send " + std::to_string(message) + (fields.empty() ? "" : " ") + fields);
}
void Transcript::quit() {
    note("quit");
    over = true;
}

// Sets the origin so that now() gives wall at this moment: with 10 virtual seconds gone, 12:00:00
// puts it at 11:59:50, and at 15 seconds now() says 12:00:05.
void Transcript::clock(system_clock::time_point wall) { start = wall - span(time); }
system_clock::time_point Transcript::now() { return start + span(time); }
// With n of 1 or less nothing is drawn, so the row of numbers doesn't move on. A plain remainder
// gives the same figures with every standard library, which its distributions don't promise.
int Transcript::Any(int n) { return n > 1 ? int(chance() % unsigned(n)) : 0; }

std::optional<system_clock::time_point> instant(const std::string& text) {
    static const std::regex form(R"((\d{4})-(\d\d)-(\d\d)T(\d\d):(\d\d)(?::(\d\d))?(?:Z|([+-])(\d\d):(\d\d)))");
    std::smatch part;
    if (!std::regex_match(text, part, form)) return {};
    // A part that isn't there counts as 0: seconds left out, or the offset with "Z".
    auto number = [&](int i) { return part[i].matched ? std::stoi(part[i]) : 0; };
    year_month_day date{year(number(1)), month(unsigned(number(2))), day(unsigned(number(3)))};
    if (!date.ok() || number(4) > 23 || number(5) > 59 || number(6) > 59) return {};
    auto east = hours(number(8)) + minutes(number(9));
    // East of Greenwich is ahead, so the offset is taken off: 10:00+08:00 becomes 02:00 UTC.
    return sys_days(date) + hours(number(4)) + minutes(number(5)) + seconds(number(6)) - (part[7] == "-" ? -east : east);
}
