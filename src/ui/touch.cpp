#include "ui/touch.hpp"

#include <algorithm>
#include <cmath>

namespace {
constexpr size_t longest = 450;         // ten seconds: no slide takes longer
}

void TouchInput::Update(double time, const std::vector<Touch>& touches, bool lost) {
    now = time;
    gesture = 0;
    while (lost && !fingers.empty()) end(fingers.begin()->first, true);
    for (auto& touch : touches) {
        if (touch.phase == Touch::Began) begin(touch);
        auto finger = fingers.find(touch.id);
        if (finger == fingers.end()) continue;
        finger->second.at = {touch.x, touch.y};
        if (touch.phase == Touch::Ended || touch.phase == Touch::Cancelled) end(touch.id, touch.phase == Touch::Cancelled);
    }
    for (auto& [id, finger] : fingers)
        if (finger.began < now) rest(id, finger);
    if (clickTwo && now >= clickTwoAt) {                    // no third tap came
        if (lastClickTwo >= 0 && fingers.empty()) {
            gesture = clickTwo;
            lastClickTwo = -1;
        }
        clickTwo = 0;
    }
}

void TouchInput::forget() {
    fingers.clear();
    count = moveDir = 0;
    stick = -1;
    first.down = false;
    first.slid = true;
}

void TouchInput::begin(const Touch& touch) {
    bool holding = false, late = false;
    for (auto& [id, finger] : fingers) {
        holding |= finger.holding;
        late |= now - finger.began > 0.15;                  // who joins late spoils the gesture
    }
    if (!holding && late) count = 0;
    else if (!holding && ++count == 1) leader = touch.id;
    Point place{touch.x, touch.y};
    auto& finger = fingers.insert_or_assign(touch.id, Finger{now, place, {place}}).first->second;
    first.alone = fingers.size() == 1;
    if (!first.alone) return;
    stick = touch.id;
    first = {.x = touch.x, .y = touch.y, .began = now, .down = true, .follows = afterTaps(finger) != 0, .isMouse = touch.isMouse};
}

void TouchInput::rest(int id, Finger& finger) {
    Point start = finger.way.front(), place = finger.at;
    double held = now - finger.began;
    if (finger.way.size() < longest) finger.way.push_back(place);
    if (id == stick) {
        first.x = place.x;
        first.y = place.y;
        first.slid |= distance(start, place) > 10;
        if (held > 0.5) pull(start, place);
    }
    if (distance(start, place) >= 50) {
        finger.strayed = true;
        if (std::exchange(finger.holding, false)) report(id, place, HoldCancel + afterTaps(finger));
    } else if (!finger.holding && !finger.strayed && held > 0.5) {
        finger.holding = true;
        report(id, place, HoldStart + afterTaps(finger));
    }
    if (finger.slideHeld || held < 0.7 || finger.way.size() == longest) return;
    int last = int(finger.way.size()) - 1, turn = last;     // where it came to rest
    while (turn >= 0 && distance(finger.way[turn], place) <= 50) --turn;
    if (turn < 0 || last - turn < 3) return;
    if (int type = slide(finger.way.data(), turn, 0); type != none) {
        finger.slideHeld = true;
        report(id, place, SlideHold + type);
    }
}

void TouchInput::end(int id, bool cancelled) {
    auto& finger = fingers.at(id);
    finger.way.push_back(finger.at);
    Point start = finger.way.front();
    if (int type = leads(id) ? released(finger, cancelled) : none; type == ClickTwo) {
        clickTwo = codeAt(start, type);
        clickTwoAt = now + tapGap;
    } else if (type != none) report(id, start, type);
    if (id == leader) count = 0;
    if (id == stick) {
        stick = -1;
        moveDir = 0;
        first.x = finger.at.x;
        first.y = finger.at.y;
        first.slid |= cancelled || distance(start, finger.at) > 10;
        first.down = false;
        first.ended = now;
        first.slow = !cancelled && !finger.holding && now - finger.began > 0.5 && slide(finger.way.data(), int(finger.way.size()) - 1, 3) != none;
    }
    fingers.erase(id);
}

void TouchInput::report(int id, Point place, int type) {
    if (!leads(id)) return;
    gesture = codeAt(place, type);
    clickTwo = 0;                                           // late, it would press what the swipe has led to
}

int TouchInput::afterTaps(const Finger& finger) const {
    auto follows = [&](double tap) { return tap >= 0 && finger.began - tap < tapGap; };
    return follows(lastClickTwo) ? HoldThreeStart - HoldStart : follows(lastClick) ? HoldTwoStart - HoldStart : 0;
}

int TouchInput::released(const Finger& finger, bool cancelled) {
    if (finger.holding) return (cancelled ? HoldCancel : HoldEnd) + afterTaps(finger);
    if (cancelled || now - finger.began > 0.5) return none;
    int steps = int(finger.way.size()) - 1, stills = 0;
    for (int i = 0; i < steps; ++i) stills += direction(finger.way[i], finger.way[i + 1], 3) == still;
    if (stills >= std::max(1, int(0.7f * float(steps))) && now - finger.began < 0.2) {
        auto follows = [&](double tap) { return tap >= 0 && now - tap < tapGap; };
        if (follows(lastClickTwo)) {
            lastClick = lastClickTwo = -1;
            return ClickThree;
        }
        if (follows(lastClick)) {
            lastClick = -1;
            lastClickTwo = now;
            return ClickTwo;
        }
        lastClick = now;
    }
    return slide(finger.way.data(), steps, 3);
}

float TouchInput::distance(Point a, Point b) { return std::hypot(a.x - b.x, a.y - b.y); }

TouchInput::Direction TouchInput::direction(Point from, Point to, float stillBelow) {
    float x = to.x - from.x, y = to.y - from.y;
    if (std::hypot(x, y) < stillBelow || (x == 0 && y == 0)) return still;
    return std::abs(x) >= std::abs(y) ? (x > 0 ? right : left) : (y > 0 ? up : down);
}

// One way, or two legs: a leg is what was gone twice more in the same direction.
int TouchInput::slide(const Point* way, int steps, float stillBelow) {
    static constexpr int legs[5][5] = {
        {},
        {none, none, SlideLeftRight, SlideLeftUp, SlideLeftDown},
        {none, SlideRightLeft, none, SlideRightUp, SlideRightDown},
        {none, SlideUpLeft, SlideUpRight, none, SlideUpDown},
        {none, SlideDownLeft, SlideDownRight, SlideDownUp, none},
    };
    if (distance(way[0], way[steps]) <= 20) return none;
    int times[5] = {}, again = 0;
    Direction before = still, one = still, two = still;
    for (int i = 0; i < steps; ++i) {
        Direction now = direction(way[i], way[i + 1], stillBelow);
        ++times[now];
        if (now == before && ++again >= 2) {
            if (!one) {
                one = now;
                again = 0;
            } else if (!two && now != one) two = now;
        }
        before = now;
    }
    if (two) return legs[one][two];
    for (int towards : {left, right, up, down})
        if (times[towards] >= std::max(1, int(0.7f * float(steps)))) return towards - 1;
    return none;
}

void TouchInput::pull(Point from, Point to) {
    if (distance(from, to) < 10) {
        moveDir = 0;
        return;
    }
    float angle = std::atan2(to.x - from.x, to.y - from.y) * 57.29578f;
    first.pulled = true;
    moveDir = angle < -135 ? 3 : angle < -45 ? 4 : angle < 45 ? 1 : angle < 135 ? 2 : 3;
}
