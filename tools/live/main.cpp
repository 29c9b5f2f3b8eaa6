// Somebody lives in the practice world itself, by the keys of the client: what he earns there, from what, and in how many minutes.
#include "common/role_level.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/script.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "practice/practice.hpp"
#include "practice/role.hpp"

#include <cstdio>
#include <iostream>
#include <regex>
#include <sstream>

namespace {
constexpr const char* help = R"(live [DAYS [LEVEL]]

Three players of the practice world, day by day, for 3 days if nothing is said: one only signs in, pays and claims, one plays for 20
minutes, one for an hour, which takes half a minute a day. They take the first answer of every talk, or the one that they have come for,
and fight in automatic mode. Told is what each thing to do has brought, in coins for each level; an average minute is meant to bring 65.
)";

struct Living {
    std::ostringstream heard;
    std::string last;                                   // what the last lines have brought, without the time
    Transcript transcript{heard};
    GameEnvironment game{{.home = std::filesystem::temp_directory_path() / "driftmoor-live", .language = GamePrefs::System::english}};
    Script script{game, transcript};

    struct Source { double minutes = 0, worth = 0; };
    std::map<std::string, Source> sources = {};

    bool does(const std::string& lines) {               // false where something isn't there
        std::istringstream in(lines);
        heard.str("");
        try {
            for (std::string line; std::getline(in, line);) script.line(line);
        } catch (...) {
            return false;
        }
        last = std::regex_replace(heard.str(), std::regex("(^|\n)[0-9.]+ "), "$1");
        return true;
    }
    Role& role() { return practice().roles.at(home().RoleId); }

    double has() {                                      // everything it has ever earned and not spent, in coins
        auto& it = role();
        double all = 6. * it.exp;
        for (int level = 1; level < it.level; ++level) all += 6. * roleGrowth[level].exp;
        for (auto [currency, worth] : {std::pair(Currency::coins, 1), {Currency::spiritStones, 67}, {Currency::immortalStones, 5000}}) all += double(worth) * Balance(currency, it);
        for (auto& stack : it.get<Bag>().BagItemList) all += double(PriceOf(stack.ItemID, Currency::coins)) * double(stack.all());
        return all;
    }
    void note(const std::string& what, auto act) {
        double began = gameTime(), before = has();
        act();
        auto& source = sources[what];
        source.minutes += (gameTime() - began) / 60, source.worth += (has() - before) / role().level;
    }

    // Who asks the same again gets another answer; who has none that helps is left.
    void answer(std::map<std::string, int>& asked, const std::string& wanted) {
        does("key PageUp");
        int times = asked[last]++;
        if (times % 2 == 0 && times < 6 && !wanted.empty() && does("find " + wanted)) return void(does("key Up"));
        std::string keys = "key Right";
        for (int i = 0; i < times / 2; ++i) keys += "\nkey Right";
        if (times < 6) does(keys + "\nkey Up");
        else does("key Down\nwait 0.5"), asked.clear();
    }
    void goOn(double until, const std::string& wanted = "") {                           // with whatever has begun: talks, walks and fights, until nothing comes any more
        constexpr double patience = 45;                 // a walk over two maps
        std::map<std::string, int> asked;
        for (double quiet = gameTime(); gameTime() < until && gameTime() < quiet + patience;) {
            auto* top = screens().Top();
            bool isInside = home().CurMapId == 254;     // a dungeon, where one goes from one to the next
            if (isInside && gameTime() > quiet + 10) does("key G\nwait 0.3\nkey Up\nwait 12\nkey F\nwait 1");
            if (game.isInBattle || (top && top->asks) || (top && top->name != "MyWorld")) quiet = gameTime();
            if (game.isInBattle && !prefs().AutoSkill) does("key Ctrl+Down");
            else if (!game.isInBattle && top && top->asks) answer(asked, wanted);
            else if (!game.isInBattle && top && top->name != "MyWorld") does("key Down");
            does("wait 1");
        }
    }

