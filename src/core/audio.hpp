#pragma once
#include "core/clock.hpp"
#include "core/store.hpp"
#include "platform/platform.hpp"

// A sound that was started. Awaited, it goes on when the sound is over and tells whether that was cut off:
// if (co_await PlayAudio(line)) co_return;
class Playing {
public:
    Playing(const std::string& name, const Sound& how);
    void move(Place to) const;
    void tune(float pitch, float level = 1) const;
    void cut() const;
    bool over() const { return gameTime() > heard->end - 1e-6; }
    double since() const { return heard->end - heard->length; }
    double length() const { return heard->length; }         // seconds, from its beginning to its end
    const Sound& how() const { return heard->how; }

    bool await_ready() const { return over(); }
    void await_suspend(Routine::Handle handle) const;
    bool await_resume() const { return heard->wasCut; }

private:
    struct Heard {
        int sound;
        Sound how;
        double length = 0, end = 0;
        bool wasCut = false;
    };
    std::shared_ptr<Heard> heard;
};

// The sounds of a game, and where the player hears them from.
struct Audio : Live<Audio> {
    std::vector<Playing> playing;
    Place listener;
    int started = 0;
};

// Where a name begins with "Voice/", it is heard in the player's language. A missing file never holds anything up.
Playing PlayAudio(const std::string& name, const Sound& how = {});
// One after the other; at rate 2 each begins when half of the one before has been heard. Gives the last.
Playing PlayAudioInTurn(const std::vector<std::string>& names, Sound how = {}, float rate = 1);
void StopAudio(int id);                     // all that were started with this id
void StopAllAudio();                        // but for loops, which somebody owns
int GetAudioCount();                        // sounds that play now

// A sound that ends with its owner: OwnSound beacon{"Sound/Game/beacon", {.at = place, .loops = true, .reach = 600}};
class OwnSound {
public:
    OwnSound(const std::string& name, const Sound& how = {}) : sound(PlayAudio(name, how)) {}
    OwnSound(OwnSound&& other) noexcept : sound(std::exchange(other.sound, {})) {}
    OwnSound& operator=(OwnSound&& other) noexcept {
        std::swap(sound, other.sound);
        return *this;
    }
    ~OwnSound() {
        if (sound) sound->cut();
    }
    const Playing& operator*() const { return *sound; }
    const Playing* operator->() const { return &*sound; }

private:
    std::optional<Playing> sound;
};

void SetAudioListener(Place at, float heading);     // the role's place, or the battle field's; degrees clockwise from north

// Volumes are set in tenths, and kept from 0 to 1.
int TenthsOf(const Pref<float>& volume);
void SetVolume(Pref<float>& volume, int tenths);
void PlayVolumeSample(const Pref<float>& volume);   // how loud that is; music tells by itself
void ApplyVolumes();                                // after a volume or the mute switch has changed
void ApplyAudioMode();                              // after the kind of speakers has changed
