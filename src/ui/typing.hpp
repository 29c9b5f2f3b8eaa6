#pragma once
#include "platform/live.hpp"
#include "ui/element.hpp"

struct Input;

// The field that is being typed into. While there is one, keys write instead of playing; what is typed is heard, but for passwords.
class Typing : public Live<Typing> {
public:
    void begin(Entry& field);
    void end();                                     // without a word: its screen closed, or another one hears the player
    explicit operator bool() const { return field; }

    void hear(const Input& input);

private:
    Entry* field = nullptr;
    bool replaces = false;                          // a number field opens with its content selected

    void write(const std::string& typed);
    void erase();
};
