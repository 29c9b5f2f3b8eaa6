// A home as one walks through it: the housekeeper, the fields, and all that has been set up there, each heard at its place.
#include "home/yard.hpp"

#include "common/ambience.hpp"
#include "core/chance.hpp"
#include "core/speech.hpp"
#include "core/tell.hpp"
#include "core/zither.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "home/children.hpp"
#include "home/farm.hpp"
#include "home/farm_messages.hpp"
#include "home/housekeeper.hpp"
#include "player.hpp"
#include "social/bonds.hpp"
#include "ui/dialogs.hpp"
#include "world/talks.hpp"
#include "world/world.hpp"

#include <algorithm>

// What stands there

namespace {
struct Building { int id; Text name; int kind; };
Table<Building> buildings{"HomeBuilding", {"Id", "Name", "Kind"}};

constexpr int housekeeper = 90, fields = 16;
constexpr int tableNpc = 108, firstZither = 109, wishTreeNpc = 111, firstChild = 1000;

bool isAtHome() { return World::exists() && home().CurMapId == MapId::aHome; }

// Those that one can do something with are met like people.
int numberOf(const HomeObject& object) {
    auto kind = KindOf(object);
    auto isChild = [](auto& other) { return KindOf(other) == child; };
    auto& all = home<Yard>().objects;
    if (kind == child) return firstChild + int(std::count_if(all.begin(), std::ranges::find(all, object.uuid, &HomeObject::uuid), isChild));
    return kind == zither ? firstZither + SlotOf(object) : kind == diningTable ? tableNpc : kind == wishTree ? wishTreeNpc : 0;
}

Routine MeetChild(std::string uuid) {
    co_await CreateDialog({{"爹娘老是不和我玩，呜呜。", "Nobody ever plays with me, boo-hoo."}, {{{"查看子女信息", "About the child"}}}});
    open("Kid", uuid);
}
void meetChild(const HomeObject& object) {
    auto& farm = home<Farm>();
    if (!farm.IsMyField() && farm.FriendHomeId != home<Bonds>().SpouseRoleId) return PlayTextSound({"欢迎来到我家。", "Welcome to my home."});
    game().routines.start(MeetChild(object.uuid));
}

void settle() {                                         // those who can be met, as they stand there now
    std::vector<Npc> before;                            // whom one stands beside already
    std::ranges::copy_if(world().map.people, std::back_inserter(before), &Npc::isNear);
    world().remove([](auto& npc) { return (npc.id >= tableNpc && npc.id <= wishTreeNpc) || npc.id >= firstChild; });
    for (auto& object : home<Yard>().objects) {
        int number = numberOf(object);
        if (!number) continue;
        Npc npc{.id = number, .name = NameOf(object), .area = {object.at, reach}, .inList = true};
        npc.isNear = std::ranges::count(before, number, &Npc::id) > 0;
        if (KindOf(object) == child)
            npc.meets = [object](Meets state) {
                if (state == Meets::talks) meetChild(object);
            };
        world().map.put(std::move(npc));
    }
}
}

ObjectKind KindOf(const HomeObject& object) { return ObjectKind(buildings[object.kind].kind); }
Text NameOf(const HomeObject& object) {
    if (KindOf(object) != child) return buildings[object.kind].name;
    return object.name.empty() ? pets[object.kind + childKinds].name : object.name;
}
int SlotOf(const HomeObject& zither) { return zither.uuid.starts_with(":"); }

void AddBuilding(const HomeObject& object) {
    auto& all = home<Yard>().objects;
    auto known = std::ranges::find(all, object.uuid, &HomeObject::uuid);
    if (known == all.end()) all.push_back(object);
    else *known = object;
    if (isAtHome()) settle();
}
bool RemoveBuilding(const std::string& uuid) {
    bool isGone = std::erase_if(home<Yard>().objects, [&](auto& object) { return object.uuid == uuid; });
    if (isGone && isAtHome()) settle();
    return isGone;
}
void PlayDogAudio() { ++home<Yard>().thefts; }

// What one hears there

namespace {
struct Noise { const char* sound; double least, most; };
Noise noiseOf(const HomeObject& object) {
    static const std::map<int, Noise> byBuilding{{1, {"Sound/Surround/crickets", 4, 8}}, {5, {"Sound/Surround/mill", 0, 0}}};
    static const std::map<ObjectKind, Noise> byKind{{child, {"Sound/Home/child", 8, 20}}, {diningTable, {"Sound/Home/cups", 8, 15}}, {wishTree, {"Sound/Home/wishes", 2, 5}}};
    if (auto own = byBuilding.find(object.kind); own != byBuilding.end()) return own->second;
    auto its = byKind.find(KindOf(object));
    return its == byKind.end() ? Noise{"", 0, 0} : its->second;
}

Routine playAgainAndAgain(std::string score, Place at) {
    for (;; co_await wait(3)) co_await PlayGuzheng(score, {.at = at});
}

struct Lively {
    Place at;
    std::optional<Ambient> noise = {};
    std::optional<Animal> dog = {};
    int thefts = home<Yard>().thefts;
    std::string score = {};
    Routines tune = {};

