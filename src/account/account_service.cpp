#include "account/account_service.hpp"

#include "account/login_layer.hpp"
#include "core/settings.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "net/json_page.hpp"
#include "player.hpp"

namespace {
struct Outcome {
    int code = lastRefusal;                             // 0: done
    std::string error;
};
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Outcome, code, error)
}

bool HasAccounts() {
    auto* login = screens().GetSceneLayerController<LoginLayer>();
    std::string server = login ? login->address() : home().SOCKET_URL.empty() ? net().address : home().SOCKET_URL;
    return server.starts_with("practice:") || !settings().text("web").empty();
}
void noAccounts() {
    Msg({"这个服务器不能在游戏里注册账号或重设密码，请到提供它的网站办理",
        "This server's accounts and passwords can't be made or reset in the game. Ask whoever runs it"});
}

Routine AskAccounts(std::string path, Http::Fields fields) {
    if (!HasAccounts()) {
        noAccounts();
        co_await never();
    }
    auto page = co_await http().post("web", path, std::move(fields), {.secret = true});
    auto outcome = fromJson<Outcome>(page);
    if (!page) co_await Refuse(page.fault == Transfer::insecure ? page.error : Text{"网络连接失败", "The connection failed"});
    if (outcome.code) co_await Refuse(outcome.error.empty() ? Text{"操作失败", "It failed"} : Text(outcome.error));
}

void answerAccounts(Feature& f, const std::string& path, std::function<void(std::map<std::string, std::string>& fields)> step) {
    f.page(path, [step = std::move(step)](auto& fields) {
        Outcome outcome{0, ""};
        try {
            step(fields);
        } catch (const Refusal& no) {
            outcome = {no.code, no.why.str()};
        }
        return nlohmann::json(outcome).dump();
    });
}
