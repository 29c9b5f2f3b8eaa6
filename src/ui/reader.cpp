#include "ui/reader.hpp"

#include "core/clock.hpp"
#include "platform/platform.hpp"
#include "ui/typing.hpp"

ScreenReader::ScreenReader() { platform().reader(false); }

void ScreenReader::tick(const Input& input) {
    double now = gameTime();
    if (input.focused) {
        away = !*input.focused;
        back = now;
    }
    bool needed = away || Typing::instance() || (back >= 0 && now < back + 1);
    if (needed == speaks && (speaks || now < next)) return;
    speaks = needed;
    platform().reader(speaks);
    next = now + (now < 4 ? 0.5 : 1200);            // it wakes up late, and then now and then
}
