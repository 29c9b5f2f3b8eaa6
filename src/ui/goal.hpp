#pragma once
#include "core/routine.hpp"

#include <string>

class GameBase;

// Where the player wants to be led once an answer is there: into a letter, to a screen. He waits for it as long as he does nothing but ask
// for it again. However late the answer comes, he is led there then; however often he has asked, once.
//     if (auto wanted = goal.seek(letter)) run(lead(letter).asLongAs(wanted));         // else it is on its way already
class Goal {
public:
    std::function<Ready()> seek(const std::string& which);
    bool isSought() const;
    bool isBefore(const GameBase& screen) const;        // that has come since
    void forget() { sought.reset(); }

private:
    std::shared_ptr<const std::string> sought;          // on its way as long as others have it, too
    double asked = 0, pressed = 0;
    long from = 0;                                      // number of the screen that the player was on
};
