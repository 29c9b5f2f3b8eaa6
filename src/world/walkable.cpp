#include "world/walkable.hpp"

#include "world/places.hpp"

#include <Recast.h>
#include <RecastAlloc.h>

#include <DetourNavMesh.h>
#include <DetourNavMeshBuilder.h>
#include <DetourNavMeshQuery.h>

#include <algorithm>

namespace {
constexpr int block = 16;                       // cells: in larger pieces of open ground ways would make detours
constexpr int firstGround = 62, mostGates = firstGround - 1;
constexpr float touching = 0.1f, world = 1000;  // units; no place lies beyond the world

struct Free {
    void operator()(rcCompactHeightfield* field) const { rcFreeCompactHeightfield(field); }
    void operator()(rcContourSet* contours) const { rcFreeContourSet(contours); }
    void operator()(rcPolyMesh* mesh) const { rcFreePolyMesh(mesh); }
    void operator()(dtNavMesh* mesh) const { dtFreeNavMesh(mesh); }
    void operator()(dtNavMeshQuery* query) const { dtFreeNavMeshQuery(query); }
};
template <class T> using Owned = std::unique_ptr<T, Free>;

// Flat ground. Each gate is an area of its own, numbered from 1; the rest is a board of two areas, since no piece spans two.
class Field {
public:
    explicit Field(const MapFile& map)
        : west(std::floor(map.area.x / cell)), south(std::floor(map.area.z / cell)),
          width(int(std::ceil((map.area.x + map.area.width) / cell) - west)),
          depth(int(std::ceil((map.area.z + map.area.depth) / cell) - south)), field(rcAllocCompactHeightfield()) {
        size_t count = size_t(width) * size_t(depth);
        field->width = width;
        field->height = depth;
        field->spanCount = int(count);
        field->walkableHeight = field->walkableClimb = 1;
        field->cs = cell;
        field->ch = 1;
        float low[] = {west * cell, 0, south * cell}, high[] = {(west + float(width)) * cell, 1, (south + float(depth)) * cell};
        std::copy_n(low, 3, field->bmin);
        std::copy_n(high, 3, field->bmax);
        field->cells = allocate<rcCompactCell>(count);
        field->spans = allocate<rcCompactSpan>(count);
        field->areas = allocate<unsigned char>(count);
        each([&](int x, int z, int at) {
            field->cells[at].index = unsigned(at);
            field->cells[at].count = 1;
            field->areas[at] = u8(firstGround + (x / block + z / block) % 2);
            for (int side = 0; side < 4; ++side) rcSetCon(field->spans[at], side, beside(x, z, side) < 0 ? RC_NOT_CONNECTED : 0);
        });
        for (auto& wall : map.walls) mark(wall.area, RC_NULL_AREA);
        for (size_t i = 0; i < map.gates.size() && i < mostGates; ++i) mark(map.gates[i].area, u8(i + 1));
    }

    Owned<rcPolyMesh> pieces() {
        rcContext quiet(false);
        Owned<rcContourSet> contours(rcAllocContourSet());
        Owned<rcPolyMesh> mesh(rcAllocPolyMesh());
        bool made = rcBuildRegionsMonotone(&quiet, *field, 0, 0, 0);
        if (made) joinLoneCells();
        made = made && rcBuildContours(&quiet, *field, 0.01f, 0, *contours, 0) &&
               rcBuildPolyMesh(&quiet, *contours, DT_VERTS_PER_POLYGON, *mesh);
        return made ? std::move(mesh) : nullptr;
    }

private:
    using u8 = unsigned char;
    static constexpr float cell = Walkable::cell;
    float west, south;                          // in cells
    int width, depth;
    Owned<rcCompactHeightfield> field;

    template <class T> static T* allocate(size_t count) {
        auto* all = static_cast<T*>(rcAlloc(sizeof(T) * count, RC_ALLOC_PERM));
        std::fill_n(all, count, T{});
        return all;
    }
    void each(auto step) {
        for (int z = 0, at = 0; z < depth; ++z)
            for (int x = 0; x < width; ++x, ++at) step(x, z, at);
    }
    int beside(int x, int z, int side) const {  // −1 past the edge
        x += rcGetDirOffsetX(side);
        z += rcGetDirOffsetY(side);
        return x < 0 || z < 0 || x >= width || z >= depth ? -1 : x + z * width;
    }
    void mark(const Area& place, u8 area) {
        auto within = [](float edge, float origin, int most) { return int(std::clamp(edge / cell - origin, 0.0f, float(most))); };
        Area whole = Walkable::filled(place);
        int right = within(whole.x + whole.width, west, width), top = within(whole.z + whole.depth, south, depth);
        for (int z = within(whole.z, south, depth); z < top; ++z)
            for (int x = within(whole.x, west, width); x < right; ++x) field->areas[x + z * width] = area;
    }
    void joinLoneCells() {                      // they would be left out
        each([&](int x, int z, int at) {
            auto own = field->spans[at].reg;
            unsigned short other = 0;
            for (int side = 0; side < 4 && own; ++side) {
                int next = beside(x, z, side);
                if (next < 0 || !field->spans[next].reg) continue;
                other = field->spans[next].reg;
                if (other == own) return;
            }
            if (other) field->spans[at].reg = other;
        });
    }
};
}

