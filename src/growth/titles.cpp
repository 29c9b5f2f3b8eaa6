// Titles: what one has won and whom one is bound to, one of which is worn.
#include "growth/titles.hpp"

#include "common/messages.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "ui/list.hpp"

namespace {
struct GetTitleInfo {
    static constexpr int id = 1031;
    struct Request {};
    struct Row { u8 title; Ticks until; };
    struct Reply { Rows<Row, u8> titles; i16 worn; };
};
struct SetTitle {                                       // wears it, or takes it off if it is worn
    static constexpr int id = 1030;
    struct Request { i16 title; };
    struct Reply {};
};

const auto forEver = wire_detail::inReach(std::numeric_limits<i64>::max());
bool isMaster(int title) { return title >= Titles::master && title < Titles::master + 10; }
bool isWorn(const WonTitle& title) { return title.id == home<Titles>().TitleId; }
std::vector<WonTitle> own() { return InOrder(home<Titles>(), home<Bonds>()); }

// What one hears of a title

Text say(const WonTitle& title) { return GetTitleName(title.id) + (isWorn(title) ? Text{"，已装备", ", equipped"} : Text()); }

Text about(const WonTitle& title) {
    if (title.id == Titles::married) return {"表示夫妻关系的特有称号", "Worn by the married"};
    if (title.id == Titles::sworn) return {"表示结义队伍的特有称号", "Worn by sworn friends"};
    if (title.id == Titles::pupil || isMaster(title.id)) return {"表示师徒关系的特有称号", "Worn by masters and apprentices"};
    Text words = titleTexts[title.id].about;
    if (title.until == std::chrono::sys_seconds()) return words;
    Text until = title.until >= forEver ? Text{"永久", "permanently"} : Text{"", "until "} + SaidTime(title.until);
    return Text{"有效时间：{0}，{1}", "Valid {0}. {1}"}(until, words);
}

Text next(const WonTitle& title) {
    return isWorn(title) ? Text{"取消装备按钮，点击取消装备该称号", "Take Off Title Button"}
                         : Text{"装备按钮，点击装备该称号", "Wear Title Button"};
}

void WearOrNot(const WonTitle& title) {
    net().ask<SetTitle>({i16(title.id)}, [title](auto&) {
        bool wasWorn = isWorn(title);
        home<Titles>().TitleId = wasWorn ? 0 : title.id;
        if (auto* list = screens().find("Title"); list && screens().find("Role")) list->close();
        Msg((wasWorn ? Text{"已取消装备称号{0}", "Title {0} unequipped"} : Text{"已装备称号{0}", "Title {0} equipped"})(GetTitleName(title.id)));
    });
}

void screen(ScreenElement& elements) {
    auto title = elements.List({"称号", "Title"}, own, &WonTitle::id, say);
    title.Plain(about);
    title.Plain(next, WearOrNot);
    elements.Button({"称号图鉴", "Title Handbook"}, [] { open("TitleBook"); });
}

// How the practice world's roles win them

constexpr int firstHour = 169, firstHourEnds = 10;      // the role's level

struct Ladder { Deed deed; int first; std::vector<int> times; };
const Ladder ladders[] = {
    {Deed::cultivation, 131, {50, 200, 500, 1000, 2000, 5000}},
    {Deed::treasureMap, 137, {50, 200, 500, 1000, 2000, 5000}},
    {Deed::coldPool, 143, {100, 500, 2000, 5000, 10000, 30000}},
    {Deed::rightAnswer, 149, {50, 200, 500, 1000}},
    {Deed::duelWon, 155, {10, 50, 200, 500, 1000, 3000}},
    {Deed::apprentice, 170, {1, 5, 10, 30, 100}},
    {Deed::yuan, 206, {100, 500, 1000, 3000, 10000}},
};
struct DeedsDone { std::map<int, int> times = {}; };    // by the kind of deed
constexpr int treasureMap = 13402;

GetTitleInfo::Reply list(Role& role) {
    auto& his = role.get<Titles>();
    std::erase_if(his.TitleList, [](auto& title) { return title.until <= platform().now(); });
    bool isHis = std::ranges::count(InOrder(his, role.get<Bonds>()), his.TitleId, &WonTitle::id);
    if (!isHis) his.TitleId = 0;
    GetTitleInfo::Reply reply{{}, i16(his.TitleId)};
    for (auto& [id, until] : his.TitleList) reply.titles.push_back({u8(id), until});
    return reply;
}

void worn(const SetTitle::Request& asked, Role& role) {
    auto& his = role.get<Titles>();
    auto all = InOrder(his, role.get<Bonds>());
    if (!std::ranges::count(all, i32(asked.title), &WonTitle::id)) throw Refusal{{"你没有这个称号", "You don't have this title"}};
    his.TitleId = his.TitleId == asked.title ? 0 : asked.title;
}
}

