#include "account/entering.hpp"

#include "account/login_layer.hpp"
#include "common/ghost_realm.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "net/cipher.hpp"
#include "service/setting.hpp"

namespace {
int sentOn = 0;                                         // from one server to the next, before it stands anywhere
constexpr int dungeon = 2, teamsDungeon = 3;            // what the server calls their kind of map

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

void OnLoginDriftRole(const EnterRole::Reply& role) {
    auto& my = home();
    if (role.port && ++sentOn > 3) {
        sentOn = 0;
        OnQuitAction();
        return Msg({"服务器之间互相推让，角色进不了世界。请稍后再试，或换一个服务器",
            "The servers send your role back and forth. Try again later, or choose another server"});
    }
    if (role.port) {                                    // it is played on another server
        my.RoleId = role.role;
        my.SOCKET_URL = role.address + ":" + std::to_string(role.port);
        return LoginDriftmoor(false);
    }
    bool returns = screens().find("MyWorld");
    bool isInDungeon = role.mapType == dungeon || role.mapType == teamsDungeon;
    int map = isInDungeon ? MapId::dungeon : role.map;
    bool isElsewhere = returns && my.CurMapId != map;
    if (!returns || isElsewhere) my.at = SentPlace{role.x, role.z};         // else one stands where one has walked meanwhile
    bool isOpen = role.mapType == MapType::openWorld && (map <= MapId::lastOfTheWorld || GhostRealm::holds(map));
    bool isShut = !isOpen && !isInDungeon && role.mapType != MapType::aHome;           // the guild's land
    if (isShut) my.at = {300, 300};                     // the altar of the town
    my.CurMapId = isShut ? MapId::town : role.mapType == MapType::aHome ? 0 : map;
    my.FubenId = isInDungeon ? role.map : 0;
    my.MapType = role.mapType;
    my.MapUUID = role.mapId;
    home<Purse>().Lingshi = role.spiritStones;
    my.ShareHome = role.sharedHome;
    bool isAbroad = role.crossServer == 1, wasAbroad = std::exchange(my.IsCrossServer, isAbroad);
    know(role);
    open("PullbackIntoBattle");                         // one may go on
    StepIntoWorld();
    if (isElsewhere) Msg({"刚才断线了，你被带到了别处", "The connection was lost, and you have been taken elsewhere"});
    if (wasAbroad && !isAbroad) Msg({"你已回到原服", "You are back on your own server"});
    if (isAbroad && !wasAbroad)
        Msg({"你正处于跨服状态，可通过传送界面回到原服",
            "You are on another server. Teleport leads back to your own"});
}
}

void LoginDriftmoor(bool kicks) {
    net().open(home().SOCKET_URL);
    net().ask<LogIn>(whoIAm(kicks), OnLoginDriftServer, Wait::quiet);
}

void LoginDriftmoorRole(u32 role) {
    if (role) net().ask<EnterRole>({home().UserID, role, home().Password}, OnLoginDriftRole);
}

void StepIntoWorld() {
    sentOn = 0;
    home().BankPwd.clear();
    open(screens().find("MyWorld") ? "EnterMap" : "MyWorld");
    EnterWorld();
}

void LeaveWorld() {
    net().close();
    game().isInBattle = false;                          // its screen has closed with all others
    game().waiting.clear();
    newPlayer();
    static_cast<Login&>(home()) = {};
    auto& session = Session::instance();
    session.away.reset();
    session.AutoReconnectDriftmoorTimes = 0;
}
