#include "town/rivers_call.hpp"

#include "core/date.hpp"
#include "data/table.hpp"
#include "practice/practice.hpp"
#include "town/inhabitants.hpp"
#include "town/story.hpp"
#include "world/answers.hpp"

#include <algorithm>

namespace {
struct Tonight { int day = 0, npc = 0; bool isFound = false; };         // whom it calls, as far as the role has heard of it

struct Call { int npc; Text sound, thanks; };
Table<Call> calls{"RiverCall", {"NpcID", "Sound", "Thanks"}};
constexpr int quest = 10501, search = 10502;              // before and after he has told of it
const Text whom{"江在叫谁？", "Whom does the river call?"}, you{"江在叫你", "The river is calling you"};

int tonights(const Role& role) {                        // the next one after the last, of those who live there
    auto& all = calls.all();
    auto last = std::ranges::find(all, role.get<Tonight>().npc, &Call::npc);
    size_t turn = last == all.end() ? 0 : size_t(last - all.begin()) + 1;
    auto lives = [&](int npc) { return npc < 2000 || Offers(role, npc); };
    while (!lives(all[turn % all.size()].npc)) ++turn;
    return all[turn % all.size()].npc;
}

bool isSought(const Role& role) {
    auto& tonight = role.get<Tonight>();
    return tonight.day == ServerDay() && !tonight.isFound;
}
void tell(const Role& role) {
    Text words = Text{"江在叫人，可叫的不是名字。你听：{0}。这是谁？", "The river is calling, and it isn't a name. It sounds like {0}. Who is that?"}(calls[role.get<Tonight>().npc].sound);
    role.tell<MeetNpc>({.npc = hearsTheRiver, .words = words.str(), .state = 2, .options = {{Text{"我去找找", "I'll find out"}.str(), u16(-1)}}});
}
}

bool DoesRiverCall(const Role& role) { return StoryRests(role) && role.get<Tonight>().day != ServerDay(); }

std::optional<QuestState> RiversQuest(const Role& role) {
    if (!isSought(role) && !DoesRiverCall(role)) return {};
    return QuestState{.kind = Quest::mainStory, .id = isSought(role) ? search : quest, .state = QuestState::taken};
}

namespace {
void tellOf(Role& role, int npc) {                      // whom it calls, or whom the player thinks it does
    if (npc == hearsTheRiver && DoesRiverCall(role)) role.get<Tonight>() = {ServerDay(), tonights(role)};
    if (!isSought(role)) return;
    if (npc == hearsTheRiver) return tell(role);
    auto& call = calls[role.get<Tonight>().npc];
    if (npc != call.npc) return AskInTown(role, npc, Text{"不是我。再想想：{0}。", "Not me. Think again: {0}."}(call.sound));
    role.get<Tonight>().isFound = true;
    AskInTown(role, npc, call.thanks);
    PayQuest(role, search, 0);
}
}

void OfferRiversCall(Role& role, int npc, NpcTalk& said) {
    if (said.kind == NpcTalk::silence || !(isSought(role) || (npc == hearsTheRiver && DoesRiverCall(role)))) return;
    auto at = npc == hearsTheRiver ? said.options.begin() : said.options.end();         // others may have been visited for something else
    said.options.insert(at, CanAnswer(role, npc, npc == hearsTheRiver ? whom : you, [npc](Role& role) { tellOf(role, npc); }));
}
