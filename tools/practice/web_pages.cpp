#include "web_pages.hpp"

#include "core/text.hpp"
#include "net/http.hpp"
#include "net/message.hpp"

#include <nlohmann/json.hpp>

namespace {
constexpr size_t longest = 1 << 20;
constexpr double patience = 10;                         // seconds, for a whole request

using Named = std::map<std::string, std::string>;

void readForm(const std::string& form, Named& fields) {
    for (auto& part : split(form, "&")) {
        size_t sign = std::min(part.find('='), part.size());
        if (!part.empty()) fields[formUnescaped(part.substr(0, sign))] = formUnescaped(part.substr(std::min(sign + 1, part.size())));
    }
}

void readJson(const std::string& text, Named& fields) {
    auto all = nlohmann::json::parse(text, nullptr, false);
    if (!all.is_object()) return;
    for (auto& [name, value] : all.items()) fields[name] = value.is_string() ? value.get<std::string>() : value.dump();
}

std::string answer(int status, const std::string& text) {
    return "HTTP/1.1 " + std::to_string(status) + " Answer\r\nConnection: close\r\nContent-Type: text/plain\r\nContent-Length: " +
           std::to_string(text.size()) + "\r\n\r\n" + text;
}

std::string answered(const std::string& head, const std::string& body) {
    auto words = split(head.substr(0, head.find("\r\n")), " ");            // "POST /page?name=value HTTP/1.1"
    if (words.size() < 3 || !words[1].starts_with('/')) return answer(400, "");
    size_t question = std::min(words[1].find('?'), words[1].size());
    auto page = http().pages.find(words[1].substr(1, question - 1));
    if (page == http().pages.end()) return answer(404, "");
    Named fields;
    readForm(words[1].substr(std::min(question + 1, words[1].size())), fields);
    body.starts_with('{') ? readJson(body, fields) : readForm(body, fields);
    return answer(200, page->second(fields));
}
}

void WebPages::pump() {
    while (auto line = listener.accept()) visitors.push_back({std::move(line)});
    visitors.remove_if(serve);
}

bool WebPages::serve(Visitor& visitor) {
    if (visitor.line->receive(visitor.asked) != Loss::none || gameTime() > visitor.since + patience || visitor.asked.size() > longest) return true;
    std::string text(visitor.asked.begin(), visitor.asked.end());
    size_t end = text.find("\r\n\r\n");
    if (end == text.npos) return false;
    std::string head = text.substr(0, end), body = text.substr(end + 4);
    size_t length = lower(head).find("\r\ncontent-length: ");
    if (length != head.npos && body.size() < size_t(std::max(0, std::atoi(head.c_str() + length + 18)))) return false;
    std::string reply = answered(head, body);
    visitor.line->send({reinterpret_cast<const u8*>(reply.data()), reply.size()});
    visitor.line->finish();                             // over once the other side has closed as well
    visitor.asked.clear();
    return false;
}
