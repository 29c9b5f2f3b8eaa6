#pragma once
#include "platform/live.hpp"

#include <filesystem>
#include <optional>
#include <set>
#include <string>

// The music: one piece at a time, in a loop. Names have aliases, and a file of the player's own goes before ours.
void PlayBgMusic(const std::string& name);      // what plays fades out, then this begins; without such a piece nothing changes
void StopBgMusic();
std::string GetBgMusicName();                   // empty without music

// Music pauses while one of these lives, and goes on where it was.
struct PauseBgMusic {
    explicit PauseBgMusic(bool gradual = true);
    ~PauseBgMusic();
    PauseBgMusic(const PauseBgMusic&) = delete;

private:
    bool gradual;
};

// While one of these lives, a story is told: music pauses, and whoever would talk into it asks IsPlayStory() first.
struct Story {
    Story();
    ~Story();

private:
    PauseBgMusic quiet;
};
bool IsPlayStory();

// What is to be heard is kept here, and each tick leads a step towards it.
class Music : public Live<Music> {
public:
    explicit Music(std::filesystem::path own);  // the folder of the player's own pieces
    void tick();

    struct Piece {
        std::string name;
        std::filesystem::path file;
    } wanted;
    int pauses = 0, stories = 0;
    void hurry();                               // a pause begins or ends without fading
    std::optional<Piece> find(const std::string& name);

private:
    static constexpr int full = 60;             // ticks of a fade
    std::filesystem::path folder;
    std::set<std::filesystem::path> unplayable; // each is logged once
    Piece current;
    int level = full;
    bool sounds = false;

    std::filesystem::path ownFile(const std::string& name);
    void fade(int to);
};
