#pragma once
#include "net/frame.hpp"
#include "net/line.hpp"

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
    template <class M> void tell(const typename M::Reply& reply) { send({.id = M::id, .body = body(reply)}); }
    void close() { line.reset(); }

    void send(const ReplyFrame& frame);
    bool isOver() const { return !line; }
    std::vector<RequestFrame> requests();               // what has arrived since the last time

private:
    std::unique_ptr<Line> line;
    Frames in;
};
