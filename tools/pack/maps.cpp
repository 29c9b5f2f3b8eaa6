// Map files: the client reads them as they were written, once somebody with closed eyes could walk everywhere.
#include "pack.hpp"

#include "data/map_file.hpp"
#include "tables.hpp"

#include <algorithm>
#include <cmath>
#include <map>
#include <sstream>

namespace fs = std::filesystem;

namespace {
// Walls closer than this count as a crack in checkWalls unless they touch or other walls fill the
// gap.
constexpr float street = 8;                 // so wide is a way between two walls, at least
constexpr float room = 3;                   // so much is free around people and marks, at least
constexpr float near = 40;                  // so far is the next landmark, at most
constexpr float apart = 100;                // so far from each other lie landmarks that sound the same, at least

Place middle(const Area& area) { return {area.x + area.width / 2, area.z + area.depth / 2}; }
float distance(Place at, const Area& area) {
    return distance(at, Place{std::clamp(at.x, area.x, area.x + area.width), std::clamp(at.z, area.z, area.z + area.depth)});
}

// Checks a map in its constructor and afterwards answers obstacle for the tables. A map with
// reading faults or without an arrival keeps no cells, and obstacle then finds nothing to object
// to.
class Walker {                              // on one map
public:
    // The text is read twice: readMap gives the places, the second pass notes the line where a
    // kind and key first stand, so that later faults can name it.
    Walker(Pack& pack, const fs::path& file, const std::string& text) : pack(pack), file(file) {
        std::istringstream in(text), again(text);
        int before = pack.faults, number = 0;
        map = readMap(in, [&](int line, const std::string& what) { pack.fault(file, line, what); });
        for (std::string line, kind, key; std::getline(again, line);)
            if (++number; std::istringstream(line) >> kind >> key) lines.try_emplace(kind + " " + key, number);
        if (pack.faults == before) walk();
    }

    // Why nobody can stand there with so much room around; empty if one can.
    std::string obstacle(Place at, float around = room) const {
        if (cells.empty()) return "";
        // With around 0 no wall can be too near, so the cell alone decides.
        for (auto& wall : map.walls)
            if (distance(at, wall.area) < around)
                return Text("{0},{1} is less than {2} from the wall {3}")(at.x, at.z, around, wall.key).zh;
        // holds comes first, because index can't take places west or south of the map. After the
        // walk, heard marks what can be reached from the arrival, even silent stretches that were
        // told as faults.
        return map.area.holds(at) && cells[index(at)] == heard ? "" : Text("nobody gets to {0},{1}")(at.x, at.z).zh;
    }

private:
    Pack& pack;
    fs::path file;
    MapFile map;
    std::map<std::string, int> lines;       // of "npc 90"
    enum Cell : char { closed, open, reached, heard };
    std::vector<Cell> cells;                // of 2 × 2 units, row by row from the south-western corner
    size_t width = 0;

    // The order counts: walls close cells before the flood from the arrival, noises mark what was
    // reached, and the rest is told. checkPlaces comes later because obstacle looks for heard.
    void walk() {
        auto arrival = std::ranges::find(map.marks, "arrival", &MapFile::Mark::key);
        if (arrival == map.marks.end()) return pack.fault(file, 1, "the mark arrival is missing");
        width = size_t(std::ceil(map.area.width / 2));
        cells.assign(width * size_t(std::ceil(map.area.depth / 2)), open);
        // The margin is 0.9 and not 1, so that a wall merely bordering a cell leaves it open. One
        // ending at 4 grows to 4.9 and spares the cell from 4 to 6, whose middle is 5; one ending
        // at 4.2 grows to 5.1 and closes it.
        for (auto& wall : map.walls)        // it fills every cell it touches
            each({wall.area.x - 0.9f, wall.area.z - 0.9f, wall.area.width + 1.8f, wall.area.depth + 1.8f},
                [](Cell& cell, Place) { cell = closed; });
        fill(arrival->area.at, open, reached);
        for (auto& noise : map.noises)
            if (Place from = noise.area.at; noise.loops)
                each({from.x - near, from.z - near, 2 * near, 2 * near}, [&](Cell& cell, Place at) {
                    // A corner of a cell is about 1.41 from its middle, so a middle within 38.5
                    // keeps the whole cell within 40.
                    if (cell == reached && distance(at, from) <= near - 1.5f) cell = heard;       // from all of it
                });
        each(map.area, [&](Cell& cell, Place at) {          // a lost corner is told once
            if (cell == open) {
                pack.fault(file, 1, Text("nobody gets to {0},{1}")(at.x, at.z).zh);
                // Closes the whole connected corner at once, so its other cells are no longer open
                // when their turn comes.
                fill(at, open, closed);
            } else if (cell == reached) {
                pack.fault(file, 1, Text("no sound goes round within {0} of {1},{2}")(near, at.x, at.z).zh);
                // Once told, the silent stretch counts as heard, so that obstacle still lets
                // people stand there.
                fill(at, reached, heard);
            }
        });
        checkPlaces();
        checkWalls();
        checkSounds();
    }

