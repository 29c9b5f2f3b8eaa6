#pragma once
#include "core/text.hpp"
#include "net/connection.hpp"
#include "platform/sound.hpp"

#include <set>

// What everyone hears of the connection, and what is done when a role enters the world. Features add to it.
struct Session : Live<Session> {
    Session();

    // Who returns true has dealt with it: nobody else hears of it, and nothing more is said. Who was added last hears it first, so
    // that a battle is left before its player is brought back.
    std::vector<std::function<bool(const Refused&)>> refused;
    std::vector<std::function<bool(Loss)>> lost;
    std::vector<std::function<void()>> entry;

    // What screens show, by their names: it is asked for before one opens, always or as long as the server hasn't told it.
    struct Shown {
        std::function<Routine()> ask;
        int message = 0;                                // that tells it; 0: more than one does
        std::function<void()> askAgain = {};            // where it may be old: in silence, until it is there
        bool isNeeded = false;                          // without it there is nothing to show
        bool always = true;
    };
    std::map<std::string, std::vector<Shown>> shown;
    std::set<int> told, old;                            // messages, since this role has been chosen · those that an unanswered request may have changed
    std::vector<Shown> missingOn(const std::string& screen) const;
    void renew(const std::string& screen);              // asks for what is old there

    u16 serverversion = 65535;                          // of the servers' data, sent with each login

    // A lost connection takes the role from the world. Until it is back, the player waits.
    struct Absence {
        double since = gameTime();
        bool interrupts = false;                        // the player was on a screen that has closed
        std::string from = {};                          // which server has sent the role to another one: there it stays if nobody answers
    };
    std::optional<Absence> away;
    Text farewell;                                      // why the server ends the connection, where it has said so
    int AutoReconnectDriftmoorTimes = 0;                // quick returns since the role has last stood there for a while
    double stoodSince = 0;
};

void TellOfLine(const Text& words);                     // as Msg; once the server answers they aren't told again
void EnterWorld();                                      // a role enters the world: each feature asks for what is its own
void StandInWorld();                                    // its map is there
