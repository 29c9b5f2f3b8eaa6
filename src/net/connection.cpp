#include "net/connection.hpp"

#include "platform/log.hpp"
#include "platform/platform.hpp"

namespace {
constexpr double patience = Expected::patience, longPatience = 30, betweenBeats = 10, farewell = 5, longestPause = 60;
constexpr i32 serverList = 1051;                        // anybody may ask for that

constexpr auto isExpected = [](auto& asked) { return !asked.isGivenUp && !asked.answer->isOverdue; };
std::size_t room(const ReplyFrame& frame) { return sizeof frame + frame.description.size() + frame.body.size(); }
template <class T> T taken(std::deque<T>& queue) {
    T first = std::move(queue.front());
    queue.pop_front();
    return first;
}
}

void Connection::open(const std::string& where) {
    if (!where.empty()) address = where;
    close();
    current = std::make_shared<Life>(Life{.line = dial(address), .signKey = signKey});
}
void Connection::close() {
    if (!current) return;
    current->line->finish();
    leaving.emplace_back(std::move(current->line), gameTime());
    current.reset();
}
void Connection::signWith(const std::string& key) {
    if (current) current->signKey = key;
}

void Connection::lose(Loss cause) {
    if (current && (current->loss == Loss::none || cause == Loss::elsewhere)) current->loss = cause;           // the reason counts, not that the line has ended since
}

void Connection::send(int message, Fields fields, Handler then, Asker asker) {
    if (Late::is && asker.wait == Wait::shown) asker.wait = Wait::quiet;
    bool isOfEntry = current && (asker.isVital || (then && asker.wait != Wait::shown));
    if (held && !isOfEntry) return held->push_back([=, this] { send(message, fields, then, asker); });
    if (!current && !then) return;                          // nothing worth a connection
    if (!current) open();
    platform().sent(message, fields.str());
    auto& life = *current;
    put(life, written({++life.serial, message, fields}, life.signKey));
    if (then) {
        asker.answer->isServers = true;
        bool mayBeAgain = asker.wait != Wait::quiet;
        life.asked.push_back({std::move(asker), life.serial, message, std::move(then), gameTime(), life.sent, {}, mayBeAgain ? std::move(fields) : Fields()});
    }
    if (life.heartbeat.empty()) life.heartbeat = written({++life.serial, heartbeat}, life.signKey);
}

void Connection::put(Life& life, const Bytes& frame) {
    life.line->send(frame);
    life.sent += frame.size();
}

void Connection::pump() {
    Bytes ignored;
    leaving.remove_if([&](auto& each) { return each.first->receive(ignored) != Loss::none || gameTime() - each.second > farewell; });
    auto life = current;                                    // a handler may replace it
    if (!life) return;
    do {
        receive(*life);
        beat(*life);
        timeOut(*life);
        listen(*life);
        askAgain(*life);
    } while (handleNext(*life) && life == current && life->loss != Loss::none);        // what came before a loss counts
    if (life != current || life->loss == Loss::none) return;
    waitedInVain = waitingSince() || life->loss == Loss::stuck;
    close();
    lost(life->loss);
}

// Takes in what has arrived. While much waits to be handled, the rest stays with the sender.
void Connection::receive(Life& life) {
    try {
        std::size_t had = life.in.in.size();
        if (life.loss == Loss::none && life.unread < longestFrame) life.loss = life.line->receive(life.in.in);
        if (life.in.in.size() > had) life.heard = life.line->now();
        while (life.unread < longestFrame) {
            auto frame = life.in.next();
            if (!frame) return;
            sort(life, readReply(*frame));
        }
    } catch (const Malformed& error) {
        LogError(std::string("the connection ends: ") + error.what());
        life.in = {};
        if (life.loss == Loss::none) life.loss = Loss::network;
    }
}

void Connection::sort(Life& life, ReplyFrame frame) {
    if (frame.id == heartbeat) return;
    life.unread += room(frame);
    auto asked = std::ranges::find(life.asked, frame.serial, &Asked::serial);
    if (asked == life.asked.end()) return void(life.arrived.push_back({std::move(frame)}));
    if (frame.id != asked->message)
        LogError("request " + std::to_string(asked->serial) + " for " + std::to_string(asked->message) + " is answered with " +
                 std::to_string(frame.id));
    std::erase_if(life.again, [&](auto& each) { return each.second.answer == asked->answer; });
    life.arrived.push_back({std::move(frame), std::move(*asked)});
    life.asked.erase(asked);
    ++life.answers;
}

void Connection::beat(Life& life) {
    double time = life.line->now();
    if (!life.nextBeat && life.line->unsent()) return;  // not connected yet
    if (life.nextBeat && time >= *life.nextBeat) put(life, life.heartbeat);
    if (!life.nextBeat || time >= *life.nextBeat) life.nextBeat = time + betweenBeats;
}

void Connection::timeOut(Life& life) {
    double time = life.line->now();
    for (auto& asked : life.asked)
        if (!asked.left && asked.end <= life.sent - life.line->unsent()) asked.left = time;
    auto next = std::ranges::find_if(life.asked, isExpected);
    if (next == life.asked.end() || !next->left || time - *next->left < patience + 1e-6) return;
    if (!next->isVital || gameTime() > next->since + longPatience) return giveUp(*next);
    next->left = time;
    delayed();
}

