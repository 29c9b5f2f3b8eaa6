#include "game/environment.hpp"

#include "core/audio.hpp"
#include "game/feature.hpp"
#include "platform/log.hpp"
#include "ui/dialogs.hpp"

namespace {
std::filesystem::path writable(const std::filesystem::path& home) {
    std::error_code failed;
    std::filesystem::create_directories(home, failed);
    try {
        writeWhole(home / ".writable", "");
        std::filesystem::remove(home / ".writable");
    } catch (const std::exception&) {
        throw std::runtime_error("The home folder " + home.string() + " can't be written.");
    }
    return home;
}
}

GameEnvironment::GameEnvironment(const Options& options)
    : settings(options.config), prefs(writable(options.home), options.language), data(options.home / "Patch") {
    Text::english = prefs.IsUseEnglish;
    ApplyVolumes();
    keyboard.escape = [] {
        StopTextSoundPlay();
        QuitGame();
    };
    Feature feature;
    allFeatures(feature);
}

GameEnvironment::~GameEnvironment() {
    routines.clear();
    screens.closeAll();
}

void GameEnvironment::Update(const Input& input) {
    ++clock.ticks;
    http.pump();
    try {
        screens.tick(input);
    } catch (const std::exception& error) {
        LogError(std::string("a gesture or key ended with: ") + error.what());
    }
    routines.tick();
    while (!isInBattle && !waiting.empty()) {
        auto step = std::move(waiting.front());
        waiting.pop_front();
        step();
    }
    data.tick();
}

void afterBattle(std::function<void()> step) { game().waiting.push_back(std::move(step)); }

void QuitGame() {
    auto quit = [](bool asks) -> Routine {
        if (asks) co_await CreateMakeSure({"你确定要退出游戏吗?", "Are you sure you want to exit the game?"});
        StopTextSoundPlay();
        platform().quit();
    };
    game().routines.start(quit(!screens().find("Login")));
}
