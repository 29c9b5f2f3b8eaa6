#include "net/connection.hpp"

#include "platform/log.hpp"
#include "platform/platform.hpp"

namespace {
constexpr double patience = 7, betweenBeats = 10, farewell = 5, longestPause = 60;

constexpr auto isExpected = [](auto& asked) { return !asked.answer->isOverdue; };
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
    if (!current && !then) return;                          // nothing worth a connection
    if (!current) open();
    platform().sent(message, fields.str());
    auto& life = *current;
    put(life, written({++life.serial, message, fields}, life.signKey));
    if (Late::is && asker.wait == Wait::shown) asker.wait = Wait::quiet;
    if (then) {
        bool mayBeAgain = asker.wait == Wait::untilThere;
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
        if (life.loss == Loss::none && life.unread < longestFrame) life.loss = life.line->receive(life.in.in);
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
    if (frame.status == noHead) return LogError("a frame whose head can't be read");
    if (frame.id == heartbeat) return;
    life.unread += room(frame);
    auto asked = std::ranges::find(life.asked, frame.serial, &Asked::serial);
    if (asked == life.asked.end()) return void(life.arrived.push_back({std::move(frame)}));
    if (frame.id != asked->message)
        LogError("request " + std::to_string(asked->serial) + " for " + std::to_string(asked->message) + " is answered with " +
                 std::to_string(frame.id));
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
    giveUp(*next);
    if (next->wait == Wait::untilThere) life.asked.erase(next);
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
    if (asked.wait == Wait::untilThere) return void(current->again.emplace_back(gameTime() + asked.pause, std::move(asked)));
    asked.answer->isOverdue = true;
    if (asked.isVital) return lose(Loss::stuck);
    if (asked.wait == Wait::quiet || asked.since < saidUnanswered) return;         // several at once are one silence
    saidUnanswered = gameTime();
    unanswered();
}

// In the order in which it was said: a purse, say, stands in answers and pushes alike.
bool Connection::handleNext(Life& life) {
    if (&life != current.get() || life.arrived.empty()) return false;
    for (bool isEnough = false; !isEnough && !life.arrived.empty() && &life == current.get();) {
        auto [frame, asked] = taken(life.arrived);
        life.unread -= room(frame);
        life.answers -= asked.has_value();
        isEnough = asked ? asked->wait == Wait::shown && isExpected(*asked) : !life.answers;
        if (!asked) handle(frame, frame.id);
        else if (!handle(frame, asked->message, &*asked) && &life == current.get()) giveUp(*asked);
    }
    return true;
}

// False if it is no answer: it can't be understood, or will be asked again.
bool Connection::handle(const ReplyFrame& frame, int message, const Asked* asked) {
    if (frame.status > 0 && frame.status <= lastRefusal) {
        bool isAskedAgain = asked && asked->wait == Wait::untilThere;
        return refused({message, frame.status, frame.description, isAskedAgain}), !isAskedAgain;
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
    if (auto heard = listeners.find(message); heard != listeners.end())
        for (auto& listener : heard->second) hear(listener);
    Late late(asked && asked->wait == Wait::shown && !isExpected(*asked));
    return !asked || hear(asked->then);
}

bool Connection::awaits(int message) const {
    auto isAbout = [=](auto& asked) { return asked.message == message && isExpected(asked); };
    return current && (std::ranges::any_of(current->asked, isAbout) ||
                       std::ranges::any_of(current->arrived, [=](auto& each) { return each.asked && isAbout(*each.asked); }));
}
bool Connection::isAsking() const {
    return current && (current->answers || std::ranges::any_of(current->asked, isExpected));
}

bool Connection::isCaughtUp() const { return current && std::ranges::none_of(current->asked, isExpected) && current->again.empty() && !current->answers; }

std::optional<double> Connection::waitingSince() const {
    std::optional<double> since;
    auto look = [&](const Asked& asked) {
        if (asked.wait == Wait::shown && isExpected(asked)) since = std::min(asked.since, since.value_or(asked.since));
    };
    if (!current) return since;
    for (auto& asked : current->asked) look(asked);
    for (auto& [frame, asked] : current->arrived)
        if (asked) look(*asked);
    return since;
}