    // The column is capped because a place on the eastern edge would come out one too far: at 10
    // on a map 10 wide, column 5 becomes 4.
    size_t index(Place at) const {
        auto column = size_t((at.x - map.area.x) / 2), row = size_t((at.z - map.area.z) / 2);
        return std::min(row * width + std::min(column, width - 1), cells.size() - 1);
    }
    void each(const Area& area, auto visit) {               // cell whose middle lies there
        for (size_t i = index({map.area.x, std::max(area.z, map.area.z)}); i < cells.size(); ++i) {
            // With a width of 5, cell 7 is column 2 of row 1, so its middle lies 5 east and 3
            // north of the south-western corner.
            Place at{map.area.x + float(i % width * 2 + 1), map.area.z + float(i / width * 2 + 1)};
            if (at.z > area.z + area.depth) return;
            if (area.holds(at)) visit(cells[i], at);
        }
    }
    // Floods over the four sides, not the diagonals. A cell may be listed twice; the second time
    // it is no longer what was looked for. So what and with must differ, or this would not end.
    void fill(Place from, Cell what, Cell with) {
        std::vector<size_t> next{index(from)};
        while (!next.empty()) {
            size_t at = next.back();
            next.pop_back();
            if (cells[at] != what) continue;
            cells[at] = with;
            // The column checks keep the flood from running over the edge into the neighbouring
            // row.
            if (at % width > 0) next.push_back(at - 1);
            if (at % width < width - 1) next.push_back(at + 1);
            if (at >= width) next.push_back(at - width);
            if (at + width < cells.size()) next.push_back(at + width);
        }
    }

    void checkPlaces() {
        auto check = [&](const std::string& thing, const std::string& obstacle) {
            if (!obstacle.empty()) pack.fault(file, lines[thing], obstacle);
        };
        for (auto& mark : map.marks) check("mark " + mark.key, obstacle(mark.area.at, std::max(room, mark.area.radius)));
        for (auto& person : map.people) check("npc " + person.key, obstacle(person.area.at));
        // Of gates and regions just the middle must be reached; walls may be as near as they like.
        for (auto& gate : map.gates) check("gate " + gate.key, obstacle(middle(gate.area), 0));
        for (auto& region : map.regions) check("region " + region.key, obstacle(middle(region.area), 0));
    }

