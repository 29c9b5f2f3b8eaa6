#include "game/environment.hpp"

#include "core/chance.hpp"
#include "game/feature.hpp"
#include "net/cipher.hpp"
#include "platform/folders.hpp"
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

void goOn(const char* what, auto step) {                // what throws ends alone
    try {
        step();
    } catch (const std::exception& error) {
        LogError(std::string(what) + " ended with: " + error.what());
    }
}
}

GameEnvironment::GameEnvironment(const Options& options)
    : settings(contentFolder(), options.config), prefs(writable(options.home), options.language),
      speech(Localization((options.own.empty() ? options.home : options.own) / "Documents" / "Driftmoor", options.home)),
      practice(firstSignKey(), settings.text("disturbances"), options.home / "practice.json"),
      music((options.own.empty() ? options.home : options.own) / "Music" / "Driftmoor") {
    BeginChance();
    Text::english = prefs.IsUseEnglish;
    updatesFolder() = options.home / "Patch";
    ApplyVoice(Channel::common);
    ApplyVoice(Channel::chat);
    ApplyVolumes();
    ApplyAudioMode();
    ApplyWindow();
    keyboard.escape = [this] {
        StopTextSoundPlay();
        if (!screens.waitingSince()) QuitGame();
    };
    screens.waitingSince = [this] { return session.away ? session.away->since : connection.waitingSince(); };
    Feature feature;
    allFeatures(feature);
    if (!speech.localization.readable)
        Msg({"文本替换文件localization.txt不能完整读取", "The text replacement file localization.txt can't be read completely"});
}

GameEnvironment::~GameEnvironment() {
    routines.clear();
    screens.closeAll();
}

void GameEnvironment::Update(const Input& input) {
    ++clock.ticks;
    http.pump();
    goOn("the connection", [&] { connection.pump(); });
    if (input.paused)
        for (auto& step : paused) goOn("a pause", [&] { step(*input.paused); });
    goOn("a gesture or key", [&] { screens.tick(input); });
    routines.tick();
    goOn("the practice server", [&] { practice.pump(); });
    if (!input.voiceLost.empty())
        Msg(Text{"语音库{0}已停止工作，现在使用其他语音库", "The voice library {0} has stopped working, another one speaks now"}(input.voiceLost));
    captions.tick();
    reader.tick(input);
    music.tick();
    while (!isInBattle && !waiting.empty()) {
        auto step = std::move(waiting.front());
        waiting.pop_front();
        goOn("what waited for the battle's end", step);
    }
    data.tick();
    picture.tick();
}

void afterBattle(std::function<void()> step) { game().waiting.push_back(std::move(step)); }

void Quit() {
    StopTextSoundPlay();
    platform().reader(true);
    platform().quit();
}

void QuitGame() {
    auto* top = screens().Top();
    if (top && (top->name == "Login" || top->name == "Update")) return Quit();
    game().routines.start([]() -> Routine {
        co_await CreateMakeSure({"你确定要退出游戏吗?", "Are you sure you want to exit the game?"});
        Quit();
    }());
}
