#pragma once
#include "platform/drawing.hpp"
#include "platform/live.hpp"
#include "platform/reading.hpp"
#include "platform/sound.hpp"

#include <atomic>
#include <chrono>
#include <optional>
#include <set>
#include <string>
#include <vector>

// One finger's report in one tick, from the bottom left. The screen is 720 high, and as wide in the same measure as it is.
struct Touch {
    enum Phase { Began, Moved, Ended, Cancelled };
    int id;
    float x, y;
    Phase phase;
    bool isMouse = false;
};

// What keys do: play, write with whatever input method is on, or write themselves, as passwords need it.
enum class Writing { none, words, keys };

// What the player did since the last tick.
struct Input {
    std::vector<std::string> keys = {};     // pressed, with what was held beside them: "Ctrl+Right"
    std::set<std::string> held = {};        // down now: "Right", "Ctrl"
    std::string typed = {};                 // text from the keyboard or an input method
    std::optional<std::string> composed = {};       // what an input method has of the next word, where that changed
    std::vector<Touch> touches = {};
    int wheel = 0;                          // of the mouse: up is positive
    bool shaken = false, closed = false;    // closed: the window is to go
    bool capitals = false;                  // Caps Lock is on
    std::optional<bool> focused = {}, paused = {};        // where it changed
    std::string voiceLost = {};             // an engine of speech that is gone; another one speaks
};

struct Adapter {                            // to a network, by which a server knows this machine
    std::string name, address;
};

// What the client asks of the machine. A desktop answers with a window, voices and a sound device, a script with a transcript.
class Platform : public Live<Platform> {
public:
    virtual ~Platform() = default;

    virtual void speak(int channel, bool interrupt, const std::string& text) = 0;      // channel 0 general, 1 chat
    virtual void hush(int channel) = 0;
    virtual bool speaking(int channel) = 0;                                            // still, or about to
    virtual void voice(int channel, const Manner& how) = 0;
    virtual std::vector<std::string> engines() = 0;                                    // of speech, the usual one first; others may follow within seconds

    // Sounds are told apart by a number that whoever starts them chooses.
    virtual double play(int sound, const std::string& name, const Sound& how) = 0;     // how long it will sound; 0 without such a file
    virtual void change(int sound, const Sound& how) = 0;                              // place, pitch, level and sector of one that plays
    virtual void stop(int sound) = 0;
    virtual void listen(Place at, float heading) = 0;                                  // degrees clockwise from north
    virtual void volume(const Volumes& volumes) = 0;
    virtual void speakers(Speakers kind) = 0;

    virtual void music(const std::string& name, const std::filesystem::path& file) = 0;        // in a loop, at full level; without a file it stops
    virtual void pauseMusic(bool on) = 0;
    virtual void fadeMusic(float level) = 0;

    virtual Size size() { return {}; }                                                 // of the picture
    virtual void draw(const Drawing&) {}
    virtual void show(const std::string&) {}                                           // a caption begins; the next drawing has it
    virtual void log(const std::string&) {}                                            // a battle tells; the next drawing has that, too
    virtual void title(const std::string&) {}
    virtual void resize(Size) {}
    virtual void fullScreen(bool) {}

    virtual void edit(Writing how) = 0;
    virtual bool copy(const std::string& text) = 0;                                    // false where the machine can't
    virtual std::string clipboard() = 0;
    virtual bool browse(const std::string& address) = 0;
    virtual void reader(bool speaks) = 0;                                              // the machine's own screen reader
    virtual void vibrate() = 0;
    virtual std::vector<Adapter> adapters() = 0;
    virtual void quit() = 0;
    static inline std::atomic<int> endedBy = 0;                                        // a signal, which nobody is asked about
    virtual void sent(int, const std::string&) {}                                      // a request left: its message and fields

    virtual std::chrono::system_clock::time_point now() = 0;
    virtual int Any(int n) = 0;                                                        // chance: 0 to n − 1
};
inline Platform& platform() { return Platform::instance(); }
