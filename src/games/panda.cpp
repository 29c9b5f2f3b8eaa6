// Pandas that become one: a board heard column by column, pushed with the upper half of the screen or with W, S, A and D.
#include "games/panda.hpp"

#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "core/prefs.hpp"
#include "game/feature.hpp"
#include "games/game_won.hpp"
#include "games/match.hpp"
#include "ui/dialogs.hpp"
#include "ui/fingers.hpp"

namespace {
int cell(PandaBoard::Side side, int line, int step) {   // the steps of a line begin where the pandas are pushed to
    switch (side) {
        case PandaBoard::left: return line * 3 + step;
        case PandaBoard::right: return line * 3 + 2 - step;
        case PandaBoard::down: return step * 3 + line;
        default: return (2 - step) * 3 + line;
    }
}
}

PandaBoard::Push PandaBoard::push(Side side) {
    Push push;
    for (int line = 0; line < 3; ++line) {
        std::vector<int> row;
        for (int step = 0; step < 3; ++step) {
            int stars = cells[cell(side, line, step)];
            if (!stars) continue;
            push.moved |= int(row.size()) < step;
            row.push_back(stars);
        }
        for (size_t i = 0; i + 1 < row.size(); ++i) {
            if (row[i] != row[i + 1]) continue;
            push.merged.push_back(++row[i]);
            row.erase(row.begin() + long(i) + 1);
        }
        row.resize(3);
        for (int step = 0; step < 3; ++step) cells[cell(side, line, step)] = row[step];
    }
    push.moved |= !push.merged.empty();
    return push;
}

std::vector<int> PandaBoard::empty() const {
    std::vector<int> all;
    for (int i = 0; i < 9; ++i)
        if (!cells[i]) all.push_back(i);
    return all;
}

bool PandaBoard::isStuck() const {
    if (!empty().empty()) return false;
    for (int i = 0; i < 9; ++i)
        if ((i % 3 < 2 && cells[i] == cells[i + 1]) || (i < 6 && cells[i] == cells[i + 3])) return false;
    return true;
}

namespace {
constexpr int won = 6;                                  // stars that the server hears of

class PandaLayer : public GameBase {
public:
    PandaLayer() : GameBase(2) {
        whileOpen<Undisturbed>();
        for (int child = 0; child < 9; ++child) elements.Plain([this, child] { return column(child % 3); }, [this, child] { press(child); }).Seen([this, child] { return seen(child); });
        elements.Columns(3).current = 3;
        headline = {"熊猫进化论", "Panda Evolution"};
        operations[FingerLeft] = [this] { listen(-1); };
        operations[FingerRight] = [this] { listen(+1); };
        operations[FingerUp] = [this] { PlayTextSound(Text{"当前最高星级{0}", "Your best so far: {0} star{s}"}(maxStar)); };
        operations[Back] = [this] { run(OnQuit()); };
        struct { GestureOperation swipe; const char* key; PandaBoard::Side side; } pushes[] = {
            {FingerLeftII, "A", PandaBoard::left}, {FingerRightII, "D", PandaBoard::right}, {FingerDownII, "S", PandaBoard::down}, {FingerUpII, "W", PandaBoard::up}};
        for (auto& [swipe, key, side] : pushes) operations[swipe] = keys[key] = [this, side = side] { push(side); };
        come(), come();
    }
    void Init() override {
        PlayAudio(finishSound);
        PlayTextSound(Text{"熊猫进化论。两只一样的推到一起，变成更高一星的一只。推出六星就赢。", "Panda Evolution. Push two equal pandas together, and they become one with a star more. Six stars win. "} + column(curColumn));
        Pref<int> games{prefs().store, "HowPanda", 0};
        if (games.get() >= 3) return;                   // by then one knows how
        games = games.get() + 1;
        PlayQueueTextSound(Fingers::instance().areUsed ? Text{"下半屏左右滑听每一列，上半屏滑动推熊猫", "Swipe left or right on the lower half to listen to a column, and on the upper half to push"}
                                                       : Text{"左右光标听每一列，W、S、A、D推熊猫", "Left and right listen to a column, W, S, A and D push"});
    }

private:
    PandaBoard board;
    int maxStar = 1, curColumn = 0;

    // The squares in the middle of each side push towards it when they are pressed.
    struct Edge { int child; PandaBoard::Side side; const char* arrow; };
    static constexpr Edge edges[] = {{1, PandaBoard::up, "↑ "}, {3, PandaBoard::left, "← "}, {5, PandaBoard::right, "→ "}, {7, PandaBoard::down, "↓ "}};
    void press(int child) {
        curColumn = child % 3;
        if (auto edge = std::ranges::find(edges, child, &Edge::child); edge != std::end(edges)) push(edge->side);
    }
    Text seen(int child) const {
        auto edge = std::ranges::find(edges, child, &Edge::child);
        int stars = board.at(child % 3, 2 - child / 3);
        return (edge == std::end(edges) ? "" : edge->arrow) + (stars ? std::to_string(stars) : "·");
    }
    Text column(int curColumn) const {
        static const Text names[] = {{"左", "Left"}, {"中", "Middle"}, {"右", "Right"}};
        Text said = names[curColumn];
        for (int row = 2; row >= 0; --row) {
            int stars = board.at(curColumn, row);
            said += Text{"，", ", "} + (stars ? Text(std::to_string(stars)) : Text{"空", "Empty"});
        }
        return said;
    }
    void listen(int by) {
        curColumn = std::clamp(curColumn + by, 0, 2);
        elements.current = 3 + curColumn;
        PlayTextSound(column(curColumn));
    }

    void come() {                                       // somebody new, where there is room
        auto room = board.empty();
        board.cells[size_t(room[size_t(Any(int(room.size())))])] = maxStar > 1 ? 1 + Any(2) : 1;
    }
    bool isRecord(int stars) {
        if (stars <= maxStar) return false;
        maxStar = stars;
        PlayAudio("Sound/Game/fubenjiangli");
        if (stars == won) net().tell<PandaWon>();
        return true;
    }
    void push(PandaBoard::Side side) {
        auto [moved, merged] = board.push(side);
        if (!moved) return void(PlayAudio("Sound/System/edge"));
        bool isPlain = false;
        for (int stars : merged) isPlain |= !isRecord(stars);
        if (isPlain) PlayAudio("Sound/Game/jinhua");
        PlayAudio(side == PandaBoard::left || side == PandaBoard::down ? "Sound/System/left_select" : "Sound/System/right_select");
        come();
        if (board.isStuck()) Msg(Text{"游戏结束，最高星级{0}", "It's over. Your best: {0} star{s}"}(maxStar));
    }

    Routine OnQuit() {
        co_await CreateMakeSure({"你确定要退出熊猫进化论吗？", "Give up this game of Panda Evolution?"});
        leave();
    }
};
}

void panda(Feature& f) {
    f.screen<PandaLayer>("Panda");
    f.offer(oldPlayer, {"玩熊猫进化论", "Play Panda Evolution"}, "Panda");
}
