#pragma once
#include "platform/drawing.hpp"

#include <map>
#include <memory>

struct SDL_Surface;
class Letters;

// A picture in memory, made of boxes and large type.
class Canvas {
public:
    Canvas(Size size, int quality);                     // as in Drawing
    ~Canvas();
    Canvas(const Canvas&) = delete;

    void clear(Colour colour);
    void box(Box place, int radius, Colour colour);
    void write(const std::string& text, Box box, int largest, Colour colour, bool centred = false);       // colour tags count
    int width(const std::string& line, int size);

    SDL_Surface* surface() const { return pixels; }
    const Size size;
    const int quality;

private:
    SDL_Surface* pixels;
    std::unique_ptr<Letters> letters;
    std::map<int, std::vector<float>> corners;          // by radius, how much of each pixel belongs to the box
    int pictures = 0;                                   // since the letters were new
};
