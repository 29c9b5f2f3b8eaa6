#include "account/entering.hpp"

#include "account/login_layer.hpp"
#include "common/ghost_realm.hpp"
#include "core/conductor.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "net/cipher.hpp"
#include "service/setting.hpp"

namespace {
struct SentOn { int times = 0; };                       // the role, from one server to the next, before it stands anywhere

LogIn::Request whoIAm(bool kicks) {
    LogIn::Request request{
        .account = home().Account, .password = home().Password, .version = Session::instance().serverversion, .kicks = kicks};
    auto adapters = platform().adapters();
    for (size_t i = 0; i < std::min(adapters.size(), request.adapters.size()); ++i) {
        request.adapters[i] = adapters[i].name;
        request.addresses[i] = adapters[i].address;
    }
    return request;
}

void OnLoginDriftServer(const LogIn::Reply& reply) {
    auto key = DecodePwd(reply.signKey);
    if (!key || key->empty()) return net().lose(Loss::network);
    net().signWith(*key);
    home().UserID = reply.user;
    home().ZoneId = reply.zone;
    home().ServerId = reply.server;
    home().Telephone = reply.phone;
    home().NeedSetLogonPwd = reply.needsPassword;
    home().IdNo = reply.idNo;
    auto* login = screens().GetSceneLayerController<LoginLayer>();
    if (!login && home().RoleId) return LoginDriftmoorRole(home().RoleId);
    if (login) login->OnLoggedIn();
    SelectRole(reply.roles, login ? Text{"登录成功", "You are logged in"} : Text());
}

void goOnTo(const std::string& server, u32 role) {      // where it is played
    if (++home<SentOn>().times > 3) {
        OnQuitAction();
        return Msg({"服务器之间互相推让，角色进不了世界。请稍后再试，或换一个服务器",
            "The servers send your role back and forth. Try again later, or choose another server"});
    }
    home().RoleId = role;
    home().SOCKET_URL = server;
    LoginDriftmoor(false);
}

struct Whereabouts {
    int map, dungeon;
    Place at;
};
Whereabouts whereabouts(const EnterRole::Reply& role) {
    SentPlace at{role.x, role.z};
    bool isInWorld = role.map <= MapId::lastOfTheWorld || GhostRealm::holds(role.map);
    if (role.mapType == MapType::openWorld && isInWorld) return {role.map, 0, at};
    if (role.mapType == MapType::aHome) return {MapId::aHome, 0, at};
    if (role.mapType == EnterRole::dungeon || role.mapType == EnterRole::teamsDungeon) return {MapId::dungeon, role.map, at};
    return {MapId::town, 0, altar};                     // the gang's land lets nobody back in
}

void OnLoginDriftRole(const EnterRole::Reply& role) {
    if (role.port) return goOnTo(role.address + ":" + std::to_string(role.port), role.role);
    auto& my = home();
    auto [map, dungeon, at] = whereabouts(role);
    bool returns = screens().find("MyWorld"), isElsewhere = returns && my.CurMapId != map;
    if (!returns || isElsewhere) my.at = at;            // else one stands where one has walked meanwhile
    my.CurMapId = map;
    my.FubenId = dungeon;
    my.MapType = role.mapType;
    my.MapUUID = role.mapId;
    home<Purse>().Lingshi = role.spiritStones;
    my.ShareHome = role.sharedHome;
    bool isAbroad = role.crossServer == 1, wasAbroad = std::exchange(my.IsCrossServer, isAbroad);
    know(role);
    open("PullbackIntoBattle");                         // one may go on
    StepIntoWorld();
    if (isAbroad != wasAbroad)
        Msg(isAbroad ? Text{"你正处于跨服状态，可通过传送界面回到原服", "You are on another server. Teleport leads back to your own"}
                     : Text{"你已回到原服", "You are back on your own server"});
    else if (isElsewhere) Msg({"刚才断线了，你被带到了别处", "The connection was lost, and you have been taken elsewhere"});
}
}

void LoginDriftmoor(bool kicks) {
    bool isSentOn = !screens().find("Login") && !screens().find("MyWorld");             // with a role: meanwhile no other one is chosen
    net().open(home().SOCKET_URL);
    net().ask<LogIn>(whoIAm(kicks), OnLoginDriftServer, isSentOn ? Wait::shown : Wait::quiet);
}

void LoginDriftmoorRole(u32 role) {
    if (role) net().ask<EnterRole>({home().UserID, role, home().Password}, OnLoginDriftRole);
}

void StepIntoWorld() {
    home<SentOn>() = {};
    home().BankPwd.clear();
    conductor().plays(home().RoleId);
    open(screens().find("MyWorld") ? "EnterMap" : "MyWorld");
    EnterWorld();
}

void LeaveWorld() {
    net().close();
    net().held.reset();
    game().isInBattle = false;                          // its screen has closed with all others
    game().waiting.clear();
    newPlayer();
    static_cast<Login&>(home()) = {};
    auto& session = Session::instance();
    session.away.reset();
    session.AutoReconnectDriftmoorTimes = 0;
}
