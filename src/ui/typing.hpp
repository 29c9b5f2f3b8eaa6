#pragma once
#include "platform/live.hpp"
#include "ui/element.hpp"

struct Input;

// The field that is being typed into. While there is one, keys write instead of playing; what is typed is heard, but for passwords.
class Typing : public Live<Typing> {
public:
    // Its name, where that hasn't been heard yet; or else what is asked, as long as nothing stands there.
    void begin(Entry& field, const Text& name = {}, const Text& question = {});
    void end();                                     // without a word
    bool finish();                                  // with what has been written, as Return does; false: nothing has been
    void follow(const void* top);                   // ends where another screen than its own hears the player
    explicit operator bool() const { return field; }

    void hear(const Input& input);
    std::string shown(const Entry& entry) const;    // what one sees of it
    std::string draft() const;                      // all that stands in the field now, as one sees it

private:
    Entry* field = nullptr;
    const void* screen = nullptr;                   // on top when it began
    size_t cursor = 0;                              // the byte in front of which one writes
    bool replaces = false;                          // a number field opens with its content selected
    std::string composing;                          // what an input method has of the next word
    bool knowsCapitals = false;                     // he has heard that Caps Lock is on

    void speak(const Text& name = {}) const;
    void confirm();
    void leave(const std::string& sound);
    void answer(const std::string& key);
    void move(const std::string& key, bool byWord);
    void selectAll();
    void copy(bool cuts);
    void compose(const std::string& now);
    void write(const std::string& typed);
    void erase();
};
