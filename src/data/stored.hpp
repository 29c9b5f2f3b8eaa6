#pragma once
#include "net/wire.hpp"

#include <filesystem>
#include <functional>

struct sqlite3_stmt;

// How fixed game data are kept: most tables in one enciphered database, some in packed files of their own. The packer
// writes what the client reads here.
std::string databaseName();                 // below the packed content
std::string databaseKey();

Run<i32> numbers(const std::string& list);              // "10001;10002"; ":" and "," separate as well
Bytes unpack(const std::filesystem::path& file);        // throws when it is missing, damaged or beyond 64 MiB

class Database {
public:
    // One row, whose cells are read from left to right.
    class Cells {
    public:
        explicit Cells(sqlite3_stmt* statement) : statement(statement) {}
        void operator()(i32& value);
        void operator()(float& value);
        void operator()(std::string& value);
        void operator()(Run<i32>& value);

    private:
        sqlite3_stmt* statement;
        int at = 0;
    };

    enum Use { reads, makes };
    Database(const std::filesystem::path& file, const std::string& key, Use use = reads);        // throws, as what follows
    ~Database();

    // One statement of SQL; the values stand for its question marks.
    void run(const std::string& sql, const std::vector<std::string>& values = {}, const std::function<void(Cells&)>& row = {});

private:
    struct Open;
    std::unique_ptr<Open> open;
};
