#include "client.hpp"
#include "common/ambience.hpp"
#include "common/steps.hpp"
#include "platform/mixer.hpp"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {
// A folder of sounds to measure by.
struct Sounds {
    std::filesystem::path folder = std::filesystem::temp_directory_path() / ("driftmoor-heard-" + std::to_string(getpid()));
    Sounds() {
        std::filesystem::create_directories(folder);
        write("noise", 1, 2, [](int) { return 1; });
    }
    ~Sounds() { std::filesystem::remove_all(folder); }

    void write(const std::string& name, int channels, double seconds, auto level) {        // noise, each channel at its level
        std::minstd_rand chance(7);
        Samples sound{channels, Mixer::rate, {}};
        for (int i = 0; i < int(seconds * Mixer::rate) * channels; ++i)
            sound.data.push_back(short(level(i % channels) * (int(chance() % 8000) - 4000)));
        ASSERT_TRUE(writeSound(folder / (name + ".wav"), sound));
    }
};

struct Heard {
    int channels;
    std::vector<float> frames;

    double at(double from, double to, int channel) const {         // dB
        double energy = 1e-12;
        size_t first = size_t(from * Mixer::rate), last = std::min(size_t(to * Mixer::rate), frames.size() / size_t(channels));
        for (size_t i = first; i < last; ++i) energy += std::pow(frames[i * size_t(channels) + size_t(channel)], 2) / double(last - first);
        return 10 * std::log10(energy);
    }
    double in(int channel) const { return at(0.1, 1, channel); }
    Heard high() const {                                            // what changes from frame to frame
        Heard sharp = *this;
        for (size_t i = frames.size() - 1; i >= size_t(channels); --i) sharp.frames[i] -= frames[i - size_t(channels)];
        return sharp;
    }
    double together(int shift = 0) const {                          // how alike both ears are, the right one so many frames later
        double both = 0, alone = 1e-12;
        for (size_t i = 5000; i < frames.size() / 2 - 100; ++i) {
            both += frames[i * 2] * frames[(i + size_t(shift)) * 2 + 1];
            alone += frames[i * 2] * frames[i * 2];
        }
        return both / alone;
    }
    int later() const {                                             // frames by which the right ear hears it later
        int best = -60;
        for (int shift = best; shift <= 60; ++shift)
            if (together(shift) > together(best)) best = shift;
        return best;
    }
};
Heard hear(Mixer& mixer, double seconds = 1) {
    Heard heard{mixer.channels(), {}};
    heard.frames.resize(size_t(seconds * Mixer::rate) * size_t(mixer.channels()));
    mixer.render(heard.frames);
    return heard;
}
Heard hear(Mixer& mixer, Place at) {
    mixer.play(1, "noise", {.at = at});
    auto heard = hear(mixer);
    mixer.stop(1);
    hear(mixer, 0.1);
    return heard;
}
}

TEST(Mixer, AnEarTellsWhereASoundIs) {
    Sounds sounds;
    Mixer mixer(sounds.folder);
    auto left = hear(mixer, {-10, 0}), right = hear(mixer, {10, 0}), ahead = hear(mixer, {0, 10}), behind = hear(mixer, {0, -10});
    EXPECT_GT(left.in(0), left.in(1) + 10);
    EXPECT_NEAR(left.later(), 30, 12);                                             // about half a millisecond
    EXPECT_NEAR(right.in(1), left.in(0), 0.1);
    EXPECT_NEAR(right.in(0), left.in(1), 0.1);
    EXPECT_GT(ahead.high().in(0) - ahead.in(0), behind.high().in(0) - behind.in(0) + 8);        // duller, not only softer
    EXPECT_GT(ahead.in(0), hear(mixer, {0, 30}).in(0) + 5);
    EXPECT_LT(hear(mixer, {0, 51}).in(0), -110);
    mixer.listen({100, 100}, 90);                                                  // looks east
    EXPECT_NEAR(hear(mixer, {100, 110}).in(0), left.in(0), 0.1);
}

TEST(Mixer, TheNearestOfAThousandPlay) {
    Sounds sounds;
    Mixer mixer(sounds.folder);
    mixer.play(0, "noise", {.at = Place{0, -45}, .loops = true});
    for (int i = 1; i <= 1000; ++i) mixer.play(i, "noise", {.at = Place{45, 0}});
    for (int i = 0; i < 60; ++i) mixer.play(2000 + i, "noise", {.at = Place{-5, 0}});
    auto heard = hear(mixer);
    EXPECT_GT(heard.in(0), heard.in(1) + 10);
}

