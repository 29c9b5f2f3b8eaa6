// Who else is on the map, where they are, and which of them the player wants around.
#include "world/players.hpp"

#include "core/prefs.hpp"
#include "data/server_text.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "world/mounts.hpp"
#include "world/my_world.hpp"
#include "world/positions.hpp"
#include "world/self_entity.hpp"

#include <algorithm>

void OtherPlayer::SetPlayerName(std::string sent) {     // "@Guild_Name": a camp, a guild, and below the name there may be a title
    camp = sent.starts_with('@') ? ice : sent.starts_with('$') ? fire : none;
    if (camp) sent.erase(0, 1);
    size_t guild = sent.find('_'), title = sent.rfind('\n');
    faction = guild == sent.npos ? "" : sent.substr(0, guild);
    bool hasTitle = title != sent.npos && title > 0;
    name = hasTitle ? Text(sent.substr(0, title)) + Text{"，", ", "} + ParseServerString(sent.substr(title + 1)) : Text(sent);
}

void OtherPlayer::SetHorse(int mount) {
    if (std::exchange(horseId, mount) != mount) steps.sounds = stepsOf(mount).sounds;
}

std::vector<OtherPlayer*> Players::shown() {
    int mode = prefs().IsHidePlayer, map = home().CurMapId;
    if (mode == 3 || map == 13 || map == 14 || map == 19) return {};
    auto& team = home().team;
    u32 captain = team.TeamCaptainId();
    std::vector<OtherPlayer*> all;
    for (auto& [id, player] : playerList) {
        if (player.seen != frame) continue;
        bool isHidden = mode && id != captain && (mode == 2 || team.has(id) == (mode == 4));
        if (!isHidden) all.push_back(&player);
    }
    return all;
}

std::vector<PlayerItem> Players::items() {
    std::vector<PlayerItem> all;
    for (auto* player : shown()) all.push_back({player->id, player->name});
    return all;
}

namespace {
// Whoever comes on a noble mount is heard. Those who were on the map before the role are not.
void announce(const OtherPlayer& player) {
    bool wasHere = home().CurMapId != home().LastMapId;
    if (wasHere || game().isInBattle || prefs().isBanMountEffect || prefs().IsHidePlayer) return;
    Sound there{.at = player.at};
    if (player.horseId == 8) PlayAudio("Sound/Pace/yilong", there);
    if (player.horseId == 7) PlayAudio("Sound/Pace/baihu", there);
    if (player.horseId == 3) PlayAudioInTurn({"Sound/Pace/xianhejiao", "Sound/Pace/xianheguangxiao"}, there);
}

Place onTheMap(Place at) { return {std::clamp(at.x, 0.0f, 1000.0f), std::clamp(at.z, 0.0f, 1000.0f)}; }

void meet(const PlayersHere::Reply& here) {
    auto& players = home().players;
    for (auto& one : here.all) {
        if (one.player == home().RoleId) continue;
        auto [known, isNew] = players.playerList.try_emplace(one.player);
        auto& player = known->second;
        player.SetPlayerName(one.name);
        if (!isNew) continue;
        player.id = one.player;
        player.at = player.to = onTheMap(one.at);
        player.seen = players.frame;
        player.SetHorse(u8(one.mount));
        announce(player);
    }
}

void see(const Positions::Reply& server) {
    auto& players = home().players;
    if (server.corrects) {
        if (World::exists() && !isLeaving()) home().at = world().map.sensible(server.at);
        return;
    }
    ++players.frame;
    for (auto& one : server.seen) {
        auto known = players.playerList.find(one.player);
        if (known == players.playerList.end() || !one.place) continue;          // 0: the frame was cut off
        auto& player = known->second;
        constexpr u64 coordinate = (1 << 28) - 1;
        player.to = onTheMap(SentPlace{i32(one.place & coordinate), i32(one.place >> 28 & coordinate)});
        player.speed = one.motion >> 9 & 15;
        player.isFighting = one.motion >> 13 & 1;
        player.SetHorse(int(one.place >> 56));
        bool comes = std::exchange(player.seen, players.frame) != players.frame - 1;
        if (!comes) continue;
        player.at = player.to;
        announce(player);
    }
}
}

void MyWorldLayer::nearbyPlayers() {
    elements.List({"周围玩家", "Nearby players"}, [] { return home().players.items(); }, &PlayerItem::roleId, &PlayerItem::roleName,
        [](auto& player) { open("ReqRoleInfo", std::to_string(player.roleId) + ",1"); });      // 1: somebody on the map
}

void otherPlayers(Feature& f) {
    f.atEntry([] { home().players.playerList.clear(); });
    f.on<PlayersHere>(meet);
    f.on<Positions>(see);
    f.on<PlayerLeft>([](auto& gone) { home().players.playerList.erase(gone.player); });
}
