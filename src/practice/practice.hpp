#pragma once
#include "core/routine.hpp"
#include "core/text.hpp"
#include "net/socket.hpp"
#include "practice/kept.hpp"

#include <list>
#include <set>

// Thrown by an answer that says no: throw Refusal{{"你的仙币不足", "You don't have enough coins"}};
struct Refusal {
    Text why;
    int code = lastRefusal;
};

struct Offer {                                          // what somebody on the maps offers
    int npc;
    Text words;                                         // the answer that leads there
    std::string screen;                                 // opened by name; or else
    std::function<void(Role&)> act;                     // what the practice world does
    int level;                                          // from which on
    int row = 0;                                        // of the day's list, which leads there: then it is there for everybody
};

// The practice world plays the other side, for those who play alone and for every test. It keeps accounts and their roles, runs
// on the one clock, and what it says is repeatable. Each feature brings its own half.
class Practice : public Live<Practice>, public Kept {
public:
    Practice(std::string signKey, const std::string& disturbances, std::filesystem::path file);
    ~Practice();

    // Takes the Request and a Role, or a Visit where it concerns an account; gives the Reply or throws a Refusal.
    template <class M> void answer(auto f) { answers[M::id] = answerer<M>(std::move(f)); }          // in place of the one there was
    template <class M> void answer(auto isMeant, auto f);           // only where isMeant(request, role) holds
    bool answersTo(int message) const { return answers.contains(message); }
    void emptyAnswer(int message) { empty.insert(message); }        // until somebody teaches it

    std::unique_ptr<Line> call();                       // a visitor from this program
    int listen(int port);                               // and from others; gives the port
    void pump();                                        // once a tick
    void run(Routine routine) { routines.start(std::move(routine)); }

    Role& owned(u32 role, const Visit& visit);          // refused where it isn't the visitor's
    std::vector<std::function<void(Role& role, int item, int count)>> used;         // what comes of items that a role uses: by feature
    std::vector<std::function<void(Role& role)>> grown;  // what comes of a higher level
    std::vector<Offer> offers;
    std::map<int, std::function<void(Role& role)>> claims;         // what a claimed reward pays, by its number; refused if it isn't due

    void write();                                       // what is to be kept: now, not within seconds
    bool isSaved = true;                                // false: that failed, and is tried again

    Account guests;                                     // of those who haven't logged in
    std::list<Visit> visits;

private:
    struct Disturbance {
        std::string what;
        int message = 0;
        double seconds = 0;                             // how long its answer is delayed; from when on the rest happens
    };
    using Answerer = std::function<std::optional<Bytes>(Visit&, const Fields&)>;
    template <class M> static Answerer answerer(auto f);
    std::string signKey;
    std::vector<Disturbance> disturbances;
    int heard = 0;
    std::map<int, Answerer> answers;
    std::set<int> empty;
    int lastVisit = 0;
    const std::filesystem::path file;
    std::optional<double> changed;                      // since when something isn't written down yet
    std::unique_ptr<Listener> listener;
    Routines routines;

    void welcome(std::unique_ptr<Line> line);
    const Disturbance* disturbing(int message);
    void hear(Visit& visit, const RequestFrame& request);
    std::optional<ReplyFrame> reply(Visit& visit, const RequestFrame& request, bool isRefused);
    Routine sendLater(int visit, ReplyFrame answer, double seconds);
};
inline Practice& practice() { return Practice::instance(); }

template <class M> void Practice::answer(auto isMeant, auto f) {
    answers[M::id] = [=, meant = answerer<M>(std::move(f)), others = answers.at(M::id)](Visit& visit, const Fields& fields) {
        const auto asked = read<typename M::Request>(fields);
        return (visit.role && isMeant(asked, *visit.role) ? meant : others)(visit, fields);
    };
}

template <class M> Practice::Answerer Practice::answerer(auto f) {
    using Request = typename M::Request;
    return [f = std::move(f)](Visit& visit, const Fields& fields) mutable -> std::optional<Bytes> {
        auto answered = [&, request = read<Request>(fields)] {
            if constexpr (!std::is_invocable_v<decltype(f)&, const Request&, Role&>) return f(request, visit);
            else if (visit.role) return f(request, *visit.role);
            else throw Refusal{{"请先进入游戏", "Enter the game first"}};
        };
        if constexpr (!requires { typename M::Reply; }) return answered(), std::nullopt;
        else if constexpr (std::is_void_v<decltype(answered())>) return answered(), body(typename M::Reply{});
        else return body<typename M::Reply>(answered());
    };
}
