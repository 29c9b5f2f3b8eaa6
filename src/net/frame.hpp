#pragma once
#include "net/message.hpp"

#include <optional>

// How messages travel: a length, then so many bytes, the same in both directions.
constexpr std::size_t longestFrame = 16 << 20;          // unpacked as well; whatever is longer is no message

constexpr i32 heartbeat = 1;                            // the id of a request that only says one is still there
struct RequestFrame {
    i32 serial = 0, id = 0;
    Fields fields = {};
    bool forged = false;                                // signed with another key
};

constexpr i32 lastRefusal = 9999, noHead = 10'000;
struct ReplyFrame {                                     // an answer, or what the server sends by itself
    i32 status = 0, serial = 0;                         // 0: it went well; up to lastRefusal: the description says why not
    std::string description = {};
    i32 id = 0;
    Bytes body = {};
};

Bytes written(const RequestFrame& frame, const std::string& signKey);
Bytes written(const ReplyFrame& frame);                 // a long one is compressed

// What these take is a frame without its length. They throw Malformed.
RequestFrame readRequest(std::span<const u8> frame, const std::string& signKey);
ReplyFrame readReply(std::span<const u8> frame);

// Cuts what arrives, in whatever pieces, into frames.
class Frames {
public:
    Bytes in;                                           // whoever receives appends here
    std::optional<std::span<const u8>> next();          // valid until more arrives; throws Malformed

private:
    std::size_t read = 0;
};
