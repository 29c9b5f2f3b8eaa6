// The gang's land while one walks over it: who is there, and where it is blessed.
#include "guild/land.hpp"

#include "common/role_level.hpp"
#include "core/audio.hpp"
#include "core/clock.hpp"
#include "core/conductor.hpp"
#include "core/tell.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "guild/activities.hpp"
#include "guild/blessing.hpp"
#include "guild/buildings.hpp"
#include "guild/gang.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"
#include "world/talks.hpp"
#include "world/world.hpp"

namespace {
GangLand& land() { return home<GangLand>(); }
bool isThere() { return home().CurMapId == MapId::guildLand && World::exists(); }

// Who is there

void show(int activity, bool runs) {
    constexpr std::pair<int, int> guests[] = {{bandits, banditLeader}, {blessing, blessedLand}, {demon, demonStar}};
    land().activities[activity].runs = runs;
    for (auto [brings, npc] : guests)
        if (brings == activity && isThere()) world().map.show(npc, runs);
}
void know(int activity, std::chrono::sys_seconds opens) {
    land().activities[activity].opens = opens;
    show(activity, IsRunning(activity, opens));
}

// Where it is blessed. The server reckons up what it has brought: asked by whoever leaves it, by itself once he is on another map.

bool isBlessed() {
    auto* region = world().map.region(home().at);
    return land().activities[blessing].runs && region && region->key == "blessed";
}
void leave() {
    if (std::exchange(land().isBlessed, false)) net().tell<SettleBlessing>();
}
void settled(const SettleBlessing::Reply& now) {
    if (isThere() && !land().isBlessed)
        MsgLatest(Text{"累积获得了经验{0},目前等级为{1}，经验{2}", "You have gained {0} experience, and are level {1} with {2}"}(now.gained, now.level, now.exp));
    home().CurExp = now.exp;
    SetRoleLv(now.level);
}

Routine walk() {
    for (;; co_await nextTick()) {
        bool sits = isBlessed();
        land().isLeaving &= sits;
        if (sits == land().isBlessed || land().isLeaving) continue;
        if (land().isBlessed) leave();
        else land().isBlessed = true, net().tell<EnterBlessedLand>();
    }
}

void arrive() {
    land().isBlessed = land().isLeaving = false;
    for (int who = steward; who <= blessedLand; ++who)  // their numbers hold for this map alone
        if (auto* npc = world().map.find(who))
            npc->meets = [who](Meets what) {
                if (what == Meets::talks) open("GangTalk" + std::to_string(who));
            };
    for (int activity : {bandits, blessing, demon}) show(activity, false);
    net().ask<ActivityList>({}, Wait::quiet);
    net().ask<Buildings>({}, Wait::quiet);
    world().routines.start(walk());
}

Routine say(Text words, std::vector<Response> responses, bool isRecorded) {
    std::vector<Option> options;
    for (auto& response : responses) options.push_back({response.words, !response.leads});
    int chosen = co_await CreateDialog({.words = words, .options = options, .spoken = !isRecorded});
    responses[size_t(chosen)].leads();
}
}

void Say(const Text& words, std::vector<Response> responses, bool isRecorded) { game().routines.start(say(words, std::move(responses), isRecorded)); }

bool Greet(int npc, const std::string& voice) {
    int id = 1000 + npc;
    StopAudio(id);
    return IsHeard(PlayAudio("Voice/Npc/" + voice, {.voice = true, .at = home().at, .id = id}));
}

void gangLand(Feature& f) {
    f.door("Map101", arrive);
    f.door("LeaveBlessedLand", [] {                     // before one asks for another map
        land().isLeaving = true;
        leave();
    });
    f.door("GangTalk10", [] {
        net().ask<BlessingSoFar>({}, [](auto& so) { Msg(Text{"累计经验{0}，剩余修炼分钟数{1}", "{0} experience so far, {1} minute{s} left"}(so.exp, so.minutesLeft)); });
    });
    f.on<ActivityList>([](auto& told) {
        home<Purse>().BangGong = told.contribution;
        for (auto& one : told.activities) know(one.activity, one.opens);
    });
    f.on<SetActivity>([](auto& now) {
        know(now.activity, now.opens);
        home<OwnGang>().funds = now.funds;
    });
    f.on<ActivityChange>([](auto& now) { show(now.activity, now.runs); });
    f.on<EnterBlessedLand>([](auto&) { Msg({"已进入洞天福地", "You have entered the blessed land"}); });
    f.on<SettleBlessing>([](auto& now) { settled(now); });
}
