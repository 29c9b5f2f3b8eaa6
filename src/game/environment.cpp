#include "game/environment.hpp"

#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "game/feature.hpp"
#include "net/cipher.hpp"
#include "platform/folders.hpp"
#include "platform/log.hpp"
#include "ui/dialogs.hpp"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace {
constexpr const char* practiceFile = "practice.json";

std::filesystem::path writable(const std::filesystem::path& home) {
    std::error_code failed;
    std::filesystem::create_directories(home, failed);
    try {
        writeWhole(home / ".writable", "");
        std::filesystem::remove(home / ".writable");
    } catch (const std::exception&) {
        throw CannotBegin("The home folder " + home.string() + " can't be written.",
            {"游戏的文件夹写不进去，游戏无法开始。请检查磁盘空间和权限",
                "The game's folder can't be written, so the game can't begin. Check the free space and your permissions"});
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

GameEnvironment::Claim::Claim(const std::filesystem::path& home) : file(openat(AT_FDCWD, (home / ".lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600)) {
    if (file < 0 || !flock(file, LOCK_EX | LOCK_NB) || errno != EWOULDBLOCK) return;
    close(file);
    throw CannotBegin("The game runs already with the home folder " + home.string() + ".",
        {"游戏已经在运行。请切换到它的窗口，或者先关掉它", "The game is already running. Switch to its window, or close it first"});
}
GameEnvironment::Claim::~Claim() { close(file); }

GameEnvironment::GameEnvironment(const Options& options)
    : settings(contentFolder(), options.config), claim(writable(options.home)), prefs(options.home, options.language),
      speech(Localization((options.own.empty() ? options.home : options.own) / "Documents" / "Driftmoor", options.home)), conductor(std::make_unique<Conductor>()),
      practice(firstSignKey(), settings.text("disturbances"), options.home / practiceFile),
      music((options.own.empty() ? options.home : options.own) / "Music" / "Driftmoor") {
    BeginChance();
    Text::english = prefs.IsUseEnglish;
    homeFolder() = options.home;
    updatesFolder() = options.home / "Patch";
    ApplyVoice(Channel::common);
    ApplyVoice(Channel::chat);
    ApplyVolumes();
    ApplyAudioMode();
    ApplyWindow();
    keyboard.escape = [this] {
        if (auto* top = screens.Listener(); top && top->asks) return top->Operate(Back);
        StopTextSoundPlay();
        if (!screens.waitingSince()) QuitGame();
    };
    screens.waitingSince = [this] { return session.away ? session.away->since : waited ? waited : connection.waitingSince(); };
    connection.acted = [this] { return screens.acted; };
    conductor->ears = [this] {
        auto* top = screens.Top();
        bool isBusy = IsPlayStory() || isInBattle, isAsked = top && top->asks;
        Saying admits = isBusy ? Saying::where : isAsked ? Saying::hint : typing ? Saying::chat : Saying::news;
        return Conductor::Ears{top ? top->number : 0, admits, screens.waitingSince().has_value()};
    };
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
    if (!clock.ticks++) practice.load(homeFolder() / practiceFile);             // a year of it would delay the first word
    http.pump();
    waited = connection.waitingSince();
    goOn("the connection", [&] { connection.pump(); });
    if (input.paused)
        for (auto& step : paused) goOn("a pause", [&] { step(*input.paused); });
    goOn("a gesture or key", [&] { screens.tick(input); });
    waited.reset();
    if (input.closed) QuitGame();
    routines.tick();
    goOn("the practice server", [&] { practice.pump(); });
    if (input.paused == true) practice.write();         // the system may end it at any time from now on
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
    watchDisk();
    conductor->tick();
    picture.tick();
}

void GameEnvironment::watchDisk() {
    for (auto& [name, hasEarlier] : std::exchange(SetAside(), {}))
        Msg(Text{"{0}读不出来，文件已损坏。原来的文件留着，这里{1}", "{0} can't be read: the file is damaged. It is kept, and you {1}"}(
            name == "practice" ? Text{"练习世界的存档", "What the practice world has kept"}
            : name == "prefs"  ? Text{"你的设置", "Your settings"}
                               : Text{"私聊记录", "Your private talks"},
            hasEarlier ? Text{"用前一次保存的", "go on with the save before it"} : Text{"从头开始", "start anew here"}));
    bool now = prefs.store.isSaved && practice.isSaved;
    if (std::exchange(isSaved, now) && !now)
        Msg({"磁盘写不进去，现在的进度没有保存", "The disk can't be written: what you do now isn't being saved"});
}

void afterBattle(std::function<void()> step) {
    game().waiting.push_back([step = std::move(step), isLate = Late::is] {
        Late late(isLate);
        step();
    });
}

void Quit() {
    StopTextSoundPlay();
    platform().reader(true);
    platform().quit();
}

void QuitGame() {
    auto* top = screens().Top();
    practice().write();
    bool isSaved = prefs().store.isSaved && practice().isSaved, isAsked = top && top->name == "QuitGame";
    bool atOnce = top && isSaved && (top->name == "Login" || top->name == "Update");
    if (!top || atOnce || isAsked || screens().waitingSince()) return Quit();
    game().routines.start([](bool isSaved) -> Routine {
        auto agreed = CreateMakeSure(isSaved ? Text{"你确定要退出游戏吗?", "Quit the game?"}
                                             : Text{"磁盘写不进去，最近的进度没有保存。仍然退出吗？",
                                                   "The disk can't be written, so your latest progress isn't saved. Exit all the same?"});
        screens().Top()->name = "QuitGame";
        co_await agreed;
        Quit();
    }(isSaved));
}
