// Tables of game data are read and checked as a whole.
#include "tables.hpp"

#include "core/text.hpp"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <fstream>
#include <map>
#include <regex>

namespace fs = std::filesystem;

namespace {
using Fault = std::invalid_argument;
using Column = WrittenTable::Column;
using Row = WrittenTable::Row;

Column readColumn(const std::string& text) {                    // "NpcList:l>Npc"
    auto parts = split(text, ">");
    auto named = split(parts[0], ":");
    Column column{named[0]};
    if (named.size() > 2 || parts.size() > 2 || named[0].empty()) throw Fault("\"" + text + "\" is no column");
    if (named.size() == 2) {
        if (named[1].size() != 1 || !std::strchr("wtlfb", named[1][0])) throw Fault(text + ": the mark is w, t, l, f or b");
        column.kind = named[1][0];
    }
    if (parts.size() == 2) column.refers = parts[1];
    if (column.sound() && column.refers.find('*') == text.npos) throw Fault(text + ": * must stand for the sound's name");
    return column;
}

std::vector<WrittenTable> readSchema(Pack& pack, const fs::path& folder) {
    std::vector<WrittenTable> tables;
    std::ifstream in(folder / "schema.txt");
    if (!in) throw std::runtime_error((folder / "schema.txt").string() + " is missing");
    int number = 0;
    for (std::string text, word; std::getline(in, text);) {
        ++number;
        std::istringstream words(text);
        if (!(words >> word) || word[0] == '#') continue;
        fs::path name = word;
        WrittenTable table{name.stem(), name.extension() == ".bytes", folder / (name.stem().string() + ".tsv"), number, {}};
        try {
            while (words >> word) {
                table.columns.push_back(readColumn(word));
                if (auto& column = table.columns.back(); column.kind == 'w') table.columns.push_back({column.name + "_En", 'e'});
            }
            if (table.columns.empty()) throw Fault(table.name + " has no columns");
            if (std::ranges::count(tables, table.name, &WrittenTable::name)) throw Fault(table.name + " is there twice");
            tables.push_back(table);
        } catch (const Fault& error) {
            pack.fault(folder / "schema.txt", number, error.what());
        }
    }
    return tables;
}

template <class Number> Number number(const std::string& text) {
    Number value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size())
        throw Fault("\"" + text + "\" is no " + (std::is_integral_v<Number> ? "whole " : "") + "number");
    return value;
}

std::string readCell(const Column& column, std::string cell) {
    switch (column.kind) {
        case 'b':
            if (cell != "" && cell != "0" && cell != "1") throw Fault("\"" + cell + "\" is neither 0 nor 1");
            [[fallthrough]];
        case 'i': return cell.empty() ? "0" : std::to_string(number<int>(cell));
        case 'f': return cell.empty() ? "0" : (number<float>(cell), cell);
        case 'l':
            if (!cell.empty())
                for (auto& one : split(cell, ";")) number<int>(one);
            return cell;
    }
    replaceAll(cell, "\\n", "\n");
    return cell;
}

// What both languages must have: {0}, %s, colours.
std::set<std::string> places(const std::string& text) {
    static const std::regex form(R"(\{\d[^}]*\}|%[a-z]|</?color[^>]*>)");
    if (text.find_first_of("{%<") == text.npos) return {};
    return {std::sregex_token_iterator(text.begin(), text.end(), form), {}};
}

class RowReader {
public:
    RowReader(Pack& pack, WrittenTable& table) : pack(pack), table(table) {}

    void read() {
        std::ifstream in(table.file);
        for (std::string text; std::getline(in, text);) {
            ++line;
            if (text.ends_with('\r')) text.pop_back();
            if (text.empty()) header.clear();           // other column names may follow
            else if (text[0] != '#') header.empty() ? readHeader(split(text, "\t")) : readRow(split(text, "\t"));
        }
    }

private:
    Pack& pack;
    WrittenTable& table;
    int line = 0;
    std::vector<size_t> header;             // the column of each cell
    std::map<std::string, int> keys;

    void check(const std::string& where, const std::function<void()>& read) {
        try {
            read();
        } catch (const Fault& error) {
            pack.fault(table.file, line, where + ": " + error.what());
        }
    }

