#pragma once
#include "core/conductor.hpp"
#include "game/environment.hpp"
#include "platform/transcript.hpp"

// Plays the client by a script of keys, touches and waits, in virtual time. What it does is heard in the transcript.
class Script {
public:
    Script(GameEnvironment& game, Transcript& transcript) : game(game), transcript(transcript) {
        conductor().missed = [&transcript](auto& word) {
            if (transcript.takesTime) transcript.note("missed " + word.text);
        };
    }

    int run(std::istream& in);                          // the exit status
    void line(const std::string& text);                 // throws what is wrong with it

    // Where the player's side and the practice world's are of two minds. What still differs after some seconds ends the script.
    static inline std::function<std::string()> difference;

private:
    GameEnvironment& game;
    Transcript& transcript;
    bool listening = false;                             // for what a server outside may say by itself

    std::vector<Touch> touches;                         // since the last tick
    std::map<int, Touch> fingers;                       // on the screen

    std::string differs;                                // and since when
    double differsSince = 0;
    void compare();

    void comment(const std::string& text);
    void tick(Input input = {});
    void touch(int id, float x, float y);
    void lift(int id);
    void swipe(const std::string& how);
    void tap(const std::string& words);
    void wait(double seconds);
    void listen();
    void hold(const std::string& keys, double seconds);
    void until(const std::string& text);
    void find(const std::string& text);
    void record(const std::string& file);
};
