// What becomes of a lost connection and of a refused login: whoever stands in the world is brought back before noticing, if that
// can be; everybody else hears what to do next.
#include "account/entering.hpp"
#include "account/login_layer.hpp"
#include "common/map_messages.hpp"
#include "core/chance.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "service/setting.hpp"
#include "social/chat.hpp"
#include "ui/dialogs.hpp"
#include "ui/typing.hpp"

namespace {
constexpr int quietReturns = 4;
constexpr double settled = 10;                          // seconds in the world, after which they count anew
constexpr double unnoticed = 120;                       // so long whoever writes goes on, and isn't asked anything

bool turnsBack() {                                      // to the server that has sent the role to this one
    auto& session = Session::instance();
    if (!session.away || session.away->from.empty()) return false;
    home().SOCKET_URL = std::exchange(session.away->from, {});
    session.AutoReconnectDriftmoorTimes = 0;
    return true;
}

void toLogin(const Text& why) {
    if (turnsBack()) {
        LoginDriftmoor(false);
        return void(Msg(why.empty() ? nobodyAnswersThere : why));
    }
    OnQuitAction();
    why.empty() ? TellOfLine({"与服务器连接断开", "The connection to the server is lost"}) : void(Msg(why));
}

// Coming back

struct Left { bool isKnown = false; };                  // the player has been asked whether to come back: he hears that he has

Routine tellReturn() {                                  // once the role stands there
    co_await until([] { return !home().isEntering; });
    if (std::exchange(home<Left>().isKnown, false)) Msg({"已重新连接", "You are connected again"});
}

// Seconds: none, then more each time, up to a minute. Chance takes off up to half, lest all whom a server has lost come back at once.
double pause(int times) { return std::min(times * times / 2.0, 60.0) * (1 - Any(500) / 1000.0); }

Routine comeBack(int times) {
    co_await wait(pause(times));
    LoginDriftmoor(false);
}

void Reconnect(bool kicks) {
    auto& away = Session::instance().away;
    home<Left>().isKnown = true;
    away = {gameTime(), true, away ? away->from : ""};
    LoginDriftmoor(kicks);
}

Routine AutoReconnectToDriftmoor(int times) {
    int seconds = 10 + int(pause(times));
    int leaves = co_await CreateMakeSelect(
        Text{"与服务器连接断开，确定要重新连接吗？{0}秒后将自动重连", "The connection is lost. Reconnect? It happens by itself in {0} seconds"}(seconds),
        {{{"重连", "Reconnect"}, false, seconds}, {{"退出", "Exit"}}}, true);
    leaves ? Quit() : Reconnect(true);
}

Routine ForceDisconnect(Text why) {
    int leaves = co_await CreateMakeSelect(why, {{{"重连", "Reconnect"}}, {{"返回登录", "Return to login"}}}, true);
    leaves ? OnQuitAction() : Reconnect(false);
}

bool isWriting() { return !game().isInBattle && (Typing::instance() || screens().holdWork()); }            // it is to be there afterwards

void lostInWorld(GameBase& world, Loss cause, const Text& farewell) {
    auto& session = Session::instance();
    auto& away = session.away;
    int& times = session.AutoReconnectDriftmoorTimes;
    if (!net().held) net().held.emplace();
    if (!away && gameTime() > session.stoodSince + settled) times = 0;

    static const std::set<std::string> remaining{"MyWorld", "ChatKq"};
    auto* top = screens().Top();
    bool stays = isWriting(), interrupts = !stays && (!top || !remaining.contains(top->name) || (away && away->interrupts));
    if (!stays) screens().closeAll(remaining);

    bool isEnough = times >= quietReturns || (away && cause == Loss::stuck);           // of waiting: another server takes him, or he is asked
    if (isEnough && turnsBack()) Msg(nobodyAnswersThere);
    else if (isEnough) times = std::max(times, quietReturns);
    if (cause == Loss::elsewhere) {
        away.reset();
        world.run(ForceDisconnect(
            farewell.empty() ? Text{"你的账号已在其他设备登录，确定要重新登录吗？",
                                   "Your account is in use on another device. Log in again here?"}
                             : Text{"{0}，确定要重新登录吗？", "{0}. Log in again?"}(farewell)));
    } else if (times < quietReturns || (stays && away && gameTime() < away->since + unnoticed)) {
        if (!away && net().waitedInVain) net().unanswered();
        if (away) away->interrupts = interrupts;
        else away = {gameTime(), interrupts};
        world.run(comeBack(times++));
    } else {
        away.reset();
        world.run(AutoReconnectToDriftmoor(times++ - quietReturns));
    }
}

bool lost(Loss cause) {
    Text farewell = std::exchange(Session::instance().farewell, {});
    if (auto* login = screens().GetSceneLayerController<LoginLayer>()) return login->OnLost();
    if (home().Account.empty()) return false;
    if (auto* world = screens().find("MyWorld")) return lostInWorld(*world, cause, farewell), true;
    return toLogin(farewell), true;
}

// What the server says no to

Routine askToKick(Text question) {
    auto away = std::exchange(Session::instance().away, {});            // whoever is asked can answer
    int declines = co_await CreateMakeSelect(question, {{{"确定", "Confirm"}}, {{"取消", "Cancel"}}}, true);
    Session::instance().away = std::move(away);
    if (!declines) screens().find("MyWorld") ? Reconnect(true) : LoginDriftmoor(true);
    else if (turnsBack()) LoginDriftmoor(false);
    else if (!screens().find("Login")) OnQuitAction();
}

void loginRefused(int code, const Text& why) {
    auto* login = screens().GetSceneLayerController<LoginLayer>();
    net().close();                                      // else its end would count as one more loss
    if (login) login->OnLoginFailed();
    if (code == LogIn::alreadyOnline) game().routines.start(askToKick(why));
    else login ? Msg(why) : toLogin(why);
}

void enterTown(const Text& why) {                       // in place of a map that is shut to the role
    home().MapType = MapType::openWorld;
    home().CurMapId = MapId::town;
    home().at = altar;
    open("EnterMap");
    Msg(why);
}

bool refused(const Refused& no) {
    constexpr int toChat = 733, goesElsewhere = 10004;
    Text why = ParseServerString(no.code, no.description);
    if (no.code == toChat) AddSystemChat(why);
    if (no.message == goesElsewhere) {
        Session::instance().farewell = why;
        return net().lose(Loss::elsewhere), true;
    }
    if (no.message == LogIn::id || no.message == ServerList::id) return loginRefused(no.code, why), true;

    bool isMapShut = no.message == EnterWorldMap::id && home().isEntering, isKeptOut = isMapShut || no.message == EnterRole::id;
    if (!isKeptOut || !screens().find("MyWorld") || home().Account.empty()) return false;
    isMapShut && home().CurMapId != MapId::town ? enterTown(why) : toLogin(why);          // never a dead world
    return true;
}

void NotifyProcess(const ServerNotice::Reply& notice) {
    if (notice.code != ServerNotice::elsewhere && notice.code != ServerNotice::ended) return Msg(notice.code);
    if (notice.code == ServerNotice::ended || !screens().find("MyWorld")) Session::instance().farewell = phrases[notice.code].text;
    net().lose(Loss::elsewhere);
}
}

void login(Feature& f) {
    f.screen<LoginLayer>("Login");
    f.door("LoginDriftmoor", [](auto& kicks) { LoginDriftmoor(kicks == "1"); });
    f.refused(refused);
    f.lost(lost);
    f.atEntry([] {
        if (home<Left>().isKnown) runForRole(tellReturn());
    });
    f.on<ServerNotice>(NotifyProcess);
}
