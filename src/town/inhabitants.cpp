// Who has what to say and to offer.
#include "town/inhabitants.hpp"

#include "battle/training.hpp"
#include "common/hours.hpp"
#include "common/messages.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "data/check.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "quests/schedule.hpp"
#include "town/day.hpp"
#include "town/story.hpp"
#include "world/answers.hpp"
#include "world/folk.hpp"

#include <algorithm>

namespace {
constexpr int teleport = 603;
constexpr int toPupils = 5, toGuests = 41;              // what the heads of the schools say
constexpr int knownByName[] = {auntSu, oldWhitebrow};    // with the heads of the schools; all others by what they are
constexpr double soon = 8;                              // first one hears what one has got

bool isHead(int npc) { return std::ranges::count(headsOfSchools, npc); }

const Check allSpeak{[] {
    constexpr int firstThing = 5001;                    // chests and the like
    std::string fault;
    for (auto& npc : standing.all())
        if (npc.id < firstThing && !isHead(npc.id) && !std::ranges::count(spokenLines.all(), npc.id, &SpokenLine::group))
            fault += npcs[npc.id].name.en + " (" + std::to_string(npc.id) + ") has nothing to say: the table NpcDialogue has no such group. ";
    for (auto& offer : practice().offers)
        if (!npcs.has(offer.npc)) fault += "Nobody is " + std::to_string(offer.npc) + ", who offers " + offer.words.en + ". ";
    return fault;
}};

bool isThere(const Offer& offer, const Role& role) {
    return (offer.row || role.level >= offer.level) && (offer.act || screens().doors.contains(offer.screen));
}
bool isOpen(const Offer& offer, const Role& role) { return isThere(offer, role) && role.level >= std::max(offer.level, activities[offer.row].level); }
}

Text CalledName(int npc, const char* article) {
    Text name = npcs[npc].name;
    if (!isHead(npc) && !std::ranges::count(knownByName, npc)) name.en = article + name.en;
    return name;
}

Text IsBesideYou(int npc) {
    return Text{"{0}就在你身边，有话对你说。", "{0} is right beside you, with something to say."}(CalledName(npc));
}

bool Offers(const Role& role, int npc) {
    return std::ranges::any_of(practice().offers, [&](auto& offer) { return offer.npc == npc && isThere(offer, role); });
}

namespace {
void take(Role& role, const Offer& offer) {
    if (!isOpen(offer, role)) throw Refusal{Later(offer.words, OpensFor(role, offer.row))};
    if (offer.act) offer.act(role);
    else role.tell<MeetNpc>({.npc = i16(offer.npc), .words = "#" + offer.screen});
}
NpcTalk::Option answer(Role& role, const Offer& offer) {
    return CanAnswer(role, offer.npc, Later(offer.words, OpensFor(role, offer.row)), [&offer](Role& role) { take(role, offer); });
}
}

NpcTalk Greeting(Role& role, int npc) {
    NpcTalk said{.npc = i16(npc), .state = 2, .line = u16(npc)};
    if (npc == ferryman) said.kind = NpcTalk::conversation;
    if (npc == HeadOfSchool(role.kind)) said.kind = NpcTalk::school, said.line = toPupils;
    else if (isHead(npc)) said.line = toGuests;
    if (!std::ranges::count(spokenLines.all(), int(said.line), &SpokenLine::group)) said.kind = NpcTalk::silence;

    std::string screen;
    for (auto& offer : practice().offers)
        if (offer.npc == npc && isOpen(offer, role)) said.options.push_back(answer(role, offer)), screen = offer.screen;
    if (npc == teleport && said.options.size() == 1) said.words = "#" + screen;         // nobody wants to talk to it
    return said;
}

void OfferListed(Role& role, NpcTalk& said, bool isNow) {
    for (auto& offer : practice().offers)
        if (offer.npc == said.npc && offer.row && isThere(offer, role) && isOpen(offer, role) == isNow) said.options.push_back(answer(role, offer));
    OfferEvents(role, said.npc, said, isNow);
}

namespace {
void give(Role& role, MeetNpc::Reply said, std::vector<Choice> choices) {
    for (auto& choice : choices) said.options.push_back(CanAnswer(role, said.npc, choice.words, std::move(choice.act)));
    role.tell<MeetNpc>(said);
}
}

void AskInTown(Role& role, int npc, const Text& words, std::vector<Choice> choices) {
    give(role, {.npc = i16(npc), .words = words.str(), .state = 2}, std::move(choices));
}

void LetHear(Role& role, int npc, int sound, std::function<void(Role&)> then) {
    give(role, {.npc = i16(npc), .state = 2, .kind = NpcTalk::question, .line = u16(sound)}, {{{}, std::move(then)}});
}

void AskByEar(Role& role, int npc, const Quiz& quiz, std::function<void(Role&, bool isRight)> answered) {
    auto ask = [=](Role& listener) {
        std::vector<Choice> choices{{quiz.right, [=](Role& role) { answered(role, true); }}};
        for (auto& wrong : {quiz.wrong, quiz.alsoWrong}) choices.push_back({wrong, [=](Role& role) { answered(role, false); }});
        std::rotate(choices.begin(), choices.begin() + Any(3), choices.end());
        if (quiz.sound) choices.push_back({{"再听一遍", "Hear it again"}, [=](Role& role) { AskByEar(role, npc, quiz, answered); }});
        AskInTown(listener, npc, quiz.asks, std::move(choices));
    };
    quiz.sound ? LetHear(role, npc, quiz.sound, ask) : ask(role);
}

