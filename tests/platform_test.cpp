#include "platform/sound_file.hpp"
#include "platform/transcript.hpp"

#include <fstream>
#include <gtest/gtest.h>
#include <sstream>
#include <unistd.h>

TEST(Transcript, WallClockRunsWithVirtualTime) {
    std::ostringstream out;
    Transcript transcript(out);
    transcript.tick(5);
    transcript.clock(*instant("2030-03-01T00:30:10+08:00"));
    transcript.tick(65);
    EXPECT_EQ(transcript.now(), *instant("2030-02-28T16:31:10Z"));
    EXPECT_EQ(*instant("2030-01-01T00:00-01:30"), *instant("2030-01-01T01:30Z"));
    for (auto* wrong : {"", "2030-03-01", "2030-02-29T10:00Z", "2030-03-01T24:00Z", "2030-03-01T10:00", "2030-03-01T10:00Z "})
        EXPECT_FALSE(instant(wrong)) << wrong;
}

TEST(SoundFile, NamesStayInTheirFolder) {
    auto folder = std::filesystem::temp_directory_path() / ("driftmoor-sounds-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder / "inside/Sound");
    ASSERT_TRUE(writeSound(folder / "secret.wav", {.data = {1, 2, 3}}));
    ASSERT_TRUE(writeSound(folder / "inside/Sound/edge.wav", {.data = std::vector<short>(24000)}));
    std::ofstream(folder / "inside/Sound/broken.ogg") << "OggS, but no more";

    EXPECT_EQ(soundLength(*soundFile(folder / "inside", "Sound/edge")), 0.5);
    for (auto& name :
        {std::string("../secret"), std::string("Sound/../../secret"), (folder / "secret").string(), std::string("Sound"), std::string()})
        EXPECT_FALSE(soundFile(folder / "inside", name)) << name;
    EXPECT_FALSE(readSound(*soundFile(folder / "inside", "Sound/broken")));
    std::filesystem::remove_all(folder);
}
