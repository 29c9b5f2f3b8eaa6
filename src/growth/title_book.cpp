#include "common/handbook.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/titles.hpp"

// All titles that one can win, what they tell about somebody, and how one gets them.
namespace {
const std::vector<Chapter> chapters = {
    {{"限时称号", "Limited Time Title"}, {1, 2, 3, 4, 222, 223, 224, 225}},
    {{"修炼称号", "Training Title"}, {131, 132, 133, 134, 135, 136}},
    {{"宝图称号", "Treasure Map Title"}, {137, 138, 139, 140, 141, 142}},
    {{"碧水寒潭", "Cold Pool"}, {143, 144, 145, 146, 147, 148}},
    {{"科举答题", "Imperial Examination"}, {149, 150, 151, 152, 153, 154}},
    {{"正气决", "Righteous Duel"}, {155, 156, 157, 158, 159, 160}},
    {{"鬼境探险", "Ghost Realm Adventure"}, {161, 162, 163, 164, 165, 166, 167, 168}},
    {{"出师称号", "Apprenticeship Title"}, {170, 171, 172, 173, 174}},
    {{"演武称号", "Martial Arts Title"}, {181, 182, 183}},
    {{"充值称号", "Recharge Title"}, {211, 206, 207, 208, 209, 210}},
};

Text about(int title) { return titleTexts[title].about + Text{"。", ". "} + titleTexts[title].source; }

void book(ScreenElement& elements) { Handbook(elements, {"称号分类", "Title Categories"}, chapters, TitleName).Plain(about); }
}

void titleBook(Feature& f) { f.screen("TitleBook", book); }
