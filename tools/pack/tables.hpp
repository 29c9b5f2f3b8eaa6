#pragma once
#include "pack.hpp"

#include <vector>

// A table as its author writes it; content/tables/schema.txt tells how.
struct WrittenTable {
    struct Column {
        std::string name;
        char kind = 'i';                    // i, f, b, t, l; w and its English half e
        std::string refers = {};            // to rows: "Item", "Pet|MountsModel", "NpcDialogue.group"; or to sounds: "Sound/Skill/*"
        bool sound() const { return refers.find('/') != refers.npos; }
    };
    struct Row {
        int line;
        std::vector<std::string> cells;     // one for each column
    };

    std::string name;
    bool packed;                            // into a file of its own
    std::filesystem::path file;
    int line;                               // in the schema
    std::vector<Column> columns;
    std::vector<Row> rows = {};
};

const std::vector<WrittenTable>& readTables(Pack& pack);        // all of them, with every fault told once