TEST(Mixer, SpeakersAreSwitchedWhileSoundsGoOn) {
    Sounds sounds;
    sounds.write("music", 2, 1, [](int) { return 1; });
    Mixer mixer(sounds.folder);
    mixer.play(1, "noise", {.loops = true});
    std::vector<short> words(Mixer::rate * 20, 3000);
    for (size_t i = 0; i < words.size(); i += 2) words[i] = -3000;
    auto level = [&](auto change) {                 // how much softer without it
        double with = hear(mixer, 0.5).at(0.1, 0.5, 0);
        change();
        hear(mixer, 0.1);
        return with - hear(mixer, 0.5).at(0.1, 0.5, 0);
    };
    for (auto kind : {Speakers::mono, Speakers::surround, Speakers::encoded, Speakers::stereo}) {
        SCOPED_TRACE(int(kind));
        mixer.speakers(kind);
        EXPECT_EQ(hear(mixer, 0.1).channels, kind == Speakers::surround ? 6 : 2);
        mixer.music(sounds.folder / "music.wav");
        EXPECT_GT(level([&] { mixer.music({}); }), 2);
        mixer.speech(0, words, Mixer::rate);
        EXPECT_GT(level([&] { mixer.hush(0); }), 1);
        EXPECT_GT(hear(mixer, 0.5).at(0.1, 0.5, 0), -35);
    }
    mixer.stop(1);
    hear(mixer, 0.1);
    mixer.speakers(Speakers::surround);
    EXPECT_GT(hear(mixer, {-5, -5}).in(4), -40);                                   // the left one behind
    mixer.speakers(Speakers::encoded);
    EXPECT_GT(hear(mixer, {0, 5}).together(), 0.9);
    EXPECT_LT(hear(mixer, {0, -5}).together(), -0.9);                              // what a decoder sends behind
}

TEST(Mixer, MutedItStillSpeaks) {
    Sounds sounds;
    Mixer mixer(sounds.folder);
    mixer.volume({0, 0, 0, 0});
    mixer.play(1, "noise", {.loops = true});
    EXPECT_LT(hear(mixer).in(0), -110);
    mixer.speech(0, readSound(sounds.folder / "noise.wav")->data, Mixer::rate);
    EXPECT_GT(hear(mixer).in(0), -35);
}

TEST(DecodedSounds, OldOnesMakeRoom) {
    Sounds sounds;
    for (int i = 0; i < 4; ++i) sounds.write(std::to_string(i), 1, 1, [](int) { return 1; });
    Mixer mixer(sounds.folder);
    DecodedSounds decoded(3 * 2 * Mixer::rate);
    std::map<int, unsigned> buffers;
    for (int i : {0, 1, 0, 2, 3}) buffers[i] = decoded.get(sounds.folder / (std::to_string(i) + ".wav")).buffer;
    EXPECT_EQ(decoded.bytes(), 3u * 2 * Mixer::rate);
    EXPECT_EQ(decoded.get(sounds.folder / "0.wav").buffer, buffers[0]);            // heard again meanwhile, so 1 went
}

namespace {
// A game whose packed sounds and player's folder are those of a test, and what is heard of it.
struct Studio {
    Sounds sounds;
    std::stringstream out;
    Transcript transcript{out, sounds.folder};
    GameEnvironment game{{.home = sounds.folder}};
    Script script{game, transcript};

    void wait(double seconds) { script.line("wait " + std::to_string(seconds)); }
    Heard record(auto act) {
        wait(3);                                                                   // the first screen has been heard
        transcript.record(sounds.folder / "heard.wav");
        act();
        transcript.record(sounds.folder / "rest.wav");                             // so the first file is whole
        auto samples = readSound(sounds.folder / "heard.wav");
        Heard heard{2, {}};
        for (short value : samples->data) heard.frames.push_back(float(value) / 32768);
        return heard;
    }
};
}

