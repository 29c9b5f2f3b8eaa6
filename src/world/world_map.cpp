#include "world/world_map.hpp"

#include "data/tables.hpp"
#include "platform/log.hpp"
#include "world/places.hpp"

#include <algorithm>
#include <fstream>
#include <ranges>

namespace {
struct MapRow {
    int id;
    Text name;
    std::string file, music;                    // "0": none
    Run<i32> people;
};
Table<MapRow> rows{"Map", {"ID", "Name", "File", "Music", "NpcList"}};

struct Person {
    int id;
    Text name;
    int x, z, heading;
    bool inList;
};
Table<Person> persons{"Npc", {"ID", "Name", "CoordinateX", "CoordinateY", "Direction", "ShowNav"}};

MapFile read(const std::string& name) {
    std::ifstream in(packed("Maps/" + name + ".txt"));
    auto map = readMap(in, [&](int line, const std::string& what) { LogError(name + ":" + std::to_string(line) + ": " + what); });
    for (auto& wall : map.walls) wall.area = Walkable::filled(wall.area);
    for (auto& gate : map.gates) gate.area = Walkable::filled(gate.area);
    return map;
}
MapFile read(int id) {
    auto map = read(rows[id].file);
    if (auto& music = rows[id].music; !music.empty()) map.music = music == "0" ? "" : music;
    return map;
}

// Where a straight way enters and leaves a rectangle, in units; enters after it leaves where it misses.
struct Passage {
    float enters, leaves;
};
Passage through(const Area& area, Place from, Place direction) {
    Passage passage{-1e9f, 1e9f};
    auto narrow = [&](float at, float by, float low, float high) {
        if (std::abs(by) < 1e-6f) {
            if (at <= low || at >= high) passage = {1e9f, -1e9f};
            return;
        }
        auto [first, last] = std::minmax({(low - at) / by, (high - at) / by});            // values, not references
        passage = {std::max(passage.enters, first), std::min(passage.leaves, last)};
    };
    narrow(from.x, direction.x, area.x, area.x + area.width);
    narrow(from.z, direction.z, area.z, area.z + area.depth);
    return passage;
}
}

WorldMap::WorldMap(int id, const Text& name, MapFile read) : id(id), name(name), file(std::move(read)), walkable(file) {}

WorldMap::WorldMap(int id, const std::vector<MapNpc>& sent) : WorldMap(id, mapName(id), read(id)) {
    if (id != MapId::guildLand && id < MapId::dungeon) {        // the guild's land, dungeons and homes bring their own
        for (int known : rows[id].people) add({.id = u16(known)});
        for (auto& npc : sent) add(npc);
    }
    addOwn();
}
WorldMap::WorldMap(int id, const std::string& scene, const Text& name) : WorldMap(id, name, read(scene)) { addOwn(); }

void WorldMap::addOwn() {
    for (auto& person : file.people) {
        list({.id = std::atoi(person.key.c_str()), .name = person.name, .area = person.area, .heading = person.heading, .inList = person.inList, .isFirst = person.first}, people);
    }
}

void WorldMap::add(const MapNpc& npc) {
    int kind = npc.kind ? npc.kind : npc.id;
    if (find(npc.id)) return;
    if (!persons.has(kind)) return LogError("nobody is known as " + std::to_string(kind));
    auto& row = persons[kind];
    Place at = npc.x == -1 ? Place{float(row.x), float(row.z)} : Place{float(npc.x), float(npc.z)};
    put({npc.id, row.name, {at, reach}, float(row.heading), row.inList, false, kind});
}

void WorldMap::list(Npc npc, std::vector<Npc>& among) { among.insert(npc.isFirst ? among.begin() : among.end(), std::move(npc)); }

void WorldMap::put(Npc npc, bool isShown) {
    if (Place open = walkable.nearest(npc.area.at); distance(npc.area.at, open) <= 10) npc.area.at = open;
    for (auto* all : {&people, &hidden}) std::erase_if(*all, [&](auto& known) { return known.id == npc.id; });
    list(std::move(npc), isShown ? people : hidden);
}

void WorldMap::show(int npc, bool isShown) {
    auto &from = isShown ? hidden : people, &to = isShown ? people : hidden;
    auto found = std::ranges::find(from, npc, &Npc::id);
    if (found == from.end()) return;
    found->isNear = false;
    list(std::move(*found), to);
    from.erase(found);
}

Npc* WorldMap::find(int npc) {
    auto found = std::ranges::find(people, npc, &Npc::id);
    return found == people.end() ? nullptr : &*found;
}

const MapFile::Region* WorldMap::region(Place at) const {
    for (auto& region : file.regions | std::views::reverse)
        if (!region.name.empty() && region.area.holds(at)) return &region;
    return nullptr;
}

GroundType WorldMap::groundAt(Place at) const {
    for (auto& region : file.regions | std::views::reverse)
        if (region.area.holds(at)) return region.ground;
    return GroundType::grass;
}

void WorldMap::shut(const std::string& gate, bool isShut) {
    for (auto& each : file.gates)
        if (each.key == gate) each.shut = isShut;
    walkable.shut(gate, isShut);
}

std::optional<WorldMap::Ahead> WorldMap::ahead(Place from, float heading, float most) const {
    Place direction = onward({}, heading, 1);
    Text met;
    auto nearer = [&](float units, const Text& name) {      // what holds the start doesn't count
        if (units < -1e-3f || units > most) return;
        most = units;
        met = name.empty() ? Text{"障碍物", "Obstacle"} : name;
    };
    auto wall = [&](const Area& area, const Text& name) {
        if (auto [enters, leaves] = through(area, from, direction); enters < leaves) nearer(enters, name);
    };
    for (auto& each : file.walls) wall(each.area, each.name);
    for (auto& gate : file.gates)
        if (gate.shut) wall(gate.area, gate.name);
    if (file.area.holds(from)) nearer(through(file.area, from, direction).leaves, {});
    for (auto& npc : people) {
        float x = npc.area.at.x - from.x, z = npc.area.at.z - from.z, along = x * direction.x + z * direction.z, radius = npc.area.radius;
        float aside = x * x + z * z - along * along, half = radius * radius - aside;
        if (half > 0 && x * x + z * z > radius * radius) nearer(along - std::sqrt(half), npc.name);
    }

    auto* here = region(from);
    for (auto& each : file.regions) {
        auto [enters, leaves] = through(each.area, from, direction);
        for (float border : {enters, leaves}) {
            if (enters >= leaves || border < 0 || border > most - 0.1f) continue;        // what lies under a wall isn't met
            auto* there = region(onward(from, heading, border + 0.01f));
            if (there && (!here || there->name != here->name)) nearer(border, there->name);
        }
    }
    return met.empty() ? std::nullopt : std::optional(Ahead{met, int(most)});
}

Place WorldMap::sensible(Place at) const {
    auto& [x, z, width, depth] = file.area;
    if (!std::isfinite(at.x) || !std::isfinite(at.z)) at = {x + width / 2, z + depth / 2};
    if (at.x >= 0 && at.z >= 0 && at.x <= 1000 && at.z <= 1000) return at;         // the server knows its maps better
    return walkable.nearest({std::clamp(at.x, x, x + width), std::clamp(at.z, z, z + depth)});
}

Text mapName(int id) { return rows.has(id) ? rows[id].name : Text{"未知地图{0}", "Unknown map {0}"}(id); }

std::optional<Place> markOf(int map, const std::string& key) {
    for (auto& mark : read(map).marks)
        if (mark.key == key) return mark.area.at;
    return {};
}
