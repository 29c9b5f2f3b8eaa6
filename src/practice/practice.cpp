#include "practice/practice.hpp"

#include "platform/log.hpp"
#include "practice/newcomer.hpp"

#include <algorithm>
#include <sstream>

namespace {
constexpr double betweenSaves = 5;
}

Practice::Practice(std::string key, const std::string& wanted, std::filesystem::path kept)
    : signKey(std::move(key)), file(std::move(kept)) {
    Visit::untold.clear();
    std::istringstream each(wanted);
    for (std::string one; std::getline(each, one, ',');) {
        Disturbance disturbance;
        std::istringstream words(one);
        words >> disturbance.what >> disturbance.message >> disturbance.seconds;
        if (!disturbance.message || !std::set<std::string>{"refuse", "delay", "cut", "away", "untold", "each"}.contains(disturbance.what))
            throw std::runtime_error("The setting disturbances isn't understood: " + one);
        if (disturbance.what == "untold") Visit::untold.insert(disturbance.message);
        disturbances.push_back(disturbance);
    }
}
Practice::~Practice() { write(); }

void Practice::write() {
    isSaved = accounts.empty() || save(file);
    isSaved ? changed.reset() : void(changed = gameTime());
}

std::unique_ptr<Line> Practice::call() {
    auto [here, there] = joinedLines();
    welcome(std::move(there));
    return std::move(here);
}

int Practice::listen(int port) {
    listener = std::make_unique<Listener>(port);
    return listener->port();
}

void Practice::welcome(std::unique_ptr<Line> line) {
    auto& visit = visits.emplace_back(++lastVisit, std::move(line), signKey, guests);
    visit.enter(NextGuest());
}

Role& Practice::owned(u32 role, const Visit& visit) {
    auto found = roles.find(role);
    if (found == roles.end() || !visit.account->id || found->second.account != visit.account->id)
        throw Refusal{{"账号中没有这个角色", "The account has no such role"}};
    return found->second;
}

void Practice::pump() {
    while (auto line = listener ? listener->accept() : nullptr) welcome(std::move(line));
    auto isAway = [](auto& each) { return each.what == "away" && gameTime() >= each.message && gameTime() < each.message + each.seconds; };
    if (std::ranges::any_of(disturbances, isAway))
        for (auto& visit : visits) visit.close();
    for (auto& visit : visits)
        for (auto& request : visit.requests()) hear(visit, request);
    routines.tick();
    bool left = visits.remove_if([](auto& visit) { return visit.isOver(); });
    if (left || (changed && gameTime() > *changed + betweenSaves)) write();
}

const Practice::Disturbance* Practice::disturbed(const std::string& what, int message) const {
    for (auto& each : disturbances)
        if (each.what == what && each.message == message && (what == "delay" || gameTime() >= each.seconds)) return &each;
    return nullptr;
}

// A bad line: "each 5" refuses the fifth request, answers the tenth ten seconds late and loses the fifteenth.
const Practice::Disturbance* Practice::inTurn() {
    static const Disturbance turns[] = {{"lose"}, {"refuse"}, {"delay", 0, 10}};
    auto bad = std::ranges::find(disturbances, "each", &Disturbance::what);
    return bad == disturbances.end() || ++heard % bad->message ? nullptr : &turns[heard / bad->message % 3];
}

void Practice::hear(Visit& visit, const RequestFrame& request) {
    if (request.id == heartbeat) return;
    if (auto* turn = inTurn()) {
        if (turn->what == "delay") run(replyLater(visit.number, request, turn->seconds));
        if (turn->what == "refuse") reply(visit, request, true);
    } else if (disturbed("cut", request.id)) visit.close();
    else if (auto* slow = disturbed("delay", request.id)) run(replyLater(visit.number, request, slow->seconds));
    else reply(visit, request);
}

Routine Practice::replyLater(int number, RequestFrame request, double seconds) {
    co_await wait(seconds);
    auto visit = std::ranges::find(visits, number, &Visit::number);
    if (visit != visits.end()) reply(*visit, request);
}

void Practice::reply(Visit& visit, const RequestFrame& request, bool isRefused) {
    changed = changed.value_or(gameTime());             // also by what gets no answer, as a blow in a battle
    ReplyFrame frame{.serial = request.serial, .id = request.id};
    try {
        auto known = answers.find(request.id);
        if (isRefused || disturbed("refuse", request.id)) throw Refusal{{"练习服务器拒绝了这个请求", "The practice server refuses this request"}};
        if (request.forged) throw Refusal{{"请求的签名不正确", "The request is signed with a wrong key"}};
        if (known != answers.end()) {
            auto body = known->second(visit, request.fields);
            if (!body) return;
            frame.body = std::move(*body);
        } else if (!empty.contains(request.id)) {
            LogError("the practice server doesn't know message " + std::to_string(request.id));
            throw Refusal{{"练习服务器还不支持这个功能", "The practice server can't do this yet"}};
        }
    } catch (const Refusal& no) {
        frame.status = no.code;
        frame.description = no.why.str();
    } catch (const std::exception& error) {
        LogError("the practice server fails at message " + std::to_string(request.id) + ": " + error.what());
        frame.status = lastRefusal;
        frame.description = Text{"练习服务器出错了", "The practice server failed"}.str();
    }
    visit.send(frame);
}
