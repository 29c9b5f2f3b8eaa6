// Coming, talking and leaving: what people say, and what the player answers.
#include "world/talks.hpp"

#include "common/unasked.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "core/speech.hpp"
#include "core/tell.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "world/folk.hpp"
#include "world/guide.hpp"
#include "world/npcs.hpp"
#include "world/team.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
struct Manner {                                         // "0": says nothing then
    int id;
    std::string click1, click2, leave1, leave2;
    bool onEnter, onTalk, onLeave;                      // does the server want to know?
};
Table<Manner> manners{"Npc", {"ID", "VoiceClick1", "VoiceClick2", "VoiceLeave1", "VoiceLeave2", "OnEnter", "OnTalk", "OnLeave"}};

// Recordings

bool isHeard(const std::string& voice) { return !voice.empty() && voice != "0"; }

std::string either(const std::string& one, const std::string& other) {
    return isHeard(one) && isHeard(other) && Any(2) ? other : one;
}

// In place of what the same person was saying. False if nobody hears it: then it has to be read.
bool speak(int npc, const std::string& voice, bool reverb = false, bool fromPlayer = false) {
    if (!isHeard(voice)) return false;
    auto* somebody = World::exists() ? world().map.find(npc) : nullptr;
    StopAudio(npc + 1000);
    Place at = somebody && !fromPlayer ? somebody->area.at : home().at;
    return IsHeard(PlayAudio("Voice/Npc/" + voice, {.voice = true, .at = at, .id = npc + 1000, .reverb = reverb}));
}

// Answers

int who(const NpcTalk& said) { return said.instance ? said.instance : said.npc; }

void SelectOption(const NpcTalk& said, int option) {
    if (option < 0 || option >= int(said.options.size())) return;
    int npc = who(said);
    u16 command = said.options[option].command;
    i16 key = home<Npcs>().keyOf(npc).value_or(0);
    SentPlace at = sent(home().at);
    home<Guide>().answered = npc;
    if (home().CurMapId == MapId::resourceArea) net().tell<AnswerNpcThere>({u16(npc), command, at.x, at.z, said.state, 1, u16(key)});
    else net().tell<AnswerNpc>({i16(npc), command, at, said.state, 1, key});
}

std::vector<Option> optionsOf(const NpcTalk& said, bool mayEnd = false) {
    std::vector<Option> options;
    for (auto& option : said.options) options.push_back({ParseServerString(option.words), mayEnd && i16(option.command) < 0});
    return options;
}

// Forms of talk

Routine say(NpcTalk said, Text words, std::vector<Option> options, bool isRead) {
    SelectOption(said, co_await CreateNpcDialog({.words = words, .options = options, .spoken = isRead, .speaker = npcs.has(said.npc) ? npcs[said.npc].name : Text()}));
}

Routine converse(NpcTalk said, std::vector<SpokenLine> talk) {
    for (auto& line : talk) {
        bool isLast = &line == &talk.back(), isRecorded = speak(who(said), line.voice(), false, line.speaker.zh == "r");
        int option = co_await CreateNpcDialog({.words = isRecorded ? line.words : line.read(), .options = isLast ? optionsOf(said) : std::vector<Option>(),
            .inConversation = true, .leadsToOptions = !said.options.empty(), .spoken = !isRecorded, .speaker = line.name()});
        if (!isLast || option < 0) continue;
        SelectOption(said, option);
        speak(who(said), said.options[option].music, false, true);
    }
}

Routine listen(NpcTalk said) {                          // a recording asks; once that is over, the first option is the answer
    if (!screens().doors.contains("AudioQuestion")) co_return notOpenYet();
    Undisturbed quiet;
    co_await open("AudioQuestion", heardQuestions[said.line].sound);
    SelectOption(said, 0);
    co_await wait(1);                                   // until it asks
}

struct Standing { std::weak_ptr<Bytes> talk = {}; };     // the last one, until it is answered or left

Routine stand(std::shared_ptr<Bytes>, Routine talk) { co_await talk; }

bool isTeleport(const Text& name) { return name.zh.find("传送阵") != name.zh.npos || name.en.find("Teleportation Array") != name.en.npos; }

std::shared_ptr<Bytes> asHeard(NpcTalk said) {          // a command may count up
    for (auto& option : said.options) option.command = 0;
    return std::make_shared<Bytes>(written(said).bytes);
}

