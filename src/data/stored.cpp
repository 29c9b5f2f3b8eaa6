#include "data/stored.hpp"

#include "core/settings.hpp"
#include "core/text.hpp"

#include <fstream>
#include <lzma.h>
#include <sqlcipher/sqlite3.h>

std::string databaseName() { return settings().text("database"); }

// 64 digits between x'…' are the key itself and open at once; from any other text a key is derived, which takes 30 ms.
std::string databaseKey() { return settings().text("database_key"); }

Run<i32> numbers(const std::string& list) {
    Run<i32> all;
    if (!list.empty())
        for (auto& number : split(list, ";:,")) all.push_back(std::atoi(number.c_str()));
    return all;
}

Bytes unpack(const std::filesystem::path& file) {
    constexpr size_t most = 64 << 20;
    std::ifstream in(file, std::ios::binary);
    if (!in) throw std::runtime_error(file.string() + " is missing");
    Bytes packed{std::istreambuf_iterator<char>(in), {}}, out(1 << 16);

    lzma_stream stream = LZMA_STREAM_INIT;
    std::unique_ptr<lzma_stream, decltype(&lzma_end)> ended(&stream, lzma_end);
    lzma_ret state = lzma_alone_decoder(&stream, 128 << 20);
    stream.next_in = packed.data();
    stream.avail_in = packed.size();
    while (state == LZMA_OK) {
        if (stream.total_out == out.size()) {
            if (out.size() == most) throw std::runtime_error(file.string() + " is too large");
            out.resize(out.size() * 2);
        }
        stream.next_out = &out[stream.total_out];
        stream.avail_out = out.size() - stream.total_out;
        state = lzma_code(&stream, LZMA_FINISH);
    }
    if (state != LZMA_STREAM_END) throw std::runtime_error(file.string() + " is damaged");
    out.resize(stream.total_out);
    return out;
}

struct Database::Open {
    sqlite3* base = nullptr;
    ~Open() { sqlite3_close(base); }
    void check(int code) const {
        if (code != SQLITE_OK && code != SQLITE_DONE) throw std::runtime_error(sqlite3_errmsg(base));
    }
};

Database::Database(const std::filesystem::path& file, const std::string& key, Use use) : open(std::make_unique<Open>()) {
    int mode = use == reads ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE;
    open->check(sqlite3_open_v2(file.c_str(), &open->base, mode, nullptr));
    open->check(sqlite3_key(open->base, key.data(), int(key.size())));
    run("pragma cipher_compatibility = 3");                 // the same files whatever release of the library reads and writes them
    run("pragma cipher_log_level = none");                  // what goes wrong is logged here
    run("select count(*) from sqlite_master");              // only now a wrong key or a damaged file shows
}
Database::~Database() = default;

void Database::run(const std::string& sql, const std::vector<std::string>& values, const std::function<void(Cells&)>& row) {
    sqlite3_stmt* statement = nullptr;
    open->check(sqlite3_prepare_v2(open->base, sql.c_str(), -1, &statement, nullptr));
    std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)> ended(statement, sqlite3_finalize);
    for (size_t i = 0; i < values.size(); ++i)
        open->check(sqlite3_bind_text(statement, int(i) + 1, values[i].data(), int(values[i].size()), SQLITE_STATIC));
    int state;
    while ((state = sqlite3_step(statement)) == SQLITE_ROW) {
        Cells cells(statement);
        if (row) row(cells);
    }
    open->check(state);
}

void Database::Cells::operator()(i32& value) { value = sqlite3_column_int(statement, at++); }
void Database::Cells::operator()(float& value) { value = float(sqlite3_column_double(statement, at++)); }
void Database::Cells::operator()(std::string& value) {
    auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, at));
    value.assign(text ? text : "", size_t(sqlite3_column_bytes(statement, at++)));
}
void Database::Cells::operator()(Run<i32>& value) {
    std::string list;
    (*this)(list);
    value = numbers(list);
}