    void readHeader(const std::vector<std::string>& names) {
        for (auto& name : names) {
            header.push_back(size_t(std::ranges::find(table.columns, name, &Column::name) - table.columns.begin()));
            check(name, [&] {
                if (header.back() == table.columns.size()) throw Fault(table.name + " has no such column");
                if (std::ranges::count(header, header.back()) > 1) throw Fault("is there twice");
            });
        }
        if (!std::ranges::count(header, 0u)) pack.fault(table.file, line, "the key " + table.columns[0].name + " is missing");
    }

    void readRow(const std::vector<std::string>& cells) {
        if (cells.size() > header.size()) pack.fault(table.file, line, "more cells than columns");
        Row row{line, std::vector<std::string>(table.columns.size())};
        for (size_t i = 0; i < table.columns.size(); ++i) {
            auto& column = table.columns[i];
            size_t at = size_t(std::ranges::find(header, i) - header.begin());
            std::string cell = at < cells.size() && at < header.size() ? cells[at] : "";
            check(column.name, [&] {
                if (cell != "^") row.cells[i] = readCell(column, cell);
                else if (table.rows.empty()) throw Fault("nothing stands above");
                else row.cells[i] = table.rows.back().cells[i];
                if (column.kind != 'e') return;
                auto &zh = row.cells[i - 1], &en = row.cells[i];
                if (zh.empty() != en.empty()) throw Fault(en.empty() ? "the English text is missing" : "the Chinese text is missing");
                if (places(zh) != places(en)) throw Fault("placeholders or colours differ from the Chinese text");
            });
        }
        if (auto [before, fresh] = keys.emplace(row.cells[0], line); !fresh && !row.cells[0].empty())
            pack.fault(table.file, line,
                table.columns[0].name + ": " + row.cells[0] + " stands in line " + std::to_string(before->second) + " already");
        table.rows.push_back(std::move(row));
    }
};

// Ids that point to nothing.
class References {
public:
    References(Pack& pack, const std::vector<WrittenTable>& tables) : pack(pack), tables(tables) {}

    void check() {
        for (auto& table : tables)
            for (size_t i = 0; i < table.columns.size(); ++i)
                if (auto& column = table.columns[i]; !column.refers.empty() && !column.sound()) check(table, i, column);
    }

private:
    Pack& pack;
    const std::vector<WrittenTable>& tables;
    std::map<std::string, std::set<std::string>> known;

    const std::set<std::string>& valuesOf(const std::string& target) {          // "Item", "NpcDialogue.group"
        auto [place, fresh] = known.try_emplace(target);
        if (!fresh) return place->second;
        auto names = split(target, ".");
        auto table = std::ranges::find(tables, names[0], &WrittenTable::name);
        if (table == tables.end()) throw Fault("there is no table " + names[0]);
        auto column = names.size() == 1 ? table->columns.begin() : std::ranges::find(table->columns, names[1], &Column::name);
        if (column == table->columns.end()) throw Fault("there is no column " + target);
        for (auto& row : table->rows) place->second.insert(row.cells[size_t(column - table->columns.begin())]);
        return place->second;
    }

    void check(const WrittenTable& table, size_t at, const Column& column) {
        std::vector<const std::set<std::string>*> targets;
        try {
            for (auto& target : split(column.refers, "|")) targets.push_back(&valuesOf(target));
        } catch (const Fault& error) {
            return pack.fault(table.file.parent_path() / "schema.txt", table.line, column.name + ": " + error.what());
        }
        for (auto& row : table.rows)
            for (auto& id : split(row.cells[at], ";"))
                if (id != "" && id != "0" && std::ranges::none_of(targets, [&](auto* ids) { return ids->contains(id); }))
                    pack.fault(table.file, row.line, column.name + ": " + id + " is not in " + column.refers);
    }
};
}

const std::vector<WrittenTable>& readTables(Pack& pack) {
    if (!pack.tables) {
        auto tables = readSchema(pack, pack.content / "tables");
        for (auto& table : tables) RowReader(pack, table).read();
        References(pack, tables).check();
        pack.tables = std::make_shared<const std::vector<WrittenTable>>(std::move(tables));
    }
    return *pack.tables;
}
