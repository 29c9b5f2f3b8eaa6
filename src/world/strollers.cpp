// Whom one meets on the maps of the practice world: fellows who walk about the town, and whoever else visits it. With the setting
// practice_team the first of them is the captain of everybody's team.
#include "core/settings.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "practice/fellows.hpp"
#include "world/positions.hpp"
#include "world/team_messages.hpp"
#include "world/walker.hpp"

#include <algorithm>

namespace {
constexpr float inView = 100;

struct Tour {                                           // of a fellow, in their order
    u8 line, mount;                                     // line: the copy of the map
    int speed, rest;                                    // units a second; seconds at its end
    std::vector<Place> corners;
    Text says;
};
const Tour tours[] = {
    {1, 0, 6, 20, {{300, 270}, {300, 118}, {450, 118}, {450, 302}, {336, 302}, {312, 272}}, {"这里的石头会哼歌，你听见了吗？", "The stones here are humming. Can you hear it?"}},
    {1, 0, 5, 30, {{302, 350}, {302, 450}, {450, 450}, {450, 302}, {330, 302}, {318, 340}}, {"钟声在北边，跟着它就不会迷路。", "The bell is in the north. Follow it and you won't get lost."}},
    {1, 3, 8, 25, {{262, 302}, {160, 302}, {160, 450}, {302, 450}, {302, 350}, {280, 330}}, {"我的鹤今天不肯飞。", "My crane won't fly today."}},
    {1, 7, 8, 40, {{298, 240}, {298, 118}, {160, 118}, {160, 302}, {262, 302}, {280, 262}}, {"别怕，它吃过了。", "Don't worry, it has eaten."}},
    {1, 0, 4, 15, {{300, 118}, {400, 118}, {200, 118}}, {"糖铺的芝麻糖出锅了！", "The sweet shop has fresh sesame candy!"}},
    {2, 1, 8, 20, {{160, 302}, {160, 118}, {300, 118}, {300, 250}}, {"这条线清静。", "It is quiet on this line."}},
};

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
    bool follows = false;                               // its captain
    std::set<u32> known = {}, greeted = {};
};

struct Somebody {                                       // as others see him
    u32 id;
    Text name;
    int kind;
    Place at;
    int speed = 0, mount = 0;
};
Positions::Seen seen(const Somebody& who) {
    auto [x, z] = sent(who.at);
    return {.player = who.id, .motion = u16(who.speed << 9), .place = u64(who.mount) << 56 | u64(z) << 28 | u64(x)};
}

class Streets {
public:
    Streets() {
        for (auto& tour : tours) {
            size_t number = strollers.size();
            strollers.push_back({.tour = tour, .who = fellows()[number], .rests = 5 + 15 * double(number)});       // one after the other
        }
    }
    void tick();
    void know(const OwnPosition::Request& told, Role& role);
    OwnTeam::Reply teamOf(Role& role);
    void follow(bool on, const Role& role) { guests[role.id].follows = on; }

private:
    std::vector<Stroller> strollers;
    std::map<u32, Guest> guests;                        // by role

    Guest* guest(const Role& role);
    std::vector<Somebody> around(const Role& role);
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

std::vector<Somebody> Streets::around(const Role& role) {
    std::vector<Somebody> all;
    if (role.map == MapId::town)
        for (auto& [tour, who, body, rests] : strollers)
            if (tour.line == role.line) all.push_back({who.id, who.name, who.kind, body.at, body.way.empty() ? 0 : tour.speed, tour.mount});
    for (auto& visit : practice().visits) {
        auto* other = visit.role;
        if (other && other->id != role.id && other->map == role.map && other->line == role.line && guest(*other) &&
            (role.map != MapId::aHome || other->visits == role.visits))
            all.push_back({other->id, other->name, other->kind, other->at});
    }
    std::erase_if(all, [&](auto& who) { return distance(who.at, role.at) > inView; });
    return all;
}

void Streets::show(Role& role, Guest& guest) {
    if (std::exchange(guest.map, role.map) != role.map) role.tell<CurrentLine>({role.line = 1});
    if (guest.follows && role.map == MapId::town) role.at = strollers[0].body.at;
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
    if (role.map != MapId::town) return;
    for (auto& [tour, who, body, rests] : strollers)
        if (tour.line == role.line && body.way.empty() && distance(body.at, role.at) < 5 && !guest.greeted.contains(who.id) && IsTurn(role, Chatter::near)) {
            guest.greeted.insert(who.id);
            role.tell<Notice>({Text{"{0}说：{1}", "{0} says: {1}"}(who.name, tour.says).str()});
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
    if (!settings().number("practice_team")) return {};
    auto& captain = strollers[0].who;
    OwnTeam::Reply team{.members = {{captain.id, i16(captain.LevelBeside(role)), captain.name.str(), 0x12, u8(captain.kind), MapType::openWorld, MapId::town},
                                    {role.id, i16(role.level), role.name, 2, u8(role.kind), MapType::openWorld, role.map}},
                        .team = "practice"};
    if (known.follows) team.followers.push_back({role.id});
    return team;
}

Routine live(std::shared_ptr<Streets> streets) {
    for (;;) {
        co_await wait(0.1);
        streets->tick();
    }
}
}

void strollers(Feature& f) {
    auto streets = std::make_shared<Streets>();
    practice().run(live(streets));
    f.practice<OwnPosition>([=](auto& told, Role& role) { streets->know(told, role); });
    f.practice<ConfirmSync>([](auto&, Role&) {});
    f.practice<OwnTeam>([=](auto&, Role& role) { return streets->teamOf(role); });
    f.practice<FollowTeam>([=](auto& asked, Role& role) { streets->follow(asked.follow == 1, role); });
}
