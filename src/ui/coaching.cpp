#include "ui/coaching.hpp"

#include "ui/fingers.hpp"

namespace {
const char* const said[][2] = {                         // of keys, of fingers
    {"按左右光标", "左右滑"}, {"按上光标", "向上滑"}, {"按下光标", "向下滑"},
    {"press Up cursor", "swipe up"}, {"press up", "swipe up"}, {"press Up", "swipe up"}, {"Press up", "Swipe up"}, {"Press Up", "Swipe up"},
    {"press down", "swipe down"}, {"Press down", "Swipe down"}, {"Go left or right", "Swipe left or right"}, {"Go right", "Swipe right"},
};
}

Text Coached(Text words) {
    if (!Fingers::instance().areUsed) return words;
    for (auto& [keys, fingers] : said) {
        replaceAll(words.zh, keys, fingers);
        replaceAll(words.en, keys, fingers);
    }
    return words;
}
