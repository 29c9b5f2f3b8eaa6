#pragma once
#include "core/routine.hpp"

#include <cstdlib>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

// What open() hands over: open("Report", player, name) reaches step(u32 player, std::string name). Scripts write 2002|小明.
struct Handed : std::string {
    template <class Number>
        requires std::is_arithmetic_v<Number> || std::is_enum_v<Number>
    operator Number() const {
        return Number(std::atoll(c_str()));
    }
};

namespace handed {
constexpr char gap = '\x1f';                            // nobody types it

inline std::string packed() { return ""; }
template <class Value, class... More> std::string packed(const Value& value, const More&... more) {
    std::string text;
    if constexpr (std::is_convertible_v<Value, std::string>) text = value;
    else text = std::to_string(+std::int64_t(value));
    if constexpr (sizeof...(more) > 0) text += gap + packed(more...);
    return text;
}
std::vector<Handed> parted(const std::string& argument, int count);         // the last one takes what is left

template <std::size_t> using Value = const Handed&;
template <int Most, class Step, class... First> consteval int count() {     // how many values the step takes; −1: it is none for them
    auto fits = []<std::size_t... I>(std::index_sequence<I...>) { return std::is_invocable_v<Step, First..., Value<I>...>; };
    if constexpr (fits(std::make_index_sequence<Most>{})) return Most;
    else if constexpr (Most > 0) return count<Most - 1, Step, First...>();
    else return -1;
}
template <class Step, class... First> constexpr int taken = count<4, Step&, First...>();

// Calls the step with what stands first, then with as many values as it takes. Those of a routine last as long as it runs.
template <class... First> auto over(auto& step, const std::string& argument, First&... first) {
    constexpr int all = taken<decltype(step), First&...>;
    static_assert(all >= 0, "takes up to four numbers and texts");
    auto call = [&](const std::vector<Handed>& values) {
        return [&]<std::size_t... I>(std::index_sequence<I...>) { return step(first..., values[I]...); }(std::make_index_sequence<all>{});
    };
    if constexpr (requires { call({}).tick(); }) return held(call, parted(argument, all));
    else return call(parted(argument, all));
}
}
