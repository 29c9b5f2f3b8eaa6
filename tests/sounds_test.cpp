#include "../tools/pack/pack.hpp"
#include "platform/sound_file.hpp"

#include <cmath>
#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {
// Content with the recipes of one test.
struct Recipes : testing::Test {
    fs::path folder = fs::temp_directory_path() / ("driftmoor-recipes-" + std::to_string(getpid())), out = folder / "out";

    void TearDown() override { fs::remove_all(folder); }

    std::string pack(const std::string& file, const std::string& recipes) {     // the faults
        fs::path written = folder / "sounds" / file;
        fs::create_directories(written.parent_path());
        std::ofstream(written) << recipes;
        testing::internal::CaptureStderr();
        Pack pack{folder, out, folder / "recordings"};
        packSounds(pack);
        std::string faults = testing::internal::GetCapturedStderr();
        for (size_t at; (at = faults.find(written.string() + ":")) != faults.npos;) faults.erase(at, written.string().size() + 1);
        return faults;
    }
    Samples sound(const std::string& name) {
        auto file = soundFile(out, name);
        return file ? readSound(*file).value_or(Samples{}) : Samples{};
    }
};

double loudest(const Samples& sound) {          // dB in the loudest tenth of a second
    size_t window = size_t(sound.rate * sound.channels / 10);
    double sum = 0, most = 0;
    for (size_t i = 0; i < sound.data.size(); ++i) {
        sum += std::pow(sound.data[i] / 32768.0, 2) - (i >= window ? std::pow(sound.data[i - window] / 32768.0, 2) : 0);
        most = std::max(most, sum / double(window));
    }
    return 10 * std::log10(most);
}

double pitch(const Samples& sound, double from, double to) {        // by counting how often it crosses zero upwards
    int times = 0;
    for (size_t i = size_t(from * sound.rate) + 1; i < size_t(to * sound.rate); ++i) times += sound.data[i - 1] < 0 && sound.data[i] >= 0;
    return times / (to - from);
}
}

TEST_F(Recipes, FaultsNameTheirLine) {
    struct Case {
        std::string recipe, fault;
    };
    for (auto& [recipe, fault] : std::vector<Case>{
             {"a: x\n    sine 440\n    nose", "3: \"nose\" is not understood\n"},
             {"a: x\n    sine H4", "2: \"H4\" is no number\n"},
             {"a: x\n    sine 440, low 5", "2: low 5.000000 is out of range\n"},
             {"a: x\n    sine 440 low 500", "2: a comma is missing before \"low\"\n"},
             {"a: x\n    sine 440, low 500 600", "2: a comma is missing before \"600\"\n"},
             {"a\n    sine 440", "1: \": what it is for\" is missing\n"},
             {"a: x\n    softer 6\n    sine 440", "2: \": what it is for\" is missing\n"},
             {"a: x\n    sine 440\na: y\n    sine 880", "3: a is there twice\n"},
             {"../a: x\n    sine 440", "1: \"../a\" is no name\n"},
             {"a: x\n    sine: 1 2", "2: a tune needs a key and a beat\n"},
             {"a: x\n    key A4, beat 1\n    sine: 1 8", "3: \"8\" is no beat of a tune\n"},
             {"a: x\n    somebody \"hello\"", "2: \"somebody\" is not understood\n"},
             {"a: x\n    recorded brook", "2: no recording is called \"brook\"\n"},
             {"a: x\n    sine 440, level -60\n    all, low 20, level -60", ""},
         })
        EXPECT_EQ(pack("Test.txt", recipe), fault) << recipe;
}

TEST_F(Recipes, ATuneIsInTuneAndAsLoudAsItSays) {
    ASSERT_EQ(pack("Test.txt", "scale: from A, with an octave up and down\n"
                               "    softer 6: to hear whether it is\n"
                               "    key A4, beat 0.5\n"
                               "    sine: 1 3 5 1' 1, 6-\n"),
        "");
    auto scale = sound("Sound/Test/scale");
    EXPECT_NEAR(loudest(scale), -26, 0.2);
    double at = 0.1;
    for (double hertz : {440.0, 554.4, 659.3, 880.0, 220.0, 740.0}) {
        EXPECT_NEAR(pitch(scale, at, at + 0.3), hertz, 4);
        at += 0.5;
    }
}

