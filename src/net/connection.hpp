#pragma once
#include "core/routine.hpp"
#include "net/frame.hpp"
#include "net/line.hpp"

#include <deque>
#include <list>
#include <map>

// Does the player wait for the answer? What he doesn't even know of is asked again, in silence, until it has come: a bag, say.
enum class Wait { shown, quiet, untilThere };

struct Refused {                                        // what the server said instead of an answer
    int message = 0, code = 0;
    std::string description = {};
    bool isAskedAgain = false;                          // nothing needs to be said
};

// The connection to the game's server.
//
//     auto r = co_await net().ask<SellItem>({uuid, 3});        // refused, the routine ends here
//     net().tell<ChessMove>({from, to});                       // whatever comes back goes to the listeners
//
// After seven seconds the player hears that no answer has come, and may go on. One that comes later still counts: whoever asked writes it
// down then, but moves nobody who has done anything since (Late).
//
// What is asked ends with the connection, listeners stay. A message marked with `static constexpr bool isVital = true;` is one
// without whose answer the connection is worth nothing: unanswered for thirty seconds, it counts as lost.
class Connection : public Live<Connection> {
public:
    // An answer reaches the listeners first, then whoever asked. Both are given the Reply, and if they want it the ReplyFrame.
    template <class M> void on(auto listener) { listeners[M::id].push_back(reading<M>(std::move(listener))); }

    template <class M> Answer<typename M::Reply> ask(const typename M::Request& request = {}, Wait wait = Wait::shown) {
        return ask<M>(request, std::identity(), wait);
    }
    // `then` writes down what the answer says, also when the screen that asked has closed. What it gives can be awaited.
    template <class M, class Then>
        requires(!std::is_same_v<Then, Wait>)
    auto ask(const typename M::Request& request, Then then, Wait wait = Wait::shown) {
        using Reply = typename M::Reply;
        constexpr bool takesFrame = std::is_invocable_v<Then&, const Reply&, const ReplyFrame&>;
        auto given = [then = std::move(then)](const Reply& reply, const ReplyFrame& frame) mutable {
            auto heard = [&]() -> decltype(auto) {
                if constexpr (takesFrame) return then(reply, frame);
                else return then(reply);
            };
            if constexpr (std::is_void_v<decltype(heard())>) return heard(), true;
            else return std::decay_t<decltype(heard())>(heard());
        };
        Answer<decltype(given(std::declval<const Reply&>(), std::declval<const ReplyFrame&>()))> answer;
        auto handler = [given = std::move(given), answer](const Reply& reply, const ReplyFrame& frame) mutable { answer.give(given(reply, frame)); };
        send(M::id, written(request), reading<M>(std::move(handler)), {.wait = wait, .isVital = requires { M::isVital; }, .answer = answer.expected()});
        return answer;
    }
    template <class M> void tell(const typename M::Request& request = {}) { send(M::id, written(request), {}, {.isVital = requires { M::isVital; }}); }

    void open(const std::string& address = {});         // a fresh connection: first serial, first key. The last address is kept
    void close();                                       // what was told before still arrives; what is asked stays unanswered
    void lose(Loss cause);                              // as if the connection had broken
    void signWith(const std::string& key);              // what this connection sends from now on
    void pump();                                        // once a tick; handles what has come, up to an answer that the player has waited for; behind the last answer one push

    bool awaits(int message) const;                     // its answer
    bool isOwed(int message) const;                     // its answer, which the player may have given up waiting for
    std::optional<double> waitingSince() const;         // none while the player waits for no answer
    bool waitedInVain = false;                          // so the last connection was lost
    double answered = -1;                               // when the player last got an answer
    bool isAsking() const;
    bool isCaughtUp() const { return current && !isAsking() && current->again.empty(); }       // it stands, and owes no answer that is still expected
    bool isOutside() const { return current && current->line->isOutside(); }

