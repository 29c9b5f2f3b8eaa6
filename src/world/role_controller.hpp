#pragma once
#include "common/steps.hpp"
#include "core/clock.hpp"
#include "world/places.hpp"

#include <deque>
#include <functional>

// What the player asks of the role in one tick, with keys or fingers.
struct Wish {
    std::optional<float> walk = {};             // seen from the role: 0 straight on, 90 to its right
    float turn = 0;                             // by so many degrees, to the right
    bool looks = false;                         // is about to turn, or not yet through with it
};

// How the player's own role walks and turns, by hand or by itself. Where it stands is kept in the player model.
class RoleController {
public:
    void Update(const std::optional<Wish>& wish);           // without one the player is busy elsewhere
    void SetRolePos(Place at, float heading);               // there all at once
    void StartAutomove(Place dest, std::function<void()> arrived);
    void StopAutomove();
    void takeOver();                            // by hand: whatever it was about to do ends

    bool isAutoMoving() const { return !way.empty(); }
    int roleAngle = 4;                          // the heading that was said last; south goes without saying at first
    double rest = 0;                            // until then it doesn't walk by itself

    // A walk that leads over another map goes on there.
    std::string TraceNpcData;
    std::function<void()> TraceAction;
    bool hasCrossed = false;                    // it does, and nobody has answered yet at its end
    double lastAutomoveTime = -1;               // for a moment, keys don't end what they have begun

private:
    std::deque<Place> way;                      // the corners ahead
    std::function<void()> action;               // what is done at its end
    bool isUnautoMoving = false;                // moved by hand
    bool turning = false, looking = false, moving = false, resists = false;
    double playTime = -1;                       // when it last ran into something
    float stride = 0;                           // walked since the last step
    FootSound steps;
    int horse = -1;                             // none yet, so the first one doesn't call

    void turn(const Wish& wish);
    void walk(float direction);
    bool follow(const std::optional<Wish>& wish);           // the captain of the team; does he go on?
    bool walkOn();
    float wayLeft() const;
    void findAgain();
    void sound(Place before, bool heard);
    void SetHorse(int model);
};

// Walks there by itself, then does what is to be done there. Moving by hand ends that.
void StartAutomove(Place dest, std::function<void()> arrived = {});

void TurnLeft();                                // to the next of the eight headings
void TurnRight();
void TouchCtrlTurn(int turn);                   // 1 right, 2 left; says what lies ahead
