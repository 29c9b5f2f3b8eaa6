#include "core/prefs.hpp"

#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

TEST(Store, ADamagedFileIsSetAsideAndTheNextChangeIsKept) {
    auto home = std::filesystem::temp_directory_path() / ("driftmoor-damaged-" + std::to_string(getpid()));
    std::filesystem::create_directories(home);
    std::ofstream(home / "prefs.json") << "{ \"IsPetFollow\": 1, ";
    {
        GamePrefs prefs(home, GamePrefs::System::chinese);
        EXPECT_FALSE(prefs.IsPetFollow);
        EXPECT_TRUE(std::filesystem::exists(home / "prefs.json.damaged"));
        prefs.TouchTime = 0.45f;
    }
    std::string kept(std::istreambuf_iterator<char>(std::ifstream(home / "prefs.json").rdbuf()), {});
    EXPECT_NE(kept.find("\"TouchTime\": 0.45\n"), std::string::npos) << kept;
    EXPECT_FLOAT_EQ(GamePrefs(home, GamePrefs::System::chinese).TouchTime, 0.45f);
    std::filesystem::remove_all(home);
}