struct Walkable::Mesh {
    Owned<dtNavMesh> nav{dtAllocNavMesh()};
    Owned<dtNavMeshQuery> query{dtAllocNavMeshQuery()};
    dtQueryFilter open;                         // leaves out what has no flags: shut gates
    std::vector<std::string> gates;

    struct Spot {
        dtPolyRef piece = 0;
        float at[3] = {};
        Place place() const { return {at[0], at[2]}; }
    };
    Spot find(Place place, float within) const {
        Spot spot;
        float at[] = {place.x, 0, place.z}, reach[] = {within, 10, within};
        query->findNearestPoly(at, reach, &open, &spot.piece, spot.at);
        if (spot.piece && distance(place, spot.place()) > within) spot.piece = 0;
        return spot;
    }
    Spot nearest(Place place) const {
        for (float within : {touching, 10.0f, 100.0f})
            if (auto spot = find(place, within); spot.piece) return spot;
        return find(place, 2 * world);
    }
};

Walkable::Walkable(const MapFile& map) {
    auto pieces = Field(map).pieces();
    if (!pieces || !pieces->npolys) return;     // nothing but walls
    std::fill_n(pieces->flags, pieces->npolys, 1);
    dtNavMeshCreateParams params{};
    params.verts = pieces->verts;
    params.vertCount = pieces->nverts;
    params.polys = pieces->polys;
    params.polyAreas = pieces->areas;
    params.polyFlags = pieces->flags;
    params.polyCount = pieces->npolys;
    params.nvp = pieces->nvp;
    params.walkableHeight = params.walkableClimb = 1;
    std::copy_n(pieces->bmin, 3, params.bmin);
    std::copy_n(pieces->bmax, 3, params.bmax);
    params.cs = pieces->cs;
    params.ch = pieces->ch;
    params.buildBvTree = true;

    auto made = std::make_unique<Mesh>();
    unsigned char* data = nullptr;
    int size = 0;
    if (!dtCreateNavMeshData(&params, &data, &size)) return;
    if (dtStatusFailed(made->nav->init(data, size, DT_TILE_FREE_DATA)) || dtStatusFailed(made->query->init(made->nav.get(), 8192))) return;
    mesh = std::move(made);
    for (auto& gate : map.gates) mesh->gates.push_back(gate.key);
    for (auto& gate : map.gates) shut(gate.key, gate.shut);
}
Walkable::Walkable() = default;
Walkable::~Walkable() = default;
Walkable::Walkable(Walkable&&) noexcept = default;
Walkable& Walkable::operator=(Walkable&&) noexcept = default;

Area Walkable::filled(const Area& wall) {
    auto down = [](float edge) { return std::floor(edge / cell) * cell; };
    auto up = [](float edge) { return std::ceil(edge / cell) * cell; };
    float x = down(wall.x), z = down(wall.z);
    return {x, z, up(wall.x + wall.width) - x, up(wall.z + wall.depth) - z};
}

Place Walkable::nearest(Place at) const {
    auto spot = mesh ? mesh->nearest(at) : Mesh::Spot();
    return spot.piece ? spot.place() : at;
}

Place Walkable::step(Place from, Place to) const {
    auto here = mesh ? mesh->find(from, touching) : Mesh::Spot();
    if (!here.piece) return {std::clamp(to.x, 0.0f, world), std::clamp(to.z, 0.0f, world)};
    float goal[] = {to.x, 0, to.z}, reached[3];
    dtPolyRef passed[16];
    int count = 0;
    if (dtStatusFailed(mesh->query->moveAlongSurface(here.piece, here.at, goal, &mesh->open, reached, passed, &count, 16))) return from;
    return {reached[0], reached[2]};
}

std::optional<std::vector<Place>> Walkable::way(Place from, Place to) const {
    constexpr int most = 4096;
    auto start = mesh ? mesh->nearest(from) : Mesh::Spot(), goal = mesh ? mesh->nearest(to) : Mesh::Spot();
    if (!start.piece || !goal.piece) return {};
    dtPolyRef pieces[most];
    int count = 0;
    mesh->query->findPath(start.piece, goal.piece, start.at, goal.at, &mesh->open, pieces, &count, most);
    if (!count || pieces[count - 1] != goal.piece) return {};
    float corners[most][3];
    mesh->query->findStraightPath(start.at, goal.at, pieces, count, corners[0], nullptr, nullptr, &count, most);
    std::vector<Place> way;
    for (int i = 0; i < count; ++i) way.push_back({corners[i][0], corners[i][2]});
    return way;
}

void Walkable::shut(const std::string& gate, bool isShut) {
    if (!mesh) return;
    auto found = std::ranges::find(mesh->gates, gate);
    int area = int(found - mesh->gates.begin()) + 1;
    if (found == mesh->gates.end() || area > mostGates) return;
    auto& nav = *mesh->nav;
    auto* tile = std::as_const(nav).getTile(0);
    for (int i = 0; i < tile->header->polyCount; ++i)
        if (tile->polys[i].getArea() == area) nav.setPolyFlags(nav.getPolyRefBase(tile) | dtPolyRef(i), isShut ? 0 : 1);
}
