#pragma once
#include "core/text.hpp"
#include "data/game_data.hpp"
#include "data/places.hpp"

#include <functional>
#include <map>
#include <variant>

class AnyTable {
public:
    static std::vector<AnyTable*>& every();
    virtual void read() = 0;
    virtual void forget() = 0;              // it is read anew at its next use

protected:
    using Cell = std::variant<int*, bool*, float*, std::string*, Text*, Run<i32>*>;

    AnyTable(std::string name, std::vector<std::string> columns);
    ~AnyTable();
    bool fill(const std::vector<Cell>& row, const std::function<void()>& filled) const;        // with one row after the other; false if they are damaged

private:
    std::string name;
    std::vector<std::string> columns;

    void unpackRows(const std::vector<Cell>& row, const std::function<void()>& filled) const;
    void selectRows(const std::vector<Cell>& row, const std::function<void()>& filled) const;
};

// Fixed game data, declared once with the columns that are used, and read at its first use:
//     struct Title { int id; Text name; };
//     inline Table<Title> titles{"Title", {"ID", "TitleName"}};
//     titles[5].name      for (auto& title : titles.all())
// Members stand in the order of the columns; a Text reads two, TitleName and TitleName_En, a struct one for each of its members. A packed
// table ("Pet.bytes") names no columns: its members are its first fields. A row that isn't there reads as zeros and empty texts, but
// its name tells its number, since servers may have newer tables: "第5号", or what the row's `static inline const Text byNumber` says.
template <class Row> class Table : public AnyTable {
public:
    explicit Table(std::string name, std::vector<std::string> columns = {}) : AnyTable(std::move(name), std::move(columns)) {}

    const std::vector<Row>& all() {                     // in the order of their file
        if (!isRead) read();
        return rows;
    }
    const Row& operator[](int id) {
        if (!isRead) read();
        int row = places[id];
        return row < 0 ? missing(id) : rows[size_t(row)];
    }
    bool has(int id) {
        if (!isRead) read();
        return places[id] >= 0;
    }

    void read() override {
        forget();
        isRead = true;                                  // even if it fails: then it is empty
        Row row{};
        std::vector<Cell> cells;
        place(row, cells);
        if (!fill(cells, [&] { rows.push_back(std::exchange(row, {})); })) rows.clear();
        places.fill(rows);
    }
    void forget() override {
        rows.clear();
        places.clear();
        others.clear();
        isRead = false;
    }

private:
    const Row& missing(int id) {
        auto [row, isNew] = others.try_emplace(id);
        if constexpr (requires { row->second.name = Text(); })
            if (isNew && id > 0) row->second.name = byNumber(id);
        return row->second;
    }
    static Text byNumber(int id) {
        if constexpr (requires { Row::byNumber; }) return Row::byNumber(id);
        else return Text{"第{0}号", "No. {0}"}(id);
    }
    static void place(auto& member, std::vector<Cell>& cells) {
        if constexpr (std::constructible_from<Cell, decltype(&member)>) cells.push_back(&member);
        else spread(member, [&](auto&... parts) { (place(parts, cells), ...); });
    }

    std::vector<Row> rows;
    Places places;
    std::map<int, Row> others;                          // that aren't there, but were asked for
    bool isRead = false;
};
