#include "data/table.hpp"

namespace {
// Whole numbers are stored with 32 bits whatever their type here, and where one language has no text the other's holds.
void fillRow(const auto& row, auto&& io) {
    auto fillCell = [&]<class T>(T* value) {
        if constexpr (std::is_same_v<T, bool>) {
            i32 number = 0;
            io(number);
            *value = number;
        } else if constexpr (std::is_same_v<T, Text>) {
            io(value->zh);
            io(value->en);
            if (value->zh.empty()) value->zh = value->en;
            if (value->en.empty()) value->en = value->zh;
        } else io(*value);
    };
    for (auto& cell : row) std::visit(fillCell, cell);
}
}

std::vector<AnyTable*>& AnyTable::every() {
    static std::vector<AnyTable*> tables;
    return tables;
}

AnyTable::AnyTable(std::string name, std::vector<std::string> columns) : name(std::move(name)), columns(std::move(columns)) {
    every().push_back(this);
}
AnyTable::~AnyTable() { std::erase(every(), this); }

bool AnyTable::fill(const std::vector<Cell>& row, const std::function<void()>& filled) const {
    return gameData().attempt(name, [&] { columns.empty() ? unpackRows(row, filled) : selectRows(row, filled); });
}

// A packed table is a list of records that each carry their own size.
void AnyTable::unpackRows(const std::vector<Cell>& row, const std::function<void()>& filled) const {
    Bytes bytes = unpack(packed("Tables/" + name));
    std::span<const u8> rest(bytes);
    auto take = [&](i64 size) {
        if (size < 0) throw Malformed("a negative length");
        auto head = rest.first(std::min(size_t(size), rest.size()));
        rest = rest.subspan(head.size());
        return Reader<Lengths::int32>(head);
    };
    auto number = [&] {
        i32 value = 0;
        take(sizeof value)(value);
        return value;
    };
    for (i32 count = number(); count > 0 && !rest.empty(); --count) {
        fillRow(row, take(i64(number()) - i64(sizeof(i32))));
        filled();
    }
}

void AnyTable::selectRows(const std::vector<Cell>& row, const std::function<void()>& filled) const {
    std::string cells;
    for (size_t i = 0; i < row.size(); ++i) {
        std::string column = "t.\"" + columns.at(i);
        cells += (cells.empty() ? "" : ",") + column + "\"";
        if (std::holds_alternative<Text*>(row[i])) cells += "," + column + "_En\"";
    }
    if (auto* database = gameData().database())
        database->run("select " + cells + " from \"" + name + "\" t order by rowid", {}, [&](auto& stored) {
            fillRow(row, stored);
            filled();
        });
}
