#pragma once
#include "platform/espeak.hpp"
#include "platform/platform.hpp"

#include <filesystem>
#include <functional>
#include <iosfwd>
#include <map>
#include <memory>
#include <random>

class Mixer;
class Recording;

// The script's side of the platform: every output is a line of text, and time is what the script says.
class Transcript : public Platform {
public:
    explicit Transcript(std::ostream& out, std::filesystem::path content = {});        // without a folder: the program's own
    ~Transcript();
    void tick(double now);                                                             // virtual seconds
    void clock(std::chrono::system_clock::time_point wall);                            // from here on it runs with the virtual time
    void note(const std::string& line);                                                // an output, the time in front
    void comment(const std::string& text);                                             // a script's own, as it stands
    void record(const std::filesystem::path& file);                                    // what is heard from here on; throws when it can't be written
    void picture(const std::filesystem::path& file) const;                             // what is seen now, as a bitmap; throws like that, too
    bool running() const { return !over && !endedBy; }
    bool takesTime = true;                                                             // speech; not where only its words are of interest

    void forget() { recent.clear(); }
    bool heard(const std::string& text) const;                                         // in a line since then

    void speak(int channel, bool interrupt, const std::string& text) override;
    void hush(int channel) override;
    bool speaking(int channel) override;
    void voice(int channel, const Manner& how) override { manners.at(size_t(channel)) = how; }
    std::vector<std::string> engines() override { return {Espeak::name}; }             // a recording has no other
    double play(int sound, const std::string& name, const Sound& how) override;
    void change(int sound, const Sound& how) override;
    void stop(int sound) override;
    void listen(Place at, float heading) override;
    void volume(const Volumes& volumes) override;
    void speakers(Speakers kind) override;
    void music(const std::string& name, const std::filesystem::path& file) override;
    void pauseMusic(bool on) override;
    void fadeMusic(float level) override;
    Size size() override { return window; }
    void resize(Size size) override { window = size; }
    void draw(const Drawing& picture) override { drawn = picture; }
    void show(const std::string& caption) override;
    void log(const std::string& line) override;
    void edit(Writing) override {}
    bool copy(const std::string& text) override;
    std::string clipboard() override { return copied; }
    bool browse(const std::string& address) override;
    void reader(bool speaks) override;
    void vibrate() override;
    std::vector<Adapter> adapters() override { return {{"wlan0", "02:00:00:00:00:00"}}; }          // as phones that don't tell theirs
    void quit() override;
    void sent(int message, const std::string& fields) override;
    std::chrono::system_clock::time_point now() override;
    int Any(int n) override;

private:
    std::ostream& out;
    std::filesystem::path content;
    std::map<std::string, double> lengths;              // by file
    std::multimap<double, std::pair<int, std::string>> later;                          // sounds that are still to begin, by their time
    Place here;                                                                        // of the listener
    double time = 0;
    // The wall clock at virtual time 0: a Friday morning, 11 o'clock on the server, so that a script is heard the same at any hour
    std::chrono::system_clock::time_point start = std::chrono::sys_days{std::chrono::year{2027} / 1 / 1} + std::chrono::hours(3);
    std::mt19937 chance;                                                               // always the same numbers
    std::vector<std::string> recent;
    std::array<Manner, 2> manners;
    std::array<double, 2> spoken{};                                                    // until when, by channel
    std::string copied;
    Size window;
    Drawing drawn;
    bool over = false, read = true;                                                    // read: by the machine's screen reader

    std::unique_ptr<Recording> recording;
    using Lasting = std::function<void(Mixer&)>;
    std::map<std::string, Lasting> lasting;                                            // what goes on, for a recording that begins later
    void last(const std::string& what, Lasting step);
};

// "2030-03-01T10:00+08:00", seconds and "Z" too; none if it isn't a time.
std::optional<std::chrono::system_clock::time_point> instant(const std::string& text);
