// Riddles: somebody asks one, and the player types what it is.
#include "common/messages.hpp"
#include "common/unasked.hpp"
#include "core/chance.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "games/game_won.hpp"
#include "practice/role.hpp"
#include "town/inhabitants.hpp"
#include "ui/input_sure.hpp"

namespace {
struct AskRiddle {
    static constexpr int id = 2033;
    struct Reply { u8 riddle; };
};
struct SolveRiddle {
    static constexpr int id = 2033;
    struct Request { std::string answer; };
};

struct Asked { int id; Text words; };
Table<Asked> riddles{"Riddle", {"ID", "Question"}};

Routine guess(int riddle) {
    co_await AfterTyping();
    std::string answer = co_await CreateInputSure({riddles[riddle].words, {"谜底", "Answer"}, {.limit = 15, .mayBeEmpty = true}});
    net().tell<SolveRiddle>({answer});
}

// The examiner knows some, and what they are about can be heard

struct Solution { int riddle; std::vector<std::string> words; };
const Solution solutions[] = {
    {1, {"回声", "回音", "echo"}}, {2, {"名字", "姓名", "name"}}, {3, {"风", "wind"}}, {4, {"沉默", "安静", "寂静", "silence"}},
    {5, {"脚印", "脚步", "足迹", "footsteps", "steps", "footprints"}}, {6, {"雨", "rain"}}, {7, {"钟", "大钟", "bell"}}, {8, {"井", "水井", "well"}},
    {9, {"河", "江", "河流", "江河", "river"}}, {10, {"明天", "tomorrow"}}, {11, {"秘密", "secret"}}, {12, {"鼓", "drum"}},
};
struct Riddled { int riddle = 0; };

void ask(Role& role) {
    int& open = role.get<Riddled>().riddle;
    if (!open) open = solutions[size_t(Any(int(std::size(solutions))))].riddle;
    role.tell<AskRiddle>({u8(open)});
}
void hear(const SolveRiddle::Request& solved, Role& role) {
    int& open = role.get<Riddled>().riddle;
    auto known = std::ranges::find(solutions, open, &Solution::riddle);
    if (known == std::end(solutions)) return;
    std::string said = lower(trimmed(solved.answer));
    for (std::string before : {"is it ", "it is ", "it's ", "是", "a ", "an ", "the ", "my ", "your "})
        if (said.starts_with(before)) said = said.substr(before.size());
    for (std::string after : {"？", "！", "。", "?", "!", ".", "吗", "吧"})
        if (said.ends_with(after)) said.resize(said.size() - after.size());
    bool isRight = std::ranges::count(known->words, said);
    role.tell<PlaySound>({isRight ? "Sound/Game/dadui" : "Sound/Game/dacuo"});
    if (!isRight)
        return AskInTown(role, examiner, {"不是。再听一遍，谜底就在里面。", "No. Listen once more, it is all in there."}, {{{"再听一遍", "Hear it again"}, ask}});
    AskInTown(role, examiner, {"对了！耳朵好的人，猜谜不用眼睛。", "Right! Good ears need no eyes for riddles."}, {{{"再猜一个", "Another one"}, ask}});
    constexpr int count = int(std::size(solutions));
    open = solutions[(known - solutions + 1 + Any(count - 1)) % count].riddle;      // never the same again
    PayForGame(role);
}
}

void riddle(Feature& f) {
    f.on<AskRiddle>([](auto& asked) { afterBattle([id = asked.riddle] { game().routines.start(guess(id)); }); });
    f.offer(examiner, {"猜一个谜", "Guess a riddle"}, ask, 20);
    f.practice<SolveRiddle>(hear);
}
