#include "account/service.hpp"

#include "core/speech.hpp"
#include "game/feature.hpp"

#include <nlohmann/json.hpp>

Routine AskAccounts(std::string path, Http::Fields fields) {
    auto page = co_await http().post("web", path, std::move(fields), {.secret = true});
    Text fault = page.error;
    if (page) {
        auto answer = nlohmann::json::parse(page.text, nullptr, false);
        bool known = answer.is_object() && answer.contains("code") && answer["code"].is_number();
        if (known && answer["code"] == 0) co_return;
        if (known && answer.contains("error") && answer["error"].is_string()) fault = answer["error"].get<std::string>();
        if (fault.zh.empty()) fault = {"操作失败", "Operation failed"};
    }
    Msg(fault);
    co_await Until{[] { return Ready::never; }};
}

void answerAccounts(Feature& f, const std::string& path, std::function<void(std::map<std::string, std::string>& fields)> step) {
    f.page(path, [step = std::move(step)](auto& fields) {
        nlohmann::json answer{{"code", 0}, {"error", ""}};
        try {
            step(fields);
        } catch (const Refusal& no) {
            answer = {{"code", no.code}, {"error", no.why.str()}};
        }
        return answer.dump();
    });
}
