// The cold pool on map 3, where one sits and trains as long as one stays.
#include "game/feature.hpp"
#include "player.hpp"

namespace {
constexpr int itsMap = 3;

struct LeavePool {
    static constexpr int id = 2352;
    struct Request { static constexpr Keys<0> keys{}; };
};
}

void pool(Feature& f) {                                 // 98 on the map
    f.door("TalkNpc98", [](auto&) { open("DireduZezu"); });
    f.door("LeaveNpc98", [](auto&) {
        if (home().isInDireduZezuPra && home().CurMapId == itsMap) net().tell<LeavePool>();
    });
}
