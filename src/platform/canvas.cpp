#include "platform/canvas.hpp"

#include "platform/letters.hpp"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace {
// A text without its colour tags, and where each colour begins.
struct Coloured {
    std::string text;
    std::vector<std::pair<size_t, Colour>> from;
};

Colour named(const std::string& name, Colour otherwise) {
    static const std::map<std::string, Colour> known = {
        {"yellow", {255, 214, 92}}, {"red", {255, 128, 120}}, {"green", {120, 224, 152}}, {"orange", {255, 176, 92}}};
    if (auto colour = known.find(name); colour != known.end()) return colour->second;
    unsigned value = 0;
    if (name.size() != 7 || std::sscanf(name.c_str(), "#%6x", &value) != 1) return otherwise;
    return {Uint8(value >> 16), Uint8(value >> 8), Uint8(value)};
}

Coloured colours(const std::string& tagged, Colour usual) {
    Coloured found{"", {{0, usual}}};
    for (size_t at = 0; at < tagged.size(); ++at) {
        std::string tag = tagged[at] == '<' ? tagged.substr(at, 20) : "";
        tag.resize(tag.find('>') == tag.npos ? 0 : tag.find('>') + 1);
        if (tag.starts_with("<color=")) found.from.push_back({found.text.size(), named(tag.substr(7, tag.size() - 8), usual)});
        else if (tag == "</color>") found.from.push_back({found.text.size(), usual});
        else {
            found.text += tagged[at];
            continue;
        }
        at += tag.size() - 1;
    }
    return found;
}
}

Canvas::Canvas(Size size, int quality)
    : size(size), quality(quality), pixels(SDL_CreateRGBSurfaceWithFormat(0, size.width, size.height, 32, SDL_PIXELFORMAT_RGB888)) {
    if (!pixels) throw std::runtime_error(SDL_GetError());
}

Canvas::~Canvas() { SDL_FreeSurface(pixels); }

int Canvas::width(const std::string& line, int size) { return letters->width(line, size); }

void Canvas::clear(Colour colour) {
    if (!letters || ++pictures > 1000) {                // words that are no longer shown are forgotten now and then
        letters = std::make_unique<Letters>(quality);
        pictures = 0;
    }
    SDL_FillRect(pixels, nullptr, SDL_MapRGB(pixels->format, colour.red, colour.green, colour.blue));
}

// Only its corners are looked at pixel by pixel.
void Canvas::box(Box place, int radius, Colour colour) {
    auto [x, y, width, height] = place;
    if (width <= 0 || height <= 0) return;
    radius = quality == 3 ? 0 : std::clamp(radius, 0, std::min(width, height) / 2);
    SDL_Rect bands[] = {{x + radius, y, width - 2 * radius, height},
                        {x, y + radius, radius, height - 2 * radius},
                        {x + width - radius, y + radius, radius, height - 2 * radius}};
    SDL_FillRects(pixels, bands, 3, SDL_MapRGB(pixels->format, colour.red, colour.green, colour.blue));

    auto& shares = corners[radius];
    if (shares.empty())
        for (int i = 0; i < radius * radius; ++i) {
            float away = std::hypot(float(radius - i % radius) - 0.5f, float(radius - i / radius) - 0.5f);
            shares.push_back(std::clamp(float(radius) + 0.5f - away, 0.0f, 1.0f));
        }
    const Uint8 parts[] = {colour.blue, colour.green, colour.red};
    for (int i = 0; i < radius * radius; ++i)
        for (int column : {x + i % radius, x + width - 1 - i % radius})
            for (int row : {y + i / radius, y + height - 1 - i / radius}) {
                if (!shares[i] || column < 0 || row < 0 || column >= size.width || row >= size.height) continue;
                auto* pixel = static_cast<Uint8*>(pixels->pixels) + row * pixels->pitch + column * 4;
                for (int part = 0; part < 3; ++part) pixel[part] = Uint8(float(pixel[part]) + float(parts[part] - pixel[part]) * shares[i]);
            }
}

void Canvas::write(const std::string& tagged, Box box, int largest, Colour usual, bool centred) {
    auto [text, from] = colours(tagged, usual);
    auto& [type, lines] = letters->fit(text, box.width, box.height, largest);
    int tall = type * 5 / 4, y = box.y + (box.height - tall * int(lines.size())) / 2;
    for (auto& [begin, end, cut] : lines) {
        int x = box.x + (centred ? (box.width - width(text.substr(begin, end - begin), type)) / 2 : 0);
        for (size_t i = 0; i < from.size(); ++i) {
            size_t first = std::max(begin, from[i].first), until = i + 1 < from.size() ? std::min(end, from[i + 1].first) : end;
            if (first >= until) continue;
            auto* drawn = letters->draw(text.substr(first, until - first) + (cut && until == end ? "…" : ""), type, from[i].second);
            if (!drawn) continue;
            SDL_Rect place{x, y + (tall - drawn->h) / 2, 0, 0};
            SDL_BlitSurface(drawn, nullptr, pixels, &place);
            x += drawn->w;
        }
        y += tall;
    }
}
