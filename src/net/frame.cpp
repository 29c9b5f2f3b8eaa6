#include "net/frame.hpp"

#include "core/digest.hpp"
#include "net/records.hpp"

#include <zstd.h>

namespace {
constexpr std::string_view textMark = "?d=", signMark = "&sign=";
constexpr u8 zstdMark[] = {0x28, 0xB5, 0x2F, 0xFD};
constexpr std::size_t compressedFrom = 4096;

std::string signature(const std::string& text, const std::string& key) { return GetMD5WithString(text + key); }

void number(Bytes& out, i32 value) {
    auto bytes = reinterpret_cast<const u8*>(&value);
    out.insert(out.end(), bytes, bytes + sizeof value);
}
void text(Bytes& out, std::string_view value) { out.insert(out.end(), value.begin(), value.end()); }
Bytes framed(const Bytes& inside) {
    Bytes out;
    out.reserve(sizeof(i32) + inside.size());
    number(out, i32(inside.size()));
    out.insert(out.end(), inside.begin(), inside.end());
    return out;
}

// The fields of a head, none of which may be missing.
struct Head {
    std::span<const u8> rest;
    std::span<const u8> take(std::size_t size) {
        if (size > rest.size()) throw Malformed("a head that is cut off");
        auto taken = rest.first(size);
        rest = rest.subspan(size);
        return taken;
    }
    i32 number() {
        i32 value;
        std::memcpy(&value, take(sizeof value).data(), sizeof value);
        return value;
    }
    std::string text() {
        i32 size = number();
        if (size < 1) return {};
        auto bytes = take(std::size_t(size));
        return {bytes.begin(), bytes.end()};
    }
};

Bytes expanded(std::span<const u8> frame) {
    std::unique_ptr<ZSTD_DStream, decltype(&ZSTD_freeDStream)> stream(ZSTD_createDStream(), ZSTD_freeDStream);
    ZSTD_DCtx_setParameter(stream.get(), ZSTD_d_windowLogMax, std::bit_width(longestFrame) - 1);
    Bytes out;
    ZSTD_inBuffer in{frame.data(), frame.size(), 0};
    for (std::size_t left = 1; left;) {
        std::size_t had = out.size();
        if (had == longestFrame) throw Malformed("a compressed frame that grows without end");
        out.resize(std::min(longestFrame, std::max(8 * frame.size(), 2 * had)));
        ZSTD_outBuffer room{out.data(), out.size(), had};
        left = ZSTD_decompressStream(stream.get(), &room, &in);
        if (ZSTD_isError(left) || (left && room.pos < room.size && in.pos == in.size)) throw Malformed("a damaged compressed frame");
        out.resize(room.pos);
    }
    if (in.pos < in.size) throw Malformed("more than one compressed frame");
    return out;
}
}

Bytes written(const RequestFrame& frame, const std::string& signKey) {
    Bytes out;
    if (frame.fields.named) {
        std::string request = "MsgId=" + std::to_string(frame.serial) + "&Sid=&Uid=0&St=&actionId=" + std::to_string(frame.id) +
                              std::string(frame.fields.bytes.begin(), frame.fields.bytes.end());
        text(out, textMark);
        text(out, formEscaped(request + std::string(signMark) + signature(request, signKey)));
    } else {
        std::string head = recordOf(RequestHead{frame.serial, frame.id, "", 0});
        number(out, i32(head.size()));
        text(out, head);
        out.insert(out.end(), frame.fields.bytes.begin(), frame.fields.bytes.end());
    }
    return framed(out);
}

RequestFrame readRequest(std::span<const u8> frame, const std::string& signKey) {
    std::string_view whole(reinterpret_cast<const char*>(frame.data()), frame.size());
    if (whole.starts_with(textMark)) {
        std::string request = formUnescaped(whole.substr(textMark.size()));
        std::size_t sign = request.rfind(signMark);
        if (sign == request.npos) throw Malformed("a request without signature");
        bool forged = request.substr(sign + signMark.size()) != signature(request.substr(0, sign), signKey);
        request.resize(sign);
        struct {
            i32 serial, id;
        } head{};
        constexpr std::string_view keys[] = {"MsgId", "actionId"};
        message_detail::NamedReader(keys, "&" + request)(head.serial, head.id);
        std::size_t fields = std::min(request.find('&', request.find("&actionId=") + 1), request.size());
        return {head.serial, head.id, {true, {request.begin() + std::ptrdiff_t(fields), request.end()}}, forged};
    }
    Head in{frame};
    auto bytes = in.take(std::size_t(std::max(0, in.number())));
    auto head = fromRecord<RequestHead>({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    return {head.serial, head.id, {false, {in.rest.begin(), in.rest.end()}}};
}

Bytes written(const ReplyFrame& frame) {
    Bytes out;
    number(out, 0);
    number(out, frame.status);
    number(out, frame.serial);
    number(out, i32(frame.description.size()));
    text(out, frame.description);
    number(out, frame.id);
    number(out, 0);                                     // the server's time, which nobody reads
    out.insert(out.end(), frame.body.begin(), frame.body.end());
    i32 total = i32(out.size());
    std::memcpy(out.data(), &total, sizeof total);
    if (out.size() < compressedFrom) return framed(out);
    Bytes small(ZSTD_compressBound(out.size()));
    small.resize(ZSTD_compress(small.data(), small.size(), out.data(), out.size(), 1));
    return framed(small);
}

ReplyFrame readReply(std::span<const u8> frame) {
    Bytes whole;
    if (frame.size() >= sizeof zstdMark && std::equal(std::begin(zstdMark), std::end(zstdMark), frame.begin()))
        frame = whole = expanded(frame);
    Head in{frame};
    if (in.number() != i32(frame.size())) return {.status = noHead, .body = {frame.begin(), frame.end()}};
    ReplyFrame reply;
    reply.status = in.number();
    reply.serial = in.number();
    reply.description = in.text();
    reply.id = in.number();
    in.text();                                          // the server's time
    reply.body.assign(in.rest.begin(), in.rest.end());
    return reply;
}

std::optional<std::span<const u8>> Frames::next() {
    auto rest = std::span(in).subspan(read);
    i32 size = 0;
    if (rest.size() >= sizeof size) std::memcpy(&size, rest.data(), sizeof size);
    if (size < 0 || std::size_t(size) > longestFrame) throw Malformed("a frame of " + std::to_string(size) + " bytes");
    if (rest.size() < sizeof size + std::size_t(size)) {
        in.erase(in.begin(), in.begin() + std::ptrdiff_t(read));
        read = 0;
        return {};
    }
    read += sizeof size + std::size_t(size);
    return rest.subspan(sizeof size, std::size_t(size));
}
