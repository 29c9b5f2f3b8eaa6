#include "practice/kept.hpp"

#include "core/prefs.hpp"
#include "platform/log.hpp"

#include <nlohmann/json.hpp>

using nlohmann::json;

// A struct's members, by the names they have in its declaration: the compiler writes them into the name of a function.
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wundefined-var-template"
namespace kept_detail {
template <class T> struct Model {
    T value;
};
template <class T> extern const Model<T> model;         // never made, only pointed at
template <class P> struct Pointer {
    P to;
};
template <class P> Pointer(P) -> Pointer<P>;
template <Pointer member> consteval std::string_view nameOf() {
    std::string_view name = __PRETTY_FUNCTION__;        // "… [member = Pointer<const int *>{&model.value.level}]"
    name.remove_suffix(2);
    return name.substr(name.rfind('.') + 1);
}
}

namespace {
void eachMember(auto& record, auto step) {              // step(name, member)
    using namespace kept_detail;
    using T = std::remove_const_t<std::remove_reference_t<decltype(record)>>;
    auto all = members(record);
    [&]<std::size_t... I>(std::index_sequence<I...>) {
        (step(std::string(nameOf<Pointer{&std::get<I>(members(model<T>.value))}>()), std::get<I>(all)), ...);
    }(std::make_index_sequence<std::tuple_size_v<decltype(all)>>());
}
#pragma clang diagnostic pop

template <class T> constexpr bool isNumber = std::is_arithmetic_v<T> || std::is_enum_v<T>;
template <class T> constexpr bool isOptional = false;
template <class T> constexpr bool isOptional<std::optional<T>> = true;
template <class T> constexpr bool isPair = false;
template <class A, class B> constexpr bool isPair<std::pair<A, B>> = true;
template <class T> constexpr bool isTime = requires(const T& time) { time.time_since_epoch(); };
template <class T>
constexpr bool isPlain = isNumber<T> || isOptional<T> || isPair<T> || isTime<T> || std::ranges::range<T> || std::is_aggregate_v<T>;

const std::string purpose = "practice";                 // of what is enciphered here

template <class T> json kept(const T& value) {
    if constexpr (std::is_same_v<T, Secret>) return prefs().secrets.sealed(purpose, value.text);
    else if constexpr (std::is_same_v<T, std::string>) return value;
    else if constexpr (std::is_enum_v<T>) return std::underlying_type_t<T>(value);
    else if constexpr (isNumber<T>) return value;
    else if constexpr (isTime<T>) return value.time_since_epoch().count();
    else if constexpr (isOptional<T>) return value ? kept(*value) : json();
    else if constexpr (isPair<T>) return json::array({kept(value.first), kept(value.second)});
    else if constexpr (std::ranges::range<T>) {
        json all = json::array();
        for (const typename T::value_type& each : value) all.push_back(kept(each));
        return all;
    } else {
        json all = json::object();
        eachMember(value, [&]<class M>(const std::string& name, const M& member) {
            if constexpr (isPlain<M>) all[name] = kept(member);
        });
        return all;
    }
}

// What doesn't fit any more stays as it is.
template <class T> void restore(T& value, const json& from) {
    if constexpr (std::is_same_v<T, Secret>) value.text = from.is_string() ? prefs().secrets.opened(purpose, from.get<std::string>()) : "";
    else if constexpr (std::is_same_v<T, std::string>) {
        if (from.is_string()) value = from.get<std::string>();
    } else if constexpr (isNumber<T>) {
        if (from.is_boolean()) value = T(from.get<bool>());
        else if (from.is_number_integer()) value = T(from.get<i64>());
        else if (from.is_number() && std::is_floating_point_v<T>) value = T(from.get<double>());
    } else if constexpr (isTime<T>) {
        if (from.is_number()) value = T(typename T::duration(from.get<i64>()));
    } else if constexpr (isOptional<T>) {
        if (!from.is_null()) restore(value.emplace(), from);
    } else if constexpr (isPair<T>) {
        if (from.is_array() && from.size() == 2) restore(value.first, from[0]), restore(value.second, from[1]);
    } else if constexpr (requires { std::tuple_size<T>::value; }) {            // an array of a fixed size
        for (std::size_t i = 0; from.is_array() && i < std::min(value.size(), from.size()); ++i) restore(value[i], from[i]);
    } else if constexpr (std::ranges::range<T>) {
        if (!from.is_array()) return;
        value.clear();
        for (auto& each : from) {
            if constexpr (requires { typename T::mapped_type; }) {
                std::pair<typename T::key_type, typename T::mapped_type> row;
                restore(row, each);
                value.insert(std::move(row));
            } else {
                typename T::value_type row{};
                restore(row, each);
                value.insert(value.end(), std::move(row));
            }
        }
    } else if (from.is_object())
        eachMember(value, [&]<class M>(const std::string& name, M& member) {
            if constexpr (isPlain<M>)
                if (auto found = from.find(name); found != from.end()) restore(member, *found);
        });
}
}

void Kept::load(const std::filesystem::path& file) {
    json all = readObject(file);
    restore(accounts, all["accounts"]);
    restore(roles, all["roles"]);
}

void Kept::save(const std::filesystem::path& file) const {
    json owned = json::array();
    for (auto& role : roles)
        if (role.second.account) owned.push_back(kept(role));
    json all{{"accounts", kept(accounts)}, {"roles", std::move(owned)}};
    try {
        writeWhole(file, all.dump(1, ' ', false, json::error_handler_t::replace) + "\n", forOwner);
    } catch (const std::exception& error) {
        LogError(error.what());
    }
}
