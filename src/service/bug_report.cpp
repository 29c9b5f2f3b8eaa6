#include "core/date.hpp"
#include "core/settings.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "platform/log.hpp"
#include "player.hpp"

#include <numeric>

// What goes wrong in the client, told to its makers: the setting error_report says how.
namespace {
constexpr size_t remembered = 10;                       // reports; none of them is made again
const Text found{"发现游戏异常，异常信息已复制到剪切板，请粘贴发送给客服",
    "Something went wrong in the game. The details are on the clipboard: please send them to customer service"};

// The player hears and sends them: everything so far.
void tell(const std::string& errors) {
    std::string report = errors + dated(platform().now(), "%m%d %H:%M:%S");
    bool copied = platform().copy(report);
    PlayTextSound(report);
    if (!copied) return;
    PlayTextSound(found);
    Msg(found, false);
}

Routine upload(std::string errors) {
    std::string stamp = dated(platform().now(), "%m%d%H%M%S_") + std::to_string(i64(gameTime() * 1000));
    Text title = Text("BugReport_{0}_{1}_{2}_{3}_{4}_{5}")(
        home().Account, home().RoleId, home().RoleName, stamp, "Linux", settings().number("version"));
    co_await http().upload("web", "game/ClientLog/upload",
        {{"appId", "driftmoor"}, {"appKey", settings().text("upload_key")}, {"title", title.zh}, {"textContent", errors}},
        {.seconds = 120, .secret = true});
}

// What goes wrong in one tick is one report.
Routine BugReport(bool sends) {
    newErrors();                                        // those of an earlier game
    for (std::deque<std::string> reports;; co_await wait(0.01)) {
        std::string errors;
        for (auto& error : newErrors()) errors += error + "\n";
        if (errors.empty() || std::ranges::count(reports, errors)) continue;
        reports.push_back(errors);
        if (reports.size() > remembered) reports.pop_front();
        if (sends) game().routines.start(upload(errors));
        else tell(std::accumulate(reports.begin(), reports.end(), std::string()));
    }
}
}

void bugReports(Feature& f) {
    std::string how = settings().text("error_report", "none");
    if (how != "none") game().routines.start(BugReport(how == "http"));
    f.page("game/ClientLog/upload", [](auto&) { return R"({"Success":true,"Message":"","Id":1})"; });
}
