#pragma once
#include "net/wire.hpp"

// What the server tells by itself for everyone to hear.
struct SystemMessage {
    static constexpr int id = 5002;
    struct Reply { std::string words; bool inChat = false; };
};