    // From when a role is lost, or goes to another server, until it stands in the world again, what the player asks for and tells waits
    // here: only its entry is sent.
    std::optional<std::vector<std::function<void()>>> held;

    // Where the connection leads, and what becomes of what goes wrong.
    std::string address, signKey;
    std::function<std::unique_ptr<Line>(const std::string& address)> dial;
    std::function<bool(const Refused&)> refused = [](auto&) { return false; };       // true: that settles it, and needn't be asked again
    std::function<void()> delayed = [] {};              // what is vital takes its time
    std::function<void()> unanswered = [] {};           // the player waited in vain
    std::function<double()> acted = [] { return 0.0; }; // when he last did something: nothing while he waits
    std::function<void(std::optional<double> asked)> handled = [](auto) {};         // an answer, and when it was asked for, or what the server tells by itself
    std::function<void()> doubted = [] {};              // what he has asked for may have changed more than is known: an answer is missing, or was overtaken
    std::function<void(Loss)> lost = [](auto) {};

private:
    using Handler = std::function<void(const ReplyFrame&)>;
    struct Asker {
        Wait wait = Wait::quiet;
        bool isVital = false;
        double pause = 2;                               // before it is asked again, each time twice as long
        std::shared_ptr<Expected> answer = std::make_shared<Expected>();
    };
    struct Asked : Asker {
        i32 serial = 0;
        int message = 0;
        Handler then = {};
        double since = gameTime();
        std::size_t end = 0;                            // where it ends in all that is sent
        std::optional<double> left = {};                // when it had
        Fields fields = {};                             // of what may be asked again
        bool isGivenUp = false;                         // an answer may still be expected once it is asked again
    };
    struct Arrived {
        ReplyFrame frame;
        std::optional<Asked> asked = {};                // none: the server tells it by itself
    };
    struct Life {                                       // what belongs to one connection
        std::unique_ptr<Line> line;
        std::string signKey;
        i32 serial = 0;
        std::size_t sent = 0;
        Frames in = {};
        std::deque<Asked> asked = {};                   // unanswered, the oldest first
        std::list<std::pair<double, Asked>> again = {}; // and when it will be
        i32 newest = 0;                                 // serial that has been answered
        std::deque<Arrived> arrived = {};
        std::size_t answers = 0, unread = 0;            // how many of them answer something · bytes in all
        Loss loss = Loss::none;
        Bytes heartbeat = {};
        std::optional<double> nextBeat = {};
        double heard = 0;                               // when anything last came
        std::pair<std::unique_ptr<Line>, Bytes> other = {};            // on which the server is asked whether it is there, and what it says
    };
    std::map<int, std::vector<Handler>> listeners;
    std::shared_ptr<Life> current;
    std::list<std::pair<std::unique_ptr<Line>, double>> leaving;        // and since when
    double saidUnanswered = -1;

    template <class M, class F> static Handler reading(F handler) {
        return [handler = std::move(handler)](const ReplyFrame& frame) mutable {
            auto reply = read<typename M::Reply>(frame.body);
            if constexpr (std::is_invocable_v<F&, const typename M::Reply&, const ReplyFrame&>) handler(reply, frame);
            else handler(reply);
        };
    }
    void send(int message, Fields fields, Handler then, Asker asker);
    static void put(Life& life, const Bytes& frame);

    void receive(Life& life);
    void sort(Life& life, ReplyFrame frame);
    void beat(Life& life);
    void timeOut(Life& life);
    void listen(Life& life);
    void askAgain(Life& life);
    void giveUp(Asked& asked);                          // no answer has come yet, or none that can be read
    bool handleNext(Life& life);
    bool handleAnswer(Life& life, const ReplyFrame& frame, Asked& asked);
    bool passOn(Life& life, Asked& asked);
    bool handle(const ReplyFrame& frame, int message, const Asked* asked = nullptr);
    bool anyExpected(auto holds) const;
};
inline Connection& net() { return Connection::instance(); }
