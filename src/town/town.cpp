// What the practice world's people say and hear: the story first, then what can be done again, then what they offer.
#include "game/feature.hpp"
#include "games/melody_stone.hpp"
#include "honour/explorers.hpp"
#include "honour/world_boss.hpp"
#include "town/day.hpp"
#include "town/errands.hpp"
#include "town/inhabitants.hpp"
#include "town/rivers_call.hpp"
#include "town/stone_song.hpp"
#include "town/story.hpp"
#include "world/answers.hpp"

namespace {
NpcTalk talk(const MeetNpc::Request& asked, Role& role) {
    if (auto said = MeetInRealm(role, asked)) return *said;
    if (asked.state != Meets::talks) return {.npc = asked.npc, .kind = NpcTalk::silence};
    if (asked.npc == singingStone) return SingWithStone(role), NpcTalk{.npc = asked.npc, .kind = NpcTalk::silence};
    if (auto said = StoryTalk(role, asked.npc)) {
        if (IsNewcomer(role)) return *said;
        NpcTalk listed{.npc = asked.npc};               // whoever was led there by the day's list finds it behind the story
        for (bool isNow : {true, false}) OfferListed(role, listed, isNow);
        said->options.insert(said->options.end(), listed.options.begin(), listed.options.end());
        return *said;
    }
    auto said = Greeting(role, asked.npc);
    PutErrandsFirst(role, said);
    OfferEvents(role, asked.npc, said);
    OfferErrands(role, asked.npc, said);
    OfferRiversCall(role, asked.npc, said);
    if (int next = WhomTheStoryAwaits(role); next && next != asked.npc && !IsWorldBoss(asked.npc)) said.options.insert(IsNewcomer(role) ? said.options.begin() : said.options.end(), ToStory(role, asked.npc));
    OfferListed(role, said, false);
    return said;
}
}

void town(Feature& f) {
    f.practice<MeetNpc>(talk);
    f.practice<AnswerNpc>([](auto& chosen, Role& role) { TakeAnswer(role, chosen.npc, chosen.command); });
    f.practice<MeetNpcThere>([](auto& asked, Role& role) { return Greeting(role, asked.npc); });
    f.practice<AnswerNpcThere>([](auto& chosen, Role& role) { TakeAnswer(role, chosen.npc, chosen.command); });
}
