// Somebody lives in the practice world itself, by the keys of the client: what he earns there, from what, and in how many minutes.
#include "battle/battles.hpp"
#include "common/role_level.hpp"
#include "core/conductor.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/script.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "practice/practice.hpp"
#include "practice/role.hpp"

#include <cstdio>
#include <iostream>
#include <sstream>

namespace {
constexpr const char* help = R"(live [DAYS [LEVEL]]

Three players of the practice world, day by day, for 3 days if nothing is said: one only signs in, pays and claims, one plays for 20
minutes, one for an hour, which takes half a second a day. They take the first answer of every talk, or the one that they have come for,
and fight in automatic mode. Told is what each thing to do has brought, in coins for each level; an average minute is meant to bring 65.
)";

struct Living {
    std::ostringstream heard;
    std::string last;                                   // what the last lines have answered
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
        last.clear();
        std::istringstream all(heard.str());
        for (std::string line; std::getline(all, line);)
            if (size_t at = line.find(" say 0 "); at != line.npos) last += line.substr(at) + "\n";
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

    // Who asks the same again gets another answer; who has none, or none that helps, is left.
    void answer(std::set<std::string>& tried, const std::string& wanted) {
        does("key PageUp");
        std::string question = last, before = question;
        bool isWrong = question.find("Listen again") != question.npos;
        for (auto& words : split(wanted, "|"))
            if (does("find " + words) && tried.insert(question + words).second) return void(does("key Up"));
        for (does("key PageUp\nkey Right"), last.erase(0, question.size()); last != before; does("key Right")) {
            if (tried.insert(question + last).second || isWrong) return void(does("key Up"));
            before = last;
        }
        does("key Down\nwait 0.5");
        tried.clear();
    }
    void goOn(double until, const std::string& wanted = "") {                           // with whatever has begun: talks, walks and fights, until nothing comes any more
        constexpr double patience = 10;
        std::set<std::string> tried;
        Place stood = home().at;
        for (double quiet = gameTime(); game.isInBattle || (gameTime() < until && gameTime() < quiet + patience);) {
            auto* top = screens().Top();
            bool isInside = home().CurMapId == 254;     // a dungeon, where one goes from one to the next
            if (isInside && gameTime() > quiet + 5) does("key G\nwait 0.3\nkey Up\nwait 12\nkey F\nwait 1");
            bool walks = distance(std::exchange(stood, home().at), home().at) > 0;
            if (walks || conductor().isSpeaking() || game.isInBattle || (top && top->asks) || (top && top->name != "MyWorld")) quiet = gameTime();
            if (game.isInBattle) tried.clear();
            if (game.isInBattle && !home<Battles>().AutoSkill) does("key Ctrl+Down");
            else if (!game.isInBattle && top && top->asks) answer(tried, wanted);
            else if (!game.isInBattle && top && top->name != "MyWorld") does("key Down");
            does("wait 1");
        }
    }

    void claim() {
        does("open Schedule\nwait 1\nfind Check In\nkey Up\nwait 0.5\nkey Up\nwait 1\nkey Up\nwait 1");
        does("open Fuli\nwait 1");
        for (auto* tab : {"Event Check-in", "Activity Rewards", "New Server Rush", "Limited Time Draw", "Festival Gift", "Level Gift"}) claimIn(tab);
        screens().closeAll({"MyWorld", "ChatKq"});
        does("open Mail\nwait 1\nfind Claim Everything\nkey Up\nfind Confirm\nkey Up\nwait 1");
        screens().closeAll({"MyWorld", "ChatKq"});
        does("wait 1");
    }
    void claimIn(const std::string& tab) {              // whatever can be pressed there
        if (!does("find " + tab + "\nkey Up\nwait 0.5")) return;
        for (std::string before; last != before; does("key Right")) {
            before = last;
            for (auto* way : {"Check in Button", "Draw a prize", "Claim the reward", "Claim\n"})
                if (last.find(way) != last.npos) does("key Up\nwait 1");
        }
        does("key Down");
    }
    void pay() {
        does("open Recharge\nwait 0.2\nfind Buy 100\nkey Up\nfind Alipay\nkey Up\nwait 0.2\nfind Confirm\nkey Up\nwait 0.5\nfind Confirm Payment\nkey Up\nwait 1");
        screens().closeAll({"MyWorld", "ChatKq"});
        does("wait 30");                                // the letter takes a while
    }
    void feed() {                                       // the pet, or it fights no more
        does("open Pet\nwait 1\nkey Up\nkey Up\nwait 0.2\nkey Right\nkey Up\nwait 0.5\nfind lifespan\nkey Up\nwait 0.5\nkey Up\nwait 0.5");
        does("find Bank password\nkey Up\ntype 888888\nkey Return\nkey Up\nwait 1");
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
            {"Daily", "Faction Quests", "Faction lessons"}, {"Limited", "Void Lord", "Void Lord"}, {"Daily", "Dungeons", "Enter the dungeon|Pavilion of Secrets"},
            {"Daily", "Dungeons", "Enter the dungeon|Realm of Longing"}, {"Daily", "Dungeons", "Enter the dungeon|Ningguang"},
            {"Limited", "World Boss", "Challenge"}, {"Limited", "Beasts of Ridge", "leader"}, {"Limited", "Beasts of Snow", "leader"},
            {"Daily", "Bounties", "Bounty"}, {"Daily", "Exorcism", "Exorcism"}, {"Daily", "Treasure Maps", "Half a treasure map"}};
        for (auto& [list, what, wanted] : all)
            repeat(what, std::string("open Schedule\nwait 1\nfind ") + list + "\nkey Up\nfind " + what + "\nkey Up\nwait 2", wanted, end);
        does("open StartTraceNpc (6,299,303)\nwait 40");
        repeat("the Drill Master", "wait 1\nkey G\nfind Drill Master\nkey Up\nwait 12", "Try a round", end);          // which never ends
    }
    void repeat(const std::string& what, const std::string& begin, const std::string& wanted, double end) {
        for (double first = 0, gained = 1; gained > first / 2 && gameTime() < end;) {          // as long as it pays
            double before = has();
            note(what, [&] {
                if (does(begin)) goOn(end, wanted);
                screens().closeAll({"MyWorld", "ChatKq"});
                does("wait 1");
            });
            gained = has() - before;
            if (!first) first = gained;
        }
    }
};

void live(const char* who, double minutes, int days, int level) {
    Living life;
    life.does("# role: level " + std::to_string(level) + ", coins 3000, stones 50, spirits 200, 12006 99, map 6\nclock 2030-03-01T20:00+08:00\nopen Guest\nopen MyWorld\nwait 3");
    std::printf("\n%s\n day level    coins spirits stones\n", who);
    for (int day = 1; day <= days; ++day) {
        auto date = std::chrono::year_month_day(std::chrono::sys_days(std::chrono::year(2030) / 3 / 1) + std::chrono::days(day - 1));
        char clock[40];
        std::snprintf(clock, sizeof clock, "clock 2030-%02u-%02uT20:00+08:00", unsigned(date.month()), unsigned(date.day()));
        life.does(clock);
        if (day % 7 == 1) life.note("paying", [&] { life.pay(); });
        life.note("claiming", [&] { life.claim(); });
        if (minutes > 0) life.feed(), life.play(minutes);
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
