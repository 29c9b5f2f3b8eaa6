#include "town/caves.hpp"

#include <algorithm>

namespace {
Riddle onTheTerrace(int sound, const Text& stranger) {
    return {sound, {"哪个不该来？", "Which doesn't belong?"}, stranger, {"风铃", "The wind bells"}, {"旗子", "The banner"}};
}

const Cave caves[] = {
    {.dungeon = 1, .level = 10, .team = 1, .minutes = 5, .pay = {.exp = 40, .coins = 150, .merit = 200, .things = {{12302, 3}}}, .chances = {{12303, 30}, {12301, 30}, {13236, 60}, {12421, 2}},
        .enters = {"台阶尽头坐着守台老人，在等你开口。", "At the top of the steps sits the old guard, and waits for you to speak."},
        .way = {
            {.npc = 1, .at = {20, 28}, .words = {"坐下，别说话。今晚台上有三个声音，告诉我哪个不该来。", "Sit, and say nothing. There are three sounds up here tonight. Tell me which doesn't belong."},
                .answer = {"我听着", "I'm listening"},
                .riddles = {onTheTerrace(21, {"猫头鹰", "The owl"}), onTheTerrace(22, {"公鸡", "The cock"}), onTheTerrace(23, {"驴", "The donkey"}),
                    onTheTerrace(24, {"青蛙", "The frog"}), onTheTerrace(25, {"羊", "The sheep"}), onTheTerrace(26, {"鸭子", "The duck"})},
                .after = {"它从不上台，是有人惊了它。过桥，去东边的台角听听。", "It never comes up here. Somebody scared it. Cross the bridges, and listen in the eastern corner."}},
            {.npc = 2, .at = {92, 56}, .words = {"脚步停了。有人屏着气，离你只有一步。", "The steps have stopped. Somebody holds his breath, one step away from you."}, .answer = {"出手", "Strike"},
                .opponents = {0, {7, 7}, 100, anAdventure}, .after = {"跑了一个，还掉了一只鞋。西边的灯底下，有人没有跑。", "They run, and lose a shoe. Under the lamp in the west, somebody hasn't run."}},
            {.npc = 4, .at = {20, 56}, .words = {"灯是暖的，嗡嗡地响。底下有一只木箱，箱盖上有蜡。", "The lamp is warm, and hums. Below it stands a wooden chest with wax on its lid."}, .answer = {"打开箱子", "Open the chest"}},
        },
        .inTheStory = {"灯下坐着一个姑娘，一只鞋里有颗钉。你叫她，她不回头。箱子里是她的蜡烛。", "A girl sits under the lamp, with a nail in one shoe. You call, and she doesn't turn. The chest holds her candles."}},

    {.dungeon = 2, .level = 20, .team = 2, .minutes = 5, .pay = {.exp = 40, .coins = 200, .merit = 400, .things = {{12417, 1}}}, .chances = {{12414, 30}, {12415, 30}, {12416, 30}, {13236, 60}},
        .enters = {"雾里有人叫你的名字，四个方向都有。", "Somebody calls your name in the mist, from four sides."},
        .way = {
            {.npc = 11, .at = {20, 32}, .words = {"雾里有四个人在叫你，只有一个站在原地。闭上嘴，先听风。", "Four voices call you in the mist, and only one of them stands still. Say nothing, listen to the wind first."}, .answer = {"听风", "Listen"},
                .riddles = {{5, {"雾里是什么在响？", "What sounds in the mist?"}, {"一台织机", "A loom"}, {"一座磨坊", "A mill"}, {"一口钟", "A bell"}}},
                .after = {"对，有人在家里等。往北走，岔路口别停。", "Yes, somebody waits at home. Go north, and don't stop at the fork."}},
            {.npc = 12, .at = {20, 64}, .words = {"叫你名字的声音忽然近了，嘴里有狐狸味。", "The voice that calls your name is suddenly close. It smells of fox."}, .answer = {"不理它，出手", "Pay no heed and strike"},
                .opponents = {0, {9, 1}, 100, anAdventure}, .after = {"雾薄了。前面有一只手，是暖的。", "The mist grows thin. Ahead there is a hand, and it's warm."}},
            {.npc = 13, .at = {20, 92}, .words = {"那只手放进你掌心一样东西，圆圆的，有果香。", "The hand puts something round into yours. It smells of fruit."}, .answer = {"收下", "Take it"}},
        }},

    {.dungeon = 3, .level = 55, .team = 2, .minutes = 6, .pay = {.exp = 50, .coins = 250, .things = {{13227, 1}}}, .chances = {{13236, 30}},
        .enters = {"远处有鼓，一拍也没乱过。", "Far away somebody drums, and never misses a beat."},
        .way = {
            {.npc = 21, .at = {20, 32}, .words = {"鼓声停了一拍。影子说：我打了一千年，没人告诉我谁赢了。", "The drum skips a beat. “A thousand years I've drummed,” says the shadow, “and nobody told me who won.”"}, .answer = {"告诉他：打完了", "Tell him it's over"},
                .after = {"他放下鼓槌。裂缝里还有人不信，去和他们说。", "He lays down his sticks. In the crack some still don't believe it. Go and tell them."}},
            {.npc = 22, .at = {20, 64}, .words = {"风里全是铁锈味。两把刀同时出了鞘。", "The wind tastes of rust. Two blades leave their sheaths at once."}, .answer = {"迎战", "Fight"},
                .opponents = {0, {6, 7, 7}, 100, anAdventure}, .after = {"刀落在石头上，响了很久。北边的旗子底下有东西。", "The blades ring on the stones for a long while. Something lies under the banner in the north."}},
            {.npc = 23, .at = {20, 92}, .words = {"旗子烂了，旗杆是空心的，摇起来会响。", "The banner is rotten, but its pole is hollow, and rattles."}, .answer = {"倒出来", "Shake it out"}},
        }},

    // One goes around by the south, the east and the north, and from there to the middle.
    {.dungeon = 4, .level = 40, .team = 2, .minutes = 9, .pay = {.exp = 90, .coins = 200, .merit = 1000, .things = {{12223, 1}}}, .chances = {{10101, 60}, {10111, 60}, {10121, 30}, {13236, 60}},
        .enters = {"身后的门没了。前头有风，八种。", "The gate behind you is gone. Ahead are winds, eight kinds of them."},
        .way = {
            {.npc = 51, .at = {24, 28}, .words = {"你从死门进来的，门在身后没了。八扇门，八种声音。听：活人走哪一扇？", "You came in by the Death Gate, and it's gone. Eight gates, eight sounds. Listen: which one is for the living?"}, .answer = {"听一听", "Listen"},
                .riddles = {{12, {"你听见了什么？", "What did you hear?"}, {"一条小溪", "A brook"}, {"一口枯井", "A dry well"}, {"一把火", "A fire"}}},
                .gate = 2, .after = {"小溪从生门流进来。它在东北角。先去东边，听听伤门。", "The brook comes in through the Life Gate, in the north-east. Go east first, and listen at the Harm Gate."}},
            {.npc = 52, .at = {92, 56}, .words = {"睡觉的人在做梦，光圈从梦里掉出来，转着响。一分钟，踩中三个。", "The sleeper dreams, and rings fall out of it, spinning. Run into three of them within a minute."}, .answer = {"开始", "Begin"},
                .game = 2, .gate = 3, .after = {"光圈灭了，伤门开了一条缝。往北，休门外有人在走来走去。", "The rings are gone, and the Harm Gate stands ajar. In the north somebody walks up and down before the Rest Gate."}},
            {.npc = 53, .at = {56, 84}, .words = {"梦里的脚步从西走到东，越急的分越多。墙上有张弓，弦是紧的。", "Steps from his dream go from west to east. The hasty ones are worth more. A bow hangs on the wall, and its string is tight."}, .answer = {"拿起弓", "Take the bow"},
                .game = 1, .gate = 1, .after = {"脚步散了。西北角的开门外是海，可有东西守着。", "No more steps. Behind the Open Gate, in the north-west, lies the sea. But something guards it."}},
            {.npc = 54, .at = {20, 92}, .words = {"浪声里有翅膀。这是他最坏的那个梦。", "There are wings in the surf. This is his worst dream."}, .answer = {"迎上去", "Meet it"},
                .opponents = {0, {8, 9, 10}, 100, anAdventure}, .gate = 8, .after = {"梦醒了一半。中间的呼噜停了一下，又响起来。去阵眼。", "Half the dream is over. The snoring in the middle stops, and starts again. Go there."}},
            {.npc = 55, .at = {56, 50}, .words = {"他枕着一只口袋，打着呼噜。一千年了，没有人叫过他。", "He snores, with his head on a pouch. In a thousand years nobody has called him."}, .answer = {"叫醒他", "Wake him"},
                .riddles = {{0, {"怎么叫？", "How?"}, {"小声叫", "Whisper"}, {"大声喊", "Shout"}, {"推他一把", "Push him"}, {"他翻了个身，呼噜更响了。", "He turns over, and snores louder."}}},
                .gate = 6},
        },
        .passed = {"他睁开眼，小声说：“总算有人不吵了。”口袋归你。", "He opens his eyes. “At last,” he whispers, “somebody quiet.” The pouch is yours."},
        .inTheStory = {"他睁开眼：“江……我叫它安静一晚。我睡了多久？”你告诉他，二十年了。", "He opens his eyes. “The river… I asked it for one quiet night. How long did I sleep?” Twenty years, you tell him."}},

    {.dungeon = 5, .level = 90, .team = 3, .minutes = 7, .pay = {.exp = 60, .coins = 400, .things = {{20113, 3}}}, .chances = {{12223, 50}, {12001, 50}},
        .enters = {"塔里没有风。有什么东西屏着气。", "There is no wind in the tower. Something holds its breath."},
        .way = {
            {.npc = 31, .at = {20, 32}, .words = {"门上有字，摸得出来：鬼听不见人说话，只听得见人跑。", "There are words in the door, your fingers can read them: ghosts can't hear you talk, only run."}, .answer = {"慢慢进去", "Go in slowly"},
                .after = {"门在身后合上，没有一点声音。楼梯在北边。", "The door closes behind you without a sound. The stairs lie north."}},
            {.npc = 32, .at = {20, 64}, .words = {"有什么在楼梯上喘气，闻着像井水。它听见你了。", "Something breathes on the stairs, and smells of well water. It has heard you."}, .answer = {"站住，出手", "Stand and strike"},
                .opponents = {0, {4, 4, 11}, 105, anAdventure}, .after = {"喘气声散了。塔顶有炉火在响。", "The breath is gone. At the top a stove is humming."}},
            {.npc = 33, .at = {20, 92}, .words = {"炉子还热，药香很苦。炉膛里有三颗丹。", "The stove is still hot, and smells bitter. Three pills lie in the ashes."}, .answer = {"取出来", "Take them out"}},
        }},

    {.dungeon = 7, .level = 45, .team = 2, .minutes = 6, .pay = {.exp = 50, .coins = 300, .things = {{12420, 1}}}, .chances = {{12223, 50}, {12001, 50}},
        .enters = {"一万只抽屉，都在小声说话。", "Ten thousand drawers, and all of them whisper."},
        .way = {
            {.npc = 41, .at = {20, 32}, .words = {"一万只抽屉，一只一句话。先答我：这一只里关着什么？", "Ten thousand drawers, a sentence in each. Answer first: what is shut up in this one?"}, .answer = {"贴上耳朵", "Put an ear to it"},
                .riddles = {{3, {"抽屉里是什么？", "What is in the drawer?"}, {"蟋蟀", "Crickets"}, {"青蛙", "Frogs"}, {"蝉", "Cicadas"}}},
                .after = {"耳朵不错。往里走，空的那只别开。", "Good ears. Go on in, and leave the empty one shut."}},
            {.npc = 42, .at = {20, 64}, .words = {"一只抽屉自己开了，里面什么也没有，却在笑。", "A drawer opens by itself. Nothing is in it, and it laughs."}, .answer = {"关上它", "Shut it"},
                .opponents = {0, {9, 8}, 105, anAdventure}, .after = {"笑声关在里面了。最后一只抽屉在北墙上。", "The laughter is shut in. The last drawer is in the north wall."}},
            {.npc = 43, .at = {20, 92}, .words = {"最后一只抽屉有纸和墨的味道，写着你的名字。", "The last drawer smells of paper and ink. Your name is on it."}, .answer = {"打开", "Open it"}},
        }},
};
}

const Cave* CaveOf(int dungeon) {
    auto cave = std::ranges::find(caves, dungeon, &Cave::dungeon);
    return cave == std::end(caves) ? nullptr : &*cave;
}
