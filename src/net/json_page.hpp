#pragma once
#include "net/http.hpp"
#include "net/wire.hpp"

#include <nlohmann/json.hpp>

// What a web service answers in JSON. Its records name their members as the service does:
//     struct Done { int code; };
//     NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Done, code)
// For source files only, since this header takes a second to compile.
inline void from_json(const nlohmann::json& json, Ticks& time) { time = wire_detail::fromTicks(json.get<i64>()); }
inline void to_json(nlohmann::json& json, const Ticks& time) { json = wire_detail::asTicks(time); }

// Where the page doesn't hold that, it has failed.
template <class T> T fromJson(Page& page) {
    if (!page) return {};
    try {
        return nlohmann::json::parse(page.text).get<T>();
    } catch (const nlohmann::json::exception&) {
        page.error = {"服务器的回答无法理解", "The server's answer can't be understood"};
        return {};
    }
}
