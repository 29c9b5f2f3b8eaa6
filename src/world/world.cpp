#include "world/world.hpp"

#include "companions/pets.hpp"
#include "core/captions.hpp"
#include "core/conductor.hpp"
#include "core/music.hpp"
#include "core/prefs.hpp"
#include "data/tables.hpp"
#include "game/game.hpp"
#include "player.hpp"
#include "world/crowd.hpp"
#include "world/npcs.hpp"
#include "world/players.hpp"
#include "world/talks.hpp"

namespace {
struct Caller { int id, map; std::string voice; };
Table<Caller> callers{"Npc", {"ID", "MapID", "VoiceEnter"}};
}

void World::enter(WorldMap entered) {
    hush();
    routines.clear();
    map = std::move(entered);
    addSent();
    gps.reset();
    editGps = false;
    pet.reset(), child.reset();
    animals.clear();
    for (auto& mark : map.file.marks)
        for (auto [key, kind] : {std::pair{"cat", Animal::cat}, {"dog", Animal::dog}})
            if (mark.key.starts_with(key)) animals.emplace_back(kind, mark.area.at);
    home<Players>().HideAllPlayer();
    self = {};
    home().region = {};
    if (!map.file.music.empty()) PlayBgMusic(map.file.music);
}

void World::add(const std::vector<MapNpc>& people) {
    for (auto& npc : people) map.add(npc);
    callOut();
}

void World::addSent() {
    for (u16 npc : home<Npcs>().sent)
        if (callers[npc].map == map.id) map.add({.id = npc});
    callOut();
}

void World::remove(const std::function<bool(const Npc&)>& goes) {
    for (auto* all : {&map.people, &map.hidden}) std::erase_if(*all, goes);
    callOut();
}

void World::callOut() {
    static const std::string ceaseless = "2613";
    std::erase_if(voices, [this](auto& voice) { return !map.find(voice.first); });
    if (!sounds) return;
    for (auto& npc : map.people)
        if (auto& voice = callers[npc.kind].voice; !voice.empty() && voice != "0")
            voices.try_emplace(npc.id, "Voice/Npc/" + voice, Sound{.voice = true, .at = npc.area.at, .loops = voice == ceaseless}, 50, 60);
}

void World::sleep() {
    hush();
    role.rest = gameTime() + 1;                 // then an interrupted walk goes on
}

void World::hush() {
    sounds = false;
    noises.clear();
    voices.clear();
    if (gps) gps->hush();
}

void World::wake() {
    if (std::exchange(sounds, true)) return;
    for (auto& [key, area, sound, voice, loops, least, most, start, width] : map.file.noises)
        noises.emplace_back(sound, Sound{.voice = voice, .at = area.at, .loops = loops, .sector = {start, width}}, least, most);
    callOut();
}

void World::Update(const std::optional<Wish>& wish) {
    wake();
    routines.tick();
    journeys.tick();
    role.Update(wish);
    self.Update();
    MoveOthers();
    SetAudioListener(home().at, home().heading);
    findRegion();
    meet();
    follow();
    for (auto& animal : animals) animal.Update();
    for (auto& noise : noises) noise.tick();
    for (auto& [npc, voice] : voices) voice.tick();
    if (gps) gps->Update();
}

void World::findRegion() {
    auto* region = map.region(home().at);
    if (!region || region->name == home().region) return;
    home().region = region->name;
    bool hasCome = std::exchange(isStrange, false), isNamed = !hasCome || region->name.zh.starts_with(map.name.zh);
    if (prefs().IsSpeakRegion) {
        Text where = isNamed ? region->name : Text{"{0}，{1}", "{0}, {1}"}(map.name, region->name);
        auto matters = [isNews = within(hasCome ? 60 : 8)] { return isNews() && !game().isInBattle && World::exists(); };         // 60: what led to this map is told first
        conductor().say({.text = where.str(), .kind = Saying::where, .channel = Channel::chat, .matters = matters});
        ShowRegionName(where);
    }
    if (!region->music.empty()) PlayBgMusic(region->music);
    else if (map.id == MapId::town) StopBgMusic();
}

void World::meet() {
    std::vector<Npc> changed;                           // what they do may change who is there
    for (auto& npc : map.people)
        if (bool near = distance(npc.area.at, home().at) <= npc.area.radius; std::exchange(npc.isNear, near) != near) changed.push_back(npc);
    for (auto& npc : changed) {
        if (npc.isNear) PlayAudio("Sound/Game/duihua");
        SendNpcEvent(npc, npc.isNear ? Meets::comes : Meets::leaves);
    }
}

void World::follow() {
    auto& kid = home<Pets>().fightingKid;
    for (auto [one, kind] : {std::pair{&pet, home().BattlePet}, {&child, kid ? kid->id : 0}}) {
        int wanted = prefs().IsPetFollow ? kind : 0;
        if (*one && (*one)->kind != wanted) one->reset();
        if (!*one && wanted) one->emplace(wanted, home().at);
        if (*one) (*one)->Update();
    }
}
