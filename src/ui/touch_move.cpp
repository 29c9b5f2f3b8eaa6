#include "ui/touch_move.hpp"

#include "core/speech.hpp"

void TouchMove::hear(std::vector<Touch>& touches, const std::function<bool(const Touch&)>& isOver) {
    float before = finger ? finger->x : 0;
    std::erase_if(touches, [=, this, &isOver](const Touch& touch) {
        if (!finger && touch.phase == Touch::Began && isOver(touch)) {
            finger = {touch.id, touch.x, touch.y};
            PlayTextSound(name);
            return true;
        }
        if (!finger || touch.id != finger->id) return false;
        finger->x = touch.x - finger->fromX;
        finger->slid = finger->x - before;              // a tick may hold several movements
        finger->y = touch.y - finger->fromY;
        if (touch.phase == Touch::Ended || touch.phase == Touch::Cancelled) finger.reset();
        return true;
    });
}
