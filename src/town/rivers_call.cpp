#include "town/rivers_call.hpp"

#include "core/date.hpp"
#include "practice/practice.hpp"
#include "town/inhabitants.hpp"
#include "town/story.hpp"
#include "world/answers.hpp"

#include <algorithm>

namespace {
struct Tonight { int day = 0, npc = 0; bool isFound = false; };         // whom it calls, as far as the role has heard of it

struct Call { int npc; Text sound, thanks; };
const Call calls[] = {
    {608, {"一颗棋子，悬了三年没落下", "a chess piece that has hung in the air for three years"},
        {"那条鲤鱼托江带话：它想好了。糟了，轮到我了。", "The carp sends word: it has made its move. Oh dear, now it's my turn."}},
    {605, {"响板在响，铜钱也在响", "a wooden rattle and copper coins"},
        {"阿灯小时候赊过我一根针。江说，它替她还。", "When she was little, Little Lamp took a needle and never paid. The river says it will."}},
    {2102, {"新割的草，有人慢慢地嚼", "fresh hay, slowly chewed"},
        {"难怪马一直朝江边竖着耳朵。我还当是要下雨。", "So that's why the horses point their ears at the river. I thought of rain."}},
    {601, {"一把勺子，碰着锅边", "a ladle against a pot"},
        {"从前它一叫我，我就收衣裳，准下雨。今晚又要下了。", "It used to call me when the washing had to come in. Rain tonight, then."}},
    {2104, {"有人贴着墙走，一步也不响", "somebody who walks along the wall, and isn't heard"},
        {"二十年前有人报案，说江丢了声音。这案子，今晚结了。", "Twenty years ago somebody reported that the river had lost its voice. Tonight I close the case."}},
    {606, {"算盘珠子，越拨越快", "beads on an abacus, faster and faster"},
        {"江的账我算过：它带走多少，就送回来多少。今晚不差一文。", "I have done the river's sums. It brings back what it takes, and tonight it's right to the penny."}},
    {2101, {"声音越小，听的人坐得越近", "a voice that gets softer while people move closer"},
        {"它嫌我把它讲得太凶。好，明天我把那段讲小声些。", "It says I make it sound too fierce. Very well, tomorrow I'll tell that part softly."}},
    {607, {"枪杆磕在石板上，一下，停一下", "the butt of a spear on stone, and a pause"},
        {"我在江边练了十年枪，它嫌吵，忍着没说。明天我去山上练。", "Ten years I trained on its bank. It found that noisy, and never said so. Tomorrow I'll train on the hill."}},
    {2103, {"三声钟，两杯茶，一句话", "three bells, two cups of tea, and a few words"},
        {"阿橹出船前在我这儿喝过茶，第二杯没动。江替他问，凉了没有。", "Before he rowed out, Little Oar had tea here, and left the second cup. The river asks for him if it's cold."}},
    {602, {"杵子捣着药，一下比一下苦", "a pestle in a mortar, and a bitter smell"},
        {"草药是它浇活的，我还没谢它。它倒先来谢我了。", "It saved my herbs, and I never thanked it. Now it comes to thank me."}},
    {2106, {"墨还没干，有人先咳了一声", "wet ink, and somebody who coughs first"},
        {"江的文章只有一个字，写了一千年。我给满分。", "The river's essay is a single word, and took a thousand years. Full marks."}},
    {618, {"什么也没有，连回声也没有", "nothing, not even an echo"},
        {"它在我这儿听不见自己，吓了一跳。我告诉它：你还在流。", "Here it couldn't hear itself, and was frightened. I told it: you still flow."}},
    {2105, {"一根绳子，自己打了个结", "a thread that ties itself into a knot"},
        {"江和渡口，一个走，一个等，一千年了。这根绳子，不用我系。", "The river goes, the ferry waits, for a thousand years now. That is one thread I needn't tie."}},
    {604, {"有人数着星星，一颗也不催", "somebody who counts the stars, and hurries none"},
        {"江也在数，数得比我慢。它说今晚多了一颗，是你。", "The river counts as well, but slower. It says there is one more tonight: you."}},
    {2107, {"一把钝刀，半夜自己响", "a blunt sword that rings at midnight by itself"},
        {"那年我们在江边守了一夜，它替我们放的哨。替我敬它一个礼。", "One night it kept the watch for us. Salute it for me."}},
};
constexpr int quest = 10501;
const Text whom{"江在叫谁？", "Whom does the river call?"}, you{"江在叫你", "The river is calling you"};

const Call& callTo(int npc) { return *std::ranges::find(calls, npc, &Call::npc); }
int tonights(const Role& role) {                        // of those who live there, each has his evening
    for (size_t turn = size_t(ServerDay());; ++turn)
        if (int npc = calls[turn % std::size(calls)].npc; npc < 2000 || Offers(role, npc)) return npc;
}

bool isSought(const Role& role) {
    auto& tonight = role.get<Tonight>();
    return tonight.day == ServerDay() && !tonight.isFound;
}
void tell(const Role& role) {
    Text words = Text{"江在叫人，可叫的不是名字。你听：{0}。这是谁？", "The river is calling, and it isn't a name. It sounds like {0}. Who is that?"}(callTo(role.get<Tonight>().npc).sound);
    role.tell<MeetNpc>({.npc = hearsTheRiver, .words = words.str(), .state = 2, .options = {{Text{"我去找找", "I'll find out"}.str(), u16(-1)}}});
}
}

bool DoesRiverCall(const Role& role) { return StoryRests(role) && role.get<Tonight>().day != ServerDay(); }

std::optional<QuestState> RiversQuest(const Role& role) {
    if (!isSought(role) && !DoesRiverCall(role)) return {};
    return QuestState{.kind = Quest::mainStory, .id = quest, .state = QuestState::taken};
}

namespace {
void tellOf(Role& role, int npc) {                      // whom it calls, or whom the player thinks it does
    if (npc == hearsTheRiver && DoesRiverCall(role)) role.get<Tonight>() = {ServerDay(), tonights(role)};
    if (!isSought(role)) return;
    if (npc == hearsTheRiver) return tell(role);
    auto& call = callTo(role.get<Tonight>().npc);
    if (npc != call.npc) return AskInTown(role, npc, Text{"不是我。再想想：{0}。", "Not me. Think again: {0}."}(call.sound));
    role.get<Tonight>().isFound = true;
    AskInTown(role, npc, call.thanks);
    PayQuest(role, quest, 0);
}
}

void OfferRiversCall(Role& role, int npc, NpcTalk& said) {
    if (said.kind == NpcTalk::silence || !(isSought(role) || (npc == hearsTheRiver && DoesRiverCall(role)))) return;
    said.options.insert(said.options.begin(), CanAnswer(role, npc, npc == hearsTheRiver ? whom : you, [npc](Role& role) { tellOf(role, npc); }));
}
