#include "core/conductor.hpp"
#include "core/spoken.hpp"
#include "data/check.hpp"
#include "data/table.hpp"
#include "game/script.hpp"
#include "platform/desktop.hpp"
#include "platform/language.hpp"
#include "platform/log.hpp"
#include "platform/microphone.hpp"
#include "practice/practice.hpp"

#include <X11/Xlib.h>
#include <csignal>
#include <fstream>
#include <iostream>
#include <unistd.h>

namespace {
constexpr const char* help = R"(Driftmoor, a role-playing game played by ear.

  driftmoor [--home DIR] [--config FILE] [--headless SCRIPT [--speech instant]]

  --home DIR         where preferences and the player's own files lie
  --config FILE      the settings file: addresses, keys and switches
  --headless SCRIPT  plays a script (- reads it from standard input) and prints what is heard
  --speech instant   speech takes no time there: all words are heard, however fast the script is

In a script: open NAME [TEXT|…] (a screen; MyWorld is the main city) · key Ctrl+Right · hold W+A 1 · type TEXT · play FILE (another script)
             find TEXT (goes right until that is there) · wait SECONDS · listen (until nobody speaks) · until TEXT (is heard)
             swipe left|right|up|down [FINGERS] [top] · touch ID X Y · lift ID (of 1280 × 720, from the bottom left)
             tap WORDS (where they stand in the picture) · window 360x640 (touches are 720 high, whatever its size) · picture FILE.bmp
             # role: level 60, coins 5000, 10111 20 (what the guest is, and all that it has) · # closed: NAME (doesn't open)
             shake · close · pause · resume · focus on|off · clock 2030-03-01T10:00+08:00 · record FILE.wav · # comment
)";

struct Arguments {
    Options options;
    std::string script, speech;
};

std::filesystem::path userFolder() {
    auto* home = std::getenv("HOME");
    return home ? home : ".";
}
std::filesystem::path usualHome() {
    if (auto* data = std::getenv("XDG_DATA_HOME"); data && *data) return std::filesystem::path(data) / "driftmoor";
    return userFolder() / ".local/share/driftmoor";
}

GamePrefs::System language() {
    std::string system = machineLanguage();
    return system == "zh-Hans" ? GamePrefs::System::chinese : system == "zh-Hant" ? GamePrefs::System::traditional : GamePrefs::System::english;
}

std::optional<Arguments> parse(int count, char** words) {
    Arguments arguments{{.home = usualHome(), .own = userFolder(), .language = language()}, "", ""};
    for (int i = 1; i < count; i += 2) {
        std::string word = words[i];
        if (i + 1 == count) return {};
        if (word == "--home") arguments.options.home = arguments.options.own = words[i + 1];
        else if (word == "--config") arguments.options.config = words[i + 1];
        else if (word == "--headless") arguments.script = words[i + 1];
        else if (word == "--speech") arguments.speech = words[i + 1];
        else return {};
    }
    return arguments;
}

void begin() {
    const std::string first = "Login";
    if (settings().on("check_update")) return void(open("Update", first));
    open(first);
    conductor().tick();                                 // the first word: it doesn't wait for what follows
    gameData().open();
    for (auto* table : AnyTable::every()) table->read();            // so that nobody waits for one later
    for (auto& check : Check::every)
        if (auto fault = check(); !fault.empty()) LogError(fault);
}

int playScript(const Arguments& arguments) {
    std::ifstream file;
    if (arguments.script != "-") {
        file.open(arguments.script);
        if (!file) throw std::runtime_error("The script " + arguments.script + " can't be read.");
    }
    Transcript transcript(std::cout);
    transcript.takesTime = arguments.speech != "instant";
    GameEnvironment game(arguments.options);
    begin();
    return Script(game, transcript).run(arguments.script == "-" ? std::cin : file);
}

// Where the terminal is closed, the desktop logs out or Ctrl+C is pressed there, the game ends as it does by itself, and keeps everything.
void endInOrder() {
    struct sigaction order{};
    order.sa_handler = [](int signal) {
        Platform::endedBy = signal;
        alarm(10);                                      // if it hangs, it ends at once
    };
    for (int signal : {SIGHUP, SIGINT, SIGTERM})
        if (std::signal(signal, SIG_IGN) != SIG_IGN) sigaction(signal, &order, nullptr);        // nohup ignores them
    XSetIOErrorHandler([](Display*) -> int {            // the desktop has gone first: there is no way back from here
        if (Practice::exists()) practice().write();
        std::_Exit(1);
    });
}

// Whoever started the game can't see the terminal. Any key ends it.
void tell(Desktop& desktop, const Text& words) {
    desktop.voice(0, {.english = Text::english});
    desktop.speak(0, true, words.str());
    auto [width, height] = desktop.size();
    desktop.draw({.tiles = {{.look = Tile::heard, .place = {0, 0, width, height}, .text = words.str()}}});
    Pace pace;
    for (int ticks = int((ReadingTime(words.str()) + 3) * Clock::ticksPerSecond); ticks > 0 && desktop.running(); --ticks, pace.rest())
        if (auto input = desktop.poll(); input.closed || !input.keys.empty()) return;
}

int play(const Arguments& arguments) {
    Desktop desktop;
    Microphone microphone;
    Text::english = arguments.options.language == GamePrefs::System::english;
    try {
        GameEnvironment game(arguments.options);
        begin();
        for (Pace pace; desktop.running(); pace.rest()) game.Update(desktop.poll());
        return 0;
    } catch (const CannotBegin& fault) {
        tell(desktop, fault.words);
        throw;
    }
}
}

int main(int count, char** words) {
    auto arguments = parse(count, words);
    if (!arguments) {
        bool asked = count == 2 && std::string(words[1]) == "--help";
        (asked ? std::cout : std::cerr) << (asked ? "" : "These arguments aren't understood.\n\n") << help;
        return asked ? 0 : 2;
    }
    int status = 1;
    endInOrder();
    try {
        status = arguments->script.empty() ? play(*arguments) : playScript(*arguments);
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
    }
    if (int signal = Platform::endedBy) std::signal(signal, SIG_DFL), std::raise(signal);        // which whoever started it is to know
    return status;
}
