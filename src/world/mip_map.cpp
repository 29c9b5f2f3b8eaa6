// Everything on the map that has a name, the nearest first. What is chosen is walked to.
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "world/orientation.hpp"
#include "world/team.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
struct Spot {
    Text name;
    Place at;
};

// Where one goes who wants to be there: as near to its middle as it isn't covered by something else.
std::optional<Place> heartOf(const MapFile::Region& region) {
    constexpr int parts = 12;
    auto& [x, z, width, depth] = region.area;
    Place middle{x + width / 2, z + depth / 2};
    std::optional<Place> heart;
    for (int column = 0; column <= parts; ++column)
        for (int row = 0; row <= parts; ++row) {
            Place at{x + width * float(column) / parts, z + depth * float(row) / parts};
            bool isNearer = !heart || distance(at, middle) < distance(*heart, middle);
            if (isNearer && world().map.region(at) == &region && distance(world().map.walkable.nearest(at), at) < 0.1f) heart = at;
        }
    return heart;
}

std::vector<Spot> spots() {
    std::vector<Spot> all;
    if (!World::exists()) return all;
    auto& map = world().map;
    for (auto& npc : map.people)
        if (npc.inList) all.push_back({npc.name, npc.area.at});
    for (auto& region : map.file.regions)
        if (auto heart = region.name.zh == map.name.zh ? std::nullopt : heartOf(region); heart && distance(home().at, *heart) >= 2)
            all.push_back({region.name, *heart});       // else one stands there
    std::ranges::stable_sort(all, {}, [](auto& spot) { return distance(home().at, spot.at); });
    return all;
}

struct MipMapLayer : GameBase {
    MipMapLayer() {
        elements.List(
            {"地图", "Map"}, [this]() -> auto& { return places; }, [](auto& spot) { return spot.name.zh; },
            [](auto& spot) { return whereIs(spot.name, spot.at); },
            [this](auto& spot) {
                if (isLed()) return;
                if (distance(home().at, spot.at) < 2) return PlayTextSound({"你就在那里", "You are there already"});
                close();                                // one hears oneself walk
                StartAutomove(spot.at);
            });
    }

private:
    const std::vector<Spot> places = spots();           // in the order in which they were when it opened
};
}

void mipMap(Feature& f) { f.screen<MipMapLayer>("MipMap"); }
