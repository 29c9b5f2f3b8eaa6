#include "service/content_files.hpp"

#include "core/clock.hpp"
#include "core/digest.hpp"
#include "core/store.hpp"
#include "core/text.hpp"
#include "data/game_data.hpp"
#include "platform/folders.hpp"

#include <algorithm>
#include <fstream>
#include <set>

namespace fs = std::filesystem;

namespace {
using Digests = std::map<std::string, std::string>;
constexpr size_t atOnce = 1 << 20;                      // bytes that a tick has time to read

fs::path ownList() { return updatesFolder() / "files.txt"; }

// Does the name stay in the folder, links included? What begins with a dot is our own.
bool isContent(const std::string& name) {
    if (std::ranges::any_of(name, [](unsigned char c) { return c < ' ' || c == 127; }) || name == ownList().filename()) return false;
    for (auto& part : split(name, "/"))
        if (part.empty() || part[0] == '.') return false;
    std::error_code failed;
    auto home = fs::weakly_canonical(updatesFolder(), failed), file = fs::weakly_canonical(updatesFolder() / name, failed);
    return !failed && std::ranges::mismatch(home, file).in1 == home.end();
}

Digests digestsIn(const fs::path& list) {
    Digests known;
    std::ifstream in(list);
    for (std::string line; std::getline(in, line);)
        if (auto cells = split(line, "|"); cells.size() > 1) known[cells[0]] = trimmed(cells[1]);
    return known;
}

RoutineFor<std::string> digestOf(fs::path file, size_t& read) {
    std::ifstream in(file, std::ios::binary);
    if (!in) co_return "";
    Md5 digest;
    for (std::vector<char> piece(1 << 16); in.read(piece.data(), std::streamsize(piece.size())) || in.gcount();) {
        digest.add({piece.data(), size_t(in.gcount())});
        if ((read += size_t(in.gcount())) < atOnce) continue;
        read = 0;
        co_await wait(0.01);
    }
    co_return digest.digits();
}
}

std::optional<std::vector<ContentFile>> readList(const std::string& text) {
    std::vector<ContentFile> files;
    std::set<std::string> names;
    for (auto& line : split(text, "\n")) {
        if (trimmed(line).empty()) continue;
        auto cells = split(line, "|");
        auto size = cells.size() < 3 ? std::nullopt : wholeNumber<std::int64_t>(trimmed(cells[2]));
        if (!size || *size < 0 || cells[1].size() != 32) return {};
        if (std::string name = trimmed(cells[0]); isContent(name) && names.insert(name).second) files.push_back({name, cells[1], *size});
    }
    return files;
}

// After damage our own list is gone. Then the files themselves are looked at.
RoutineFor<std::vector<ContentFile>> ContentFiles::missing(std::vector<ContentFile> listed) {
    Digests shipped = digestsIn(contentFolder() / "files.txt");
    own = digestsIn(ownList());
    std::error_code none;
    if (!fs::exists(ownList(), none)) {
        size_t read = 0;
        for (auto& file : listed)
            if (std::string digest = co_await digestOf(packed(file.name), read); digest != shipped[file.name]) own[file.name] = digest;
        writeOwn();
    }
    std::erase_if(listed, [&](auto& file) { return (own.contains(file.name) ? own : shipped)[file.name] == file.digest; });
    co_return listed;
}

void ContentFiles::put(const ContentFile& file, const fs::path& fresh) {
    fs::path place = updatesFolder() / file.name;
    fs::create_directories(place.parent_path());
    fs::rename(fresh, place);
    own[file.name] = file.digest;
    writeOwn();
}

void ContentFiles::writeOwn() const {
    std::string lines;
    for (auto& [name, digest] : own) lines += name + "|" + digest + "\n";
    fs::create_directories(updatesFolder());
    writeWhole(ownList(), lines);
}
