#pragma once
#include "core/captions.hpp"
#include "platform/platform.hpp"
#include "ui/screen.hpp"

#include <array>

class Lines;

// Something that stands in the picture: an element of a part, a control, a sign that a list goes on, or else the head, a message or
// large words.
struct Spot {
    Tile tile = {};
    ScreenGestures* part = nullptr;
    int index = 0;
    bool isCurrent = false;                         // where the focus of its part is, whether one is in that part or not
    const TouchMove* control = nullptr;
    const ScreenElement* turns = nullptr;           // the list that goes on, up or down as its index says
    bool isSame(const Spot& other) const { return part == other.part && index == other.index && tile.look == other.tile.look; }
};

// What stands where: one list that is drawn and that fingers meet, drawn or not. What lies on top comes last.
class Layout : public Live<Layout> {
public:
    static bool isDrawn();                          // who isn't told must see
    static int line();                              // how tall a line of the picture is, in pixels
    static float wide();                            // the screen, in the measure of touches
    static std::string head(GameBase& screen);           // says where one is

    std::vector<Spot> spots(GameBase& screen);
    std::optional<Spot> Under(float x, float y);    // a finger's place
    void hold(bool touched);                        // while a finger touches the rows, they stand still
    void touch(const Spot& spot);                   // the focus went there, yet the rows stay where they are
    void dismiss(const Spot& message);              // it has been read
    void turn(const Spot& sign);                    // shows what a list has there
    bool Scroll(const Spot& spot, float by);        // as far as a finger has moved; true when other rows stand there now

private:
    struct View {                                   // of one part of a screen
        const ScreenElement* level = nullptr;
        int focus = -1, height = 0;
        int top = 0, last = 0, seen = 0;            // the first line that is seen, which can be the last one at most; how many are
        float dragged = 0;                          // by less than a line
    };
    std::array<View, 2> views;
    bool held = false;
    int foot = 0;                                   // how tall the large words stand
    struct {
        std::string words;
        double until = 0;
        const GameBase* screen = nullptr;
    } answer;                                       // said last, on this screen; whoever isn't told reads it

    void draw(GameBase& screen, Box room, std::vector<Spot>& to);
    void feel(GameBase& screen, Box room, std::vector<Spot>& to);          // where nothing is drawn, fingers meet it all the same
    void frame(GameBase& screen, Box& room, std::vector<Spot>& to);
    void lay(ScreenGestures& part, bool isWalked, View& view, Box area, std::vector<Spot>& to);
    void follow(View& view, const Lines& lines, int focus) const;
    void addSigns(const View& view, const Lines& lines, Box strip, std::vector<Spot>& to);
    void addMessages(GameBase& screen, Box room, bool isBoard, std::vector<Spot>& to);
    std::vector<Captions::Caption> unread(GameBase& screen, const std::vector<Spot>& seen);
};
