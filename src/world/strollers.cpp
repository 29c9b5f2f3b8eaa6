// Whom one meets on the maps of the practice world: fellows who walk about the town, those who come along with a team, and whoever
// else visits it. With the setting practice_team the first of them is the captain of everybody's team.
#include "common/ghost_realm.hpp"
#include "common/messages.hpp"
#include "common/people.hpp"
#include "core/settings.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "practice/fellows.hpp"
#include "practice/sayings.hpp"
#include "world/parties.hpp"
#include "world/positions.hpp"
#include "world/walker.hpp"
#include "world/world_map.hpp"

#include <algorithm>

namespace {
constexpr float inView = 100;

struct Tour {
    u32 who;
    u8 line, mount;                                     // line: the copy of the map
    int speed, rest;                                    // units a second; seconds at its end
    std::vector<Place> corners;
    int map = MapId::town;
};
const Tour tours[] = {
    {900'001, 1, 0, 6, 20, {{300, 270}, {300, 118}, {450, 118}, {450, 302}, {336, 302}, {312, 272}}},
    {900'002, 1, 0, 5, 30, {{302, 350}, {302, 450}, {450, 450}, {450, 302}, {330, 302}, {318, 340}}},
    {900'003, 1, 3, 8, 25, {{262, 302}, {160, 302}, {160, 450}, {302, 450}, {302, 350}, {280, 330}}},
    {900'004, 1, 7, 8, 40, {{298, 240}, {298, 118}, {160, 118}, {160, 302}, {262, 302}, {280, 262}}},
    {900'005, 1, 0, 4, 15, {{300, 118}, {400, 118}, {200, 118}}},
    {900'006, 2, 1, 8, 20, {{160, 302}, {160, 118}, {300, 118}, {300, 250}}},
    {900'014, 1, 0, 0, 60, {{374, 252}}},
    {900'011, 1, 0, 0, 60, {{33, 162}}, 3},
    {900'012, 1, 0, 0, 60, {{33, 154}}, 3},
    {900'013, 1, 0, 0, 60, {{41, 154}}, 3},
    {900'027, 1, 0, 0, 60, {{41, 162}}, 3},               // never says a word
    {900'016, 1, 0, 5, 30, {{140, 100}, {100, 100}, {120, 70}}, MapId::voidLand},
    {900'019, 1, 0, 4, 40, {{90, 43}, {120, 70}}, MapId::voidLand},
    {900'008, 1, 0, 6, 20, {{90, 90}, {152, 90}, {90, 90}, {90, 150}, {90, 90}}, GhostRealm::first},
    {900'010, 1, 0, 4, 30, {{90, 90}, {28, 90}, {90, 90}, {90, 30}}, GhostRealm::first},
    {900'009, 1, 0, 5, 25, {{90, 150}, {90, 90}, {152, 90}, {90, 90}}, GhostRealm::first},
    {900'015, 1, 0, 5, 20, {{90, 90}, {28, 90}, {90, 90}, {152, 90}, {90, 90}, {90, 30}}, GhostRealm::first},
};

constexpr Place seats[] = {{71, 86}, {79, 86}, {70, 81}, {80, 81}, {75, 89}, {66, 84}, {84, 84}, {68, 78}};

struct Stroller {
    const Tour& tour;
    const Fellow& who;
    Walker body{tour.corners.back()};
    double rests = 0;                                   // until then

    void tick() {
        if (body.way.empty() && gameTime() >= rests) body.way.assign(tour.corners.begin(), tour.corners.end());
        body.walk(float(tour.speed) / 10);
        if (body.way.empty() && gameTime() >= rests) rests = gameTime() + tour.rest;
    }
};

// What the town knows of a visitor who stands in the world.
struct Guest {
    int visit = 0, map = 0;
    Place at;                                           // as the server knew it last
    double placed = 0;                                  // when something else than walking has put the role there
    std::set<u32> known = {}, greeted = {};
};

struct Passer {                                       // as others see him
    u32 id;
    Text name;
    int kind;
    Place at;
    int speed = 0, mount = 0;
};
Positions::Seen seen(const Passer& who) {
    auto [x, z] = sent(who.at);
    return {.player = who.id, .motion = u16(who.speed << 9), .place = u64(who.mount) << 56 | u64(z) << 28 | u64(x)};
}

class Streets : public Live<Streets> {
public:
    Streets() {
        for (auto& tour : tours) strollers.push_back({.tour = tour, .who = *FindFellow(tour.who), .rests = 5 + 15 * double(strollers.size())});       // one after the other
    }
    void tick();
    void know(const OwnPosition::Request& told, Role& role);
    OwnTeam::Reply teamOf(Role& role);
    Text stop(u32 fellow);

    std::set<u32> alone;                                // roles that have hidden whoever is around

private:
    std::vector<Stroller> strollers;
    std::map<u32, Guest> guests;                        // by role

    Guest* guest(const Role& role);
    std::vector<Passer> around(const Role& role);
    static bool isHere(const Tour& tour, const Role& role);
    bool isTakenAlong(u32 fellow) const;                // in somebody else's team
    void addCompanions(const Passer& leader, std::vector<Passer>& all) const;
    void show(Role& role, Guest& guest);
    void greet(Role& role, Guest& guest);
};

void Streets::tick() {
    for (auto& stroller : strollers) stroller.tick();
    for (auto& visit : practice().visits)
        if (auto* known = visit.role ? guest(*visit.role) : nullptr) show(*visit.role, *known);
}

Guest* Streets::guest(const Role& role) {               // none before the role stands in the world
    auto known = guests.find(role.id);
    return known != guests.end() && role.visit && known->second.visit == role.visit->number ? &known->second : nullptr;
}

std::vector<Passer> Streets::around(const Role& role) {
    std::vector<Passer> all;
    for (auto& [tour, who, body, rests] : strollers)
        if (isHere(tour, role) && who.IsOn() && !isTakenAlong(who.id)) all.push_back({who.id, who.name, who.kind, body.at, body.way.empty() ? 0 : tour.speed, tour.mount});
    if (role.map == MapId::guildLand)                   // the gang sits by its fire
        for (size_t taken = 0; auto& who : fellows())
            if (who.IsOn() && taken < std::size(seats) && role.get<Clan>().Has(who.id)) all.push_back({who.id, who.name, who.kind, seats[taken++]});
    for (auto& visit : practice().visits) {
        auto* other = visit.role;
        if (other && other->id != role.id && other->map == role.map && other->line == role.line && guest(*other) &&
            (role.map < MapId::dungeon || other->visits == role.visits))
            all.push_back({other->id, other->name, other->kind, other->at});
    }
    auto leaders = all;
    leaders.push_back({role.id, role.name, role.kind, role.at});
    for (auto& leader : leaders) addCompanions(leader, all);
    std::erase_if(all, [&](auto& who) { return distance(who.at, role.at) > inView; });
    return all;
}

bool Streets::isHere(const Tour& tour, const Role& role) {
    return tour.line == role.line && tour.map == (GhostRealm::holds(role.map) ? GhostRealm::first : role.map);
}

bool Streets::isTakenAlong(u32 fellow) const {
    auto* party = Parties::instance().of(fellow);
    return party && party->captain() != fellow && party->followers.contains(fellow);
}

// They walk half around whom they follow.
void Streets::addCompanions(const Passer& leader, std::vector<Passer>& all) const {
    static constexpr Place beside[] = {{-2, -1}, {2, -1}, {-1, -3}, {1, -3}};
    auto* party = Parties::instance().of(leader.id);
    if (!party || party->captain() != leader.id) return;
    for (size_t i = 0; u32 id : party->members)
        if (auto* who = FindFellow(id); who && id != leader.id && who->IsOn() && party->followers.contains(id)) {
            auto [x, z] = beside[i++ % std::size(beside)];
            all.push_back({id, who->name, who->kind, {leader.at.x + x, leader.at.z + z}, 6});
        }
}

void Streets::show(Role& role, Guest& guest) {
    if (int before = std::exchange(guest.map, role.map); before != role.map) {
        if (before) role.line = 1;                      // who has just logged in is back on the old one
        role.tell<CurrentLine>({role.line});
    }
    auto* party = Parties::instance().of(role.id);
    auto captain = std::ranges::find(strollers, party ? party->captain() : 0, [](auto& stroller) { return stroller.who.id; });
    if (captain != strollers.end() && party->followers.contains(role.id) && role.map == MapId::town) role.at = captain->body.at;
    auto all = around(role);
    if (all.empty() && guest.known.empty()) return;
    PlayersHere::Reply come;
    Positions::Reply places;
    auto gone = std::exchange(guest.known, {});
    for (auto& who : all) {
        if (!gone.erase(who.id)) come.all.push_back({who.id, who.name.str(), i16(who.kind), sent(who.at), u16(who.mount)});
        guest.known.insert(who.id);
        places.seen.push_back(seen(who));
    }
    for (u32 id : gone) role.tell<PlayerLeft>({id});
    if (!come.all.empty()) role.tell<PlayersHere>(come);
    role.tell<Positions>(places);
    greet(role, guest);
}

void Streets::greet(Role& role, Guest& guest) {
    if (alone.contains(role.id)) return;
    for (auto& [tour, who, body, rests] : strollers)
        if (guest.known.contains(who.id) && body.way.empty() && distance(body.at, role.at) < 5 && !guest.greeted.contains(who.id) && !Shuns(role, who.id))
            if (auto words = RemarkOf(role, who, "street", Chatter::near); !words.empty()) {
                guest.greeted.insert(who.id);
                role.tell<Notice>({Text{"{0}说：{1}", "{0} says: {1}"}(who.name, words).str()});
            }
}

void Streets::know(const OwnPosition::Request& told, Role& role) {
    auto* known = guest(role);
    if (!known) return;
    if (distance(known->at, role.at) > 0.01f) known->placed = gameTime();
    if (gameTime() > known->placed + 1) role.at = told.at;
    known->at = role.at;
}

OwnTeam::Reply Streets::teamOf(Role& role) {
    auto& known = guests[role.id];
    if (known.visit != role.visit->number) known = {.visit = role.visit->number, .at = role.at};
    auto& parties = Parties::instance();
    if (settings().number("practice_team") && !parties.of(role.id)) parties.join(*parties.of(tours[0].who), role.id);
    return TeamOf(role);
}

Text Streets::stop(u32 fellow) {
    constexpr double patience = 120;
    auto met = std::ranges::find(strollers, fellow, [](auto& stroller) { return stroller.who.id; });
    if (met == strollers.end() || isTakenAlong(fellow)) return {};
    auto& [tour, who, body, rests] = *met;
    body.way.clear();
    rests = std::max(rests, gameTime() + patience);
    WorldMap map(tour.map, {});
    auto* region = map.region(body.at);
    Text place = !region || region->name.zh.starts_with(map.name.zh) ? map.name : Text{"{0}的{1}", "{1}, {0}"}(map.name, region->name);
    return tour.line == 1 ? place : place + Text{"，{0}线", ", line {0}"}(tour.line);
}

Routine live(std::shared_ptr<Streets> streets) {
    for (;;) {
        co_await wait(0.1);
        streets->tick();
    }
}
}

bool WalksAbout(u32 fellow) {
    auto tour = std::ranges::find(tours, fellow, &Tour::who);
    return tour != std::end(tours) && tour->speed && tour->map == MapId::town;
}

Text WaitsAt(u32 fellow) { return Streets::exists() ? Streets::instance().stop(fellow) : Text(); }

void strollers(Feature& f) {
    auto streets = std::make_shared<Streets>();
    practice().run(live(streets));
    f.practice<OwnPosition>([=](auto& told, Role& role) { streets->know(told, role); });
    f.practice<ConfirmSync>([](auto&, Role&) {});
    f.practice<HidePlayers>([=](auto& asked, Role& role) { asked.mode ? void(streets->alone.insert(role.id)) : void(streets->alone.erase(role.id)); });
    f.practice<OwnTeam>([=](auto&, Role& role) { return streets->teamOf(role); });
}