void hear(const NpcTalk& said) {
    auto what = asHeard(said);
    if (auto standing = home<Standing>().talk.lock(); standing && *standing == *what) return;          // asked for twice, it is heard and answered once
    home<Standing>().talk = what;
    auto run = [what](Routine talk) { game().routines.start(stand(what, std::move(talk))); };
    if (said.kind == NpcTalk::question) return world().routines.start(listen(said));           // it ends with the map
    if (said.words.starts_with("#")) return openOffered(said.words.substr(1));
    auto number = wholeNumber(said.words);
    if (Text words = number ? phrases[*number].text : ParseServerString(said.words); !words.empty()) {
        bool passes = World::exists() && std::exchange(world().role.hasCrossed, false) && isTeleport(npcs[said.npc].name);
        return passes ? SelectOption(said, 0) : run(say(said, words, optionsOf(said, true), !said.line));
    }
    if (said.kind == NpcTalk::raw && !said.words.empty()) return run(say(said, said.words, {}, true));

    auto group = LinesOf(said.line);
    if (group.empty()) return;
    if (said.kind == NpcTalk::chance) {
        auto& manner = manners[said.npc];
        bool isRecorded = speak(who(said), either(manner.click1, manner.click2));
        run(say(said, group[Any(int(group.size()))].words, optionsOf(said), !isRecorded));
    }
    if (said.kind == NpcTalk::conversation) run(converse(said, group));
    if (said.kind == NpcTalk::school) run(say(said, group[0].words, optionsOf(said), !speak(who(said), group[0].voice(), group[0].reverb)));
}

Routine told(NpcTalk said) {
    if (said.kind == NpcTalk::silence || said.words == "x" || said.words == "99") co_return;
    int map = home().CurMapId;
    co_await AfterTyping();
    if (home().CurMapId != map) co_return;              // whoever spoke isn't here any more
    if (game().isInBattle) afterBattle([said] { hear(said); });
    else hear(said);                                    // now: a battle may begin with the next message
}

void meet(int npc, Meets state) {                       // who belongs to a map alone; until they offer something, they say what it will be
    static const std::string names[] = {"Enter", "Talk", "Leave"};
    auto door = names[int(state) - 1] + "Npc" + std::to_string(npc);
    if (screens().doors.contains(door)) return void(open(door));
    if (state != Meets::talks) return;
    if (LinesOf(npc).empty()) notOpenYet();
    else hear({.npc = i16(npc), .line = u16(npc)});
}
}

void SendNpcEvent(const Npc& npc, Meets state) {
    if (npc.meets) return npc.meets(state);
    if (!manners.has(npc.kind)) return meet(npc.id, state);
    auto& manner = manners[npc.kind];
    SentPlace at = sent(home().at);
    if (state == Meets::leaves) {
        speak(npc.id, either(manner.leave1, manner.leave2));
        if (manner.onLeave) net().tell<MeetNpc>({at, i16(npc.id), state, 1, 0});
        return;
    }
    auto key = home<Npcs>().keyOf(npc.id);
    if (!(state == Meets::talks ? manner.onTalk : manner.onEnter) || !key) return;
    auto send = [&]<class M>(const typename M::Request& request) {
        if (state == Meets::talks) net().ask<M>(request, [](auto&) {});
        else net().tell<M>(request);
    };
    bool isOfResourceArea = npc.id >= 10001 && npc.id <= 10034;
    if (isOfResourceArea) send.operator()<MeetNpcThere>({at.x, at.z, u16(npc.id), u8(state), 1, u16(*key)});
    else send.operator()<MeetNpc>({at, i16(npc.id), state, 1, *key});
}

namespace {
void TalkTo(const Npc& met) {                           // if they are still there
    if (World::exists()) world().meet();                // the last step may have led to them
    auto* npc = World::exists() ? world().map.find(met.id) : nullptr;
    if (!npc) Msg(Text{"{0}已经离开了", "{0} has left"}(met.name));
    else if (npc->isNear) SendNpcEvent(Npc(*npc), Meets::talks);
}

std::vector<Npc> nearby() {
    std::vector<Npc> near;
    if (World::exists()) world().meet();
    if (World::exists()) std::ranges::copy_if(world().map.people, std::back_inserter(near), &Npc::isNear);
    std::ranges::stable_sort(near, {}, [](auto& npc) { return distance(npc.area.at, home().at); });
    return near;
}
}

void GoAndTalk(const Npc& npc) {
    StartAutomove(npc.area.at, [npc] {
        auto* now = world().map.find(npc.id);
        now && distance(now->area.at, npc.area.at) > 0 ? GoAndTalk(Npc(*now)) : TalkTo(npc);
    });
}

Routine OnDialogBtn() {
    auto near = nearby();
    if (near.empty()) PlayAudio("Sound/System/edge");
    if (near.empty() || isLed()) co_return;
    std::vector<Option> names;
    for (auto& npc : near) names.push_back({npc.name});
    int chosen = near.size() == 1 ? 0 : co_await CreateDialog({{"你要和谁对话？", "Who do you want to talk to?"}, names});
    TalkTo(near[chosen]);
}

Routine TalkNearby() {
    if (nearby().empty()) PlayTextSound({"附近没有人可以对话", "Nobody is near enough to talk to"});
    co_await OnDialogBtn();
}

void OnDialogBtnFromServerNav() {
    if (auto near = nearby(); !near.empty() && !IsFollowTeam()) TalkTo(near[0]);
}

void talks(Feature& f) {
    f.on<MeetNpc>([](auto& said) { game().routines.start(told(said)); });
    f.on<MeetNpcThere>([](auto& said) { game().routines.start(told(said)); });
}
