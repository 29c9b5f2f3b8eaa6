#pragma once
#include "net/members.hpp"

#include <algorithm>
#include <bit>
#include <chrono>
#include <cstdint>
#include <cstring>
#include <span>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <vector>

// Plain structs as bytes: their members, in order, are the format. A condition is one `if` in a member
//     void wire(auto& io) { io(shop, goods); if (shop == 10) io(points); }
// which reads and writes. Numbers are little-endian.
static_assert(std::endian::native == std::endian::little);

using u8 = std::uint8_t;
using u16 = std::uint16_t;
using u32 = std::uint32_t;
using u64 = std::uint64_t;
using i8 = std::int8_t;
using i16 = std::int16_t;
using i32 = std::int32_t;
using i64 = std::int64_t;
using Bytes = std::vector<u8>;

// A list of records that each carry their own size, so that both sides may add fields at a record's end.
template <class T, class Count = i32> struct Rows : std::vector<T> {
    using std::vector<T>::vector;
};
// A list whose elements follow one another without a size.
template <class T, class Count = i32> struct Run : std::vector<T> {
    using std::vector<T>::vector;
};

// A time that is sent as a binary date: 100 ns since the year 1, and in the two highest bits a mark for whose clock it was.
struct Ticks : std::chrono::sys_seconds {
    Ticks(std::chrono::sys_seconds time = {}) : time_point(time) {}
};

struct Malformed : std::runtime_error {
    using std::runtime_error::runtime_error;
};

enum class Lengths { groups, int32 };           // requests count a text's bytes in groups of seven bits, replies in an int32

namespace wire_detail {
constexpr std::size_t mostRecords = 100'000;

template <class T> struct ListOf {
    static constexpr bool rows = false, run = false;
};
template <class T, class C> struct ListOf<Rows<T, C>> {
    static constexpr bool rows = true, run = false;
    using Count = C;
};
template <class T, class C> struct ListOf<Run<T, C>> {
    static constexpr bool rows = false, run = true;
    using Count = C;
};
template <class T> constexpr bool isList = ListOf<T>::rows || ListOf<T>::run;

using std::chrono::seconds, std::chrono::sys_seconds;
constexpr sys_seconds inReach(i64 sinceYear1970) {         // no time at all is 1970, for ever is 2200
    return sys_seconds{seconds{std::clamp<i64>(sinceYear1970, 0, 7'258'118'400)}};
}
// Servers send what their own clock shows, eight hours ahead, with no mark or with that of UTC. Only what is marked as local is UTC.
constexpr i64 ticksPerSecond = 10'000'000, until1970 = 62'135'596'800, ahead = 8 * 3600, marks = i64(1) << 62;
constexpr i64 asTicks(sys_seconds time) { return (time.time_since_epoch().count() + until1970 + ahead) * ticksPerSecond; }
constexpr sys_seconds fromTicks(i64 ticks) {
    bool isLocal = ticks < 0;
    return inReach((ticks & (marks - 1)) / ticksPerSecond - until1970 - (isLocal ? 0 : ahead));
}
}

template <Lengths text> class Writer {
public:
    Bytes out;
    template <class... T> void operator()(const T&... values) { (put(values), ...); }

private:
    template <class T> void raw(T value) {
        auto bytes = reinterpret_cast<const u8*>(&value);
        out.insert(out.end(), bytes, bytes + sizeof value);
    }
    void length(std::size_t size) {
        if constexpr (text == Lengths::int32) return raw(i32(size));
        for (; size > 127; size >>= 7) out.push_back(u8(size | 128));
        out.push_back(u8(size));
    }

    template <class T> void put(const T& value) {
        if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) raw(value);
        else if constexpr (std::is_same_v<T, std::chrono::sys_seconds>) raw(i64(value.time_since_epoch().count()));
        else if constexpr (std::is_same_v<T, Ticks>) raw(wire_detail::asTicks(value));
        else if constexpr (std::is_same_v<T, std::string> || std::is_same_v<T, Bytes>) {
            std::is_same_v<T, Bytes> ? raw(i32(value.size())) : length(value.size());
            out.insert(out.end(), value.begin(), value.end());
        } else if constexpr (wire_detail::isList<T>) {
            raw(static_cast<typename wire_detail::ListOf<T>::Count>(value.size()));
            for (auto& item : value) {
                if constexpr (wire_detail::ListOf<T>::run) put(item);
                else {
                    auto at = out.size();
                    raw(i32(0));
                    put(item);
                    i32 size = i32(out.size() - at);
                    std::memcpy(&out[at], &size, sizeof size);
                }
            }
        } else if constexpr (requires { const_cast<T&>(value).wire(*this); }) const_cast<T&>(value).wire(*this);
        else spread(value, [&](auto&... members) { (put(members), ...); });
    }
};

// What is missing at the end reads as zero and empty, and what a record has beyond its known fields is passed over. Lengths
// that can't be true make the message malformed.
template <Lengths text> class Reader {
public:
    explicit Reader(std::span<const u8> in) : in(in) {}
    template <class... T> void operator()(T&... values) { (get(values), ...); }

private:
    std::span<const u8> in;                     // what is left of the message or of the innermost record
    std::size_t records = 0;                    // read so far

    std::span<const u8> take(std::size_t size) {        // once a field doesn't fit, the rest counts as read
        if (size > in.size()) {
            in = {};
            return {};
        }
        auto head = in.first(size);
        in = in.subspan(size);
        return head;
    }
    template <class T> T raw() {
        T value{};
        if (auto bytes = take(sizeof value); !bytes.empty()) std::memcpy(&value, bytes.data(), sizeof value);
        return value;
    }
    static std::size_t notNegative(i64 size) {
        if (size < 0) throw Malformed("a negative length");
        return std::size_t(size);
    }
    std::size_t length() {
        if constexpr (text == Lengths::int32) return notNegative(raw<i32>());
        std::size_t size = 0;
        for (int shift = 0; shift < 35; shift += 7) {
            u8 group = raw<u8>();
            size |= std::size_t(group & 127) << shift;
            if (group < 128) break;
        }
        return size;
    }

    template <class T> void get(T& value) {
        if constexpr (std::is_same_v<T, bool>) value = raw<u8>() != 0;
        else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) value = raw<T>();
        else if constexpr (std::is_same_v<T, std::chrono::sys_seconds>) value = wire_detail::inReach(raw<i64>());
        else if constexpr (std::is_same_v<T, Ticks>) value = wire_detail::fromTicks(raw<i64>());
        else if constexpr (std::is_same_v<T, std::string> || std::is_same_v<T, Bytes>) {
            auto bytes = take(std::is_same_v<T, Bytes> ? notNegative(raw<i32>()) : length());
            value.assign(bytes.begin(), bytes.end());
        } else if constexpr (wire_detail::isList<T>) {
            auto count = notNegative(i64(raw<typename wire_detail::ListOf<T>::Count>()));
            if (count + records > wire_detail::mostRecords) throw Malformed("too many records");
            for (; count && !in.empty(); --count, ++records) wire_detail::ListOf<T>::rows ? record(value) : get(value.emplace_back());
        } else if constexpr (requires { value.wire(*this); }) value.wire(*this);
        else spread(value, [&](auto&... members) { (get(members), ...); });
    }
    template <class List> void record(List& list) {
        if (in.size() < sizeof(i32)) {                  // cut off within a size
            in = {};
            return;
        }
        auto size = notNegative(i64(raw<i32>()) - i64(sizeof(i32)));
        auto record = in.first(std::min(size, in.size())), rest = in.subspan(record.size());
        in = record;
        get(list.emplace_back());
        in = rest;
    }
};
