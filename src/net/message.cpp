#include "net/message.hpp"

#include <zlib.h>

namespace {
constexpr std::size_t longestRecord = 16 << 20, packedFrom = 10'240;
constexpr std::string_view marked = R"(@&;:<>=?"'/\!#%+$,{}|^[]`)";

int digit(char c) {
    int letter = c | 0x20;
    return c >= '0' && c <= '9' ? c - '0' : letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : 0;
}
bool isPacked(std::string_view bytes) { return bytes.size() >= 14 && bytes.starts_with(std::string_view("\0\0\0\0\x1F\x8B", 6)); }

struct Zlib : z_stream {
    int (*end)(z_stream*);
    explicit Zlib(int (*end)(z_stream*)) : z_stream{}, end(end) {}
    ~Zlib() { end(this); }
};
constexpr int asGzip = 15 + 16;

std::string inflated(std::string_view bytes) {
    Zlib stream(inflateEnd);
    inflateInit2(&stream, asGzip);
    stream.next_in = reinterpret_cast<u8*>(const_cast<char*>(bytes.data()));
    stream.avail_in = uInt(bytes.size());
    std::string out;
    for (int state = Z_OK; state != Z_STREAM_END;) {
        std::size_t had = out.size();
        if (had >= longestRecord) throw Malformed("a record that grows without end");
        out.resize(std::min(longestRecord, std::max<std::size_t>(4096, 2 * had)));
        stream.next_out = reinterpret_cast<u8*>(out.data() + had);
        stream.avail_out = uInt(out.size() - had);
        state = inflate(&stream, Z_NO_FLUSH);
        if (state != Z_STREAM_END && (state != Z_OK || stream.avail_out)) throw Malformed("a damaged record");
        out.resize(out.size() - stream.avail_out);
    }
    return out;
}
}

std::string Fields::str() const {
    if (named) return {bytes.begin(), bytes.end()};
    std::string out;
    char hex[4];
    for (u8 byte : bytes) {
        std::snprintf(hex, sizeof hex, "%02X", byte);
        (out += out.empty() ? "" : " ") += hex;
    }
    return out;
}

std::string formEscaped(std::string_view text) {
    std::string out;
    char hex[4];
    for (char c : text) {
        u8 byte = u8(c);
        std::snprintf(hex, sizeof hex, "%%%02x", byte);
        if (c == ' ') out += '+';
        else if (byte < 0x20 || byte > 0x7E || marked.find(c) != marked.npos) out += hex;
        else out += c;
    }
    return out;
}

std::string formUnescaped(std::string_view text) {
    std::string out;
    for (std::size_t at = 0; at < text.size(); ++at) {
        bool hex = text[at] == '%' && at + 2 < text.size();
        out += hex ? char(digit(text[at + 1]) * 16 + digit(text[at + 2])) : text[at] == '+' ? ' ' : text[at];
        if (hex) at += 2;
    }
    return out;
}

Bytes gzipped(std::string_view bytes) {
    Zlib stream(deflateEnd);
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, asGzip, 8, Z_DEFAULT_STRATEGY);
    Bytes out(deflateBound(&stream, bytes.size()));
    stream.next_in = reinterpret_cast<u8*>(const_cast<char*>(bytes.data()));
    stream.avail_in = uInt(bytes.size());
    stream.next_out = out.data();
    stream.avail_out = uInt(out.size());
    deflate(&stream, Z_FINISH);
    out.resize(out.size() - stream.avail_out);
    return out;
}

Bytes packedRecord(const std::string& record) {
    if (record.size() <= packedFrom) return {record.begin(), record.end()};
    Bytes out = gzipped(record);
    out.insert(out.begin(), 4, 0);
    return out;
}

std::string unpackedRecord(std::span<const u8> bytes) {
    std::string record(bytes.begin(), bytes.end());
    for (int layers = 0; isPacked(record); ++layers) {
        if (layers == 4) throw Malformed("a record packed again and again");
        record = inflated(std::string_view(record).substr(4));
    }
    return record;
}

std::string message_detail::NamedReader::next() {
    std::string key = "&" + std::string(keys.front()) + "=";
    keys = keys.subspan(1);
    std::size_t at = in.find(key);
    if (at == in.npos) return {};
    std::size_t from = at + key.size(), to = std::min(in.find('&', from), in.size());
    std::string value = in.substr(from, to - from);
    in.erase(at, to - at);
    return value;
}
