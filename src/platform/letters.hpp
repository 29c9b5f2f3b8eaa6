#pragma once
#include "platform/drawing.hpp"

#include <SDL_ttf.h>
#include <map>
#include <unordered_map>

// Chinese and Latin letters, drawn once and then kept. Without a font there are none.
class Letters {
public:
    explicit Letters(int quality);                      // as in Drawing
    ~Letters();
    Letters(const Letters&) = delete;

    struct Line {
        size_t begin, end;                              // in the text
        bool cut = false;                               // the rest didn't fit
    };
    struct Fitted {
        int size = 0;                                   // of the letters, in pixels
        std::vector<Line> lines = {};
    };
    const Fitted& fit(const std::string& text, int width, int height, int largest);        // as large as it can stand there
    int width(const std::string& line, int size);
    SDL_Surface* draw(const std::string& line, int size, Colour colour);

private:
    const int quality;
    std::map<int, TTF_Font*> fonts;                     // by size: one that changes its size forgets its letters
    std::unordered_map<std::string, Fitted> fitted;
    std::unordered_map<std::string, SDL_Surface*> drawn;

    TTF_Font* font(int size);
    Fitted measure(const std::string& text, int width, int height, int largest);
    std::vector<Line> wrap(const std::string& text, int size, int width, size_t most);
};
