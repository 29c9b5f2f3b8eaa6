// The practice world's dungeons. Each is a row of encounters, one after the other; whoever stands at the entrance lets one out again.
#include "battle/practice_battle.hpp"
#include "common/daily.hpp"
#include "common/reward.hpp"
#include "core/chance.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "practice/limits.hpp"
#include "quests/dungeon.hpp"
#include "town/story.hpp"
#include "world/npcs.hpp"
#include "world/talks.hpp"

#include <algorithm>

namespace {
struct Encounter {
    int npc;
    Place at;
    Text words, answer;                                 // what one hears there, and says
    int sound = 0;                                      // a row of QuestionSound, whose question follows
    Text question = {}, right = {}, wrong = {}, alsoWrong = {};
    Opponents opponents = {};
    Text after = {};                                    // once it is passed
};
struct Cave {
    int dungeon, reward, minutes;
    std::vector<Encounter> way;
    int surprise = 0;                                   // a thing, in so many of a hundred times
    int chance = 0;
};

const Cave caves[] = {
    {1, 30301, 14, {
        {1, {20, 28}, {"坐下，别说话。今晚台上有三个声音，告诉我哪个不该来。", "Sit, and say nothing. There are three sounds up here tonight. Tell me which doesn't belong."}, {"我听着", "I'm listening"},
            1, {"你听见了什么？", "What did you hear?"}, {"一只猫头鹰", "An owl"}, {"一只鹤", "A crane"}, {"一只大雁", "A goose"}, {}, {"猫头鹰从不上台。有人惊了它。过桥，去东边的台角听听。", "Owls never come up here. Somebody scared it. Cross the bridges, and listen in the eastern corner."}},
        {2, {92, 56}, {"脚步停了。有人屏着气，离你只有一步。", "The steps have stopped. Somebody holds his breath, one step away from you."}, {"出手", "Strike"}, 0, {}, {}, {}, {}, {0, {7, 7}, 85}, {"跑了一个，还掉了一只鞋。西边的灯底下，有人没有跑。", "They run, and lose a shoe. Under the lamp in the west, somebody hasn't run."}},
        {4, {20, 56}, {"灯是暖的，嗡嗡地响。底下有只木箱，箱盖上有蜡。", "The lamp is warm, and hums. Below it stands a wooden chest with wax on its lid."}, {"打开箱子", "Open the chest"}},
    }, 12303, 30},
    {2, 30303, 20, {
        {11, {20, 32}, {"雾里有四个人在叫你，只有一个站在原地。闭上嘴，先听风。", "Four voices call you in the mist, and only one of them stands still. Say nothing, listen to the wind first."}, {"听风", "Listen"},
            5, {"雾里是什么在响？", "What sounds in the mist?"}, {"一台织机", "A loom"}, {"一座磨坊", "A mill"}, {"一口钟", "A bell"}, {}, {"对，有人在家里等。往北走，岔路口别停。", "Yes, somebody waits at home. Go north, and don't stop at the fork."}},
        {12, {20, 64}, {"叫你名字的声音忽然近了，嘴里有狐狸味。", "The voice that calls your name is suddenly close. It smells of fox."}, {"不理它，出手", "Pay no heed and strike"}, 0, {}, {}, {}, {}, {0, {9, 1}, 100}, {"雾薄了。前面有一只手，是暖的。", "The mist grows thin. Ahead there is a hand, and it's warm."}},
        {13, {20, 92}, {"那只手放进你掌心一样东西，圆圆的，有果香。", "The hand puts something round into yours. It smells of fruit."}, {"收下", "Take it"}},
    }, 12414, 30},
    {3, 30305, 20, {
        {21, {20, 32}, {"鼓声停了一拍。影子说：我打了一千年，没人告诉我谁赢了。", "The drum skips a beat. “A thousand years I've drummed,” says the shadow, “and nobody told me who won.”"}, {"告诉他：打完了", "Tell him it's over"}, 0, {}, {}, {}, {}, {}, {"他放下鼓槌。裂缝里还有人不信，去和他们说。", "He lays down his sticks. In the crack some still don't believe it. Go and tell them."}},
        {22, {20, 64}, {"风里全是铁锈味。两把刀同时出了鞘。", "The wind tastes of rust. Two blades leave their sheaths at once."}, {"迎战", "Fight"}, 0, {}, {}, {}, {}, {0, {6, 7, 7}, 100}, {"刀落在石头上，响了很久。北边的旗子底下有东西。", "The blades ring on the stones for a long while. Something lies under the banner in the north."}},
        {23, {20, 92}, {"旗子烂了，旗杆是空心的，摇起来会响。", "The banner is rotten, but its pole is hollow, and rattles."}, {"倒出来", "Shake it out"}},
    }, 13236, 30},
    {5, 30307, 20, {
        {31, {20, 32}, {"门上有字，摸得出来：鬼听不见人说话，只听得见人跑。", "There are words in the door, your fingers can read them: ghosts can't hear you talk, only run."}, {"慢慢进去", "Go in slowly"}, 0, {}, {}, {}, {}, {}, {"门在身后合上，没有一点声音。楼梯在北边。", "The door closes behind you without a sound. The stairs lie north."}},
        {32, {20, 64}, {"有什么在楼梯上喘气，闻着像井水。它听见你了。", "Something breathes on the stairs, and smells of well water. It has heard you."}, {"站住，出手", "Stand and strike"}, 0, {}, {}, {}, {}, {0, {4, 4, 11}, 110}, {"喘气声散了。塔顶有炉火在响。", "The breath is gone. At the top a stove is humming."}},
        {33, {20, 92}, {"炉子还热，药香很苦。炉膛里有三颗丹。", "The stove is still hot, and smells bitter. Three pills lie in the ashes."}, {"取出来", "Take them out"}},
    }},
    {7, 30309, 20, {
        {41, {20, 32}, {"一万只抽屉，一只一句话。先答我：这一只里关着什么？", "Ten thousand drawers, a sentence in each. Answer first: what is shut up in this one?"}, {"贴上耳朵", "Put an ear to it"},
            3, {"抽屉里是什么？", "What is in the drawer?"}, {"蟋蟀", "Crickets"}, {"青蛙", "Frogs"}, {"蝉", "Cicadas"}, {}, {"耳朵不错。往里走，空的那只别开。", "Good ears. Go on in, and leave the empty one shut."}},
        {42, {20, 64}, {"一只抽屉自己开了，里面什么也没有，却在笑。", "A drawer opens by itself. Nothing is in it, and it laughs."}, {"关上它", "Shut it"}, 0, {}, {}, {}, {}, {0, {9, 8}, 110}, {"笑声关在里面了。最后一只抽屉在北墙上。", "The laughter is shut in. The last drawer is in the north wall."}},
        {43, {20, 92}, {"最后一只抽屉有纸和墨的味道，写着你的名字。", "The last drawer smells of paper and ink. Your name is on it."}, {"打开", "Open it"}},
    }},
};
const Text lampGirl{"灯下坐着一个姑娘，一只鞋里有颗钉。你叫她，她不回头。箱子里是她的蜡烛。", "A girl sits under the lamp, with a nail in one shoe. You call, and she doesn't turn. The chest holds her candles."};
constexpr int terrace = 1, leave = 0x0FFF, goOn = 1, rightAnswer = 2, tryAgain = 3;

struct Delve {                                          // where a role is in it
    int dungeon = 0, step = 0;
};

const Cave* caveOf(int dungeon) {
    auto cave = std::ranges::find(caves, dungeon, &Cave::dungeon);
    return cave == std::end(caves) ? nullptr : &*cave;
}
const Text away{"离开这里", "Leave this place"};

using Options = Rows<ClickNpc::Option, u8>;
ClickNpc::Reply talk(int npc, const Text& words, Options options = {}, ClickNpc::Kind kind = ClickNpc::plain, int sound = 0) {
    return {words.str(), std::move(options), kind, u16(sound), 1, u16(npc)};
}
void say(const Role& role, int npc, const Text& words, Options options = {}) { role.tell<ClickNpc>(talk(npc, words, std::move(options))); }

}

