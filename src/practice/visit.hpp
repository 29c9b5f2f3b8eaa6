#pragma once
#include "net/frame.hpp"
#include "net/line.hpp"

#include <set>

struct Account;
struct Role;

// Somebody's connection to the practice world, and who that is.
class Visit {
public:
    Visit(int number, std::unique_ptr<Line> line, std::string signKey, Account& account);
    ~Visit();

    Account* account;
    Role* role = nullptr;                               // whom the visitor plays
    std::string signKey;
    const int number;                                   // for what takes time: the visit may be over by then

    void enter(Role& role);
    void leave();                                       // the role
    // Servers tell by themselves what nobody can ask for, and answers whose message says `static constexpr bool isPush = true;`. All
    // else the client asks for, or it would miss it elsewhere.
    template <class M> void tell(const typename M::Reply& reply) {
        static_assert(!requires { typename M::Request; } || requires { M::isPush; }, "a server would only answer this");
        send({.id = M::id, .body = body(reply)});
    }
    void close() { line.reset(); }

    void send(const ReplyFrame& frame);
    static inline std::set<int> untold;                 // messages that the setting disturbances keeps back unless they are asked for
    bool isOver() const { return !line; }
    std::vector<RequestFrame> requests();               // what has arrived since the last time

private:
    std::unique_ptr<Line> line;
    Frames in;
};
