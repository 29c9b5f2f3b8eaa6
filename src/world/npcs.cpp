// People whom the server puts onto the maps and takes away again, and what it has to say by itself.
#include "world/npcs.hpp"

#include "core/audio.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
struct ChangeNpc {
    static constexpr int id = 2522;
    struct State { i16 npc; u8 state; };                // 1: it is there
    struct Check { u8 kind; u16 key; };
    struct Reply { Rows<State, u16> npcs; Rows<Check, u8> checks; };
};
struct ChangeNpcToo : ChangeNpc {
    static constexpr int id = 2536;
};
struct AddProNpc {                                      // for an event
    static constexpr int id = 2543;
    struct Reply { Run<MapNpc, u8> npcs; };
};
struct RemoveProNpc {
    static constexpr int id = 2544;
    struct Reply { u16 npc; };
};
struct Notice {
    static constexpr int id = 2511;
    struct Reply { std::string words; };
};
struct PlaySound {
    static constexpr int id = 2537;
    struct Reply { std::string name; };
};

// With a new key for one of these kinds, all of its people are named who are still there.
constexpr struct { int kind, first, last; } kinds[] = {{1, 2000, 2081}, {107, 2501, 2535}, {108, 2536, 2570}, {109, 2571, 2605}, {110, 2606, 2640}};

void change(const ChangeNpc::Reply& told) {
    auto& [sent, checkList] = home().npcs;
    auto leave = [&](auto goes) {
        std::erase_if(sent, goes);
        if (World::exists()) world().remove([&](auto& npc) { return npc.kind && goes(npc.id); });
    };
    for (auto& [kind, key] : told.checks) {
        checkList[kind] = i16(key);
        for (auto& each : kinds)
            if (each.kind == kind)
                leave([&](int npc) {
                    return npc >= each.first && npc <= each.last && std::ranges::find(told.npcs, npc, &ChangeNpc::State::npc) == told.npcs.end();
                });
    }
    for (auto& [npc, state] : told.npcs) {
        if (state != 1) leave([&, gone = npc](int each) { return each == gone; });
        else if (std::ranges::find(sent, u16(npc)) == sent.end()) {
            sent.push_back(u16(npc));
            if (World::exists()) world().addSent();
        }
    }
}

void add(const AddProNpc::Reply& told) {
    constexpr int loud = 1222;                          // one hears it come, wherever one is
    if (!World::exists()) return;
    for (auto& npc : told.npcs) world().map.add(npc);
    world().callOut();
    if (std::ranges::count(told.npcs, loud, &MapNpc::kind)) PlayAudio("Voice/Atk/303");
}
}

void npcChanges(Feature& f) {
    f.on<ChangeNpc>(::change);
    f.on<ChangeNpcToo>([](auto& told) { ::change(told); });
    f.on<AddProNpc>(add);
    f.on<RemoveProNpc>([](auto& gone) {
        if (World::exists()) world().remove([&](auto& npc) { return npc.id == gone.npc; });
    });
    f.on<Notice>([](auto& notice) { Msg(notice.words); });
    f.on<PlaySound>([](auto& sound) { PlayAudio(sound.name); });
}
