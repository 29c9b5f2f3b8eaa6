#include "platform/letters.hpp"

#include "platform/log.hpp"

#include <algorithm>
#include <filesystem>
#include <stdexcept>

namespace {
// The first that is there
constexpr const char* files[] = {
    "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc",
    "/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc",
    "/usr/share/fonts/noto-cjk/NotoSansCJK-Regular.ttc",
    "/usr/share/fonts/google-noto-cjk/NotoSansCJK-Regular.ttc",
    "/usr/share/fonts/truetype/wqy/wqy-zenhei.ttc",
    "/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf",
    "/system/fonts/NotoSansCJK-Regular.ttc",
};
constexpr int smallest = 15;                            // that can still be read

const char* find() {
    for (auto* file : files)
        if (std::filesystem::exists(file)) return file;
    LogError("no font with Chinese letters, so the picture has no words: install fonts-wqy-microhei");
    return nullptr;
}

bool continues(const std::string& text, size_t at) { return at < text.size() && (text[at] & 0xC0) == 0x80; }
size_t after(const std::string& text, size_t at) {      // the next character
    do ++at;
    while (continues(text, at));
    return at;
}

// A line may end behind a blank or between Chinese characters, but none begins with a comma.
bool breaks(const std::string& text, size_t before, size_t at) {
    static const std::string closing = "，。！？、；：）】」』”…,.!?;:)]";
    auto chinese = [&](size_t i) { return static_cast<unsigned char>(text[i]) >= 0xE2; };
    if (text[before] == ' ') return true;
    return (chinese(before) || chinese(at)) && closing.find(text.substr(at, after(text, at) - at)) == closing.npos;
}
}

Letters::Letters(int quality) : quality(quality) {
    if (TTF_Init()) throw std::runtime_error(TTF_GetError());
}

Letters::~Letters() {
    for (auto& [line, surface] : drawn) SDL_FreeSurface(surface);
    for (auto& [size, font] : fonts) TTF_CloseFont(font);
    TTF_Quit();
}

TTF_Font* Letters::font(int size) {
    static const char* file = find();
    static constexpr int hinting[] = {TTF_HINTING_LIGHT_SUBPIXEL, TTF_HINTING_LIGHT, TTF_HINTING_MONO};
    if (!file || size < 1) return nullptr;
    auto [known, fresh] = fonts.try_emplace(size, nullptr);
    if (fresh && (known->second = TTF_OpenFont(file, size))) TTF_SetFontHinting(known->second, hinting[std::clamp(quality, 1, 3) - 1]);
    return known->second;
}

const Letters::Fitted& Letters::fit(const std::string& text, int width, int height, int largest) {
    std::string key = text;
    for (int number : {width, height, largest}) key += '\n' + std::to_string(number);
    auto [known, fresh] = fitted.try_emplace(key);
    if (fresh) known->second = measure(text, width, height, largest);
    return known->second;
}

// In as few lines as leave it larger than one more would. What doesn't fit at all is cut.
Letters::Fitted Letters::measure(const std::string& text, int width, int height, int largest) {
    for (int most = 1;; ++most) {
        int size = std::min(largest, height * 4 / 5 / most), next = std::max(smallest - 1, height * 4 / 5 / (most + 1));
        if (text.empty() || !font(size)) return {};
        for (int fits = size; fits == size || fits > next; fits -= std::max(2, size / 8))
            if (auto lines = wrap(text, fits, width, size_t(most) + 1); int(lines.size()) <= most) return {fits, lines};
        if (next >= smallest) continue;
        auto lines = wrap(text, size, width, size_t(most));
        auto& [begin, end, cut] = lines.back();
        for (cut = true; end > begin && this->width(text.substr(begin, end - begin) + "…", size) > width;)
            for (--end; end > begin && continues(text, end);) --end;
        return {size, lines};
    }
}

std::vector<Letters::Line> Letters::wrap(const std::string& text, int size, int width, size_t most) {
    std::vector<Line> lines;
    for (size_t begin = 0; begin < text.size() && lines.size() < most;) {
        size_t paragraph = std::min(text.find('\n', begin), text.size()), end = begin, good = begin;
        int wide = 0, fits = 0;
        TTF_MeasureUTF8(font(size), text.substr(begin, std::min<size_t>(paragraph - begin, 1000)).c_str(), width, &wide, &fits);
        for (size_t before = begin; fits-- > 0 && end < paragraph; before = end) {
            end = after(text, end);
            if (end < paragraph && breaks(text, before, end)) good = end;
        }
        if (end < paragraph) end = good > begin ? good : std::max(end, after(text, begin));
        lines.push_back({begin, end});
        begin = end + (end == paragraph);
    }
    return lines;
}

int Letters::width(const std::string& line, int size) {
    int width = 0;
    if (auto* letters = font(size)) TTF_SizeUTF8(letters, line.c_str(), &width, nullptr);
    return width;
}

SDL_Surface* Letters::draw(const std::string& line, int size, Colour colour) {
    if (!font(size)) return nullptr;
    std::string key = line + char(size) + char(size >> 8) + char(colour.red) + char(colour.green) + char(colour.blue);
    auto [known, fresh] = drawn.try_emplace(key, nullptr);
    SDL_Color ink{colour.red, colour.green, colour.blue, 255};
    if (fresh) known->second = (quality == 3 ? TTF_RenderUTF8_Solid : TTF_RenderUTF8_Blended)(font(size), line.c_str(), ink);
    return known->second;
}
