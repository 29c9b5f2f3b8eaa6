// Tables of game data are written as the client reads them.
#include "data/stored.hpp"

#include "core/digest.hpp"
#include "tables.hpp"

#include <lzma.h>

namespace fs = std::filesystem;

namespace {
// A row as a record of the packed form.
struct Record {
    const WrittenTable* table;
    const WrittenTable::Row* row;
    void wire(auto& io) const {
        for (size_t i = 0; i < table->columns.size(); ++i) {
            auto& cell = row->cells[i];
            switch (table->columns[i].kind) {
                case 'i':
                case 'b': io(i32(std::atoi(cell.c_str()))); break;
                case 'f': io(std::strtof(cell.c_str(), nullptr)); break;
                case 'l': io(numbers(cell)); break;
                default: io(cell);
            }
        }
    }
};

std::string compressed(const Bytes& bytes) {
    lzma_options_lzma options;
    lzma_lzma_preset(&options, LZMA_PRESET_DEFAULT);
    options.dict_size = std::max(u32(LZMA_DICT_SIZE_MIN), u32(bytes.size()));       // clearing the usual 8 MB takes longer than all else
    lzma_stream stream = LZMA_STREAM_INIT;
    std::string out(bytes.size() + bytes.size() / 2 + 1000, '\0');
    stream.next_in = bytes.data();
    stream.avail_in = bytes.size();
    stream.next_out = reinterpret_cast<u8*>(out.data());
    stream.avail_out = out.size();
    bool done = lzma_alone_encoder(&stream, &options) == LZMA_OK && lzma_code(&stream, LZMA_FINISH) == LZMA_STREAM_END;
    out.resize(stream.total_out);
    lzma_end(&stream);
    if (!done) throw std::runtime_error("a table can't be compressed");
    return out;
}

void writePacked(Pack& pack, const WrittenTable& table) {
    Rows<Record> records;
    for (auto& row : table.rows) records.push_back({&table, &row});
    Writer<Lengths::int32> writer;
    writer(records);
    pack.write("Tables/" + table.name + ".bytes", compressed(writer.out));
}

// Everything that goes into the database as one number, so that it is only made anew when something has changed.
int fingerprint(const std::vector<WrittenTable>& tables) {
    std::string all;
    for (auto& table : tables) {
        all += table.name + "\n";
        for (auto& column : table.columns) all += column.name + column.kind;
        for (auto& row : table.rows)
            for (auto& cell : row.cells) all += "\t" + cell;
    }
    return std::stoi(GetMD5WithString(all).substr(0, 7), nullptr, 16);
}

bool holds(const fs::path& file, int print) {
    int kept = -1;
    try {
        Database(file, databaseKey()).run("pragma user_version", {}, [&](auto& cells) { cells(kept); });
    } catch (const std::runtime_error&) {                       // not there yet, damaged, or with another key
    }
    return kept == print;
}

void writeDatabase(Pack& pack, const std::vector<WrittenTable>& tables) {
    fs::path file = pack.out / databaseName(), fresh = file.string() + ".new";
    pack.made.insert(databaseName());
    int print = fingerprint(tables);
    if (holds(file, print)) return;
    fs::create_directories(file.parent_path());
    fs::remove(fresh);
    {
        Database database(fresh, databaseKey(), Database::makes);
        database.run("begin");
        for (auto& table : tables) {
            std::string columns, values;
            for (auto& column : table.columns) {
                columns += (columns.empty() ? "\"" : ",\"") + column.name + "\"";
                values += values.empty() ? "?" : ",?";
            }
            database.run("create table \"" + table.name + "\" (" + columns + ")");
            for (auto& row : table.rows) database.run("insert into \"" + table.name + "\" values (" + values + ")", row.cells);
        }
        database.run("pragma user_version = " + std::to_string(print));
        database.run("commit");
    }
    fs::rename(fresh, file);
}
}

void packTables(Pack& pack) {
    int before = pack.faults;
    auto tables = readTables(pack);
    if (pack.faults > before) return;

    auto database = std::ranges::stable_partition(tables, &WrittenTable::packed);
    for (auto& table : tables)
        if (table.packed) writePacked(pack, table);
    writeDatabase(pack, {database.begin(), database.end()});
}