    explicit Lively(const HomeObject& object) : at(object.at) {
        if (auto [sound, least, most] = noiseOf(object); *sound) noise.emplace(sound, Sound{.at = at, .reach = 30}, least, most);
        if (KindOf(object) == ::dog) dog.emplace(Animal::dog, at);
    }
    void play(const std::string& wanted) {              // what is written for it now
        if (std::exchange(score, wanted) == wanted) return;
        tune.clear();
        if (!score.empty()) tune.start(playAgainAndAgain(score, at));
    }
    void tick() {
        if (noise) noise->tick();
        if (dog) dog->Update();
        int before = std::exchange(thefts, home<Yard>().thefts);
        if (dog && thefts != before) PlayAudio("Sound/Game/DogAngry", {.at = dog->At()});
        tune.tick();
    }
};

// A ripe crop is heard on the way past, by what it is.
struct Ripe { int seed, mature; };
Table<Ripe> pictures{"Item", {"ItemId", "MatureStatusModel"}};

std::optional<Ambient> ripeCrop(int land, int seed) {
    auto* npc = world().map.find(land);
    int picture = pictures[seed].mature;
    if (!npc || picture < 11 || picture > 13) return {};
    static const char* sounds[] = {"Sound/Home/fruit", "Sound/Home/flower", "Sound/Home/vegetable"};
    return Ambient(sounds[picture - 11], {.at = npc->area.at, .reach = 12}, 1.5, 3);
}

Routine live() {
    std::map<std::string, Lively> lively;
    std::map<int, std::optional<Ambient>> ripe;
    for (;; co_await nextTick()) {
        auto& yard = home<Yard>();                      // anew each time: another role may play by now
        std::erase_if(lively, [&](auto& each) { return !std::ranges::count(yard.objects, each.first, &HomeObject::uuid); });
        for (auto& object : yard.objects) {
            auto& thing = lively.try_emplace(object.uuid, object).first->second;
            if (KindOf(object) == zither) thing.play(screens().find("GuZheng") ? "" : yard.scores[size_t(SlotOf(object))]);
            thing.tick();
        }
        for (auto& land : home<Farm>().LandInfoList) {
            if (land.Status() != LandInfoItem::ripe) ripe.erase(land.LandID);
            else if (auto& crop = ripe.try_emplace(land.LandID, ripeCrop(land.LandID, land.SeedID)).first->second) crop->tick();
        }
    }
}

// Arriving

Routine MeetHousekeeper() {
    co_await CreateDialog({{"欢迎来到我家。", "Welcome to my home."}, {{{"送我回家", "Take me home"}}}});
    open("OnHomeBtn", "1");
}
bool greet(const char* voice) {                         // false if nobody hears her
    constexpr int hers = 2001;
    StopAudio(hers);
    auto* npc = world().map.find(housekeeper);
    return npc && IsHeard(PlayAudio(std::string("Voice/Npc/") + voice, {.voice = true, .at = npc->area.at, .id = hers}));
}
void meetHousekeeper(Meets state) {
    if (!home<Farm>().IsMyHome()) {
        if (state == Meets::talks) game().routines.start(MeetHousekeeper());
        return;
    }
    bool isHeard = greet(state == Meets::comes ? "24000001" : state == Meets::leaves ? "24000004" : Any(2) ? "24000002" : "24000003");
    if (state == Meets::talks) game().routines.start(Housekeeping(isHeard));
}

void meetField(int land) {
    if (home<Farm>().FindLandByID(land)) open("FieldDetail", land);
    else PlayTextSound({"此田园还未建设。", "This field isn't dug yet."});
}

Routine welcome() {                                     // they have heard one come
    co_await wait(1);
    for (HomeObject object : std::vector(home<Yard>().objects)) {
        const char* call = KindOf(object) == dog ? "DogSound" : KindOf(object) != child ? "" : home().myRole % 2 ? "baba" : "mama";
        if (*call) co_await PlayAudio(std::string("Sound/Game/") + call, {.at = object.at});
    }
}

void settleIn() {
    if (!isAtHome()) return;
    auto* keeper = world().map.find(housekeeper);
    bool isBack = keeper && keeper->meets;              // after a lost connection: all goes on, and nobody greets anew
    if (keeper) keeper->meets = meetHousekeeper;
    for (int land = 0; land < fields; ++land)
        if (auto* npc = world().map.find(land))
            npc->meets = [land](Meets state) {
                if (state == Meets::talks) meetField(land);
            };
    settle();
    if (!isBack) world().routines.start(live());
    if (!home<Farm>().IsMyHome()) return;
    net().ask<LandList>({}, Wait::quiet);
    if (!isBack) world().routines.start(welcome());
}

void OnGoFriendHome(const VisitHome::Reply& visited) {
    auto& farm = home<Farm>();
    farm.FriendHomeName = visited.name;
    farm.FriendHomeId = u32(visited.owner) == home().RoleId ? 0 : u32(visited.owner);
    if (!farm.FriendHomeId) farm.HomeType = visited.style;
    farm.TotalLandNum = visited.totalPlots;
    ShowLands(visited.plots);
    auto& yard = home<Yard>();
    yard.objects.clear();
    yard.scores = {visited.score, visited.secondScore};
    for (auto& [uuid, kind, at, owner] : visited.buildings) yard.objects.push_back({uuid, kind, at, u32(owner)});
    for (auto& [uuid, kind, at, name] : visited.kids) yard.objects.push_back({uuid, kind, at, 0, name});
    afterBattle(settleIn);
}
}

void yard(Feature& f) {
    f.on<VisitHome>(OnGoFriendHome);
    f.on<EnterWorldMap>([](auto&) { home<Farm>().FriendHomeId = 0; });          // one visits nobody any more
}
