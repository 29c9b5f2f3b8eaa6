#pragma once
#include "core/text.hpp"
#include "platform/platform.hpp"

#include <functional>
#include <iosfwd>

// What one can walk through: ground, walls, people and sounds. content/maps/README.md tells how it is written.
enum class GroundType { grass, gravel, dirt, water, snow };

struct Area {                               // from its south-western corner
    float x = 0, z = 0, width = 0, depth = 0;
    bool holds(Place at) const { return at.x >= x && at.x <= x + width && at.z >= z && at.z <= z + depth; }
};
struct Circle {
    Place at;
    float radius = 0;
};

struct MapFile {
    struct Region {
        std::string key;
        Text name;
        Area area;
        GroundType ground = GroundType::grass;
        std::string music;
    };
    struct Wall {
        std::string key;
        Text name;
        Area area;
    };
    struct Gate {
        std::string key;
        Text name;
        Area area;
        bool shut = false;
    };
    struct Person {
        std::string key;
        Text name;
        Circle area;
        float heading = 0;
        bool inList = false, named = false, first = false;
    };
    struct Mark {
        std::string key;
        Text name;
        Circle area;
    };
    struct Noise {
        std::string key;
        Circle area;
        std::string sound;
        bool voice = false, loops = false;
        float leastPause = 0, mostPause = 0;                    // seconds between two plays
        float sectorStart = 0, sectorWidth = 360;               // where it can be heard, in degrees from north
    };

    Area area{0, 0, 1000, 1000};
    std::string music;
    std::vector<Region> regions;            // later ones lie on top
    std::vector<Wall> walls;
    std::vector<Gate> gates;
    std::vector<Person> people;
    std::vector<Mark> marks;
    std::vector<Noise> noises;
};

MapFile readMap(std::istream& in, const std::function<void(int line, const std::string& what)>& fault);
