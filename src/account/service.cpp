#include "account/service.hpp"

#include "core/speech.hpp"
#include "game/feature.hpp"
#include "net/json_page.hpp"

namespace {
struct Outcome {
    int code = lastRefusal;                             // 0: done
    std::string error;
};
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Outcome, code, error)
}

Routine AskAccounts(std::string path, Http::Fields fields) {
    auto page = co_await http().post("web", path, std::move(fields), {.secret = true});
    auto outcome = fromJson<Outcome>(page);
    if (!page) co_await Refuse(page.error);
    if (outcome.code) co_await Refuse(outcome.error.empty() ? Text{"操作失败", "Operation failed"} : Text(outcome.error));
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
