#include "practice/visit.hpp"

#include "core/date.hpp"
#include "platform/log.hpp"
#include "practice/role.hpp"

Visit::Visit(int number, std::unique_ptr<Line> line, std::string signKey, Account& account)
    : account(&account), signKey(std::move(signKey)), number(number), line(std::move(line)) {}

Visit::~Visit() { leave(); }

void Visit::enter(Role& entering) {
    leave();
    role = &entering;
    role->visit = this;
    role->lastLogin = RightNow();
}

void Visit::leave() {
    if (role) role->visit = nullptr;
    role = nullptr;
}

void Visit::send(const ReplyFrame& frame) {
    bool isKeptBack = !frame.serial && untold.contains(frame.id);
    if (line && !isKeptBack) line->send(written(frame));
}

std::vector<RequestFrame> Visit::requests() {
    std::vector<RequestFrame> all;
    if (!line) return all;
    bool over = line->receive(in.in) != Loss::none;
    try {
        while (auto frame = in.next()) all.push_back(readRequest(*frame, signKey));
    } catch (const Malformed& error) {
        LogError(std::string("a visitor is sent away: ") + error.what());
        over = true;
    }
    if (over) close();
    return all;
}