std::vector<WonTitle> InOrder(const Titles& titles, const Bonds& bonds) {
    std::vector<WonTitle> all;
    if (bonds.SpouseRoleId) all.push_back({Titles::married});
    if (!bonds.Master().empty()) all.push_back({Titles::pupil});
    for (int place = 0; place < int(bonds.Pupils().size()); ++place) all.push_back({Titles::master + place});
    if (!bonds.JieyiTitle.empty()) all.push_back({Titles::sworn});
    auto won = titles.TitleList;
    std::ranges::stable_partition(won, [&](auto& title) { return title.id == titles.TitleId; });
    all.insert(all.end(), won.begin(), won.end());
    return all;
}

Text GetTitleName(int title) {
    auto& mine = home<Bonds>();
    if (title == Titles::married) return GetMarryTitle(mine.SpouseName, home().myRole, mine.MarryTitleStyle);
    if (title == Titles::sworn) return mine.JieyiTitle;
    if (title == Titles::pupil) return Text{"{0}的徒弟", "{0}'s apprentice"}(mine.Master().empty() ? Text{"某人", "Someone"} : mine.Master());
    if (!isMaster(title)) return TitleName(title);
    auto pupils = mine.Pupils();
    size_t place = size_t(title - Titles::master);
    return Text{"{0}的师父", "{0}'s master"}(pupils.empty() ? Text{"某人", "Someone"} : pupils[place < pupils.size() ? place : 0]);
}

Titles Titles::first(const Role& role) { return role.level < firstHourEnds ? Titles() : Titles{{{firstHour, forEver}}}; }

bool HasTitle(const Role& role, int title) { return std::ranges::count(role.get<Titles>().TitleList, title, &WonTitle::id); }

void AddTitle(Role& role, int title, int days) {
    auto& all = role.get<Titles>().TitleList;
    auto until = days ? RightNow() + std::chrono::days(days) : forEver;
    std::erase_if(all, [title](auto& won) { return won.id == title; });
    all.insert(all.begin(), {title, until});
}

void GiveTitle(Role& role, int title, int days) {
    AddTitle(role, title, days);
    role.tell<Notice>({Text{"新称号，{0}。在角色界面可以装备", "A new title: {0}. Wear it on your role's sheet"}(TitleName(title)).str()});
}

void CountDeed(Role& role, Deed deed, int times) {
    int& done = role.get<DeedsDone>().times[int(deed)];
    int before = std::exchange(done, done + times);
    auto& ladder = *std::ranges::find(ladders, deed, &Ladder::deed);
    for (int step = int(ladder.times.size()) - 1; step >= 0; --step)
        if (before < ladder.times[size_t(step)] && done >= ladder.times[size_t(step)]) return GiveTitle(role, ladder.first + step);
}

void titleScreen(Feature& f) {
    f.screen("Title", screen);
    f.besideScreen<GetTitleInfo>("Role");
    f.on<GetTitleInfo>([](auto& now) {
        auto& mine = home<Titles>() = {{}, now.worn};
        for (auto& [id, until] : now.titles) mine.TitleList.push_back({id, until});
    });
    f.practice<GetTitleInfo>([](auto&, Role& role) { return list(role); });
    f.practice<SetTitle>(worn);
    practice().grown.push_back([](Role& role) {
        bool isHis = HasTitle(role, firstHour);         // asked at every level: titles that are first asked for at the tenth begin with it
        if (!isHis && role.level >= firstHourEnds) GiveTitle(role, firstHour);
    });
    practice().used.push_back([](Role& role, int item, int count) {
        if (item == treasureMap) CountDeed(role, Deed::treasureMap, count);
    });
}
