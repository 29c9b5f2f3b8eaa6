#include "guild/gangs.hpp"

#include "practice/fellows.hpp"
#include "practice/role.hpp"

#include <algorithm>

const std::vector<KnownGang> gangs = {
    {{"听雨楼", "Rain Listeners"}, {"天黑了就生火，谁来都有位子。", "A fire burns after dark. There is a seat for everybody."}, 4, 0, 20, 1, 15, 15},
    {{"青云阁", "Azure Cloud"}, {"每天练满一个时辰再来说话。", "Train for two hours a day before you speak."}, 5, 20, 20, 40, 40, 20},
    {{"雁回帮", "Wild Geese"}, {"开会时间忘了定，大家随意。", "Nobody has set a time to meet. Come when you like."}, 2, 40, 20, 1, 3, 15},
    {{"望月山庄", "Moonview"}, {"月亮升起来的时候，吹一声笛子。", "When the moon is up, play one note on your flute."}, 3, 60, 8, 1, 15, 15},
    {{"逐浪帮", "Wave Chasers"}, {"潮水来之前，把船拴好。", "Tie up the boats before the tide."}, 3, 68, 8, 1, 15, 15},
    {{"归云堂", "Cloudhome"}, {"走了的人，门还开着。", "The door stays open for those who left."}, 2, 76, 8, 1, 15, 0, 20},
    {{"沧海阁", "Deep Sea"}, {"新人请先学会闭气。", "Newcomers learn to hold their breath first."}, 1, 84, 5, 1, 15, 15},
    {{"落霞谷", "Sunset Valley"}, {"谷里回声大，说话轻一点。", "The valley echoes. Speak softly."}, 1, 89, 5, 1, 15, 15},
};

int KnownGang::LevelBeside(const Role& role) const { return grows ? std::clamp(level + (role.level - 20) / grows, level, 8) : level; }
