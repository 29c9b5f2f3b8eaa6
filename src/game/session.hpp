#pragma once
#include "net/connection.hpp"

// The messages that several rooms send.
struct LogOut {
    static constexpr int id = 2107;
    struct Request { static constexpr Keys<0> keys{}; };
};
struct HidePlayers {                                    // which players around are neither sent nor heard
    static constexpr int id = 2599;
    struct Request { u8 mode, map; };
    struct Reply {};
};
struct LockLogin {
    static constexpr int id = 1008;
    struct Request { u8 state; static constexpr Keys keys{"LockState"}; };
    struct Reply { u8 state; };
};

// What everyone hears of the connection, and what is done when a role enters the world. Features add to it.
struct Session : Live<Session> {
    Session();

    // Who returns true has dealt with it, and nothing more is said.
    std::vector<std::function<bool(const Refused&)>> refused;
    std::vector<std::function<bool(Loss)>> lost;
    std::vector<std::function<void()>> entry;
};

void EnterWorld();                                      // a role stands in the world: each feature asks for what is its own
