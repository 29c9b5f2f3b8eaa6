#pragma once
#include "net/record.hpp"

#include <array>
#include <charconv>
#include <string_view>

// A message is a plain struct, the same on both sides:
//
//     struct SellItem {
//         static constexpr int id = 1204;
//         struct Request { std::string item; i32 count; static constexpr Keys keys{"ItemUUID", "Num"}; };
//         struct Reply { i32 coins, bag; Stock left; };
//     };
//
// With keys a request goes out as signed text, without them as bytes. A message that only the server sends has no Request, one
// that is never answered no Reply.
template <std::size_t N> struct Keys {
    std::array<std::string_view, N> names;
    template <class... S> constexpr Keys(S... names) : names{names...} {}
};
template <class... S> Keys(S...) -> Keys<sizeof...(S)>;

// What a request says, without its head: "&ItemUUID=a1&Num=3", or bytes.
struct Fields {
    bool named = false;
    Bytes bytes = {};

    std::string str() const;                            // for people: bytes as hex
};

std::string formEscaped(std::string_view text);         // "a b" is a+b, "中" is %e4%b8%ad
std::string formUnescaped(std::string_view text);

// A Request or a Reply can be a record: `static constexpr bool isRecord = true;` in it. Over 10 KiB that travels compressed.
Bytes packedRecord(const std::string& record);
std::string unpackedRecord(std::span<const u8> bytes);  // throws Malformed

namespace message_detail {
template <class T> constexpr bool isRecord = requires { T::isRecord; };
template <class T> constexpr bool isNamed = requires { T::keys; };

template <class T> void walk(auto& io, T& value) {
    if constexpr (requires { value.wire(io); }) value.wire(io);
    else spread(value, io);
}

class NamedWriter {
public:
    std::string out;
    explicit NamedWriter(std::span<const std::string_view> keys) : keys(keys) {}
    void operator()(const auto&... values) { (put(values), ...); }

private:
    std::span<const std::string_view> keys;
    template <class T> void put(const T& value) {
        out.append("&").append(keys.front()).append("=");
        keys = keys.subspan(1);
        if constexpr (std::is_same_v<T, std::string>) out += formEscaped(value);
        else out += std::to_string(+value);
    }
};

class NamedReader {
public:
    NamedReader(std::span<const std::string_view> keys, std::string_view in) : keys(keys), in(in) {}
    void operator()(auto&... values) { (get(values), ...); }

private:
    std::span<const std::string_view> keys;
    std::string in;
    std::string next();                                 // the value of the next key, which is then used up
    template <class T> void get(T& value) {
        std::string text = next();
        if constexpr (std::is_same_v<T, std::string>) value = formUnescaped(text);
        else if constexpr (std::is_same_v<T, bool>) value = text == "1";
        else std::from_chars(text.data(), text.data() + text.size(), value);
    }
};
}

template <class Request> Fields written(const Request& request) {
    using namespace message_detail;
    if constexpr (isRecord<Request>) return {false, packedRecord(recordOf(request))};
    else if constexpr (isNamed<Request>) {
        NamedWriter writer(Request::keys.names);
        walk(writer, const_cast<Request&>(request));
        return {true, Bytes(writer.out.begin(), writer.out.end())};
    } else {
        Writer<Lengths::groups> writer;
        writer(request);
        return {false, std::move(writer.out)};
    }
}
template <class Request> Request read(const Fields& fields) {
    using namespace message_detail;
    if constexpr (isRecord<Request>) return fromRecord<Request>(unpackedRecord(fields.bytes));
    Request request{};
    if constexpr (isNamed<Request>) {
        NamedReader reader(Request::keys.names, {reinterpret_cast<const char*>(fields.bytes.data()), fields.bytes.size()});
        walk(reader, request);
    } else Reader<Lengths::groups>{fields.bytes}(request);
    return request;
}

template <class Reply> Bytes body(const Reply& reply) {
    Writer<Lengths::int32> writer;
    if constexpr (message_detail::isRecord<Reply>) writer(written(reply).bytes);
    else writer(reply);
    return std::move(writer.out);
}
template <class Reply> Reply read(std::span<const u8> body) {
    Reader<Lengths::int32> reader{body};
    if constexpr (message_detail::isRecord<Reply>) {
        Fields record;
        reader(record.bytes);
        return read<Reply>(record);
    } else {
        Reply reply{};
        reader(reply);
        return reply;
    }
}
