#include "platform/transcript.hpp"

#include "platform/folders.hpp"
#include "platform/log.hpp"
#include "platform/sound_file.hpp"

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
std::string hundredths(float x) { return figure("%.9g", std::round(double(x) * 100) / 100 + 0.0); }        // + 0.0: never "-0"

system_clock::duration span(double seconds) { return round<system_clock::duration>(duration<double>(seconds)); }
}

Transcript::Transcript(std::ostream& out, std::filesystem::path folder)
    : out(out), content(folder.empty() ? contentFolder() : std::move(folder)) {}

void Transcript::note(const std::string& line) {
    recent.push_back(oneLine(line));
    out << figure("%.3f ", time) << recent.back() << std::endl;
}
void Transcript::comment(const std::string& text) { out << text << std::endl; }

bool Transcript::heard(const std::string& text) const {
    return std::any_of(recent.begin(), recent.end(), [&](auto& line) { return line.find(text) != line.npos; });
}

void Transcript::speak(int channel, bool interrupt, const std::string& text) {
    note((interrupt ? "say " : "queue ") + std::to_string(channel) + " " + text);
}
void Transcript::hush(int channel) { note("hush " + std::to_string(channel)); }

double Transcript::play(int, const std::string& sound, const Sound& how) {
    note("sound " + sound + (how.at ? " @" + hundredths(how.at->x) + "," + hundredths(how.at->z) : "") +
         (how.pitch != 1 ? " ×" + figure("%.4g", how.pitch) : ""));
    auto [length, fresh] = lengths.try_emplace(sound, 0);
    if (fresh)
        if (auto file = soundFile(content, sound)) length->second = soundLength(*file);
    return length->second / how.pitch;
}

void Transcript::show(const std::string& caption) { note("show " + caption); }
bool Transcript::copy(const std::string& text) { return note("copy " + text), true; }
bool Transcript::browse(const std::string& address) { return note("url " + address), true; }
void Transcript::reader(bool speaks) {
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

void Transcript::clock(system_clock::time_point wall) { start = wall - span(time); }
system_clock::time_point Transcript::now() { return start + span(time); }
int Transcript::Any(int n) { return n > 1 ? int(chance() % unsigned(n)) : 0; }

std::optional<system_clock::time_point> instant(const std::string& text) {
    static const std::regex form(R"((\d{4})-(\d\d)-(\d\d)T(\d\d):(\d\d)(?::(\d\d))?(?:Z|([+-])(\d\d):(\d\d)))");
    std::smatch part;
    if (!std::regex_match(text, part, form)) return {};
    auto number = [&](int i) { return part[i].matched ? std::stoi(part[i]) : 0; };
    year_month_day date{year(number(1)), month(unsigned(number(2))), day(unsigned(number(3)))};
    if (!date.ok() || number(4) > 23 || number(5) > 59 || number(6) > 59) return {};
    auto east = hours(number(8)) + minutes(number(9));
    return sys_days(date) + hours(number(4)) + minutes(number(5)) + seconds(number(6)) - (part[7] == "-" ? -east : east);
}