// Some come to town once they are of use; of the two at the terrace only one.
namespace {
bool comesAndGoes(int npc) { return npc > 2000 && npc < 3000; }
std::vector<int> comers(const Role& role) {
    std::vector<int> all;
    int awaited = WhomTheStoryAwaits(role);
    for (auto& npc : standing.all())
        if (comesAndGoes(npc.id) && (npc.id == awaited || Offers(role, npc.id))) all.push_back(npc.id);
    if (std::ranges::count(all, lostScholar) && std::ranges::count(all, terraceGuard))
        std::erase(all, awaited == terraceGuard ? lostScholar : terraceGuard);
    return all;
}

void bring(Visit& visit, const std::vector<int>& present) {          // who has left is named, too: he may have done so while the line was lost
    ChangeNpc::Reply change;
    for (auto& npc : standing.all())
        if (comesAndGoes(npc.id)) change.npcs.push_back({i16(npc.id), u8(std::ranges::count(present, npc.id))});
    for (int npc : {lostScholar, terraceGuard})
        if (std::ranges::count(present, npc)) change.checks.push_back({1, u16(npc)});          // they want a key
    visit.tell<ChangeNpc>(change);
}

// Whoever has something new is named once, one at a time: after a new level, after the next battle, after an entry.
struct Called {
    std::set<std::pair<int, int>> offers = {};          // whose, and from which level on
    std::pair<int, int> chapter = {};                   // which one waits, and the server's day on which that was said last

    static Called first(const Role& role) {             // what it could do before isn't new
        Called called;
        for (auto& offer : practice().offers)
            if (offer.level <= role.level) called.offers.insert({offer.npc, offer.level});
        return called;
    }
};

struct Company {                                        // as a visitor knows it
    std::vector<int> present = {};
    std::pair<int, int> moment = {};                    // the role's level, and how many battles it has begun
    double calls = 0;                                   // then somebody may be named
    Place at = {};
    double stands = 0;                                  // since then at that place
};

// The earliest level first; of several people with something new at one level, these in this order.
std::pair<int, int> turn(const Offer& offer) {
    constexpr int first[] = {constable, auntSu, lostScholar};
    return {offer.level, int(std::ranges::find(first, offer.npc) - first)};
}
void call(const Role& role, int npc) {
    if (IsWith(role, npc)) return;
    int map = standing[npc].map;
    role.tell<Notice>({(map == role.map ? Text{"{0}在找你。", "{0} is looking for you."} : Text{"{1}的{0}在找你。", "{1}: {0} is looking for you."})(CalledName(npc), maps[map].name).str()});
}

void callNext(Role& role, Company& company) {
    auto& training = role.get<Training>();
    auto& [called, waiting] = role.get<Called>();
    if (distance(std::exchange(company.at, role.at), role.at) > 0.1f) company.stands = gameTime();
    if (std::pair now(role.level, training.begun); std::exchange(company.moment, now) != now) company.calls = gameTime() + soon;
    if (training.arena || role.map > MapId::lastOfTheWorld || gameTime() < company.calls) return;
    company.calls = std::numeric_limits<double>::infinity();
    auto chapter = StoryCalls(role);                    // comes first, each evening until it is taken up
    if (std::pair now(chapter ? chapter->quest : 0, ServerDay()); chapter && std::exchange(waiting, now) != now) {
        if (!IsWith(role, chapter->npc)) return call(role, chapter->npc);
        if (gameTime() > company.stands + soon && !AwaitsAnswer(role, chapter->npc))        // who has just come is spoken to
            role.tell<Notice>({IsBesideYou(chapter->npc).str()});
        return;
    }
    const Offer* next = nullptr;
    for (auto& offer : practice().offers)
        if (isOpen(offer, role) && standing[offer.npc].map <= MapId::lastOfTheWorld && !called.contains({offer.npc, offer.level}) && (!next || turn(offer) < turn(*next))) next = &offer;
    if (!next) return;
    for (auto& offer : practice().offers)
        if (offer.npc == next->npc && isOpen(offer, role)) called.insert({offer.npc, offer.level});
    call(role, next->npc);
}

Routine live() {
    std::map<int, Company> known;                       // by visit
    for (;; co_await nextTick())                        // whoever enters hears at once how many there are
        for (auto& visit : practice().visits) {
            if (!visit.role) continue;
            auto& company = known[visit.number];
            auto now = comers(*visit.role);
            if (std::exchange(company.present, now) != now) bring(visit, now);
            callNext(*visit.role, company);
        }
}
}

bool IsWith(const Role& role, int npc) {
    auto& there = standing[npc];
    return role.map == there.map && distance(role.at, there.at()) < 5;
}

void inhabitants(Feature&) { practice().run(live()); }
