#pragma once
#include "core/audio.hpp"
#include "core/captions.hpp"
#include "core/music.hpp"
#include "core/settings.hpp"
#include "core/speech.hpp"
#include "data/game_data.hpp"
#include "game/game.hpp"
#include "ui/fingers.hpp"
#include "ui/keyboard.hpp"
#include "ui/picture.hpp"
#include "ui/reader.hpp"
#include "ui/typing.hpp"

class Conductor;

// Where the client keeps what is its own, and what the installation decides.
struct Options {
    std::filesystem::path home = {};                    // created if it isn't there
    std::filesystem::path config = {};
    std::filesystem::path own = {};                     // Music and Documents of the player; if empty, in home
    GamePrefs::System language = GamePrefs::System::english;
};

// The running game with all services and screens, which end with it. Every test makes a fresh one.
class GameEnvironment : public Game {
public:
    explicit GameEnvironment(const Options& options);
    ~GameEnvironment();

    void Update(const Input& input = {});               // one tick
    bool awaitsOutside() const { return http.awaited() || (connection.isOutside() && connection.isAsking()); }       // in real time

private:
    struct Claim {                                      // one game at a time in a home: two would wipe out each other's progress
        explicit Claim(const std::filesystem::path& home);
        ~Claim();
        Claim(const Claim&) = delete;
        int file = -1;
    };
    Clock clock;
    Settings settings;
    Claim claim;
    GamePrefs prefs;
    Speech speech;
    std::unique_ptr<Conductor> conductor;
    GameData data;
    Http http;
    Practice practice;
    Connection connection;
    Session session;
    Captions captions;
    Audio audio;
    Music music;
    Typing typing;
    Keyboard keyboard;
    Fingers fingers;
    Layout layout;
    Picture picture;
    ScreenReader reader;
    Screens screens;
    std::optional<double> waited;                       // for what has come in this tick: whoever asked goes on only after the keys
    bool isSaved = true;                                // what the player does; told when it changes

    void watchDisk();
};