void EnterDungeonOf(Role& role, int dungeon) {
    role.get<Delve>() = {dungeon, 0};
    role.tell<ChooseDungeon>({"practice" + std::to_string(dungeon), i16(dungeon), 30, 1});
}
namespace {
void goOut(Role& role) {
    role.get<Delve>() = {};
    role.tell<LeaveDungeon>({});
}

void people(const Role& role, const Cave& cave) {       // all that were met, and who comes next
    CreateNpc::Reply all;
    int step = role.get<Delve>().step;
    for (int i = 0; auto& encounter : cave.way) all.people.push_back({i16(encounter.npc), i32(encounter.at.x), i32(encounter.at.z), "13", u8(i++ <= step ? 1 : 2)});
    role.tell<CreateNpc>(all);
}

void pass(Role& role, const Cave& cave, const Encounter& encounter) {
    int& step = role.get<Delve>().step;
    if (++step < int(cave.way.size())) {
        role.tell<SetNpc>({{{i16(cave.way[size_t(step)].npc), SetNpc::shows}}, {}});
        return say(role, encounter.npc, encounter.after);
    }
    int& today = role.get<Limits>().today("dungeon " + std::to_string(cave.dungeon));
    bool isFirst = !today++;
    if (isFirst) Did(role, 6, cave.minutes);
    bool isTold = StoryPasses(role, cave.dungeon);
    say(role, encounter.npc, isTold ? lampGirl : Text{"风停了一下，像有人点了点头。你可以走了。", "The wind stops for a moment, as if somebody nodded. You can go."}, {{away.str(), leave}});
    GiveReward(role, isFirst ? cave.reward : cave.reward + 1, isFirst && Any(100) < cave.chance ? cave.surprise : 0);
}

// What the role meets, and answers

ClickNpc::Reply meet(const ClickNpc::Request& met, Role& role) {
    auto& [dungeon, step] = role.get<Delve>();
    auto* cave = caveOf(dungeon);
    if (!cave) return {};
    auto encounter = std::ranges::find(cave->way, met.npc, &Encounter::npc);
    if (encounter == cave->way.end()) return {};
    if (encounter - cave->way.begin() == step) return talk(met.npc, encounter->words, {{encounter->answer.str(), goOn}, {away.str(), leave}});
    return talk(met.npc, {"这里已经听过了。路还在前面，要出去也行。", "You have listened here already. The way leads on, or out."}, {{away.str(), leave}});
}

void ask(const Role& role, const Encounter& encounter) {
    Options options{{encounter.right.str(), rightAnswer}, {encounter.wrong.str(), tryAgain}, {encounter.alsoWrong.str(), tryAgain}};
    std::rotate(options.begin(), options.begin() + Any(3), options.end());
    role.tell<ClickNpc>(talk(encounter.npc, encounter.question, std::move(options), ClickNpc::heard, encounter.sound));
}

void answer(const AnswerInDungeon::Request& chosen, Role& role) {
    auto& [dungeon, step] = role.get<Delve>();
    auto* cave = caveOf(dungeon);
    if (!cave) return;
    if (chosen.command == leave) return goOut(role);
    if (step >= int(cave->way.size())) return;
    auto& encounter = cave->way[size_t(step)];
    if (chosen.command == tryAgain) return say(role, encounter.npc, {"不是这个。再听一次。", "Not that one. Listen again."}, {{Text{"再听", "Listen"}.str(), goOn}});
    if (chosen.command == goOn && encounter.sound) return ask(role, encounter);
    if (chosen.command == goOn && !encounter.opponents.monsters.empty())
        return BeginPracticeBattle(role, encounter.opponents, [cave, &encounter](Role& winner) { pass(winner, *cave, encounter); });
    pass(role, *cave, encounter);
}
}

