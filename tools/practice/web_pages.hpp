#pragma once
#include "net/socket.hpp"

#include <list>
#include <string>

// The practice world's web pages for clients outside this program: its accounts above all.
class WebPages {
public:
    explicit WebPages(int port) : listener(port) {}
    std::string address() const { return "http://127.0.0.1:" + std::to_string(listener.port()); }
    void pump();                                        // once a tick

private:
    struct Visitor {
        std::unique_ptr<Line> line;
        Bytes asked = {};
        double since = gameTime();
    };
    Listener listener;
    std::list<Visitor> visitors;

    static bool serve(Visitor& visitor);                // true once it is over
};
