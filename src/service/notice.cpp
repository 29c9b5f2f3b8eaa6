#include "core/speech.hpp"
#include "core/spoken.hpp"
#include "game/feature.hpp"

// What the makers have to tell: the latest notice and earlier ones, each a text file.
namespace {
const std::string folder = "driftmoor/Win/";
const Text failed{"获取公告失败", "The notices didn't come"};

bool isText(const Page& page) { return page && page.type != "text/html"; }         // where one has to sign in to a network first
std::string written(const Page& page) {
    constexpr std::string_view mark = "\xEF\xBB\xBF";      // that some editors write in front
    return page.text.substr(page.text.starts_with(mark) ? mark.size() : 0);
}

class GongGaoLayer : public GameBase {
public:
    GongGaoLayer() {
        add({"最新公告", "Latest notice"}, "notice");
        run(GetHistory());
    }

private:
    struct Line {
        int number;
        std::string words;
    };
    using Lines = std::shared_ptr<std::vector<Line>>;

    void add(const Text& title, const std::string& file) {
        auto lines = std::make_shared<std::vector<Line>>();
        auto again = [](auto& line) { PlayTextSound(line.words); };
        elements.Plain(title)
            .Before([=] { return GetNotice(file, lines); })
            .List("", [lines]() -> auto& { return *lines; }, &Line::number, &Line::words, again);
    }

    Routine GetHistory() {
        auto page = co_await http().get("notices", folder + "history.txt");
        if (!isText(page)) co_return Msg(failed);
        for (auto& name : split(written(page), "\r\n"))
            if (!name.empty()) add(name, name);
    }

    static Routine GetNotice(std::string file, Lines lines) {
        auto page = co_await http().get("notices", folder + escaped(file) + ".txt");
        if (!isText(page)) co_await Refuse(failed);
        std::string text = written(page), star = "★";   // between the Chinese and the English text
        if (size_t last = text.rfind(star); last != text.npos) {
            std::string zh = text.substr(0, text.find(star)), en = text.substr(last + star.size());
            bool isOther = trimmed(Text::english ? en : zh).empty();       // written in one language only
            text = Text::english != isOther ? en : zh;
        }
        lines->clear();
        for (auto& line : split(text, "\r\n"))
            if (!trimmed(line).empty()) lines->push_back({int(lines->size()), GetRichTextString(line)});
        if (lines->empty()) co_await Refuse(failed);
    }
};

const Text latest{
    "欢迎来到练习世界。\n这里只有你一个人，其他角色都由电脑扮演。\n随便试试，什么都不会弄坏。\n登录界面和设置里都有“帮助”，它会教你怎么操作。\n★",
    "Welcome to the practice world.\nYou are alone here; everybody else is played by the computer.\nTry whatever you like, nothing can break.\n"
    "Help, on the login screen and in the settings, teaches how all this is done."};
const Text earlierTitle{"练习世界的由来", "About the practice world"};
const Text earlier{"每个人都需要一个可以放心犯错的地方。\n所以游戏里带着一个小小的世界，不用连接服务器。\n★",
    "Everybody needs a place to make mistakes in peace.\nSo the game brings a small world along, which needs no server."};
}

void notices(Feature& f) {
    f.screen<GongGaoLayer>("Notice");
    f.page(folder + "history.txt", [](auto&) { return earlierTitle.str(); });
    f.page(folder + "notice.txt", [](auto&) { return latest.zh + latest.en; });
    for (auto& title : {earlierTitle.zh, earlierTitle.en})
        f.page(folder + escaped(title) + ".txt", [](auto&) { return earlier.zh + earlier.en; });
}
