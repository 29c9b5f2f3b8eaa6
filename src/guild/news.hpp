#pragma once
#include "ui/screens.hpp"

#include <chrono>

// What the guild did, a page at a time.
struct GangNews {
    struct Event {
        std::chrono::sys_seconds time;
        Text content;
    };
    int page = 0, totalPage = 0;
    std::vector<Event> events;
};

class GangNewsLayer : public GameBase {
public:
    explicit GangNewsLayer(GangNews news);

private:
    GangNews news;
    Text pageInfo() const;
    void turn(int by);
};
