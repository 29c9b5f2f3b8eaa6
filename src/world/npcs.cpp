// People whom the server puts onto the maps and takes away again, and what it has to say by itself.
#include "world/npcs.hpp"

#include "common/messages.hpp"
#include "common/reward.hpp"
#include "common/unasked.hpp"
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "world/my_world.hpp"
#include "world/talks.hpp"

#include <algorithm>

namespace {
struct ChangeNpcToo : ChangeNpc {
    static constexpr int id = 2536;
};

// With a new key for one of these kinds, all of its people are named who are still there.
constexpr struct { int kind, first, last; } kinds[] = {{1, 2000, 2081}, {107, 2501, 2535}, {108, 2536, 2570}, {109, 2571, 2605}, {110, 2606, 2640}};

void change(const ChangeNpc::Reply& told) {
    auto& [sent, checkList] = home<Npcs>();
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
        else if (std::ranges::find(sent, u16(npc)) == sent.end()) sent.push_back(u16(npc));
    }
    if (World::exists()) world().addSent();
}

void add(const AddProNpc::Reply& told) {
    constexpr int loud = 1222;                          // one hears it come, wherever one is
    if (!World::exists()) return;
    world().add(told.npcs);
    if (std::ranges::count(told.npcs, loud, &MapNpc::kind)) PlayAudio("Voice/Atk/303");
}

// In a dungeon

struct Event { int id, heading, when; };                // when: 0 one talks to them, 1 one comes to them, 2 both
Table<Event> events{"DungeonNpc", {"ID", "Direction", "EventType"}};

void meet(const CreateNpc::Person& person, Meets state) {
    int when = events[person.npc].when;
    if (state == Meets::leaves || (when != int(state == Meets::comes) && when != 2)) return;
    auto key = home<Npcs>().keyOf(person.npc);
    if (key || person.npc > 2080) net().tell<ClickNpc>({person.x, person.z, person.npc, 1, key.value_or(0)});
}

Text nameOf(int npc) { return dungeonNpcs.has(npc) ? dungeonNpcs[npc].name : Text{"人物{0}", "Person {0}"}(npc); }

void create(const CreateNpc::Reply& told) {
    if (!World::exists()) return;
    for (auto& person : told.people) {
        int seen = person.type & 15;
        if (seen != 1 && seen != 2) continue;
        Npc npc{person.npc, nameOf(person.npc), {{float(person.x), float(person.z)}, reach}, float(events[person.npc].heading)};
        npc.inList = person.type < 64 || person.type > 79;
        npc.meets = [person](Meets state) { meet(person, state); };
        world().map.put(std::move(npc), seen == 1);
    }
}

void set(const SetNpc::Reply& told) {
    for (auto& [kind, key] : told.checks) home<Npcs>().checkList[kind] = i16(key);
    if (!World::exists()) return;
    for (auto& [npc, state] : told.npcs) {
        if (state == SetNpc::removes) world().remove([gone = npc](auto& each) { return each.id == gone; });
        if (state == SetNpc::shows || state == SetNpc::hides) world().map.show(npc, state == SetNpc::shows);
    }
}

constexpr double scoresLast = 20;                       // seconds; then there may be another one
// "27 to 8. We're ahead."
bool isScore(const std::string& words) {
    int ours, theirs;
    return std::sscanf(words.c_str(), "%d比%d", &ours, &theirs) == 2 || std::sscanf(words.c_str(), "%d to %d", &ours, &theirs) == 2;
}
}

std::optional<i16> Npcs::keyOf(int npc) const {
    int kind = npc >= 2001 && npc <= 2080 ? 1 : npc >= 2501 && npc <= 2640 ? u8(home().CurMapId + 100) : 0;
    auto key = checkList.find(kind);
    return !kind ? std::optional<i16>(0) : key == checkList.end() ? std::nullopt : std::optional(key->second);
}

void npcChanges(Feature& f) {
    f.on<CreateNpc>([](auto& told) { afterBattle([=] { create(told); }); });
    f.on<SetNpc>([](auto& told) { afterBattle([=] { set(told); }); });
    f.on<ChangeNpc>(::change);
    f.on<ChangeNpcToo>([](auto& told) { ::change(told); });
    f.on<AddProNpc>([](auto& told) { afterBattle([=] { add(told); }); });
    f.on<RemoveProNpc>([](auto& gone) {
        afterBattle([=] {
            if (World::exists()) world().remove([&](auto& npc) { return npc.id == gone.npc; });
        });
    });
    f.on<Notice>([](auto& notice) {
        if (!IsPracticeWorld()) return Msg(notice.words);               // its people wait until it is quiet
        if (auto* hub = screens().GetSceneLayerController<MyWorldLayer>()) hub->PointTo(notice.words);
        if (screens().waitingSince() || Report::hasJustCome()) return Report().line(notice.words).tell();         // it came with an answer or a reward, and belongs to what that brings
        AddSystemChat(notice.words);                    // there it can be found, if one can't listen for long
        if (isScore(notice.words)) Mention(notice.words, "score", [until = gameTime() + scoresLast] { return gameTime() < until; });
        else Mention(notice.words);
    });
    f.on<PlaySound>([](auto& sound) { PlayAudio(sound.name); });
}
