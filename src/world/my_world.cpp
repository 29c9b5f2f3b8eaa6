#include "world/my_world.hpp"

#include "core/audio.hpp"
#include "core/prefs.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "ui/coaching.hpp"
#include "world/folk.hpp"
#include "world/guide.hpp"
#include "world/talks.hpp"
#include "world/team.hpp"

#include <algorithm>

MyWorldLayer::MyWorldLayer() : GameBase(2) {
    standsAlone = true;
    people();
    nearbyPlayers();
    talk();
    doors();
    status();
    states();
    mapLines();
    hands();
    shortcuts();
    operations[Press] = [this] {                // the newcomer guide may want something else first
        Text first = part == &focus ? detour() : Text();
        first.empty() ? usual(Press) : PlayTextSound(Coached(first));
    };
    operations[Back] = [this] {                 // leads out of lists, but never out of the world
        PlayAudio("Sound/System/back");
        part->TriggerReturnEvent();
    };
}

// The map comes first, so that the first words are true.
void MyWorldLayer::Init() {
    if (home().RoleName.empty()) open("Guest");
    open("EnterMap");
    run(begin());
}
Routine MyWorldLayer::begin() {
    co_await until([] { return !home().isEntering; });
    if (world.map.id == MapId::dungeon)                 // the server tells only now who is there, or goes on with a battle first
        co_await until([this, patience = Clock::ticksPerSecond]() mutable {
            return !hidden && (!patience-- || std::ranges::any_of(world.map.people, &Npc::inList));
        });
    hasBegun = true;
    if (home<Guide>().isAt(GuideProcess::finished)) GameBase::Init();
    else co_await guide();
}

void MyWorldLayer::UpdateAlways() {
    headline = world.map.name;
    if (&focus.Level() != list) atHand();               // nobody's finger is moved
    else if (list->currentKey == std::to_string(named)) named = 0;
    hidden || game().isInBattle ? world.sleep() : world.Update(wish());
}

void MyWorldLayer::people() {
    auto listed = [this] {
        std::vector<Npc> all;
        std::ranges::copy_if(world.map.people, std::back_inserter(all), &Npc::inList);
        return all;
    };
    list = &elements.List([this] { return world.map.name + Text{"导航", " navigation"}; }, listed, &Npc::id, &Npc::name,
        [](auto& npc) {
            if (isLed()) return;
            if (home<Guide>().isAt(GuideProcess::nav)) home<Guide>().process = GuideProcess::task;
            GoAndTalk(npc);
        });
}

void MyWorldLayer::PointTo(const std::string& words) {
    auto isNamed = [&](const Text& name) { return !name.empty() && words.find(name.str()) != words.npos; };
    auto here = std::ranges::find_if(world.map.people, [&](auto& npc) { return npc.inList && isNamed(npc.name); });
    auto far = std::ranges::find_if(standing.all(), [&](auto& npc) { return isNamed(npcs[npc.id].name); });
    if (here != world.map.people.end()) named = here->id;
    else if (far != standing.all().end()) named = far->id;
}

void MyWorldLayer::ForgetPeople() {
    if (&focus.Level() == list) list->current = 0;      // heard before it can be pressed
    else list->forget();
}

void MyWorldLayer::atHand() {
    auto* npc = named ? world.map.find(named) : nullptr;
    if (!npc || !npc->inList) return;                   // perhaps on the next map
    list->currentKey = std::to_string(named);
    list->settle();
}

void MyWorldLayer::talk() {
    elements.Button({"对话", "Talk"}, [] { game().routines.start(OnDialogBtn()); })
        .Enabled([this] { return std::ranges::any_of(world.map.people, &Npc::isNear); });
}

void myWorld(Feature& f) {
    f.screen<MyWorldLayer>("MyWorld");
}
