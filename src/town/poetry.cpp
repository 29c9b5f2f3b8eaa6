// The poetry contest: the examiner says a line, and once a day one knows the next.
#include "common/messages.hpp"
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "practice/limits.hpp"
#include "town/inhabitants.hpp"

namespace {
struct PoetryReward {
    static constexpr int id = 3102;
    struct Reply { i32 item, free, limited; };
};

constexpr int prize = 12302, lowestLevel = 20;

struct Verse { Text line, next; };
const Verse verses[] = {
    {{"床前明月光", "Moonlight lies before my bed"}, {"疑是地上霜", "I take it for frost on the ground"}},
    {{"举头望明月", "I raise my head to the bright moon"}, {"低头思故乡", "I lower it, and think of home"}},
    {{"春眠不觉晓", "In spring one sleeps past dawn"}, {"处处闻啼鸟", "Everywhere birds are singing"}},
    {{"夜来风雨声", "Wind and rain were heard all night"}, {"花落知多少", "Who knows how many petals fell"}},
    {{"白日依山尽", "The sun goes down behind the hills"}, {"黄河入海流", "The Yellow River flows to the sea"}},
    {{"欲穷千里目", "To see a thousand miles farther"}, {"更上一层楼", "Climb one more flight of stairs"}},
    {{"野火烧不尽", "Wildfire never burns it all"}, {"春风吹又生", "The spring wind brings it back to life"}},
};
constexpr int count = int(std::size(verses));

void right(Role& role) {
    auto stack = role.get<Bag>().Give(prize, 1);
    role.tell<PlaySound>({"Sound/Game/dadui"});
    role.tell<PoetryReward>({prize, stack.ItemNum, stack.ItemLimitNum});
}
auto wrong(const Text& next) {
    return [next](Role& role) {
        role.tell<PlaySound>({"Sound/Game/dacuo"});
        AskInTown(role, examiner, Text{"差了一点，是“{0}”。明天再来，诗不会跑。", "Not quite: “{0}.” Come again tomorrow. Poems don't run away."}(next));
    };
}

void ask(Role& role) {
    int& asked = role.get<Limits>().today("poetry contest");
    if (asked) return AskInTown(role, examiner, {"今天的诗词大会结束了，明天再来。", "That was today's contest. Come again tomorrow."});
    asked = 1;
    int verse = Any(count), place = Any(3);
    std::vector<Choice> choices;
    for (int i = 0; i < 3; ++i) {
        int other = (verse + 1 + i + Any(2)) % count;
        while (other == verse || std::ranges::count(choices, verses[other].next.zh, [](auto& choice) { return choice.words.zh; })) other = (other + 1) % count;
        choices.push_back(i == place ? Choice{verses[verse].next, right} : Choice{verses[other].next, wrong(verses[verse].next)});
    }
    AskInTown(role, examiner, Text{"{0}，下一句是什么？", "“{0}.” Which line comes next?"}(verses[verse].line), std::move(choices));
}
}

void poetryContest(Feature& f) {
    f.on<PoetryReward>([](auto& won) {
        home<Bag>().SetBagItemNum({{std::to_string(won.item), won.item, won.free, won.limited}});
        Msg(Text{"诗词大会获得奖励：{0}一个", "You got 1 {0}"}(items[won.item].name), {.isGain = true});
    });
    f.offer(examiner, {"诗词大会", "Poetry contest"}, ask, lowestLevel);
}
