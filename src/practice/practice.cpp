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
        if (!disturbance.message || !std::set<std::string>{"refuse", "delay", "lose", "cut", "away", "untold", "each"}.contains(disturbance.what))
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
    heard = 0;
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

// What becomes of a request. On a bad line, "each 5", every fifth of a visit is disturbed, in turn: it is lost, refused, answered late, or
// its answer is lost. That spares the first four, by which a role enters.
const Practice::Disturbance* Practice::disturbing(int message) {
    static const Disturbance turns[] = {{"ignore"}, {"refuse"}, {"delay", 0, 12}, {"lose"}};
    auto bad = std::ranges::find(disturbances, "each", &Disturbance::what);
    if (bad != disturbances.end() && gameTime() >= bad->seconds && ++heard % bad->message == 0) return &turns[heard / bad->message % 4];
    auto found = std::ranges::find_if(disturbances, [=](auto& each) {
        return each.message == message && std::set<std::string>{"refuse", "delay", "lose", "cut"}.contains(each.what) && (each.what == "delay" || gameTime() >= each.seconds);
    });
    return found == disturbances.end() ? nullptr : &*found;
}

void Practice::hear(Visit& visit, const RequestFrame& request) {
    if (request.id == heartbeat) return visit.send({.serial = request.serial, .id = heartbeat});
    auto* disturbance = disturbing(request.id);
    std::string what = disturbance ? disturbance->what : "";
    if (what == "cut") return visit.close();
    if (what == "ignore") return;
    auto answer = reply(visit, request, what == "refuse");
    if (!answer || what == "lose") return;
    if (what == "delay") run(sendLater(visit.number, std::move(*answer), disturbance->seconds));
    else visit.send(*answer);
}

Routine Practice::sendLater(int number, ReplyFrame answer, double seconds) {
    co_await wait(seconds);
    auto visit = std::ranges::find(visits, number, &Visit::number);
    if (visit != visits.end()) visit->send(answer);
}

std::optional<ReplyFrame> Practice::reply(Visit& visit, const RequestFrame& request, bool isRefused) {
    changed = changed.value_or(gameTime());             // also by what gets no answer, as a blow in a battle
    ReplyFrame frame{.serial = request.serial, .id = request.id};
    try {
        auto known = answers.find(request.id);
        if (isRefused) throw Refusal{{"练习服务器拒绝了这个请求", "The practice server refuses this request"}};
        if (request.forged) throw Refusal{{"请求的签名不正确", "The request is signed with a wrong key"}};
        if (known != answers.end()) {
            auto body = known->second(visit, request.fields);
            if (!body) return {};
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
    return frame;
}
