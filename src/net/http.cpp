#include "net/http.hpp"

#include "core/settings.hpp"
#include "platform/log.hpp"

#include <nlohmann/json.hpp>

namespace {
constexpr const char* json = "application/json;charset=utf-8";

bool found(const Transfer& transfer) { return transfer.status / 100 == 2; }

Text error(const Transfer& transfer) {
    switch (transfer.fault) {
        case Transfer::none: return found(transfer) ? Text() : Text("HTTP {0}")(transfer.status);
        case Transfer::failed: return {"连接不上服务器", "The server can't be reached"};
        case Transfer::slow: return {"服务器没有及时回答", "The server didn't answer in time"};
        case Transfer::tooLong: return {"服务器的回答过长", "The server's answer is too long"};
        case Transfer::untrusted: return {"服务器的身份无法确认", "The server can't prove who it is"};
        case Transfer::insecure: return {"连接不安全，未发送", "The connection is not secure, nothing was sent"};
    }
    return {};
}

std::map<std::string, std::string> byName(const WebRequest& request) {
    std::map<std::string, std::string> fields;
    for (auto& field : request.fields) fields.emplace(field.name, field.value);
    if (request.kind == WebRequest::whole && request.type != json) fields["body"] = request.body;
    if (request.type != json) return fields;
    auto body = nlohmann::json::parse(request.body);
    for (auto& [name, value] : body.items()) fields[name] = value.is_string() ? value.get<std::string>() : value.dump();
    return fields;
}
}

Answer<Page> Http::get(const std::string& site, const std::string& path, Fields fields, WebTerms terms) {
    return ask(site, path, {WebRequest::get, std::move(fields), std::move(terms)});
}
Answer<Page> Http::post(const std::string& site, const std::string& path, Fields fields, WebTerms terms) {
    return ask(site, path, {WebRequest::form, std::move(fields), std::move(terms)});
}
Answer<Page> Http::upload(const std::string& site, const std::string& path, Fields fields, WebTerms terms) {
    return ask(site, path, {WebRequest::upload, std::move(fields), std::move(terms)});
}
Answer<Page> Http::json(const std::string& site, const std::string& path, std::string body, WebTerms terms) {
    return whole(site, path, std::move(body), ::json, std::move(terms));
}
Answer<Page> Http::whole(const std::string& site, const std::string& path, std::string body, const std::string& type, WebTerms terms) {
    return ask(site, path, {WebRequest::whole, {}, std::move(terms), std::move(body), type});
}

Answer<Page> Http::ask(const std::string& site, const std::string& path, WebRequest request) {
    auto& asked = open.emplace_back(path.substr(0, path.find('?')), std::move(request));
    asked.request.address = address(site, path);
    if (!asked.request.address.empty()) asked.transfer = web.send(asked.request);
    return asked.answer;
}

std::string Http::address(const std::string& site, const std::string& path) const {
    std::string server = settings().text(site);
    return server.empty() || path.empty() ? server : server + (server.ends_with('/') ? "" : "/") + path;
}

void Http::pump() {
    if (open.empty()) return;
    web.pump();
    open.remove_if([this](Asked& asked) { return settled(asked); });
}

bool Http::settled(Asked& asked) {
    if (!asked.answer.awaited()) return true;
    try {
        if (!asked.transfer) asked.transfer = practice(asked);
        auto& [status, type, text, fault, over] = *asked.transfer;
        if (auto& pieces = asked.request.terms.pieces; pieces && !text.empty() && found(*asked.transfer)) {
            pieces(text);
            text.clear();
        }
        if (!over) return false;
        asked.answer.give({status, type, std::move(text), error(*asked.transfer), fault});
    } catch (const std::exception& error) {
        LogError("the request for " + asked.path + " ended with: " + error.what());
        asked.answer.give({.error = {"操作失败", "It failed"}});
    }
    return true;
}

std::shared_ptr<Transfer> Http::practice(const Asked& asked) {
    auto page = pages.find(asked.path);
    if (page == pages.end()) return std::make_shared<Transfer>(Transfer{.status = 404, .over = true});
    auto fields = byName(asked.request);
    return std::make_shared<Transfer>(Transfer{.status = 200, .type = "text/plain", .text = page->second(fields), .over = true});
}

bool Http::awaited() const {
    return std::any_of(open.begin(), open.end(), [](auto& asked) { return asked.transfer; });
}
