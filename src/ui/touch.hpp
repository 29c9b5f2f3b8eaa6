#pragma once
#include "platform/platform.hpp"

#include <map>

// Makes gestures of fingers. Asked each tick, since a finger that rests says something as well.
class TouchInput {
public:
    enum GestureType {
        SlideLeft, SlideRight, SlideUp, SlideDown,
        SlideLeftDown, SlideLeftRight, SlideLeftUp, SlideRightDown, SlideRightLeft, SlideRightUp,
        SlideDownLeft, SlideDownRight, SlideDownUp, SlideUpLeft, SlideUpRight, SlideUpDown,
        SlideHold,                                      // + one of the above: the finger still rests where it slid to
        ClickTwo = 32, ClickThree,
        HoldStart, HoldEnd, HoldCancel,                 // it rested, then left the screen or moved away
        HoldTwoStart, HoldTwoEnd, HoldTwoCancel,        // the same after a tap
        HoldThreeStart, HoldThreeEnd, HoldThreeCancel   // and after two
    };
    static constexpr double tapGap = 0.25;              // seconds between the taps of a double tap
    static constexpr int code(int fingers, int type) { return fingers * 100 + type; }

    void Update(double time, const std::vector<Touch>& touches, bool lost = false);    // what is new; lost: the window is gone
    void forget();                      // what fingers that are down were about to do

    int gesture = 0;                    // in this tick: code(), + 1000 in the upper half; 0 is none
    int moveDir = 0;                    // where the first finger pulls after half a second: 1 up, 2 right, 3 down, 4 left

    // The finger that touched an empty screen, also after it has left.
    struct First {
        float x = 0, y = 0;
        double began = -1, ended = -1;
        bool down = false, slid = false;
        bool follows = false;           // right after a tap
        bool alone = true;              // no other finger came to it
        bool pulled = false;            // it has been a stick
        bool slow = false;              // it was lifted too late for what it has drawn
        bool isMouse = false;
    } first;
    int touching() const { return int(fingers.size()); }

private:
    struct Point {
        float x, y;
    };
    struct Finger {
        double began;
        Point at;
        std::vector<Point> way;         // where it was, tick by tick
        bool holding = false, strayed = false, slideHeld = false;
    };
    enum Direction { still, left, right, up, down };
    static constexpr int none = -1;     // no gesture

    std::map<int, Finger> fingers;
    double now = 0;
    int count = 0, leader = -1, stick = -1;                 // the gesture's fingers, its first one, the first one on the screen
    double lastClick = -1, lastClickTwo = -1;               // when the last tap ended, and the last double tap; −1 once used
    int clickTwo = 0;                                       // a double tap that waits whether a third follows
    double clickTwoAt = 0;

    void begin(const Touch& touch);
    void rest(int id, Finger& finger);
    void end(int id, bool cancelled);
    bool leads(int id) const { return id == leader && count >= 1 && count <= 3; }
    int codeAt(Point place, int type) const { return (place.y >= 360 ? 1000 : 0) + code(count, type); }
    void report(int id, Point place, int type);
    int afterTaps(const Finger& finger) const;
    int released(const Finger& finger, bool cancelled);
    void pull(Point from, Point to);

    static float distance(Point a, Point b);
    static Direction direction(Point from, Point to, float stillBelow);
    static int slide(const Point* way, int steps, float stillBelow);
};
