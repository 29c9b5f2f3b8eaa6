// Map files: the client reads them as they were written, once every line has been understood.
#include "pack.hpp"

#include "data/map_file.hpp"

#include <fstream>
#include <sstream>

void packMaps(Pack& pack) {
    for (auto& entry : std::filesystem::directory_iterator(pack.content / "maps")) {
        const auto& file = entry.path();
        if (file.extension() != ".txt") continue;
        std::stringstream text;
        text << std::ifstream(file).rdbuf();
        int before = pack.faults;
        readMap(text, [&](int line, const std::string& what) { pack.fault(file, line, what); });
        if (pack.faults == before) pack.write("Maps/" + file.filename().string(), text.str());
    }
}