    // Walls touch or leave a street, unless others fill what lies between them: a mesh would half open a crack.
    void checkWalls() {
        auto filled = [&](Place at) { return std::ranges::any_of(map.walls, [&](auto& wall) { return wall.area.holds(at); }); };
        // Where the two lie apart along an axis, the bounds come out reversed and give the gap:
        // walls over x 0 to 10 and 14 to 20 have west 14, east 10 and a gap of 4.
        auto crack = [&](const Area& a, const Area& b) {
            float west = std::max(a.x, b.x), east = std::min(a.x + a.width, b.x + b.width);
            float south = std::max(a.z, b.z), north = std::min(a.z + a.depth, b.z + b.depth);
            float gap = std::hypot(std::max(0.f, west - east), std::max(0.f, south - north));
            if (gap == 0 || gap >= street) return false;
            float steps = std::max({1.f, east - west, north - south});
            // Looks at points on a line across the gap, in the middle of each step: an overlap of
            // 5 gives steps 0.5 to 4.5. One point outside the walls makes a crack.
            for (float step = 0.5f; step < steps; ++step)
                if (!filled({std::lerp(west, east, step / steps), std::lerp(south, north, step / steps)})) return true;
            return false;
        };
        for (auto wall = map.walls.begin(); wall != map.walls.end(); ++wall)
            for (auto other = map.walls.begin(); other != wall; ++other)
                if (crack(wall->area, other->area))
                    pack.fault(
                        file, lines["wall " + wall->key], Text("the way to the wall {0} is narrower than {1}")(other->key, street).zh);
    }

    void checkSounds() {
        for (auto noise = map.noises.begin(); noise != map.noises.end(); ++noise)
            for (auto other = map.noises.begin(); other != noise; ++other)
                if (noise->sound == other->sound && distance(noise->area.at, other->area.at) < apart)
                    pack.fault(file, lines["sound " + noise->key], Text("{0} sounds the same less than {1} away")(other->key, apart).zh);
    }
};

// Tables place people on maps and send players there.
void checkTables(Pack& pack, const std::map<std::string, Walker>& maps) {
    auto tables = readTables(pack);
    auto cellOf = [](auto& table, auto& row, const char* name) {
        auto column = std::ranges::find(table.columns, name, &WrittenTable::Column::name);
        return column == table.columns.end() ? "" : row.cells[size_t(column - table.columns.begin())];
    };
    std::map<std::string, std::string> files;           // by the map's number; two maps may share one
    // Dungeons get a prefix, so that dungeon 3 and map 3 don't take each other's file.
    for (auto& table : tables)
        if (table.name == "Map" || table.name == "Dungeon")
            for (auto& row : table.rows) files[(table.name == "Map" ? "" : "of dungeon ") + cellOf(table, row, "ID")] = cellOf(table, row, "File");
    for (auto& table : tables)
        for (auto& row : table.rows) {
            auto cell = [&](const char* name) { return cellOf(table, row, name); };
            // Map, x and z stand from the second part on; the tables below are brought into the
            // same form.
            auto to = split(cell("CompletePosition"), "(,)");                   // "(6,285,342)"
            if (table.name == "Npc") to = {"", cell("MapID"), cell("CoordinateX"), cell("CoordinateY")};
            if (table.name == "Dungeon") to = {"", "of dungeon " + cell("ID"), cell("StartX"), cell("StartZ")};
            if (table.name == "Encounter") to = {"", "of dungeon " + cell("Dungeon"), cell("X"), cell("Z")};
            // Rows without a place, or with a map that was not read, are passed over.
            auto map = to.size() < 4 ? maps.end() : maps.find(files[to[1]]);
            if (map == maps.end()) continue;
            auto obstacle = map->second.obstacle({std::strtof(to[2].c_str(), nullptr), std::strtof(to[3].c_str(), nullptr)});
            if (!obstacle.empty()) pack.fault(table.file, row.line, "on map " + to[1] + ", " + obstacle);
        }
}
}

void packMaps(Pack& pack) {
    std::map<std::string, Walker> maps;
    for (auto& entry : fs::directory_iterator(pack.content / "maps")) {
        const auto& file = entry.path();
        if (file.extension() != ".txt") continue;
        std::string text = whole(file);
        int before = pack.faults;
        // The constructor walks the map and counts its faults, so comparing the count tells
        // whether this file may be written. The Walker stays either way, for the tables.
        maps.try_emplace(file.stem(), pack, file, text);
        if (pack.faults == before) pack.write("Maps/" + file.filename().string(), text);
    }
    checkTables(pack, maps);
}
