#pragma once
#include "net/wire.hpp"

#include <ranges>

// Plain structs in the format of protocol buffers, for files and for other players. What a field's number is stands in a function
//     void fields(auto& io, RolePack& role) { io(1, role.posId, 2, role.name); }
// which writes and reads. Zeros and empty texts are left out unless that says io.always(…), unknown fields are passed over.
template <class T> std::string recordOf(T value);
template <class T> T fromRecord(std::string_view record);          // throws Malformed
Bytes gzipped(std::string_view bytes);

namespace record_detail {
template <class T> constexpr bool isNumber = std::is_arithmetic_v<T> || std::is_enum_v<T>;

struct Writer {
    std::string bytes;
    bool keepsZeros = false;
    void always(auto&&... all) {
        keepsZeros = true;
        (*this)(all...);
        keepsZeros = false;
    }
    void operator()() {}
    void operator()(int field, auto& value, auto&&... more) {
        put(field, value);
        (*this)(std::forward<decltype(more)>(more)...);
    }
    void number(int field, u64 value);
    void text(int field, const std::string& value);

    template <class T> void put(int field, T& value) {
        if constexpr (isNumber<T>) value || keepsZeros ? number(field, u64(i64(value))) : void();
        else if constexpr (std::is_same_v<T, std::string>) value.empty() && !keepsZeros ? void() : text(field, value);
        else if constexpr (!std::ranges::range<T>) text(field, recordOf(value));
        else for (auto& row : value) {
            if constexpr (isNumber<typename T::value_type>) number(field, u64(i64(row)));
            else text(field, recordOf(row));
        }
    }
};

struct Reader {
    struct Field {
        int field;
        u64 number = 0;
        std::string_view text = {};
    };
    std::vector<Field> all;
    explicit Reader(std::string_view record);

    void always(auto&&... all) { (*this)(all...); }
    void operator()() {}
    void operator()(int field, auto& value, auto&&... more) {
        for (auto& found : all)
            if (found.field == field) get(found, value);
        (*this)(std::forward<decltype(more)>(more)...);
    }
    template <class T> void get(const Field& found, T& value) {
        if constexpr (isNumber<T>) value = T(found.number);
        else if constexpr (std::is_same_v<T, std::string>) value = found.text;
        else if constexpr (std::ranges::range<T>) get(found, value.emplace_back());
        else value = fromRecord<T>(found.text);
    }
};
}

template <class T> std::string recordOf(T value) {
    record_detail::Writer io;
    fields(io, value);
    return std::move(io.bytes);
}
template <class T> T fromRecord(std::string_view record) {
    record_detail::Reader io(record);
    T value{};
    fields(io, value);
    return value;
}
