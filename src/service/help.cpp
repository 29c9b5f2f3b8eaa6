#include "core/speech.hpp"
#include "core/spoken.hpp"
#include "data/table.hpp"
#include "game/feature.hpp"

// The help: pages in a tree, as the table GameHelp has them. One hears a whole page at once, then its lines one by one.
namespace {
struct Page {
    int id, above, type;
    Text title, content;                                // "0" where it only holds other pages
};
Table<Page> pages{"GameHelp", {"id", "LastId", "Type", "Title", "Content"}};

class HelpLayer : public GameBase {
public:
    HelpLayer() { add(elements, 0); }

private:
    void add(ScreenElement& above, int id) {
        for (auto& page : pages.all()) {
            if (page.above != id || (page.type != 0 && page.type != 2 && page.type != 3)) continue;
            auto& element = above.Plain(page.title);
            if (page.content.zh == "0") add(element, page.id);
            else write(element, page.content);
        }
    }
    void write(ScreenElement& page, const Text& content) {
        std::string whole;
        for (auto& line : split(content.str(), "\n")) {
            if (line.empty()) continue;
            std::string said = GetRichTextString(line);
            page.Plain(said);
            whole += (whole.empty() ? "" : "\n") + said;
        }
        page.press = [this, &page, whole] {
            page.current = -1;                          // right leads to the first line
            focus.JumpToLayer(page, -1, false);
            PlayTextSound(whole);
        };
    }
};
}

void help(Feature& f) { f.screen<HelpLayer>("Help"); }