TEST(Audio, SoundsInTurnBeginAtTheirTime) {
    Studio studio;
    Samples knock{1, Mixer::rate, std::vector<short>(size_t(0.4 * Mixer::rate))};
    std::fill_n(knock.data.begin(), 100, short(20000));
    writeSound(studio.sounds.folder / "knock.wav", knock);
    bool cut = true;
    auto heard = studio.record([&] {
        studio.out.str("");
        studio.game.routines.start([](bool& cut) -> Routine { cut = co_await PlayAudioInTurn({"knock", "knock", "knock"}, {}, 2); }(cut));
        studio.wait(0.7);
        EXPECT_TRUE(cut);
        studio.wait(0.2);
        EXPECT_FALSE(cut);
    });
    EXPECT_EQ(studio.out.str(), "3.000 sound knock\n3.200 sound knock\n3.400 sound knock\n");
    std::vector<size_t> begun;
    for (size_t i = 0; i < heard.frames.size() / 2; ++i)
        if (std::abs(heard.frames[i * 2]) > 0.1 && (begun.empty() || i > begun.back() + 1000)) begun.push_back(i);
    ASSERT_EQ(begun.size(), 3u);
    EXPECT_EQ(begun[1] - begun[0], 0.2 * Mixer::rate);
    EXPECT_EQ(begun[2] - begun[0], 0.4 * Mixer::rate);
}

TEST(Music, FadesForSixtyTicksAndTheNextPieceBeginsAtFullVolume) {
    Studio studio;
    studio.sounds.write("Music/Driftmoor/m1", 2, 1, [](int channel) { return channel == 0; });
    studio.sounds.write("Music/Driftmoor/M2", 2, 1, [](int channel) { return channel == 1; });
    std::ofstream(studio.sounds.folder / "Music/Driftmoor/m2.wav") << "no sound";
    PlayBgMusic("m1");
    auto heard = studio.record([&] {
        studio.wait(0.5);
        PlayBgMusic("m2");
        studio.wait(2);
        {
            Story story;
            studio.wait(2);
        }
        studio.wait(2);
    });
    double full = heard.at(0.1, 0.5, 0);
    EXPECT_NEAR(heard.at(1.15, 1.19, 0), full - 6, 1);                             // halfway
    EXPECT_LT(heard.at(0, 1.8, 1), full - 60);
    EXPECT_LT(heard.at(1.9, 6.5, 0), full - 60);
    EXPECT_NEAR(heard.at(1.9, 2.4, 1), full, 0.5);
    EXPECT_LT(heard.at(3.9, 5.8, 1), full - 60);                                   // during the story, and a moment longer
    EXPECT_NEAR(heard.at(5.9, 6.4, 1), full, 0.5);
}

TEST(World, OnlyWhatIsWithinEarshotIsHeard) {
    Client client;
    auto heard = [&](auto act) {                        // the sounds alone
        client.out.str("");
        act();
        std::string sounds;
        for (std::string line; std::getline(client.out, line);)
            if (size_t at = line.find(" sound "); at != line.npos) sounds += line.substr(at + 7) + "\n";
        client.out.clear();
        return sounds;
    };
    Ambient brook("brook", {.at = Place{100, 0}, .loops = true}), bell("bell", {.at = Place{0, 30}}, 2, 2);
    auto walk = [&](Place to, double seconds) {
        SetAudioListener(to, 0);
        for (int tick = 0; tick < int(seconds * Clock::ticksPerSecond); ++tick) {
            brook.tick();
            bell.tick();
            client.game.Update();
        }
    };
    EXPECT_EQ(heard([&] { walk({0, 0}, 5); }), "bell @0,30\nbell @0,30\n");
    EXPECT_EQ(heard([&] { walk({60, 0}, 5); }), "brook @100,0\n");
    EXPECT_EQ(heard([&] {
        Story story;
        walk({0, 0}, 5);
    }),
        "");

    FootSound own, other;
    other.sounds.fill("horse");
    EXPECT_EQ(heard([&] {
        for (int i = 0; i < 5; ++i) own.step(GroundType::water);
    }),
        "Sound/Pace/water1\nSound/Pace/water2\nSound/Pace/water3\nSound/Pace/water4\nSound/Pace/water1\n");
    EXPECT_EQ(heard([&] { other.step(GroundType::snow, Place{3, 4}); }), "Sound/Pace/horse1 @3,4\n");
    EXPECT_EQ(heard([&] { other.step(GroundType::snow, Place{300, 4}); }), "");
}
