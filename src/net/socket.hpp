#pragma once
#include "net/line.hpp"

// A connection to another program, over the network.
std::unique_ptr<Line> dial(const std::string& host, int port);

// Takes connections from other programs.
class Listener {
public:
    explicit Listener(int port);                        // 0: any that is free
    ~Listener();
    Listener(const Listener&) = delete;
    int port() const;
    std::unique_ptr<Line> accept();                     // none while nobody calls

private:
    int socket;
};
