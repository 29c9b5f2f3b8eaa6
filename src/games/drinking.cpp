// The restaurant's drinking game: numbers called against each other, from the left and from the right.
#include "games/drinking.hpp"

#include "common/gain.hpp"
#include "common/hours.hpp"
#include "common/unasked.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "core/prefs.hpp"
#include "core/tell.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "games/game_won.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "ui/dialogs.hpp"
#include "world/world.hpp"

#include <algorithm>

Drinking WhoDrinks(const Calls& mine, const Calls& theirs) {
    auto beats = [](int one, int other) { return one - other == 1 || one - other == -9; };
    for (int pair = 0; pair < 5; ++pair) {
        if (beats(mine[pair], theirs[pair])) return {1, pair + 1};
        if (beats(theirs[pair], mine[pair])) return {-1, pair + 1};
    }
    return {0, 5};
}

namespace {
enum Mode { forFun, forSalve, inTheEvening };
constexpr int salve = 11001, closed = 143;              // closed: a phrase
bool isOpen() { return IsOpen(Hours::drinking); }

struct DrinkingGame {
    static constexpr int id = 3103;
    struct Request {
        i32 mode;
        std::array<u8, 5> calls;
        static constexpr Keys keys{"ActivityId", "Num0", "Num1", "Num2", "Num3", "Num4"};
        void wire(auto& io) {
            io(mode);
            for (u8& call : calls) io(call);
        }
    };
    struct Reply {
        std::string bet;                                // the stack it was taken from; empty: none
        i32 betFree, betBound;
        std::array<i32, 5> calls;
        i32 coins, item, count;
        std::string stack;
        i32 free, bound;
        void wire(auto& io) {
            io(bet, betFree, betBound);
            for (i32& call : calls) io(call);
            io(coins, item, count, stack, free, bound);
        }
    };
};

Text gains(const DrinkingGame::Reply& paid) {
    Text words;
    if (paid.coins > 0) words += Text{"获得{0}仙币", "You get {0} Immortal Coin{s}"}(paid.coins);
    if (paid.item) words += (words.empty() ? Text() : Text{"，", ", "}) + Text{"获得{0}个{1}", "You get {0} {1}{s}"}(paid.count, items[paid.item].name);
    return words;
}
void book(const DrinkingGame::Reply& paid) {            // whether or not the player has stayed for the end
    std::vector<HomeBagInfoItem> stacks;
    if (!paid.bet.empty()) stacks.push_back({paid.bet, 0, paid.betFree, paid.betBound});
    if (paid.item) stacks.push_back({paid.stack, paid.item, paid.free, paid.bound});
    home<Bag>().SetBagItemNum(stacks);
    if (Text words = gains(paid); !words.empty()) AddSystemChat(words);
}

// Voices

enum Side { left = -90, right = 90 };
Sound from(Side side, double delay = 0) { return {.voice = true, .at = onward(home().at, home().heading + float(side), 1), .delay = delay}; }
std::string clip(int number) { return "Voice/Wine/" + std::to_string(number); }
std::string calling(int speaker, int number) {          // each number has several calls
    constexpr int first[] = {1, 4, 8, 12, 15, 18, 20, 23, 26, 31, 35};
    int from = first[number - 1];
    return clip(speaker + from + Any(first[number] - from));
}

// Gives true if somebody has cut it short.
RoutineFor<bool> call(Calls mine, Calls theirs, Drinking end) {
    constexpr int innkeeper = 9100, man = 9200, woman = 9300, opening = 4;
    Undisturbed quiet{Saying::chat};
    int player = home().myRole % 2 ? man : woman;
    double his = PlayAudio(clip(innkeeper + opening), from(left)).length() + 0.3;
    double own = PlayAudio(clip(player + opening), from(right)).length() + 0.3;
    for (int pair = 0; pair < end.pairs; ++pair, his = own = 0.5) {
        PlayAudio(calling(innkeeper, theirs[pair]), from(left, his));
        if (co_await PlayAudio(calling(player, mine[pair]), from(right, own))) co_return true;
    }
    int result = end.winner > 0 ? 9002 + Any(3) : end.winner < 0 ? 9005 + Any(3) : 9009 + Any(2);
    co_return co_await PlayAudio(clip(result), from(left, end.winner ? 3 : 2));
}

// A game

Routine checkIn(Mode mode) {                            // before each of the five numbers
    if (mode == inTheEvening && !isOpen()) co_await Refuse(phrases[closed].text);
    if (mode == forSalve && !home<Bag>().GetBagItemNum(salve)) co_await Refuse(Text{"你没有{0}", "You don't have any {0}{s}"}(items[salve].name));
}

RoutineFor<Calls> choose(Mode mode) {
    static const Text words[] = {{"客官请选择第一个数字吧。", "Your first number, guest?"}, {"客官请选择第二个数字吧。", "And the second?"},
        {"客官请选择第三个数字吧。", "The third?"}, {"客官请选择第四个数字吧。", "The fourth?"}, {"客官请选择第五个数字吧。", "And the last?"}};
    std::vector<Option> numbers;
    for (int number = 1; number <= 10; ++number) numbers.push_back({std::to_string(number)});
    Calls calls{};
    for (int i = 0; i < 5; ++i) {
        co_await checkIn(mode);
        calls[i] = 1 + co_await CreateDialog({words[i], numbers});
    }
    co_return calls;
}

RoutineFor<DrinkingGame::Reply> answer(Mode mode, Calls mine) {
    DrinkingGame::Reply reply{};
    for (i32& call : reply.calls) call = 1 + Any(10);
    if (mode == forFun) co_return reply;
    DrinkingGame::Request asked{mode, {}};
    std::ranges::copy(mine, asked.calls.begin());
    co_return co_await net().ask<DrinkingGame>(asked, [win = Booking()](DrinkingGame::Reply paid) {
        win(Currency::coins, paid.coins);
        for (i32& call : paid.calls) call = std::clamp(call, 1, 10);
        book(paid);
        return paid;
    });
}

Text listed(const Calls& calls, int pairs) {
    Text all;
    for (int i = 0; i < pairs; ++i) all += (i ? Text{"，", ", "} : Text()) + Text(std::to_string(calls[i]));
    return all;
}

Routine drink(Mode mode) {                              // until the player wants another mode
    for (;;) {
        Calls mine = co_await choose(mode);
        auto paid = co_await answer(mode, mine);
        auto end = WhoDrinks(mine, paid.calls);
        bool hasLeft = Late::is || (!prefs().SkipWineVoice && co_await call(mine, paid.calls, end));         // for something else, or for a new talk with him

        Text words = Text{"你选择的是{0}，我选择的是{1}，", "You chose {0}, I chose {1}. "}(listed(mine, end.pairs), listed(paid.calls, end.pairs));
        words += end.winner > 0 ? Text{"你赢了。", "You win."} : end.winner < 0 ? Text{"你输了。", "You lost."} : Text{"五轮过后，平局。", "Five rounds, and nobody won."};
        bool isForNothing = IsPracticeWorld() && mode != forFun && gains(paid).empty() && (end.winner > 0 || (end.winner < 0 && mode == forSalve));
        Text prize = isForNothing ? Text{"今天有彩头的十局都玩过了，这局只算喝酒。", "Today's ten rounds for a prize are over. This one was for the wine alone."} : gains(paid);
        if (!prize.empty()) words += Text{"", " "} + prize;
        if (hasLeft) {
            Msg(words, {.isGain = true});
            co_await never();
        }
        if (co_await CreateDialog({words, {{{"再来一局", "One more game"}}, {{"返回选择模式", "Choose another game"}}}})) co_return;
    }
}

Routine chooseMode() {
    for (;;) {
        int mode = co_await CreateDialog({Text{
            "1.娱乐模式：不会消耗什么，也不会获得什么，纯娱乐练习；2.道具模式：每次分出胜负需要消耗1个金创药，胜可随机得到800到1200的仙币，败也可随机获得400到600的仙币，平局不消耗金创药，也不会获得仙币；3.限时活动：{0}开放，在活动开放时间内，玩家可参与该模式活动，每个玩家每天可参与10次，胜利后可随机获得2000到3000仙币，还有概率获得道具奖励",
            "1. For fun: nothing lost, nothing won. 2. For coins: whoever wins a round takes 800 to 1200 Immortal Coins, whoever loses 400 to 600, and you pay 1 Healing Salve. A draw costs and brings nothing. 3. At set hours, {0}, ten rounds a day: 2000 to 3000 Immortal Coins for a win, and sometimes an item."}(HoursOf(Hours::drinking)),
            {{{"行酒令(娱乐模式)", "Drinking game for fun"}}, {{"行酒令(道具模式)", "Drinking game for coins"}}, {{"行酒令(限时活动)", "Drinking game of the evening"}}}});
        co_await drink(Mode(mode));
    }
}

Routine OnWineGame() {
    const Text greeting{"少侠可是酒兴正浓？看您喝得红光满面，印堂发亮，怕不是运势正隆？不如来行两局酒令耍耍，免得浪费了这大好运气。",
        "In the mood for a drink? Your face is glowing, your forehead shines: luck must be on your side today. Let's play a round or two, so that it isn't wasted."};
    co_await TurnToAsk();                               // his recording talks into nothing
    for (;;) {
        StopAllAudio();                                 // also what is still called
        auto& skips = prefs().SkipWineVoice;
        int chosen;
        {
            OwnSound host("Voice/Wine/xingjiulingbiaoti", {.voice = true});
            bool isHeard = IsHeard(*host);
            chosen = co_await CreateDialog({.words = greeting,
                .options = {{{"行酒令", "Drinking game"}}, {{"查看规则", "View rules"}}, {skips ? Text{"恢复语音", "Hear all he says"} : Text{"跳过语音", "Don't hear all he says"}}},
                .spoken = !isHeard});
        }
        if (chosen == 0) co_return co_await chooseMode();
        if (chosen == 2) skips = !skips;
        else co_await CreateDialog({{"我们同时从1-10数字中各选择1个，谁选的数字比对方数字大1，谁就赢。同时数字1可以赢数字10。",
            "We each choose five numbers from 1 to 10 and compare them one by one. Whoever is exactly one higher wins, and 1 beats 10."}, {{{"我知道了", "I see"}}}});
    }
}

void sayFarewell() {
    constexpr int farewell = 9008;
    StopAudio(farewell);
    PlayAudio(clip(farewell), {.voice = true, .id = farewell});
}

// The practice world drinks along.

DrinkingGame::Reply host(const DrinkingGame::Request& asked, Role& role) {
    constexpr int noteOfTheStone = 13391, notes = 5;
    if (std::ranges::any_of(asked.calls, [](int call) { return call < 1 || call > 10; })) throw Refusal{{"只能选1到10", "Choose from 1 to 10"}};
    if (asked.mode != forSalve && asked.mode != inTheEvening) throw Refusal{{"娱乐模式没有彩头", "There is no prize in a game for fun"}};
    if (asked.mode == inTheEvening && !isOpen()) throw Refusal{phrases[closed].text};
    auto& bag = role.get<Bag>();
    if (asked.mode == forSalve && !bag.GetBagItemNum(salve)) throw Refusal{Text{"你没有{0}", "You don't have any {0}{s}"}(items[salve].name)};

    DrinkingGame::Reply reply{};
    Calls mine;
    std::ranges::copy(asked.calls, mine.begin());
    for (i32& call : reply.calls) call = 1 + Any(10);
    int winner = WhoDrinks(mine, reply.calls).winner;
    if (!winner || !CountRound(role)) return reply;
    if (asked.mode == forSalve) {
        auto left = bag.Spend(salve, 1).front();
        reply.bet = left.ItemUUID, reply.betFree = left.ItemNum, reply.betBound = left.ItemLimitNum;
        reply.coins = winner > 0 ? 800 + Any(401) : 400 + Any(201);
    } else if (winner > 0) {
        reply.coins = 2000 + Any(1001);
        if (!Any(3)) {
            auto won = bag.Give(noteOfTheStone + Any(notes), 1);
            reply.item = won.ItemID, reply.count = 1, reply.stack = won.ItemUUID, reply.free = won.ItemNum, reply.bound = won.ItemLimitNum;
        }
    }
    Gain(role, Currency::coins, reply.coins);
    return reply;
}
}

void drinkingGame(Feature& f) {
    f.door("TalkNpc92", [](auto&) { world().routines.start(OnWineGame()); });
    f.door("LeaveNpc92", [](auto&) { sayFarewell(); });
    f.practice<DrinkingGame>(host);
}