void practiceDungeons(Feature& f) {
    f.practice<ChooseDungeon>([](auto& asked, Role& role) -> ChooseDungeon::Reply {
        if (!caveOf(asked.dungeon)) throw Refusal{{"门还关着", "The gate is still shut"}};
        role.get<Delve>() = {asked.dungeon, 0};
        return {"practice" + std::to_string(asked.dungeon), i16(asked.dungeon), 30, 1};
    });
    f.practice<EnterDungeon>([](auto& asked, Role& role) -> EnterDungeon::Reply {
        auto* cave = caveOf(asked.dungeon);
        if (!cave) throw Refusal{{"没有这个副本", "There is no such dungeon"}};
        role.map = MapId::dungeon;
        role.at = asked.at;
        people(role, *cave);
        return {std::chrono::duration_cast<std::chrono::milliseconds>(platform().now().time_since_epoch()).count()};
    });
    f.practice<ClickNpc>(meet);
    f.practice<AnswerInDungeon>(answer);
    struct { int npc, level, dungeon; Text words; } const ways[] = {
        {2003, 40, 2, {"迷情境", "Realm of Longing"}}, {2003, 40, 3, {"一线天", "Sliver of Sky"}}, {2003, 40, 7, {"天机阁", "Pavilion of Secrets"}}, {2107, 90, 5, {"鬼塔求生", "Ghost Tower"}},
    };
    for (auto& way : ways) f.offer(way.npc, way.words, [dungeon = way.dungeon](Role& role) { EnterDungeonOf(role, dungeon); }, way.level);
    f.offer(2001, {"上凝光台", "Go up to the terrace"}, [](Role& role) { EnterDungeonOf(role, terrace); }, 10);
}
