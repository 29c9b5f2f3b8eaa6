#pragma once
#include "core/routine.hpp"
#include "ui/focus.hpp"
#include "ui/operations.hpp"
#include "ui/touch_move.hpp"

#include <map>

// The base of every screen and dialog: its elements, what gestures and keys do here, and the routines that end with it.
class GameBase {
public:
    virtual ~GameBase() = default;

    virtual void Init();                                // when the screen stands: its sound, then where one is
    virtual void ComeBack() { focus.ExecuteCurAction(); }         // to the top again: says where one is
    virtual void UpdateLogic() {}                       // each tick while the player is on this screen
    virtual void UpdateAlways() {}                      // each tick, whatever stands above it
    virtual void ShakeLogic();

    void Operate(GestureOperation operation);
    void tellMore(bool ofUpper);                        // about what is focused: the Y key, or three taps
    Text Where() { return focus.Words(); }               // the focused element, without the name of its kind
    void close() { closed |= !Late::is; }               // gone after this tick, or with the last answer that is still to come; what is heard next is the caller's matter
    void leave();                                       // back: the screen below says where one is; the last screen stays
    void run(Routine routine) { routines.start(std::move(routine)); }

    const long number = ++opened;                       // no other screen ever has it
    std::string name, argument;                         // as it was opened
    Text headline;                                      // says in the picture where one is: else the words that led here
    bool hidden = false;                                // kept, but hears nothing
    bool standsAlone = false;                           // takes the place of all others
    bool wakes = false;                                 // one of the first screens: with gestures off, a swipe turns them on
    bool asks = false;                                  // a question: Escape is its back gesture
    bool hasAnswers = false;                            // to choose from
    bool mustAnswer = false;                            // a question that only an answer closes
    bool isRemark = false;                              // somebody says something: nobody waits for an answer
    bool isPressing = false;                            // one with seconds: it comes on top of others, which go on after it
    bool holdsWork = false;                             // what the player writes or makes here: a lost line doesn't close it

protected:
    explicit GameBase(int parts = 1) : hasUpper(parts == 2) {}

    ScreenGestures focus, upper;                        // part I, and part II where a screen has one
    ScreenElement& elements = focus.root;
    ScreenGestures* part = &focus;                      // the part that was walked last
    std::string finishSound = "Sound/System/finish";
    std::map<GestureOperation, std::function<void()>> operations;        // where this screen differs from the others
    std::map<std::string, std::function<void()>> keys;                   // keys of its own: "Ctrl+F2"
    std::function<void(const std::string& key)> lesson;                  // while something is learnt here: hears all keys in their place
    std::map<int, std::function<void()>> touches;                        // gestures of its own: TouchInput::code(1, TouchInput::ClickThree)
    std::vector<TouchMove> controls;                                     // sticks and the like, while fingers don't mean gestures alone

    void usual(GestureOperation operation);             // what a gesture does on most screens, its sound included

    // What changes what is heard besides: whileOpen<Undisturbed>(). It ends when the screen closes, members perhaps only with a late answer.
    template <class Guard, class... How> void whileOpen(How... how) { guards.push_back(std::make_shared<Guard>(how...)); }

private:
    friend class Screens;
    friend class Keyboard;
    friend class Typing;
    friend class Fingers;
    friend class Layout;
    friend class Picture;
    static inline long opened = 0;
    bool hasUpper, closed = false;
    bool isMet = false;                                 // else a question whose turn hasn't come
    bool wasHeard = false;                              // the player has been on it
    Routines routines;
    std::vector<std::shared_ptr<void>> guards;
};

void EnableGestures();                                  // the way back for who plays by ear
void TellSilence();                                     // how to get there: the only words that are heard without them
void SetTouchEnable();                                  // switches touch browsing
void Translate();                                       // what was said last
void SetGraphicsEnable();                               // switches the picture
