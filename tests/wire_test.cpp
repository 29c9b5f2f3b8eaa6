#include "net/wire.hpp"

#include <gtest/gtest.h>

namespace {
struct Stock {
    std::string uuid;
    i32 free, limited;
    bool operator==(const Stock&) const = default;
};
struct Shop {
    u8 kind;
    Rows<Stock, u8> goods;
    i32 points = 0;
    Run<i16, u16> more;
    void wire(auto& io) {
        io(kind, goods);
        if (kind == 10) io(points);
        io(more);
    }
};
template <Lengths text> Bytes written(const auto& value) {
    Writer<text> writer;
    writer(value);
    return writer.out;
}
template <class T> T read(const Bytes& bytes) {
    T value{};
    Reader<Lengths::int32>{bytes}(value);
    return value;
}
}

TEST(Wire, AStructIsItsBytes) {
    Stock stock{"a1", 7, -1};
    EXPECT_EQ(written<Lengths::groups>(stock), (Bytes{2, 'a', '1', 7, 0, 0, 0, 255, 255, 255, 255}));
    EXPECT_EQ(written<Lengths::int32>(Shop{10, {stock}, 5, {}}),
        (Bytes{10, 1, 18, 0, 0, 0, 2, 0, 0, 0, 'a', '1', 7, 0, 0, 0, 255, 255, 255, 255, 5, 0, 0, 0, 0, 0}));
    EXPECT_EQ(written<Lengths::groups>(std::string(300, 'x')).at(1), 2);                // 300 = 44 + 2 × 128
    Bytes shop = written<Lengths::int32>(Shop{9, {stock, stock}, 5, {1, 2, 3}});
    EXPECT_EQ(read<Shop>(shop).goods, (Rows<Stock, u8>{stock, stock}));
    EXPECT_EQ(read<Shop>(shop).more, (::Run<i16, u16>{1, 2, 3}));
}

TEST(Wire, WhatIsMissingIsZeroAndWhatIsNewIsPassedOver) {
    Bytes longer = {1, 2, 12, 0, 0, 0, 0, 0, 0, 0, 7, 0, 0, 0, /* of a later version */ 9, 9,
        14, 0, 0, 0, 1, 0, 0, 0, 'b', 3, 0, 0, 0, 4};
    longer[2] = 14;                                     // the first record: size, no text, 7 and a cut-off field
    auto goods = read<Shop>(longer).goods;
    EXPECT_EQ(goods, (Rows<Stock, u8>{{"", 7, 0}, {"b", 3, 0}}));
    for (size_t cut = 0; cut < longer.size(); ++cut) EXPECT_LE(read<Shop>(Bytes(longer.begin(), longer.begin() + cut)).goods.size(), 2u);
}

TEST(Wire, ImpossibleLengthsAreMalformed) {
    struct List {
        Rows<i32> all;
    };
    EXPECT_THROW(read<std::string>({255, 255, 255, 255}), Malformed);
    EXPECT_THROW(read<List>({255, 255, 255, 255}), Malformed);
    EXPECT_THROW(read<List>({0xA1, 0x86, 1, 0, 4, 0, 0, 0}), Malformed);               // 100,001 records
    EXPECT_THROW(read<List>({1, 0, 0, 0, 3, 0, 0, 0, 1}), Malformed);                  // a record smaller than its own size
}

TEST(Wire, ADateIsAnInstantWhateverClockItWasTakenFrom) {
    constexpr i64 year1970 = 621'355'968'000'000'000, hour = 36'000'000'000, utc = i64(1) << 62;
    auto hours = [](i64 ticks) {
        Bytes bytes(sizeof ticks);
        std::memcpy(bytes.data(), &ticks, sizeof ticks);
        return std::chrono::floor<std::chrono::hours>(read<Ticks>(bytes)).time_since_epoch().count();
    };
    EXPECT_EQ(hours((year1970 + 50 * hour) | utc << 1), 50);           // local, which is sent as UTC
    EXPECT_EQ(hours(year1970 + 50 * hour), 42);                        // the server's own clock, in China
    EXPECT_EQ(hours((year1970 + 50 * hour) | utc), 42);                // that, too: it has added the eight hours to UTC
    EXPECT_EQ(hours(0), 0);                                            // no date
    EXPECT_GT(hours((i64(1) << 62) - 1), 2'000'000);                   // for ever, and still comparable with now
    Ticks now = std::chrono::floor<std::chrono::seconds>(std::chrono::system_clock::now());
    EXPECT_EQ(read<Ticks>(written<Lengths::int32>(now)), now);
}
