#pragma once
#include "common/ambience.hpp"
#include "world/animals.hpp"
#include "world/follow_pet.hpp"
#include "world/gps.hpp"
#include "world/role_controller.hpp"
#include "world/self_entity.hpp"
#include "world/world_map.hpp"

// The world around the role: the map it stands on, what sounds there, and who follows it. The screen "MyWorld" owns it.
class World : public Live<World> {
public:
    void enter(WorldMap map);
    void Update(const std::optional<Wish>& wish);
    void add(const std::vector<MapNpc>& people);            // who isn't there yet
    void addSent();                             // whom the server has put onto this map
    void remove(const std::function<bool(const Npc&)>& goes);
    void meet();                                // whoever is near now, and whoever isn't any more
    void sleep();                               // nothing moves and nothing sounds until the next Update: a battle is fought

    WorldMap map;
    RoleController role;
    std::optional<Gps> gps;                     // the beacon
    bool editGps = false;                       // the walking keys move it
    bool isStrange = false;                     // nobody has said yet which map this is
    std::function<std::optional<Wish>()> hands; // of a game on whose screen one walks as well
    Routines routines;                          // what takes time here, and ends with the map
    Routines journeys;                          // what leads to other maps

private:
    std::list<Ambient> noises;
    std::map<int, Ambient> voices;              // of people who call out, now and then
    std::optional<FollowPet> pet, child;        // who follow the role
    std::vector<Animal> animals;
    SelfEntity self;
    bool sounds = false;

    void hush();
    void wake();
    void callOut();
    void findRegion();
    void follow();
};
inline World& world() { return World::instance(); }
