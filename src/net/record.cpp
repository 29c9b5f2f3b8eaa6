#include "net/record.hpp"

namespace record_detail {
namespace {
enum Kind { number, eightBytes, text, fourBytes = 5 };
constexpr u64 tag(int field, Kind kind) { return u64(field) << 3 | kind; }

void add(std::string& bytes, u64 value) {               // in groups of seven bits, the lowest first
    for (; value > 127; value >>= 7) bytes += char(value | 128);
    bytes += char(value);
}
std::string_view take(std::string_view& rest, u64 size) {
    if (size > rest.size()) throw Malformed("a damaged record");
    auto taken = rest.substr(0, size);
    rest.remove_prefix(size);
    return taken;
}
u64 takeNumber(std::string_view& rest) {
    u64 value = 0;
    for (int shift = 0; shift < 64; shift += 7) {
        u8 group = u8(take(rest, 1)[0]);
        value |= u64(group & 127) << shift;
        if (group < 128) return value;
    }
    throw Malformed("a damaged record");
}
}

void Writer::number(int field, u64 value) {
    add(bytes, tag(field, record_detail::Kind::number));
    add(bytes, value);
}
void Writer::text(int field, const std::string& value) {
    add(bytes, tag(field, record_detail::Kind::text));
    add(bytes, value.size());
    bytes += value;
}

Reader::Reader(std::string_view rest) {
    while (!rest.empty()) {
        u64 tag = takeNumber(rest);
        Field field{int(tag >> 3)};
        switch (tag & 7) {
        case Kind::number: field.number = takeNumber(rest); break;
        case Kind::text: field.text = take(rest, takeNumber(rest)); break;
        case Kind::eightBytes: take(rest, 8); break;
        case Kind::fourBytes: take(rest, 4); break;
        default: throw Malformed("a damaged record");
        }
        all.push_back(field);
    }
}
}
