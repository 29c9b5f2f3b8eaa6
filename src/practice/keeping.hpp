#pragma once
#include "core/records.hpp"
#include "core/text.hpp"
#include "net/wire.hpp"

#include <nlohmann/json_fwd.hpp>

#include <functional>
#include <map>
#include <optional>
#include <ranges>

struct Secret {                                         // a text that is kept enciphered
    std::string text = {};
    std::string locked = {};                            // as it was kept, where this machine has lost its key
};

// A place in the file that keeps the practice world: it is written, or read into what stands in memory. What isn't there, or
// doesn't fit any more, stays as it is.
class Shelf {
public:
    const bool isRead;
    const bool isModel;                                 // what a file can hold is written: one row in each list
    Shelf(bool isRead, nlohmann::json* at, bool isModel = false) : isRead(isRead), isModel(isModel), at(at) {}

    void operator()(bool& value);
    void operator()(i64& value);
    void operator()(double& value);
    void operator()(std::string& value);
    void operator()(Secret& value);
    bool isEmpty() const;
    Shelf operator[](const std::string& name) const;
    Shelf member(std::string_view record, std::string_view name) const;         // also under its former name
    std::vector<Shelf> rows(std::size_t count) const;   // so many are written; read are those that are there
    bool isList() const;

private:
    nlohmann::json* at;                                 // none: there is nothing to read
};

namespace keeping_detail {
// A struct's members, by the names they have in its declaration: the compiler writes them into the name of a function.
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wundefined-var-template"
#pragma clang diagnostic ignored "-Wundefined-internal"
template <class T> struct Model {
    T value;
};
template <class T> extern const Model<T> model;         // never made, only pointed at
template <const void* member> consteval std::string_view nameOf() {
    std::string_view name = __PRETTY_FUNCTION__;        // "… [member = &model.value.level]"
    name.remove_suffix(1);
    return name.substr(name.find_last_of(".:") + 1);
}
template <class T> consteval std::string_view nameOf() {
    std::string_view name = __PRETTY_FUNCTION__;        // "… [T = (anonymous namespace)::Errands]"
    name.remove_suffix(1);
    return name.substr(name.find_last_of(" :") + 1);
}
template <class T> constexpr auto pointers = spread(model<T>.value, [](auto&... members) { return std::array<const void*, sizeof...(members)>{&members...}; });
template <class T> constexpr auto names = []<std::size_t... I>(std::index_sequence<I...>) {
    return std::array<std::string_view, sizeof...(I)>{nameOf<pointers<T>[I]>()...};
}(std::make_index_sequence<pointers<T>.size()>());
#pragma clang diagnostic pop

template <class T> constexpr bool isNumber = std::is_arithmetic_v<T> || std::is_enum_v<T>;
template <class T> constexpr bool isOptional = false;
template <class T> constexpr bool isOptional<std::optional<T>> = true;
template <class T> constexpr bool isPair = false;
template <class A, class B> constexpr bool isPair<std::pair<A, B>> = true;
template <class T> constexpr bool isTime = requires(const T& time) { time.time_since_epoch(); };
template <class T> constexpr bool isDuration = requires(const T& time) { time.count(); };
template <class T> constexpr bool isDay = std::is_same_v<T, std::chrono::year_month_day>;
template <class T>
constexpr bool isPlain = isNumber<T> || isOptional<T> || isPair<T> || isTime<T> || isDuration<T> || isDay<T> ||
                         std::is_same_v<T, Text> || std::ranges::range<T> || std::is_aggregate_v<T>;
// What belongs to the moment: pointers, functions, and what keeps itself.
template <class T>
constexpr bool isMomentary = std::is_pointer_v<T> || requires(const T& t) { t.lock(); } || requires(const T& t) { t.get(); } ||
                             requires(const T& t) { t.target_type(); } || std::is_same_v<T, Records>;

template <class T> struct RowOf {
    using Type = typename T::value_type;
};
template <class T>
    requires requires { typename T::mapped_type; }
struct RowOf<T> {
    using Type = std::pair<typename T::key_type, typename T::mapped_type>;
};

template <class Plain> void keepAs(Shelf shelf, auto value, auto set) {
    Plain plain(value);
    shelf(plain);
    if (shelf.isRead) set(plain);
}
}

// Writes a value, or reads it. Of a struct every member is kept under its name, but for pointers, functions and the like, which
// belong to the moment.
template <class T> void keep(Shelf shelf, T& value) {
    using namespace keeping_detail;
    if constexpr (std::is_const_v<T>) keep(shelf, const_cast<std::remove_const_t<T>&>(value));
    else if constexpr (requires { shelf(value); }) shelf(value);
    else if constexpr (std::is_floating_point_v<T>) keepAs<double>(shelf, value, [&](double read) { value = T(read); });
    else if constexpr (isNumber<T>) keepAs<i64>(shelf, i64(value), [&](i64 read) { value = T(read); });
    else if constexpr (isDuration<T>) keepAs<i64>(shelf, value.count(), [&](i64 read) { value = T(read); });
    else if constexpr (isTime<T>)
        keepAs<i64>(shelf, value.time_since_epoch().count(), [&](i64 read) {
            value = std::chrono::time_point<typename T::clock, typename T::duration>(typename T::duration(read));
        });
    else if constexpr (isDay<T>) {
        std::chrono::sys_days day = value;
        keep(shelf, day);
        value = day;
    } else if constexpr (std::is_same_v<T, Text>) {
        if (auto rows = shelf.rows(2); rows.size() == 2) keep(rows[0], value.zh), keep(rows[1], value.en);
        else if (std::string before; shelf(before), !before.empty()) value = before;           // it was kept in one language only
    } else if constexpr (isOptional<T>) {
        if (shelf.isModel || (shelf.isRead && !shelf.isEmpty())) value.emplace();
        if (value) keep(shelf, *value);
    } else if constexpr (isPair<T>) {
        if (auto rows = shelf.rows(2); rows.size() == 2) keep(rows[0], value.first), keep(rows[1], value.second);
    } else if constexpr (requires { std::tuple_size<T>::value; }) {            // an array of a fixed size
        auto rows = shelf.rows(value.size());
        for (std::size_t i = 0; i < std::min(value.size(), rows.size()); ++i) keep(rows[i], value[i]);
    } else if constexpr (std::ranges::range<T>) {
        auto rows = shelf.rows(shelf.isModel ? 1 : value.size());
        auto row = rows.begin();
        if (typename RowOf<T>::Type one{}; shelf.isModel) keep(*row, one);
        else if (!shelf.isRead)
            for (const typename T::value_type& each : value) keep(*row++, each);
        else if (shelf.isList())
            for (value.clear(); row != rows.end(); ++row) {
                typename RowOf<T>::Type read{};
                keep(*row, read);
                value.insert(value.end(), std::move(read));
            }
    } else {
        auto name = names<T>.begin();
        auto each = [&]<class M>(M& member) {
            static_assert(isPlain<M> || isMomentary<M>, "a member of this type can't be kept");
            if constexpr (isPlain<M>) keep(shelf.member(nameOf<T>(), *name), member);
            ++name;
        };
        spread(value, [&](auto&... members) { (each(members), ...); });
        if constexpr (requires { value.keepRecords(shelf); }) value.keepRecords(shelf);
    }
}
