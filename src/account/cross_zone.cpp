// The way to the server that all zones share, and back: another connection, the same role.
#include "account/cross_zone.hpp"

#include "account/entering.hpp"
#include "common/messages.hpp"
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "guild/gang.hpp"

namespace {
struct EnterCrossZone {
    static constexpr int id = 1251;
    struct Request {};
    struct Reply { std::string address; u16 port; };
};
struct LeaveCrossZone : EnterCrossZone {
    static constexpr int id = 1252;
};

void travelTo(const EnterCrossZone::Reply& server) {
    if (server.address.empty() || !server.port) return Msg(nobodyAnswersThere);
    if (auto* places = screens().find("Fly")) places->leave();
    PlayAudio("Sound/Game/chuansong");
    auto& session = Session::instance();
    session.away = {.from = home().SOCKET_URL};         // until the role stands there, only its entry is sent
    home().SOCKET_URL = server.address + ":" + std::to_string(server.port);
    session.AutoReconnectDriftmoorTimes = 0;            // and earlier losses don't count there
    net().held.emplace();
    LoginDriftmoor(false);
}
void enter(const EnterCrossZone::Reply& server) {
    if (server.port && !server.address.empty()) {
        home().GangName.clear();                        // its gang doesn't come along
        home<OwnGang>() = {};
        net().tell<LogOut>();
    }
    travelTo(server);
}

template <class M> void leaveFor(void (*go)(const EnterCrossZone::Reply&)) {             // once no battle goes on
    net().ask<M>({}, [go](auto& server) {
        afterBattle([=] {
            if (!net().held) go(server);                // else the line was lost meanwhile
        });
    });
}

EnterCrossZone::Reply sendOn(Role& role, bool isThere) {
    if (!role.account) throw Refusal{{"访客只能留在原服。注册账号后就能去", "Guests stay on this server. Register an account to go there"}};
    role.get<Abroad>().isThere = isThere;
    return {"practice", u16(isThere ? 2 : 1)};
}
}

void crossZone(Feature& f) {
    f.door("EnterCrossZone", [](auto&) { leaveFor<EnterCrossZone>(enter); });
    f.door("LeaveCrossZone", [](auto&) { leaveFor<LeaveCrossZone>(travelTo); });
    f.practice<EnterCrossZone>([](auto&, Role& role) { return sendOn(role, true); });
    f.practice<LeaveCrossZone>([](auto&, Role& role) { return sendOn(role, false); });
}
