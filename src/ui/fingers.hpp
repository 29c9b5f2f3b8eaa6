#pragma once
#include "platform/live.hpp"
#include "ui/layout.hpp"
#include "ui/touch.hpp"

// What fingers and the mouse do on every screen. A slide is an operation; touch browsing reads what lies under a finger that
// rests, and two taps press it. Where the picture is shown without it, the first click marks what one sees and says it, the
// second presses. With gesture operation off nothing is said: a tap presses at once, a slide scrolls.
class Fingers : public Live<Fingers> {
public:
    void hear(const Input& input);
    bool areUsed = false, isMouse = false;          // the player plays with them now, and not with keys; or else with the mouse
    int moveDir() const { return touch.moveDir; }   // where a finger is held to: 1 up, 2 right, 3 down, 4 left, 0 nowhere
    bool pulled() const { return touch.first.pulled; }      // the finger that rests, or was lifted last, has been held somewhere

private:
    TouchInput touch;
    long touched = 0;                               // number of the screen that they are on: the next one may stand at the same address
    double calm = 0;                                // until then no other shake counts
    std::optional<Spot> landed;                     // what stood where the finger came down
    std::optional<Spot> under;                      // what was read last under this finger
    std::optional<Spot> marked;                     // by the last click,
    float markedX = 0, markedY = 0;                 // and where: the rows may have moved since
    bool told = true;                               // it has read something
    bool isHasteTold = false, isTapAnswered = false, isClickAnswered = false;
    float dragged = 0;

    std::vector<Touch> control(const Input& input, bool lost);
    void land();
    void browse(GameBase& screen);
    void point(GameBase& screen);
    void answer(GameBase& screen);
    void see(GameBase& screen);
    void roll(GameBase& screen, int wheel);
    void operate(GameBase& screen, int gesture);
    void mark(GameBase& screen, const Spot& spot, bool speaks);
    void act(GameBase& screen, const Spot& spot);
};
