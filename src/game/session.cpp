#include "game/session.hpp"

#include "core/conductor.hpp"
#include "core/settings.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "game/game.hpp"
#include "net/cipher.hpp"
#include "ui/typing.hpp"

namespace {
std::unique_ptr<Line> dialled(const std::string& address) {        // "practice:0" stays within the client
    std::size_t colon = address.rfind(':');
    std::string host = address.substr(0, colon);
    if (host == "practice") return practice().call();
    return dial(host, colon == address.npos ? 0 : std::atoi(address.c_str() + colon + 1));
}

bool dealtWith(auto& features, const auto& what) {
    return std::ranges::any_of(features | std::views::reverse, [&](auto& feature) { return feature(what); });
}

Routine lapse(Said said) {
    co_await until([=] { return said->isOver() || (said->isCut && net().answered > said->began); });
    conductor().takeBack(said);
}
}

Session::Session() {
    net().address = settings().text("server", "practice:0");
    net().signKey = firstSignKey();
    net().dial = dialled;
    net().refused = [this](const Refused& no) {
        bool isDone = dealtWith(refused, no);
        if (!isDone && !no.isAskedAgain) Refuse(ParseServerString(no.code, no.description));
        return isDone;
    };
    net().delayed = [] { TellOfLine({"还在等服务器回应", "Still waiting for the server"}); };
    net().unanswered = [] { TellOfLine({"服务器没有回应", "The server didn't answer"}); };
    net().doubted = [this] {
        old = told;
        renew("Bag");                                   // which any request may have changed
        for (auto& [screen, all] : shown)
            if (screens().find(screen)) renew(screen);
    };
    net().lost = [this](Loss cause) {
        if (dealtWith(lost, cause)) return;
        if (cause == Loss::unreachable || cause == Loss::noSocket)
            TellOfLine({"无法连接服务器，请重试", "The server can't be reached, try again"});
        else TellOfLine({"与服务器连接断开", "The connection to the server is lost"});
    };
}

std::vector<Session::Shown> Session::missingOn(const std::string& screen) const {
    auto all = shown.find(screen);
    if (all == shown.end()) return {};
    auto missing = all->second;
    std::erase_if(missing, [this](auto& each) { return !each.always && told.contains(each.message); });
    return missing;
}

void Session::renew(const std::string& screen) {
    for (auto& each : shown[screen])
        if (old.erase(each.message)) each.askAgain();
}

void TellOfLine(const Text& words) { game().routines.start(lapse(MsgLatest(words))); }

void EnterWorld() {
    for (auto& step : Session::instance().entry) step();
}

void StandInWorld() {
    if (auto held = std::exchange(net().held, {}))
        for (auto& send : *held) send();
    auto& session = Session::instance();
    auto away = std::exchange(session.away, {});
    session.stoodSince = gameTime();
    auto* world = screens().find("MyWorld");
    if (!world || !away) return;
    if (away->interrupts) screens().Show(*world);
    else if (gameTime() > away->since + 2 && !Typing::instance() && !net().waitingSince()) screens().SayWhere();       // else the answer tells
}