// A line that says nothing any more is left if the server answers on another one. Else the server is slow, and isn't called again for a while.
void Connection::listen(Life& life) {
    double time = life.line->now();
    auto first = std::ranges::find_if(life.asked, [&](auto& asked) { return asked.wait == Wait::shown && asked.left > life.heard; });
    double silence = first == life.asked.end() ? 0 : time - *first->left;
    if (silence < longPatience) return void(life.other = {});
    auto& [other, said] = life.other;
    if (!other) (other = dial(address))->send(written({1, serverList, {true, {}}}, signKey));
    other->receive(said);
    if (silence < longPatience + patience) return;
    if (said.empty()) life.heard = time;
    else lose(Loss::network);
}

void Connection::askAgain(Life& life) {
    std::erase_if(life.again, [&](auto& each) {
        auto& [due, asked] = each;
        if (gameTime() < due) return false;
        asked.pause = std::min(2 * asked.pause, longestPause);
        send(asked.message, std::move(asked.fields), std::move(asked.then), std::move(asked));
        return true;
    });
}

void Connection::giveUp(Asked& asked) {
    asked.isGivenUp = true;
    if (asked.wait == Wait::untilThere) {
        auto isSame = [&](auto& each) { return each.answer == asked.answer; };          // one question at a time asks for it
        if (!anyExpected(isSame) && std::ranges::none_of(current->again | std::views::values, isSame)) current->again.emplace_back(gameTime() + asked.pause, asked);
        return;
    }
    asked.answer->isOverdue = true;
    if (asked.isVital) return lose(Loss::stuck);
    if (asked.wait == Wait::quiet || asked.since < saidUnanswered) return;         // several at once are one silence
    saidUnanswered = gameTime();
    unanswered();
    doubted();
}

// In the order in which it was said: a purse, say, stands in answers and pushes alike. Whoever has waited for an answer goes on before
// more is heard.
bool Connection::handleNext(Life& life) {
    if (&life != current.get() || life.arrived.empty()) return false;
    for (bool isEnough = false; !isEnough && !life.arrived.empty() && &life == current.get();) {
        auto [frame, asked] = taken(life.arrived);
        life.unread -= room(frame);
        if (asked) isEnough = handleAnswer(life, frame, *asked);
        else handle(frame, frame.id), handled({}), isEnough = !life.answers;
    }
    return true;
}

// True if the player has waited for it.
bool Connection::handleAnswer(Life& life, const ReplyFrame& frame, Asked& asked) {
    --life.answers;
    bool isShown = asked.wait == Wait::shown, isLate = !isExpected(asked), isOvertaken = isLate && asked.serial < life.newest;
    life.newest = std::max(life.newest, asked.serial);
    if (isShown) answered = gameTime();
    double since = asked.since;                         // passOn() may put another one in its place
    bool isPassedOn = isShown && isLate && !frame.status && passOn(life, asked);
    bool isHeard = handle(frame, asked.message, &asked);
    handled(since);
    if (&life == current.get()) {
        if (!isHeard || (isOvertaken && asked.wait == Wait::untilThere)) giveUp(asked);
        else if (isOvertaken || isPassedOn) doubted();
    }
    return isShown;
}

// Whoever has waited in vain and asked for the same again is led on by the first answer that comes. Both change places, so that the other
// one is only written down: nobody is led twice.
bool Connection::passOn(Life& life, Asked& asked) {
    auto again = std::ranges::find_if(life.asked, [&](auto& each) {
        return isExpected(each) && each.wait == Wait::shown && each.message == asked.message && each.fields.bytes == asked.fields.bytes;
    });
    if (again == life.asked.end()) return false;
    std::swap(asked, *again), std::swap(asked.serial, again->serial);
    return true;
}

// False if it is no answer: it can't be understood, or will be asked again.
bool Connection::handle(const ReplyFrame& frame, int message, const Asked* asked) {
    if (frame.status > 0 && frame.status <= lastRefusal) {
        bool isAskedAgain = asked && asked->wait == Wait::untilThere;
        return refused({message, frame.status, frame.description, isAskedAgain}) || !isAskedAgain;
    }
    auto fault = [&](const std::string& what) {
        LogError("message " + std::to_string(message) + what);
        return false;
    };
    auto hear = [&](const Handler& handler) {
        try {
            return handler(frame), true;
        } catch (const std::exception& error) {
            return fault(std::string(": ") + error.what());
        }
    };
    if (frame.status) return fault(" ended with status " + std::to_string(frame.status));
    Late late(asked && asked->wait == Wait::shown && acted() > asked->since);
    if (auto heard = listeners.find(message); heard != listeners.end())
        for (auto& listener : heard->second) hear(listener);
    return !asked || hear(asked->then);
}

bool Connection::awaits(int message) const {
    return anyExpected([=](auto& asked) { return asked.message == message; });
}
bool Connection::isOwed(int message) const { return current && std::ranges::count(current->asked, message, &Asked::message); }
bool Connection::isAsking() const {
    return anyExpected([](auto&) { return true; });
}
std::optional<double> Connection::waitingSince() const {
    std::optional<double> since;
    anyExpected([&](auto& asked) {
        if (asked.wait == Wait::shown) since = std::min(asked.since, since.value_or(asked.since));
        return false;
    });
    return since;
}

// Also of what has arrived and waits to be handled.
bool Connection::anyExpected(auto holds) const {
    auto isMeant = [&](auto& asked) { return isExpected(asked) && holds(asked); };
    return current && (std::ranges::any_of(current->asked, isMeant) ||
                       std::ranges::any_of(current->arrived, [&](auto& each) { return each.asked && isMeant(*each.asked); }));
}
