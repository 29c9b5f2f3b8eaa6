#pragma once
#include "core/prefs.hpp"
#include "game/session.hpp"
#include "net/http.hpp"
#include "practice/practice.hpp"
#include "ui/screens.hpp"

#include <deque>

// What features know of the running game. The services are in game/environment.hpp, which none of them includes.
struct Game : Live<Game> {
    std::shared_ptr<void> player;                       // the player model, home(): made anew for each role
    Routines routines;                                  // what outlives the screen that started it; takes values, never `this`

    std::vector<std::function<void(bool isPaused)>> paused;        // hear when the client leaves the foreground, and when it is back

    bool isInBattle = false;
    std::deque<std::function<void()>> waiting;          // for the battle's end
};
inline Game& game() { return Game::instance(); }

// At once, or when the battle that is being fought has ended; in order of arrival.
void afterBattle(std::function<void()> step);

void QuitGame();                                        // asks first, but for the login screen
void Quit();
