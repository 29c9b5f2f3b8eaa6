#pragma once
#include "common/map_messages.hpp"
#include "world/walkable.hpp"

#include <list>

enum class Meets : u8;

constexpr float reach = 3;                      // of most people: who walks to them comes within 2

// Somebody who stands on the map, and the circle within which one can talk to them.
struct Npc {
    int id;
    Text name;
    Circle area;
    float heading = 0;
    bool inList = false;                        // of the people to walk to
    bool isNear = false;                        // the role stands in the circle
    int kind = 0;                               // the row of the table Npc that tells of them; 0: only the map does
    std::function<void(Meets)> meets = {};      // what coming, talking and leaving does, where neither the table nor the map tells
    bool isFirst = false;                       // in the list, before all who are there when they come
};

// A map with all that stands on it. Without a file it is open ground.
class WorldMap {
public:
    WorldMap() = default;                       // until the first one is entered
    explicit WorldMap(int id, const std::vector<MapNpc>& sent = {});
    WorldMap(int id, const std::string& scene, const Text& name);           // a home or a dungeon, which the tables don't name

    int id = 0;
    Text name;
    MapFile file;
    Walkable walkable;
    std::vector<Npc> people;                    // in the order of the list
    std::vector<Npc> hidden;                    // nobody meets them until they are shown

    void add(const MapNpc& npc);                // if it isn't there yet
    void put(Npc npc, bool isShown = true);     // in place of whoever had its id
    void show(int npc, bool isShown);
    Npc* find(int npc);

    const MapFile::Region* region(Place at) const;          // the uppermost that has a name; the others are only underfoot
    GroundType groundAt(Place at) const;
    void shut(const std::string& gate, bool isShut);

    // What is met first, going straight on: somebody, a wall, other ground. None within the distance.
    struct Ahead {
        Text name;
        int distance;
    };
    std::optional<Ahead> ahead(Place from, float heading, float most = 50) const;

    Place sensible(Place at) const;             // where somebody stands who is sent to a place that may lie nowhere

private:
    WorldMap(int id, const Text& name, MapFile read);
    void addOwn();                              // whom the file names
    void list(Npc npc, std::vector<Npc>& among);
};

Text mapName(int id);
std::optional<Place> markOf(int map, const std::string& key);       // on any map
