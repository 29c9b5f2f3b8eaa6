#pragma once
#include "ui/screens.hpp"
#include "world/world.hpp"

// The screen of one who stands in the world, with doors to everything else. Each group of elements has a function of its own.
class MyWorldLayer : public GameBase {
public:
    static constexpr bool isEntrance = true;
    MyWorldLayer();
    void Init() override;
    void ComeBack() override {                          // while one learns to walk, no list can be reached
        if (hasBegun && !lesson) GameBase::ComeBack();
    }
    void UpdateAlways() override;
    void PointTo(const std::string& words);     // who is named there is at hand: the list of people begins with them
    void ForgetPeople();                        // of the map that was left

private:
    World world;
    ScreenElement *list, *functions;            // of people to walk to · the doors that everybody needs
    int named = 0;                              // in a notice, until the list has opened there: somebody who may stand on another map

    bool hasBegun = false;                      // before, begin() will say where one is
    Routine begin();
    void hands();                               // keys and gestures that walk and turn
    void shortcuts();                           // those that lead somewhere

    // The newcomer guide
    Routine guide();
    Routine learnToMove();
    Routine remind(std::function<Text()> words, std::function<bool()> isDone);
    bool makes(const std::string& movement) const;          // one of W, S, A, D, Q and E, with keys or fingers
    Text detour();                              // what is to be done before the focused element can be pressed

    // Part I: what one does
    void people();                              // to walk to
    void nearbyPlayers();
    void atHand();                              // whom a notice has named
    void talk();
    void doors();                               // to all other screens
    void beacon(ScreenElement& functions);

    // Part II: what one wants to know
    void status();
    void states();                              // that the role is in, for better or worse
    void mapLines();

    std::optional<Wish> wish();                 // what they ask of the role now
    int moveDir = 0;                            // the direction in which a finger was held last
    struct {
        std::string key;
        double until = 0;
    } turned;                                   // by two fingers: a swipe counts as a second of it
};

// The keys and fingers that walk, for the hub and for games on the map.
std::vector<TouchMove> handControls();
std::optional<Wish> wishOf(const GameBase& screen, std::vector<TouchMove>& controls, int& moveDir);
