#include "ui/coaching.hpp"

#include "ui/fingers.hpp"

namespace {
const struct {
    const char *keys, *fingers, *mouse;
} said[] = {
    {"按左右光标", "左右滑", "用鼠标"}, {"按上光标", "向上滑", "点它"}, {"按下光标", "向下滑", "点最上面一行"},
    {"press Up cursor", "swipe up", "click it"}, {"press up", "swipe up", "click it"}, {"press Up", "swipe up", "click it"},
    {"Press Up on", "Swipe up on", "Click"}, {"Press up", "Swipe up", "Click it"}, {"Press Up", "Swipe up", "Click it"},
    {"press down", "swipe down", "click the line at the top"}, {"Press down", "Swipe down", "Click the line at the top"},
    {"Go left or right", "Swipe left or right", "Go with the mouse"}, {"Go right", "Swipe right", "Go with the mouse"},
};
}

Text Coached(Text words) {
    auto& player = Fingers::instance();
    if (!player.areUsed && !player.isMouse) return words;
    for (auto& [keys, fingers, mouse] : said) {
        replaceAll(words.zh, keys, player.isMouse ? mouse : fingers);
        replaceAll(words.en, keys, player.isMouse ? mouse : fingers);
    }
    return words;
}
