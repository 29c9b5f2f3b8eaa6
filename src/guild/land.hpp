#pragma once
#include "core/text.hpp"
#include "net/message.hpp"
#include "ui/element.hpp"

#include <map>

struct Clan;

// The gang's land: a map with ten who have something to offer. Three of them are only there while their activity runs.
enum : int { steward = 1, advisor, cook, trainer, totem, moneyTree, quietHall, banditLeader, demonStar, blessedLand };
enum GangEvent { celebration = 1, bandits, blessing, demon };

struct GangLand {                                       // as the player knows it
    struct Opening {
        std::chrono::sys_seconds opens = {};
        bool runs = false;
    };
    std::map<int, Opening> activities = {};
    int practiceRoom = 0;                               // its level
    bool isBlessed = false, isLeaving = false;          // the role sits in the blessed land · has asked for another map
};

// What gangs of some level take part in, a row of the schedule: refused below it · the names of all that one level opens
void CheckLevelFor(int row, const Clan& clan);
Text OpensAtGangLevel(int level);

// What one of them says, and where each answer leads. One that leads nowhere ends the talk.
struct Response {
    Text words;
    ScreenElement::Step leads = {};
};
void Say(const Text& words, std::vector<Response> responses, bool isRecorded = false);
bool Greet(int npc, const std::string& voice);          // with a recording; false if nobody hears it
const Text back{"返回", "Return"}, understood{"我知道了", "I see"};

void TalkToSteward();
void TalkToAdvisor();
void TalkAbout(GangEvent activity);                      // when it runs, and for those who may: when it is to
void TalkAboutBuildings();
void TalkAboutMirrorFate();
void TalkAboutIceAndFire();
void TalkAboutTerritories();