    void claim() {
        does("open Schedule\nwait 1\nfind Check In\nkey Up\nwait 0.5\nkey Up\nwait 1\nkey Up\nwait 1");
        does("open Fuli\nwait 1\nfind Claim everything\nkey Up\nwait 5");
        screens().closeAll({"MyWorld", "ChatKq"});
        does("wait 1");
    }
    void pay() {
        does("open Recharge\nwait 0.2\nfind Buy 100\nkey Up\nfind Alipay\nkey Up\nwait 0.2\nfind Confirm\nkey Up\nwait 0.5\nfind Confirm Payment\nkey Up\nwait 1");
        screens().closeAll({"MyWorld", "ChatKq"});
        does("wait 1");
    }
    void play(double minutes) {
        double end = gameTime() + 60 * minutes;
        note("the story", [&] {
            bool isTaken = does("open Renwu\nwait 0.5\nkey Up\nkey Up\nfind Track quest\nkey Up\nwait 2");
            screens().closeAll({"MyWorld", "ChatKq"});
            if (isTaken || does("wait 1\nkey G\nfind Old Whitebrow\nkey Up\nwait 12")) goOn(end);
        });
        constexpr struct { const char *list, *what, *wanted; } all[] = {    // as the day's lists call it, and whoever knows of it
            {"Daily", "Faction Quests", "Faction lessons"}, {"Limited", "Void Lord", "Void Lord"}, {"Daily", "Dungeons", "Ningguang"},
            {"Limited", "World Boss", "Challenge"}, {"Limited", "Beasts of Ridge", "leader"}, {"Limited", "Beasts of Snow", "leader"},
            {"Daily", "Bounties", "Bounty"}, {"Daily", "Exorcism", "Exorcism"}, {"Daily", "Treasure Maps", "Half a treasure map"}};
        for (auto& [list, what, wanted] : all)
            for (double before = -1; has() > before;) {                     // as long as it pays
                if (gameTime() >= end) return;
                before = has();
                note(what, [&] {
                    bool isThere = does(std::string("open Schedule\nwait 1\nfind ") + list + "\nkey Up\nfind " + what + "\nkey Up\nwait 2");
                    if (isThere) goOn(end, wanted);
                    screens().closeAll({"MyWorld", "ChatKq"});
                    does("wait 1");
                });
            }
    }
};

void live(const char* who, double minutes, int days, int level) {
    Living life;
    life.does("# role: level " + std::to_string(level) + ", coins 3000, stones 50, spirits 200, map 6\nclock 2030-03-01T20:00+08:00\nopen Guest\nopen MyWorld\nwait 3");
    std::printf("\n%s\n day level    coins spirits stones\n", who);
    for (int day = 1; day <= days; ++day) {
        auto date = std::chrono::year_month_day(std::chrono::sys_days(std::chrono::year(2030) / 3 / 1) + std::chrono::days(day - 1));
        char clock[40];
        std::snprintf(clock, sizeof clock, "clock 2030-%02u-%02uT20:00+08:00", unsigned(date.month()), unsigned(date.day()));
        life.does(clock);
        life.note("claiming", [&] { life.claim(); });
        if (day % 7 == 1) life.note("paying", [&] { life.pay(); });
        if (minutes > 0) life.play(minutes);
        auto& role = life.role();
        if (day < 4 || day % 7 == 0 || day == days)
            std::printf("%4d%6d%9d%8d%7d\n", day, role.level, Balance(Currency::coins, role), Balance(Currency::spiritStones, role), Balance(Currency::immortalStones, role));
        std::fflush(stdout);
    }
    for (auto& [what, source] : life.sources)
        if (source.worth > 0 || source.minutes > 1) std::printf("%-20s%7.0f in %4.0f minutes, %5.0f a minute\n", what.c_str(), source.worth, source.minutes, source.worth / std::max(1., source.minutes));
}
}

int main(int count, char** words) {
    int days = count > 1 ? std::atoi(words[1]) : 3, level = count > 2 ? std::atoi(words[2]) : 1;
    if (days < 1 || level < 1 || count > 3) return std::cerr << help, 2;
    live("only signs in, pays and claims", 0, days, level);
    live("plays for 20 minutes a day", 20, days, level);
    live("plays for an hour a day", 60, days, level);
}
