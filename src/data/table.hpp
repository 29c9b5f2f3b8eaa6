#pragma once
#include "core/text.hpp"
#include "data/game_data.hpp"
#include "data/places.hpp"

class AnyTable {
public:
    static std::vector<AnyTable*>& every();
    virtual void read() = 0;
    virtual void forget() = 0;              // it is read anew at its next use

protected:
    AnyTable() { every().push_back(this); }
    ~AnyTable() { std::erase(every(), this); }
};

// Fixed game data, declared once with the columns that are used, and read at its first use:
//     struct Title { int id; Text name; };
//     inline Table<Title> titles{"Title", {"ID", "TitleName"}};
//     titles[5].name      for (auto& title : titles.all())
// Members stand in the order of the columns; a Text reads two, TitleName and TitleName_En. A packed table ("Pet.bytes") names
// no columns: its members are its first fields. A row that isn't there reads as zeros and empty texts.
template <class Row> class Table : public AnyTable {
public:
    explicit Table(std::string name, std::vector<std::string> columns = {}) : name(std::move(name)), columns(std::move(columns)) {}

    const std::vector<Row>& all() {                     // in the order of their file
        if (!isRead) read();
        return rows;
    }
    const Row& operator[](int id) {
        static const Row none{};
        if (!isRead) read();
        int row = places[id];
        return row < 0 ? none : rows[size_t(row)];
    }
    bool has(int id) {
        if (!isRead) read();
        return places[id] >= 0;
    }

    void read() override {
        forget();
        isRead = true;                                  // even if it fails: then it is empty
        if (!gameData().attempt(name, [this] { columns.empty() ? unpackRows() : selectRows(); })) rows.clear();
        places.fill(rows);
    }
    void forget() override {
        rows.clear();
        places.clear();
        isRead = false;
    }

private:
    // A row's cells as they are stored: whole numbers have 32 bits whatever their type here, and where one language has no
    // text the other's holds.
    struct Stored {
        Row row{};
        void wire(auto& io) {
            std::apply([&](auto&... members) { (cell(io, members), ...); }, members(row));
        }
        template <class T> static void cell(auto& io, T& value) {
            if constexpr (std::is_integral_v<T>) {
                i32 number = 0;
                io(number);
                value = T(number);
            } else if constexpr (std::is_same_v<T, Text>) {
                io(value.zh);
                io(value.en);
                if (value.zh.empty()) value.zh = value.en;
                if (value.en.empty()) value.en = value.zh;
            } else io(value);
        }
    };

    void unpackRows() {
        Rows<Stored> stored;
        Bytes bytes = unpack(packed("Tables/" + name));
        Reader<Lengths::int32>{bytes}(stored);
        for (auto& one : stored) rows.push_back(std::move(one.row));
    }
    void selectRows() {
        std::string cells;
        size_t at = 0;
        auto add = [&]<class T>(const T&) {
            std::string column = "t.\"" + columns.at(at++);
            cells += (cells.empty() ? "" : ",") + column + "\"";
            if constexpr (std::is_same_v<T, Text>) cells += "," + column + "_En\"";
        };
        Row like{};
        std::apply([&](auto&... members) { (add(members), ...); }, members(like));
        if (auto* database = gameData().database())
            database->run("select " + cells + " from \"" + name + "\" t order by rowid", {}, [this](auto& row) {
                Stored stored;
                stored.wire(row);
                rows.push_back(std::move(stored.row));
            });
    }

    std::string name;
    std::vector<std::string> columns;
    std::vector<Row> rows;
    Places places;
    bool isRead = false;
};
