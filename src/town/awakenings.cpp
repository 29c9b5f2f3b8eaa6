// Who wakes what sleeps in somebody: the Star Lord life souls and meridians, the Old Soldier war spirits.
#include "battle/practice_battle.hpp"
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/messages.hpp"
#include "game/feature.hpp"
#include "growth/souls.hpp"
#include "growth/war_spirits.hpp"
#include "quests/schedule.hpp"
#include "world/talks.hpp"

namespace {
constexpr int starLord = 604, oldSoldier = 2107;
constexpr int pill = 20113, firstPills = 10;
constexpr int firstSpirits[] = {37, 39, 41};            // within the command that everybody begins with

struct Awakened { bool spirits = false, meridians = false; };

// The first time it is a present, and one hears of it; then it is only the way to the screen.
void show(Role& role, int npc, const char* screen, const Text& words = {}) {
    role.tell<MeetNpc>({.npc = i16(npc), .words = "#" + std::string(screen)});
    if (!words.empty()) role.tell<Notice>({words.str()});
}
void souls(Role& role) {
    bool isNew = Rise(role);
    show(role, starLord, "Soul", isNew ? Text{"风停了，听见了吗？那是你的命魂，叫当康。戴上它，别让它走丢。",
        "The wind has stopped. Did you hear that? It is your life soul, a Harvest Boar. Wear it, so that it doesn't stray."} : Text());
}
void meridians(Role& role) {
    bool isNew = !std::exchange(role.get<Awakened>().meridians, true);
    if (isNew) TellGains(role, {role.get<Bag>().Give(pill, firstPills)});
    show(role, starLord, "LingMai", isNew ? Text{"气走到这里就停住了。给你十个玄冥丹，一处一处地冲开。", "Here your breath stops short. Take ten Meridian Pills, and open it point by point."} : Text());
}
void spirits(Role& role) {
    bool isNew = !std::exchange(role.get<Awakened>().spirits, true);
    if (isNew)
        for (int kind : firstSpirits) GiveWarSpirit(role, kind);
    show(role, oldSoldier, "WarSpiritLayer", isNew ? Text{"这三个小家伙跟了我一辈子，夜里会说话。带上它们，别让它们闲着。",
        "These three have been with me all my life, and talk at night. Take them along, and keep them busy."} : Text());
}

// Good deeds lead from realm to realm.
constexpr int most = 6000, merits = 1000, minutes = 4;         // most: merit of a day
void deed(Role& role) {
    if (!role.get<Souls>().UpLv) throw Refusal{{"先开启命魂，再来积功德", "Let your life soul wake first, then earn merit"}};
    if (TimesToday(role, Hours::merit) >= most) throw Refusal{{"今天的功德已经满了，歇一歇", "That is all the merit of a day. Rest now"}};
    BeginPracticeBattle(role, {0, {19, 11, 19}, 100, anAdventure}, [](Role& winner) {
        TimesToday(winner, Hours::merit) += merits;
        if (int& done = TimesToday(winner, Hours::trials); done < Today().Most(Hours::trials, winner.level, 1)) ++done;
        ActivityToday(winner) += minutes * 2;
        GainMerits(winner, merits);
        winner.tell<Notice>({Text{"迷路的魂回家了。获得{0}功德。", "The lost souls are home. You have earned {0} merit."}(merits).str()});
    });
}
}

void awakenings(Feature& f) {
    f.offer(starLord, {"命魂", "Life souls"}, souls, 70);
    f.offer(starLord, {"送迷路的魂回家，积功德", "Lead lost souls home, for merit"}, deed, 70, Hours::trials);
    f.offer(starLord, {"灵脉", "Spirit meridians"}, meridians, 80);
    f.offer(oldSoldier, {"战灵", "War spirits"}, spirits, 55);
}
