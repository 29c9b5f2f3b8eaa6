// The practice room, where pets train by themselves.
#include "companions/pets.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "game/feature.hpp"
#include "guild/buildings.hpp"
#include "guild/clan.hpp"
#include "guild/land.hpp"
#include "guild/practice_room.hpp"
#include "player.hpp"

#include <algorithm>

namespace {
using std::chrono::minutes, std::chrono::sys_seconds;

struct PracticeRooms {
    static constexpr int id = 2943;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Room { std::string pet; i32 minutes, exp; };
    struct Reply { Rows<Room> rooms; };
};
struct StartPractice {
    static constexpr int id = 2944;
    struct Request { std::string pet; u8 room; static constexpr Keys keys{"PetUUid", "RoomIdx"}; };
    struct Reply { std::string pet; };
};
struct StopPractice {
    static constexpr int id = 2945;
    struct Request { std::string pet; static constexpr Keys keys{"PetUUid"}; };
    struct Reply { std::string pet; i32 gained, exp, level; };
};

struct Room { std::string pet; sys_seconds since; };
using Rooms = std::vector<Room>;

void list(const Rooms& rooms);

Text lasted(int minutes) {
    if (minutes >= mostMinutes) return {"8小时", "8 hours"};
    if (minutes < 60) return Text{"{0}分钟", "{0} minute{s}"}(minutes);
    return Text{"{0}小时", "{0} hour{s}"}(minutes / 60) + Text{"{0}分钟", " {0} minute{s}"}(minutes % 60);
}

void offer(const Rooms& rooms, int room) {              // to whoever can train there
    std::vector<Response> responses;
    for (auto& pet : home<Pets>().PetList)
        if (MayPractice(pet, home().RoleLv))
            responses.push_back({Text{"{0}（{1}级）", "{0} (Level {1})"}(pet.name(), pet.level), [uuid = pet.uuid, room]() -> Routine { co_await net().ask<StartPractice>({uuid, u8(room)}); }});
    responses.push_back({back, [=] { list(rooms); }});
    Say({"这间练功房空着，你可以派遣一只宠物在此处修炼。", "This room is free. Send a pet to practice here."}, std::move(responses));
}

void look(const Rooms& rooms, int number) {
    auto& [uuid, since] = rooms[size_t(number)];
    auto* pet = home<Pets>().FindPet(uuid);
    int passed = int((RightNow() - since) / minutes(1));
    Text words = Text{"你的宠物{0}正在此练功房修炼，已修炼{1}", "Your pet {0} has practiced in this practice room for {1}"}(pet ? pet->name() : Text(), lasted(passed));
    if (pet) words += Text{"，获得{0}经验。", ", and gained {0} experience."}(PracticeExp(passed, pet->level));
    Say(words, {{{"停止修炼", "Stop practicing"}, [uuid]() -> Routine { co_await net().ask<StopPractice>({uuid}); }}, {back, [=] { list(rooms); }}});
}

void list(const Rooms& rooms) {
    std::vector<Response> responses;
    for (int i = 0; i < int(rooms.size()); ++i) {
        bool isOpen = i < home<GangLand>().practiceRoom / 2 + 1;
        auto* pet = home<Pets>().FindPet(rooms[size_t(i)].pet);
        Text state = !isOpen ? Text{"未解锁", "Locked"} : rooms[size_t(i)].pet.empty() ? Text{"空闲", "Idle"} : pet ? pet->name() : Text{"有宠物", "Taken"};
        ScreenElement::Step leads;
        if (isOpen) leads = [=] { rooms[size_t(i)].pet.empty() ? offer(rooms, i) : look(rooms, i); };
        responses.push_back({Text{"{0}号练功房（{1}）", "Practice Room {0} ({1})"}(i + 1, state), leads});
    }
    responses.push_back({{"修炼说明", "Practice Instructions"}, [=] {
        Say({"每个宠物每天在此最多修炼8小时，修炼时间越长，获得的经验越多。结束修炼时，若开始修炼时间不在今天，最多结算两天的修炼时间。",
                "A pet can practice here for 8 hours a day. The longer it does, the more experience. If it came before today, two days at most are counted."},
            {{back, [=] { list(rooms); }}});
    }});
    const struct { Text words; const char* voice; } greetings[] = {
        {{"学的到的是锻炼，学不到的是磨练。", "Drill can be taught. Patience can't."}, "31110002"},
        {{"欲求仙道,先修自身,自身修好，仙道自成。", "Seek the way of the immortals, and train yourself first. The way comes by itself."}, "31110001"},
    };
    auto& [words, voice] = greetings[Any(2)];
    Say(words, std::move(responses), Greet(trainer, voice));
}

void told(const PracticeRooms::Reply& now) {
    Rooms rooms;
    for (auto& room : now.rooms) rooms.push_back({room.pet, RightNow() - minutes(std::max(0, room.minutes))});
    list(rooms);
}

void started(const StartPractice::Reply& begins) {
    auto* pet = home<Pets>().FindPet(begins.pet);
    if (!pet) return;
    pet->isPracticing = 1;
    Say(Text{"你的宠物{0}开始修炼了。", "Your pet {0} has started practicing."}(pet->name()), {{understood}});
}
void stopped(const StopPractice::Reply& ends) {
    auto* pet = home<Pets>().FindPet(ends.pet);
    if (!pet) return;
    Text grown = ends.level > pet->level ? Text{"，升到了{0}级", ", and is level {0} now"}(ends.level) : Text();
    pet->isPracticing = 0, pet->exp = ends.exp, pet->level = u16(ends.level);
    Say(Text{"你的宠物{0}结束了修炼，获得{1}经验{2}。", "{0} has finished practicing and gained {1} experience{2}."}(pet->name(), ends.gained, grown), {{understood}});
}

// The practice world

struct Practising { std::map<int, Room> rooms = {}; };  // by number

int roomsIn(const Clan& clan) { return buildingLevels[BuildingLevel::row(practiceRoom, clan.buildings[practiceRoom])].rooms; }

PracticeRooms::Reply rooms(const PracticeRooms::Request&, Role& role) {
    ClanOf(role);
    auto& taken = role.get<Practising>().rooms;
    std::erase_if(taken, [&](auto& each) { return !role.get<Pets>().FindPet(each.second.pet); });       // it has been set free
    PracticeRooms::Reply reply;
    for (int i = 0; i < 3; ++i) {
        auto room = taken.find(i);
        if (room == taken.end()) reply.rooms.push_back({});
        else reply.rooms.push_back({room->second.pet, i32((RightNow() - room->second.since) / minutes(1)), 0});
    }
    return reply;
}

HomePet& own(const std::string& uuid, Role& role) {
    auto* pet = role.get<Pets>().FindPet(uuid);
    if (!pet) throw Refusal{{"你没有这只宠物", "You have no such pet"}};
    return *pet;
}
StartPractice::Reply start(const StartPractice::Request& asked, Role& role) {
    auto& pet = own(asked.pet, role);
    auto& taken = role.get<Practising>().rooms;
    if (asked.room >= roomsIn(ClanOf(role)) || taken.contains(asked.room)) throw Refusal{{"这间练功房用不了", "That room can't be used"}};
    if (!MayPractice(pet, role.level)) throw Refusal{{"这只宠物现在不能修炼", "This pet can't practice now"}};
    pet.isPracticing = 1;
    taken[asked.room] = {asked.pet, RightNow()};
    return {asked.pet};
}
StopPractice::Reply stop(const StopPractice::Request& asked, Role& role) {
    auto& pet = own(asked.pet, role);
    auto& taken = role.get<Practising>().rooms;
    auto room = std::ranges::find(taken, asked.pet, [](auto& each) { return each.second.pet; });
    if (room == taken.end()) throw Refusal{{"它没有在修炼", "It isn't practicing"}};
    int passed = int((RightNow() - room->second.since) / minutes(1)), gained = PracticeExp(std::min(passed, mostMinutes), pet.level) + PracticeExp(std::clamp(passed - 24 * 60, 0, mostMinutes), pet.level);
    taken.erase(room);
    pet.isPracticing = 0;
    Grow(role, pet, gained);
    return {asked.pet, gained, pet.exp, pet.level};
}
}

bool MayPractice(const HomePet& pet, int roleLevel) { return !pet.isBattle && !pet.isPracticing && pet.level < roleLevel + 5 && pet.level <= 149; }
int PracticeExp(int minutes, int petLevel) { return std::clamp(minutes, 0, mostMinutes) * (petLevel / 2 + 30); }

void gangPracticeRoom(Feature& f) {
    f.door("GangTalk4", [] { net().ask<PracticeRooms>({}, [](auto& now) { told(now); }); });
    f.door("StopPractice", [](auto& pet) { net().ask<StopPractice>({pet}, [](auto&) {}); });
    f.on<StartPractice>([](auto& begins) { started(begins); });
    f.on<StopPractice>([](auto& ends) { stopped(ends); });
    f.practice<PracticeRooms>(rooms);
    f.practice<StartPractice>(start);
    f.practice<StopPractice>(stop);
}
