#include "town/quarries.hpp"

namespace {
const Quarry bounties[] = {
    {{"有头铁鬃猪在茶园里拱土，赏钱我出。它胆子小，就怕突然一声响。", "An Iron Boar is digging up the tea, and I pay. It's timid: a sudden noise, and it forgets to fight."}, {360, 296},
        {41, {"它就在几步外，鼻子贴着土。怎么办？", "It is a few steps away, its nose in the soil. What now?"}, {"猛拍一下手", "Clap your hands"}, {"悄悄靠近", "Creep closer"}, {"蹲下等它走", "Crouch and wait"}},
        {0, {3}}, {"它跑了，只剩茶叶在响。", "It's gone. Only the tea leaves rustle."}},
    {{"苔阶上盘着一条竹叶青。蛇没有耳朵，只觉得出脚底下震。", "A Bamboo Viper lies on the Mossy Steps. Snakes have no ears. They feel the ground shake."}, {320, 360},
        {42, {"它在台阶上吐信子。怎么办？", "It hisses on the steps. What now?"}, {"用力跺脚", "Stamp your feet"}, {"大喊一声", "Shout"}, {"吹口哨", "Whistle"}},
        {0, {2}}, {"它滑进竹叶里去了，石阶还是暖的。", "It has slipped away into the leaves. The step is still warm."}},
    {{"影幽林地里有头灰狼，羊都不敢叫。狼只追逃跑的人。", "A Grey Wolf is in the Shadow Wood, and the sheep hold their breath. Wolves only chase what runs."}, {310, 384},
        {43, {"它绕着你走，一圈比一圈近。怎么办？", "It walks around you, closer each time. What now?"}, {"站住不动", "Stand still"}, {"转身就跑", "Run"}, {"往树上爬", "Climb a tree"}},
        {0, {5}}, {"它回林子深处去了。羊又叫起来了。", "It has gone deep into the wood. The sheep are bleating again."}},
    {{"偷瓜獾在溪边洗我的瓜。它耳朵背，鼻子灵，迎着风过去。", "A Melon Badger washes my melons in the brook. It hears badly and smells well: go against the wind."}, {312, 244},
        {44, {"风从溪上来，它在前头嚼瓜。怎么过去？", "The wind comes from the brook, where it munches. How do you get there?"}, {"迎着风走", "Against the wind"}, {"绕到上风", "Around it, with the wind"}, {"喊它放下瓜", "Tell it to drop the melon"}},
        {0, {1}}, {"瓜都在，只少了一口。", "The melons are all there. One bite is missing."}},
    {{"鹤背上落了一只雷鸟，采不成药了。它专劈站得高的。", "A Thunderbird sits on Crane's Back, where my best herbs are. It strikes whatever stands tallest."}, {284, 320},
        {45, {"羽毛在响，头发竖起来了。怎么办？", "Its feathers crackle, and your hair rises. What now?"}, {"趴低些", "Lie down"}, {"站到石头上", "Step onto a rock"}, {"举起武器", "Raise your weapon"}},
        {0, {8}}, {"雷声翻过山去了，石头还烫着。", "The thunder has gone over the ridge. The rock is still hot."}},
    {{"望鸿台上有人学我说话，是狐仙。谁答应，她就缠着谁。", "At the Lookout somebody talks in my voice. It's a Fox Fairy, and she clings to whoever answers."}, {246, 320},
        {46, {"她叫你的名字，声音像采药姑娘。怎么办？", "She calls your name in the Herb Girl's voice. What now?"}, {"一声不吭", "Say nothing"}, {"答应一声", "Answer"}, {"问她是谁", "Ask who she is"}},
        {0, {9}}, {"没人答应，她学不下去了。", "Nobody answered, and she has given up."}},
};

const Quarry exorcisms[] = {
    {{"昨晚南门外有人哭，开门却没有人。带上朋友，去听听。", "Somebody cried outside the south gate last night, and nobody was there. Take friends, and listen."}, {298, 62},
        {51, {"是水鬼，在门上摸来摸去，找不着门环。怎么办？", "It's a Drowned Ghost, feeling for the knocker. What now?"}, {"替它敲响门环", "Knock for it"}, {"把门顶住", "Hold the gate shut"}, {"泼一盆水", "Pour water on it"}},
        {0, {4}}, {"哭声停了，南门外只剩蛙叫。", "The crying has stopped. Only frogs outside the gate."}},
    {{"古井巷闹鬼。可鬼不喘气，这个喘。去听听。", "Old Well Lane is haunted, they say. But ghosts don't pant, and this one does."}, {240, 200},
        {52, {"墙后头又叫又喘，是个蒙面盗。你跟着什么追？", "Wailing and panting behind the wall: a Masked Bandit. What do you follow?"}, {"喘气声", "The panting"}, {"鬼叫声", "The wailing"}, {"墙上的回声", "The echo"}},
        {0, {7}}, {"面巾掉了，他比鬼还怕。", "His mask has come off. No ghost was ever so frightened."}},
    {{"南风街的石敢当，半夜自己转身。叫对名字，它就转回去。", "The Stone Sentinel of Southwind Street turns round at night. Call it by its name, and it turns back."}, {240, 118},
        {53, {"石头磨着石头，正朝你转过来。怎么办？", "Stone grinds on stone. It is turning towards you. What now?"}, {"叫它石敢当", "Call it Stone Sentinel"}, {"推它一把", "Push it"}, {"念一段经", "Say a prayer"}},
        {0, {6}}, {"它转回去了，街又平了。", "It has turned back, and the street lies still."}},
    {{"长乐坊的空楼里有人唱戏，是狐仙。没人叫好，她不肯停。", "Somebody sings in an empty house in Changle Lane. A Fox Fairy: she goes on until somebody claps."}, {376, 112},
        {54, {"唱到高处，她停下来等着。怎么办？", "On her highest note she stops, and waits. What now?"}, {"叫一声好", "Clap"}, {"敲门请她走", "Knock and ask her to go"}, {"接着往下唱", "Sing on"}},
        {0, {9}}, {"戏散了，窗子自己关上了。", "The play is over. A window closes by itself."}},
    {{"踏水石上冷得站不住人。雪女在那儿数石头，数不完走不了。", "It's icy on the Stepping Stones. The Snow Maiden is counting them, and can't leave before she is done."}, {160, 162},
        {55, {"她数到七，又从头数起。怎么办？", "She gets to seven, and begins again. What now?"}, {"替她往下数", "Count on for her"}, {"生一堆火", "Light a fire"}, {"从她身边跑过去", "Run past her"}},
        {0, {11}}, {"数完了。她道了声谢，水又暖了。", "All counted. She says thank you, and the water is warm again."}},
};

// A lesson has three parts: what one hears, how much of it, and a bout.
Quarry listening(int sound, const Text& right, const Text& wrong, const Text& alsoWrong, const Text& won) {
    return {{"先用耳朵。我出一件兵器，你说是什么。", "Ears first. I take a weapon, and you tell me which."}, {}, {sound, {"是什么兵器？", "Which weapon is it?"}, right, wrong, alsoWrong}, {}, won};
}
Quarry counting(int sound, const Text& right, const Text& wrong, const Text& alsoWrong) {
    return {{"再听：我出了几招？", "Now count my blows."}, {}, {sound, {"几招？", "How many?"}, right, wrong, alsoWrong}, {}, {"对。数得清，就挡得住。", "Right. Whoever can count them can stop them."}};
}
const Text two{"两招", "Two"}, three{"三招", "Three"}, four{"四招", "Four"}, five{"五招", "Five"};
const Text sword{"一把剑", "A sword"}, spear{"一杆枪", "A spear"}, axe{"一把斧", "An axe"}, bow{"一张弓", "A bow"};
const Quarry lessons[] = {
    listening(61, sword, axe, spear, {"对。剑最先响的是鞘。", "Right. What sounds first is the sheath."}),
    counting(64, three, two, four),
    {{"最后动手。蒙面的这位，喘得比你快。", "Last, a bout. The masked one there pants faster than you."}, {}, {}, {0, {7}}, {"脚步稳了。", "Your feet are steadier."}},
    listening(62, bow, sword, spear, {"对。弓响了，箭已经在路上。", "Right. When you hear the bow, the arrow is on its way."}),
    counting(65, four, three, five),
    {{"最后动手。这头狼是我养的，别客气。", "Last, a bout. The wolf is mine. Don't hold back."}, {}, {}, {0, {5}}, {"出手快了半拍。", "You are half a beat faster."}},
    listening(63, axe, bow, sword, {"对。斧子落下来，声音才到。", "Right. An axe lands before you hear it."}),
    counting(66, five, four, three),
    {{"最后动手。石敢当挨得住打，招式都用上。", "Last, a bout. The Stone Sentinel can take it: use all your skills."}, {}, {}, {0, {6}}, {"这一下，石头都哼了一声。", "Even the stone groaned at that one."}},
};
}

std::span<const Quarry> QuarriesOf(int errand) {
    if (errand == 6001) return bounties;
    if (errand == 2001) return exorcisms;
    if (errand == 1001) return lessons;
    return {};
}
