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

inline bool fits(const nlohmann::json& value) {                  // 1e300 is no number of anything
    if (value.is_structured()) return std::all_of(value.begin(), value.end(), fits);
    return !value.is_number_float() || std::abs(value.get<double>()) < 1e9;
}

inline void leaveOutNulls(nlohmann::json& value) {              // services write null for what there isn't, as an empty text
    if (!value.is_structured()) return;
    for (auto it = value.begin(); it != value.end();)
        if (it->is_null()) it = value.erase(it);
        else leaveOutNulls(*it++);
}

// Where the page doesn't hold that, it has failed.
template <class T> T fromJson(Page& page) {
    if (!page) return {};
    try {
        auto value = nlohmann::json::parse(page.text);
        if (!fits(value)) throw Malformed("a number that can't be");
        leaveOutNulls(value);
        return value.get<T>();
    } catch (const std::exception&) {
        page.error = {"服务器的回答无法理解", "The server's answer can't be understood"};
        return {};
    }
}
