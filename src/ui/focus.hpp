#pragma once
#include "ui/list.hpp"

struct Word;

// The elements of one screen part and the focus in them. Nothing wraps: at an end one hears the edge and where one is.
class ScreenGestures {
public:
    ScreenElement root;

    void ExecuteNextAction() { move(+1); }
    void ExecutePreAction() { move(-1); }
    void SkipToNextItems() { skip(+10); }
    void SkipToPreItems() { skip(-10); }
    void SkipToFirstItem() { jumpFrom(-1, +1); }
    void SkipToEndItem() { jumpFrom(level->size(), -1); }
    void ExecuteCurAction();                            // says where the focus is
    void SpeakElementDetail();

    void TriggerClickEvent();
    bool TriggerReturnEvent();                          // false on the top level
    void JumpToLayer(ScreenElement& to, int index = -1, bool autoSpeak = true);
    void Touch(int index, bool autoSpeak = true);       // a finger goes there
    void TypeNext(int by);                              // from a field to its neighbour, which is typed into at once if it is one

    void Update();                                      // each tick: details close when their row is gone, and its neighbour is spoken

    ScreenElement& Level() { return *level; }           // where left and right walk
    ScreenElement* Focused();                           // none on a row or an empty level
    Text Words();                                       // what is focused, without the name of its kind

private:
    ScreenElement* level = &root;
    std::shared_ptr<const Word> said;                                   // the row that was spoken last
    bool isNeighbour = false;                           // it was spoken because the one before it has gone

    void move(int by);
    void skip(int by);
    void jumpFrom(int index, int by);
    bool goUp();                                        // false on the top level
    bool step(int by);                                  // to the next element that can be met; false at the end
    void enter(ScreenElement& inside);                  // once what must be known before is known
    void goInto(ScreenElement& inside);
    Routine ask(ScreenElement& inside);
    std::string place() const;                          // the focused row's or child's
    void speak(int size);
    std::shared_ptr<const Word> sayWhere(const Text& words) const;
};
