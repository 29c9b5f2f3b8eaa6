#pragma once
#include "data/map_file.hpp"

#include <memory>
#include <optional>
#include <vector>

// Where one can walk on a map: everywhere but in walls and shut gates. Who is put into one all the same can leave it.
class Walkable {
public:
    Walkable();                                                         // open ground, until there is a map
    explicit Walkable(const MapFile& map);
    ~Walkable();
    Walkable(Walkable&&) noexcept;
    Walkable& operator=(Walkable&&) noexcept;

    Place nearest(Place at) const;                                      // open ground
    Place step(Place from, Place to) const;                             // how far one comes; along a wall, where it isn't met head-on
    std::optional<std::vector<Place>> way(Place from, Place to) const;  // its corners, to the open ground nearest to the goal
    void shut(const std::string& gate, bool isShut);

    static constexpr float cell = 2;                                    // walls and gates fill whole cells of this size
    static Area filled(const Area& wall);

private:
    struct Mesh;
    std::unique_ptr<Mesh> mesh;
};
