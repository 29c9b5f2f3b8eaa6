#include "net/record.hpp"

#include <google/protobuf/io/coded_stream.h>

using google::protobuf::io::CodedInputStream;
using google::protobuf::io::CodedOutputStream;

namespace record_detail {
namespace {
enum Kind { number, eightBytes, text, fourBytes = 5 };
constexpr u64 tag(int field, Kind kind) { return u64(field) << 3 | kind; }

void add(std::string& bytes, u64 value) {
    u8 buffer[10];
    bytes.append(buffer, CodedOutputStream::WriteVarint64ToArray(value, buffer));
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

Reader::Reader(std::string_view record) {
    CodedInputStream in(reinterpret_cast<const u8*>(record.data()), int(record.size()));
    auto read = [&](Field& field, u32 kind) {
        u32 size = 0;
        if (kind == Kind::number) return in.ReadVarint64(&field.number);
        if (kind == eightBytes || kind == fourBytes) return in.Skip(kind == eightBytes ? 8 : 4);
        if (kind != Kind::text || !in.ReadVarint32(&size)) return false;
        field.text = record.substr(size_t(in.CurrentPosition()), size);
        return field.text.size() == size && in.Skip(int(size));
    };
    while (u32 tag = in.ReadTag()) {
        Field field{int(tag >> 3)};
        if (!read(field, tag & 7)) throw Malformed("a damaged record");
        all.push_back(field);
    }
    if (in.CurrentPosition() != int(record.size())) throw Malformed("a damaged record");
}
}
