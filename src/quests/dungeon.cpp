#include "quests/dungeon.hpp"

#include "common/travel.hpp"
#include "common/unasked.hpp"
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "core/tell.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "world/folk.hpp"
#include "world/npcs.hpp"
#include "world/team.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
struct Dungeon { int id; Text name; std::string scene; int x, z; };
Table<Dungeon> dungeons{"Dungeon", {"ID", "Name", "File", "StartX", "StartZ"}};
constexpr int onlyOne = 1000;                           // of voices at a time
constexpr int lastWithKey = 2080;                       // of those to whom one can't talk without one
constexpr int sliver = 3;                               // where a team arrives looking north-west

struct Call {                                           // where the team goes next: the role may stand in another dungeon
    int dungeon = 0;
    std::string uuid = {};
    std::shared_ptr<bool> question = {};                // whether the player comes along: open until somebody refuses, or the next call
};

// The way in

void tellEntry(Place at) { net().ask<EnterDungeon>({sent(at), 0, home().MapUUID, home().FubenId, 0}, [](auto&) {}, Wait::quiet); }

void enter(float heading = 0) {
    auto& call = home<Call>();
    if (call.dungeon) home().FubenId = call.dungeon, home().MapUUID = call.uuid;
    if (!dungeons.has(home().FubenId)) return;          // the team was called before this one logged in
    auto& dungeon = dungeons[home().FubenId];
    Place at{float(dungeon.x), float(dungeon.z)};
    change({MapId::dungeon, at, heading, {}, [at] { tellEntry(at); }, dungeon.scene, dungeon.name});
}

void leave() { EnterTown({520, 338}); }

void comeBack() {                                       // to where one was when the connection was lost, or the game was left
    if (!dungeons.has(home().FubenId)) return leave();
    auto& dungeon = dungeons[home().FubenId];
    bool isKnown = World::exists() && world().map.id == MapId::dungeon;
    change({MapId::dungeon, home().at, home().heading, {}, {}, isKnown ? "" : dungeon.scene, isKnown ? Text() : dungeon.name});
    tellEntry(home().at);
}

void answer(bool agrees) {
    auto& [dungeon, uuid, question] = home<Call>();
    if (agrees && IsInDungeon(dungeon))
        return Msg(Text{"你已经在{0}了，无需重复进入", "You are already in {0}"}(dungeons[dungeon].name));
    net().ask<AgreeToDungeon>({dungeon, uuid, agrees ? AgreeToDungeon::agrees : AgreeToDungeon::refuses}, [](auto&) {});
}

Routine ask(int dungeon, int seconds) {
    Text question = Text{"队长请求进入副本{0}，是否同意？", "The captain asks to enter the dungeon {0}. Do you agree?"}(dungeons[dungeon].name);
    seconds = co_await SecondsLeft(question, seconds);
    if (seconds) answer(co_await CreateDialog({.words = question, .options = {{{"同意", "Accept"}}, {{"拒绝", "Refuse"}}}, .seconds = seconds}) == 0);
}

void called(const ChooseDungeon::Reply& call) {
    if (!dungeons.has(call.dungeon)) return;
    home<Call>() = {call.dungeon, call.uuid, std::make_shared<bool>()};
    if (call.mode == 1) return enter();
    bool isWithTeam = IsFollowTeam() || home<Team>().TeamCaptainId() == home().RoleId;
    if (isWithTeam) return answer(true);
    auto isOpen = [question = std::weak_ptr(home<Call>().question)] { return question.expired() ? Ready::never : Ready::yes; };
    game().routines.start(ask(call.dungeon, call.seconds).asLongAs(isOpen));
}

void refused(const AgreeToDungeon::Reply& refusal) {    // by somebody of the team: nobody need answer any more
    if (refusal.words.empty()) return;
    home<Call>().question.reset();
    Msg(refusal.words);
}

// Talks

void SelectOption(int npc, int command) {
    auto key = home<Npcs>().keyOf(npc);
    if (!key && npc <= lastWithKey) return;
    SentPlace at{i32(home().at.x) * 10000, i32(home().at.z) * 10000};
    net().tell<AnswerInDungeon>({u16(npc), u16(command), at, 1, key.value_or(0)});
}

struct Said { Text words; bool isRecorded = false; };   // a recording needn't be read aloud

Said bySchool(const ClickNpc::Reply& said) {
    auto group = LinesOf(said.line);
    if (group.empty()) return {ParseServerString(said.words)};
    auto& line = group[0];
    auto* speaker = world().map.find(said.npc);
    StopAudio(onlyOne);
    if (line.voice().empty()) return {line.words};
    auto recording = PlayAudio("Voice/Npc/" + line.voice(), {.voice = true, .at = speaker ? speaker->area.at : home().at, .id = onlyOne, .reverb = line.reverb});
    return {line.words, IsHeard(recording)};
}

Routine talk(ClickNpc::Reply said) {
    auto [words, isRecorded] = said.kind == ClickNpc::school ? bySchool(said) : Said{ParseServerString(said.words)};
    if (said.kind == ClickNpc::silent) said.options.clear();
    if (words.empty() && said.options.empty()) co_return;
    std::vector<Option> options;
    for (auto& option : said.options) options.push_back({ParseServerString(option.words)});
    int choice = co_await CreateDialog({.words = words, .options = options, .spoken = !isRecorded});
    if (choice < 0 || choice >= int(said.options.size())) co_return;
    auto& option = said.options[size_t(choice)];
    StopAudio(onlyOne);
    bool isQuestion = said.kind == ClickNpc::heard || said.kind == ClickNpc::asked;
    if (!option.music.empty() && !isQuestion && said.kind != ClickNpc::school) PlayAudio(option.music, {.voice = true});
    SelectOption(isQuestion ? AnswerInDungeon::question : said.npc, option.command & 0x7FFF);           // its highest bit is no part of the answer
}

Routine hear(ClickNpc::Reply said) {
    co_await AfterTyping();
    if (said.kind != ClickNpc::heard) co_return game().routines.start(talk(said));         // last words are heard to their end
    co_await open("AudioQuestion", heardQuestions[said.line].sound);
    if (!net().held) co_await talk(said);               // else the line was lost before the end of it
}

Routine makeSure(AskInDungeon::Reply asked) {
    co_await TurnToAsk();
    co_await CreateMakeSure(ParseServerString(asked.question));
    SelectOption(asked.npc, 0);
}

void here(Routine talk) {                               // it ends with the place
    if (World::exists()) world().routines.start(std::move(talk));
}
}

bool IsInDungeon(int dungeon) { return home().CurMapId == MapId::dungeon && home().FubenId == dungeon; }
void SendGameResult(int game, bool isWon) { SelectOption(AnswerInDungeon::gameOver, game | (isWon ? AnswerInDungeon::isWon : 0)); }

void dungeonEntry(Feature& f) {
    f.door("ReturnToDungeon", [](auto&) { comeBack(); });
    f.refused([](auto& no) {                            // there is nothing left of it
        if (no.message == EnterDungeon::id) leave();
        return false;
    });
    f.door("SelectFuben", [](int dungeon) { net().ask<ChooseDungeon>({dungeon}, [](auto&) {}); });
    f.on<ChooseDungeon>(called);
    f.on<AgreeToDungeon>(refused);
    f.on<DungeonStarts>([](auto&) { enter(home<Call>().dungeon == sliver ? 315 : 0); });
    f.on<ClickNpc>([](auto& said) { afterBattle([=] { here(hear(said)); }); });
    f.on<AskInDungeon>([](auto& asked) { afterBattle([=] { here(makeSure(asked)); }); });
}
