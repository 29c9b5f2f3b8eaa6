#pragma once
#include "core/routine.hpp"
#include "core/text.hpp"
#include "platform/live.hpp"

#include <deque>

// What stands above every screen for a while, for those who see the picture.
class Captions : public Live<Captions> {
public:
    struct Caption {
        std::string text;
        double until;
        bool region = false;
    };
    std::vector<Caption> shown;                 // the newest last
    std::string heard;                          // what the general voice said last

    void show(const std::string& text);         // long enough to be read
    void ShowRegionName(const std::string& name);
    void broadcast(const std::string& line, bool first);
    void tick();

private:
    std::deque<std::string> waiting;            // broadcasts, which come one after the other
    bool broadcasting = false;
    Routines routines;
    void put(const Caption& caption);
    Routine broadcastAll();
};

// A line from the server for everybody, after those that wait or before them. "@BGM = " in it names the sound it comes with.
void BroadMsg(const Text& text, bool isInsert = false);
void ShowRegionName(const Text& name);          // where the role has come to
