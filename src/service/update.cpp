#include "core/audio.hpp"
#include "core/date.hpp"
#include "core/digest.hpp"
#include "core/settings.hpp"
#include "core/speech.hpp"
#include "data/game_data.hpp"
#include "game/feature.hpp"
#include "platform/folders.hpp"
#include "platform/log.hpp"
#include "service/content_files.hpp"
#include "ui/dialogs.hpp"

// Newer content, fetched before the game begins. A file takes the place of the old one only once it is whole and right; what
// goes wrong leaves the old ones as they were, and the next start fetches what is still missing.
namespace fs = std::filesystem;

namespace {
struct Failure {
    Text why;                                           // in words for the player
};
const Failure unreadable{
    {"远程文件错误，暂时无法更新，请联系客服", "The update on the server is broken. Please tell customer service"}};

const std::string folder = "driftmoor/Android/";
std::string address(const std::string& name) {
    std::string path = folder + "StreamingAssets";
    for (auto& part : split(name, "/")) path += "/" + escaped(part);
    return path;
}
std::string stamp() { return dated(platform().now(), "%Y%m%d%H%M%S"); }         // so that no cache answers
Text megabytes(i64 size) { return Text("{0:F1}M")(double(size) / 1048576); }

class UpdateLayer : public GameBase {
public:
    static constexpr bool isEntrance = true;
    explicit UpdateLayer(std::string next) : next(std::move(next)) {
        wakes = true;
        elements.Plain([this] { return failed ? message + Text{"，向下退出游戏", ". Down quits the game"} : message; });
        for (auto swipe : {FingerLeft, FingerRight})
            operations[swipe] = [this] { PlayTextSound(Text{"百分之{0}", "{0} percent"}(total ? done * 100 / total : 0)); };
        operations[Back] = [this] { failed ? QuitGame() : PlayTextSound(message); };
    }
    void Init() override {
        PlayAudio(finishSound);
        focus.JumpToLayer(elements, 0, false);
        run(update());
    }

private:
    const std::string next;                             // the screen with which the game begins
    const fs::path fresh = updatesFolder() / ".fresh";  // what is being fetched
    ContentFiles content;
    Text message;
    bool failed = false;                                // then one can only leave: an old client must not meet a new server
    i64 done = 0, total = 0;                            // bytes

    void ShowMsg(const Text& text) { PlayTextSound(message = text); }

    Routine update() {
        Text outcome, fault;
        try {
            outcome = co_await bringAll();
            std::string version = co_await page("driftmoor/Win/SeverVersion.txt", {"获取版本号失败：", "The version number didn't come: "});
            Session::instance().serverversion = u16(wholeNumber(trimmed(version)).value_or(0));
        } catch (const Failure& failure) {
            fault = failure.why;
        } catch (const std::exception& error) {
            LogError(std::string("the update failed: ") + error.what());
            fault = {"更新失败：资源错误，请检查您的存储空间是否足够",
                "The update failed. Is there enough room on the disk?"};
        }
        std::error_code none;
        fs::remove(fresh, none);
        failed = !fault.empty();
        failed ? ShowMsg(fault) : begin(outcome);
    }

    void begin(const Text& outcome) {
        message = {"正在加载…", "Loading..."};
        gameData().open();
        if (!next.empty()) open(next);
        if (next.empty()) leave();
        else if (screens().isOpen(next)) close();
        Msg(outcome);                                   // behind the first words of the game
    }

    RoutineFor<Text> bringAll() {
        ShowMsg({"正在检查更新……", "Checking for updates..."});
        const Text failing{"检查更新失败：", "The check for updates failed: "};
        auto program = split(co_await page(folder + "AndroidVersionInfo.txt", failing), "\n");
        auto version = wholeNumber(trimmed(program[0]));
        auto listed = readList(co_await page(folder + "files.txt", failing));
        if (!version || !listed) throw unreadable;
        bool newer = *version > settings().number("version");
        auto files = co_await content.missing(std::move(*listed));
        if (files.empty() && !newer) co_return Text{"已经是最新版", "Already the latest version"};

        for (auto& file : files) total += file.size;
        co_await agree(files.empty() && program.size() > 1 ? std::atoll(program[1].c_str()) : total, !files.empty(), newer);
        if (files.empty()) co_return Text();
        ShowMsg(Text{"正在下载更新，共{0}", "Downloading {0}"}(megabytes(total)));
        for (auto& file : files) co_await bring(file);
        co_return Text{"更新完成", "Update complete"};
    }

    RoutineFor<std::string> page(std::string path, Text failing) {
        auto page = co_await http().get("updates", path, {{"v", stamp()}});
        if (!page) throw Failure{failing + page.error};
        co_return page.text;
    }

    // The program itself is never fetched, let alone run: its page opens in the browser.
    static Routine agree(i64 size, bool files, bool newer) {
        std::vector<Option> options{{files ? Text{"在线更新", "Online Update"} : Text{"继续游戏", "Go on playing"}}};
        if (newer)
            options.push_back({{"下载更新包（无法使用在线更新进行安装时可点击此选项通过浏览器下载更新包手动安装）",
                "Download it with the browser, if the update fails"}});
        options.push_back({{"退出", "Quit"}});
        Text question = Text{"本次更新内容大小为{0}，您确定要继续更新吗？", "The update is {0}. Go on?"}(
            megabytes(size));
        for (int choice; (choice = co_await CreateMakeSelect(question, options, true));) {
            if (choice == int(options.size()) - 1) {
                QuitGame();
                co_await never();
            }
            OpenAddress(http().address("updates", folder + "DriftmoorUpdate.apk?v=" + stamp()));
            if (!files) co_return;
        }
    }

    Routine bring(ContentFile file) {
        fs::create_directories(fresh.parent_path());
        std::ofstream out(fresh, std::ios::binary);
        Md5 digest;
        auto take = [&](std::string_view piece) {
            if (!out.write(piece.data(), i64(piece.size()))) throw std::runtime_error(fresh.string() + " can't be written");
            digest.add(piece);
            done += i64(piece.size());
        };
        auto page = co_await http().get("updates", address(file.name), {{"v", stamp()}}, {.bytes = size_t(file.size), .pieces = take});
        out.close();
        if (!out) throw std::runtime_error(fresh.string() + " can't be written");
        if (!page && page.fault != Transfer::tooLong) throw Failure{Text{"更新失败：", "Update failed: "} + page.error};
        if (std::string found = digest.digits(); page.fault == Transfer::tooLong || found != file.digest) {
            LogError("ResourceError: " + file.name + " signMd5: " + file.digest + " calcMd5: " + found);
            throw Failure{{"更新失败：资源不匹配，请稍后再试", "The update failed: its files don't fit together. Try again later"}};
        }
        content.put(file, fresh);
    }
};
}

void updates(Feature& f) {
    f.screen<UpdateLayer>("Update");
    f.page(folder + "AndroidVersionInfo.txt", [](auto&) { return "0"; });
    f.page(folder + "files.txt", [](auto&) { return ""; });
    f.page("driftmoor/Win/SeverVersion.txt", [](auto&) { return "1"; });
}
