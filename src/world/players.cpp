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
#include "world/team.hpp"

#include <algorithm>
#include <ranges>

void OtherPlayer::SetPlayerName(std::string sent) {     // "@Gang_Name": a camp, a gang, and below the name there may be a title
    camp = sent.starts_with('@') ? ice : sent.starts_with('$') ? fire : none;
    if (camp) sent.erase(0, 1);
    size_t end = sent.find('_'), title = sent.rfind('\n');
    gang = end == sent.npos ? "" : sent.substr(0, end);
    bool hasTitle = title != sent.npos && title > 0;
    name = hasTitle ? Text(sent.substr(0, title)) + Text{"，", ", "} + ParseServerString(sent.substr(title + 1)) : Text(sent);
}

void OtherPlayer::SetHorse(int mount) {
    if (std::exchange(horseId, mount) != mount) steps.sounds = stepsOf(mount).sounds;
}

namespace {
class Hidden {                                          // whom the player doesn't want around; on some maps nobody is
    const int mode = prefs().IsHidePlayer, map = home().CurMapId;
    const bool all = mode == 3 || map == 13 || map == 14 || map == 19;
    const Team& team = home<Team>();

public:
    bool operator()(u32 id) const { return all || (mode && id != team.TeamCaptainId() && (mode == 2 || team.has(id) == (mode == 4))); }
};
}

std::vector<OtherPlayer*> Players::shown() {
    Hidden isHidden;
    std::vector<OtherPlayer*> all;
    for (auto& [id, player] : playerList)
        if (player.seen == frame && !isHidden(id)) all.push_back(&player);
    return all;
}

OtherPlayer* Players::inSight(u32 player) {
    auto all = shown();
    auto found = std::ranges::find(all, player, &OtherPlayer::id);
    return found == all.end() ? nullptr : *found;
}

std::vector<PlayerItem> Players::items() {
    constexpr size_t most = 500;                        // nobody walks through more
    std::vector<PlayerItem> all;
    for (auto* player : shown() | std::views::take(most)) all.push_back({player->id, player->name});
    return all;
}

namespace {
// Whoever comes on a noble mount is heard, but not who was out of sight for a moment only.
void announce(const OtherPlayer& player) {
    if (game().isInBattle || prefs().isBanMountEffect || Hidden()(player.id)) return;
    Sound there{.at = player.at};
    if (player.horseId == 8) PlayAudio("Sound/Pace/yilong", there);
    if (player.horseId == 7) PlayAudio("Sound/Pace/baihu", there);
    if (player.horseId == 3) PlayAudioInTurn({"Sound/Pace/xianhejiao", "Sound/Pace/xianheguangxiao"}, there);
}

Place onTheMap(Place at) { return {std::clamp(at.x, 0.0f, 1000.0f), std::clamp(at.z, 0.0f, 1000.0f)}; }

constexpr size_t most = 5000;                           // that are known, near or far: the server names each of them once

void meet(const PlayersHere::Reply& here) {
    auto& players = home<Players>();
    if (players.playerList.size() + here.all.size() > most)
        std::erase_if(players.playerList, [&](auto& each) { return each.second.seen != players.frame; });
    for (auto& one : here.all) {
        if (one.player == home().RoleId || (players.playerList.size() >= most && !players.playerList.contains(one.player))) continue;
        auto [known, isNew] = players.playerList.try_emplace(one.player);
        auto& player = known->second;
        player.SetPlayerName(one.name);
        if (!isNew) continue;
        player.id = one.player;
        player.at = player.to = onTheMap(one.at);
        player.seen = players.frame;
        player.seenAt = gameTime();
        player.SetHorse(u8(one.mount));
        announce(player);
    }
}

void see(const Positions::Reply& server, const ReplyFrame& frame) {
    if (frame.body.size() < server.size()) return;      // cut off, or only an answer to the role's own place
    auto& players = home<Players>();
    ++players.frame;
    if (server.corrects)
        return afterBattle([at = Place(server.at)] {
            if (World::exists() && !isLeaving()) home().at = world().map.sensible(at);
        });
    for (auto& one : server.seen) {
        auto known = players.playerList.find(one.player);
        if (known == players.playerList.end()) continue;
        auto& player = known->second;
        constexpr u64 coordinate = (1 << 28) - 1;
        player.to = onTheMap(SentPlace{i32(one.place & coordinate), i32(one.place >> 28 & coordinate)});
        player.speed = one.motion >> 9 & 15;
        player.isFighting = one.motion >> 13 & 1;
        player.SetHorse(int(one.place >> 56));
        player.seen = players.frame;
        if (std::exchange(player.seenAt, gameTime()) > gameTime() - 3) continue;
        player.at = player.to;
        announce(player);
    }
}
}

void MyWorldLayer::nearbyPlayers() {
    elements.List({"周围玩家", "Nearby players"}, [] { return home<Players>().items(); }, &PlayerItem::roleId, &PlayerItem::roleName,
        [](auto& player) { open("ReqRoleInfo", player.roleId, 1); });          // 1: somebody on the map
}

void otherPlayers(Feature& f) {
    f.atEntry([] { home<Players>().HideAllPlayer(); });
    f.on<PlayersHere>(meet);
    f.on<Positions>(see);
    f.refused([](auto& no) { return no.message == OwnPosition::id; });      // the next step tells it anew
    f.on<PlayerLeft>([](auto& gone) { home<Players>().playerList.erase(gone.player); });
}
