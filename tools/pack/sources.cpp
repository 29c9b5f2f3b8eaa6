#include "sources.hpp"

#include "core/text.hpp"

#include <algorithm>
#include <fstream>
#include <set>
#include <stdexcept>

namespace fs = std::filesystem;

bool SoundSource::goesWith(const SoundSource& other) const {
    auto kind = [](const SoundSource& source) { return source.licence.substr(0, source.licence.find(' ')); };
    return kind(*this) == kind(other) || kind(*this) == "MIT" || kind(other) == "MIT";
}

SoundSources::SoundSources(Pack& pack) {
    static const std::set<fs::path> kinds{".ogg", ".wav", ".sf3"};
    fs::path list = pack.content / "sounds/sources.list";
    std::ifstream in(list);
    int number = 0;
    for (std::string line; std::getline(in, line);) {
        ++number;
        size_t colon = line.find(':');
        if (line.empty() || line[0] == '#') continue;
        auto names = split(line.substr(0, colon), " ");
        auto fetched = std::ranges::find_if(names, [&](auto& name) { return fs::is_directory(pack.recordings / name); });
        if (fetched == names.end()) {
            pack.fault(list, number, line.substr(0, colon) + " hasn't been fetched: tools/setup does it");
            complete = false;
            continue;
        }
        auto& source = sources.emplace_back(new SoundSource{*fetched, trimmed(line.substr(std::min(colon, line.size() - 1) + 1)), pack.recordings / *fetched});
        for (auto& entry : fs::recursive_directory_iterator(source->folder))
            if (!entry.is_symlink() && kinds.contains(entry.path().extension())) files.push_back({entry.path(), source.get()});
    }
    std::ranges::sort(files, {}, &File::path);
}

const SoundSources::File& SoundSources::find(const std::string& name) const {
    std::vector<const File*> found;
    for (auto& file : files) {
        const std::string& path = file.path.native();
        std::string_view plain(path.data(), path.size() - file.path.extension().native().size());
        if (path.ends_with("/" + name) || plain.ends_with("/" + name)) found.push_back(&file);
    }
    if (found.empty()) throw std::invalid_argument("no recording is called \"" + name + "\"");
    if (found.size() > 1) throw std::invalid_argument("several recordings are called " + name + ": " + found[0]->path.string() + ", " + found[1]->path.string());
    return *found[0];
}