TEST_F(Recipes, WhatGoesRoundHasNoSeam) {
    ASSERT_EQ(pack("Test.txt", "hum: neither pitch nor swelling fit into the loop by themselves\n"
                               "    loop 0.7\n"
                               "    sine 441.3, pulse 3.3, steady\n"
                               "wind: noise\n"
                               "    loop 0.7\n"
                               "    noise, low 200, steady\n"),
        "");
    for (auto* name : {"Sound/Test/hum", "Sound/Test/wind"}) {
        auto data = sound(name).data;
        ASSERT_EQ(data.size(), 33600u) << name;
        int steepest = 0;
        for (size_t i = 1; i < data.size(); ++i) steepest = std::max(steepest, std::abs(data[i] - data[i - 1]));
        EXPECT_LE(std::abs(data.front() - data.back()), steepest) << name;
    }
}

TEST_F(Recipes, RecordingsComeFromPackagesWhoseLicencesGoTogether) {
    auto fetched = [&](const std::string& file, double hertz) {     // it begins after a tenth of a second
        Samples sound{1, 24000, std::vector<short>(24000)};
        for (size_t i = 2400; i < sound.data.size(); ++i) sound.data[i] = short(9000 * std::sin(2 * M_PI * hertz * double(i) / 24000));
        fs::create_directories((folder / "recordings" / file).parent_path());
        writeSound(folder / "recordings" / file, sound);
    };
    fetched("game/low/tone.wav", 300);
    fetched("game/high/tone.wav", 600);
    fetched("other/hum.wav", 100);
    fs::create_directories(folder / "sounds");
    std::ofstream(folder / "sounds/sources.list") << "renamed-game game: GPL 2\nother: CC BY-SA 3.0\n";

    EXPECT_EQ(pack("Test.txt", "a: x\n    recorded low/tone\n    recorded hum\n"),
        "3: other is under CC BY-SA 3.0, game under GPL 2: no sound may be both\n");
    ASSERT_EQ(pack("Test.txt", "a: x\n    recorded low/tone@0.2, pitch 2\nb c: y\n    recorded low/tone high/tone, each, hold 0.3, fade 0.1\n"), "");
    EXPECT_NEAR(sound("Sound/Test/a").seconds(), 0.35, 0.01);
    EXPECT_NEAR(pitch(sound("Sound/Test/a"), 0, 0.3), 600, 5);
    EXPECT_NEAR(sound("Sound/Test/c").seconds(), 0.4, 0.02);
    EXPECT_NEAR(pitch(sound("Sound/Test/c"), 0, 0.3), 600, 5);

    EXPECT_NE(whole(out / "Licences/game.txt").find("GPL 2. These sounds are made from its recordings:\nSound/Test/a\nSound/Test/b"), std::string::npos);

    fs::remove_all(folder / "recordings/other");
    EXPECT_NE(pack("Test.txt", "d: x\n    sine 440\n").find("sources.list:2: other hasn't been fetched"), std::string::npos);
    EXPECT_TRUE(soundFile(out, "Sound/Test/a"));                    // what was there stays
}

TEST_F(Recipes, OnlyWhatHasChangedIsRendered) {
    std::string both = "one: x\n    sine 440\ntwo: y\n    sine 880\n";
    ASSERT_EQ(pack("Test.txt", both), "");
    auto time = [&](const std::string& name) { return fs::last_write_time(out / "Sound/Test" / name); };
    auto one = time("one.wav"), two = time("two.wav");
    ASSERT_EQ(pack("Test.txt", both + "three: z\n    one, at 0.1\n"), "");
    EXPECT_TRUE(time("one.wav") == one && time("two.wav") == two);
    auto three = time("three.wav");
    ASSERT_EQ(pack("Test.txt", "one: x\n    sine 441\nthree: z\n    one, at 0.1\n"), "");
    EXPECT_TRUE(time("one.wav") > one && time("three.wav") > three);        // it plays the first
    EXPECT_FALSE(fs::exists(out / "Sound/Test/two.wav"));
}

TEST_F(Recipes, VoicesSpeakBothLanguages) {
    pack("players/people.txt", "hero: a man\n    voice m3\nheroine: a woman\n    voice f2\n");
    ASSERT_EQ(pack("voices/Test.txt", "    cast B hero, G heroine\n"
                                      "B1 G1: a greeting\n"
                                      "    \"你好\" \"Good evening\"\n"
                                      "B2: a cry\n"
                                      "    \"啊\"\n"),
        "");
    for (auto* name : {"Voice/Test/B1", "Voice/Test/G1", "English/Voice/Test/B1", "English/Voice/Test/G1", "Voice/Test/B2"})
        EXPECT_NEAR(loudest(sound(name)), -20, 1) << name;
    EXPECT_FALSE(soundFile(out, "English/Voice/Test/B2"));
    EXPECT_NE(sound("Voice/Test/B1").data, sound("Voice/Test/G1").data);
}
