// The Matchmaker ties and unties red threads.
#include "town/vows.hpp"

#include "common/messages.hpp"
#include "common/people.hpp"
#include "game/feature.hpp"
#include "home/homes.hpp"
#include "items/bag.hpp"
#include "social/bonds.hpp"
#include "social/messages.hpp"

#include <algorithm>

namespace {
struct Willing { u32 id; Text yes; };
const Willing marriable[] = {
    {900'003, {"好……好。我的鹤也听见了，它比我先点头。", "Y... yes. My crane heard it, too, and nodded before I did."}},
    {900'006, {"好。别的不说了，琴弦我早调过了。", "Yes. I won't say more. The strings have long been tuned."}},
};

bool isMarried(const Role& role) { return role.get<Bonds>().SpouseRoleId; }
void tellMarriage(Role& role) {
    auto& bonds = role.get<Bonds>();
    role.tell<MarriageInfo>({bonds.SpouseName, bonds.SpouseRoleId, bonds.MarryTitleStyle});
}
void tie(Role& role, const Somebody* spouse) {
    if (!spouse) LiveApart(role);
    auto& bonds = role.get<Bonds>();
    bonds.SpouseName = spouse ? spouse->name : "", bonds.SpouseRoleId = spouse ? spouse->id : 0, bonds.MarryTitleStyle = 0;
    tellMarriage(role);
}
Routine celebrate(u32 id, std::string words) {
    auto wed = [id] {                                   // unless they have parted meanwhile
        auto* role = FindRole(id);
        return role && isMarried(*role) ? role : nullptr;
    };
    if (auto* role = wed()) {
        auto said = std::ranges::find(marriable, role->get<Bonds>().SpouseRoleId, &Willing::id);
        if (said != std::end(marriable)) {
            Whisper(*role, *FindFellow(said->id), said->yes);
            co_await wait(9);
        }
    }
    if (!wed()) co_return;
    for (auto& visit : practice().visits)
        if (visit.role) visit.tell<BroadcastMessages>({{{words, 0, Text{"红娘", "Matchmaker"}.str(), 0, 0}}});
    for (Place at : {Place{-6, 4}, {5, 8}, {0, 12}}) {
        auto* role = wed();
        if (!role || !role->visit) co_return;
        role->tell<LiHua>({role->map, 1, i32((role->at.x + at.x) * 10000), i32((role->at.z + at.z) * 10000)});
        co_await wait(2.5);
    }
    auto* role = wed();
    if (!role) co_return;
    for (u32 each : {id, role->get<Bonds>().SpouseRoleId})
        if (auto* married = PlayedRole(each))
            married->tell<Notice>({Text{"以后组队打架，你们的技能里多了四招，只有夫妻会。", "Fight in one team from now on, and you both have four more skills, which only couples know"}.str()});
}
void marry(Role& role, u32 id) {
    auto who = WhoIs(id, role);
    if (!who || isMarried(role)) return;
    tie(role, &*who);
    auto words = Text{"{0}和{1}今天成亲，满城都听见了！", "{0} and {1} marry today, and the whole town hears it!"}(role.name, who->name).str() + "@BGM = wedding";
    practice().run(celebrate(role.id, words));
}

void chooseTitle(Role& role) {
    auto& bonds = role.get<Bonds>();
    std::vector<Choice> titles;
    for (int style = 0; style < 9; ++style)
        titles.push_back({GetMarryTitle(bonds.SpouseName, role.kind, style), [style](Role& role) {
            role.get<Bonds>().MarryTitleStyle = u8(style);
            tellMarriage(role);
            AskInTown(role, matchmaker, {"叫着顺口就好。", "As long as it's easily said."});
        }});
    AskInTown(role, matchmaker, Text{"红绳系得很牢。以后别人怎么称呼你？", "The thread holds. What shall others call you?"}, OrLater(std::move(titles)));
}
void OfferMarriage(Role& role) {
    if (isMarried(role)) return chooseTitle(role);
    std::vector<Choice> all;
    auto add = [&](u32 id) {
        all.push_back({NameOf(id, role), [id](Role& role) {
            role.tell<Notice>({Text{"红娘这就去问{0}。站着别动，听。", "The Matchmaker goes to ask {0}. Stand still, and listen."}(NameOf(id, role)).str()});
            AskForVow<WantMarry>(role, id, marriage, [id](Role& role) { marry(role, id); });
        }});
    };
    for (auto& who : marriable) add(who.id);
    for (u32 id : Companions(role))
        if (!isMarried(*FindRole(id))) add(id);
    AskInTown(role, matchmaker, {"红绳的一头在你手里，另一头给谁？要一起走过路，它才系得牢。", "You hold one end of the red thread. Who gets the other? It only holds if you have walked together."}, OrLater(std::move(all)));
}
void OfferDivorce(Role& role) {
    u32 spouse = role.get<Bonds>().SpouseRoleId;
    if (!spouse) return AskInTown(role, matchmaker, {"你手上没有红绳，解什么呢？", "There is no thread on your wrist. What should I untie?"});
    AskInTown(role, matchmaker, Text{"真要解开你和{0}的红绳？剪断了，可接不回去。", "Untie the thread between you and {0}? Once cut, it can't be mended."}(role.get<Bonds>().SpouseName),
        {{{"解开", "Untie it"}, [spouse](Role& role) {
            if (FindRole(spouse)) return AskForVow<WantDivorce>(role, spouse, divorce, {});
            tie(role, nullptr);
            AskInTown(role, matchmaker, {"解开了。手腕会轻几天。", "It's done. Your wrist will feel light for a few days."});
        }}, {{"还是留着", "Leave it"}}});
}
}

void marriages(Feature& f) {
    f.offer(matchmaker, {"成亲", "Marry"}, OfferMarriage, 24);
    f.offer(matchmaker, {"解开红绳", "Part"}, OfferDivorce, 24);
    f.practice<ResponseMarry>([](auto& answer, Role& role) {
        Role& other = WhoAsked(answer.player, marriage, role);
        if (!answer.agrees) return Decline(other, role);
        if (isMarried(other) || isMarried(role)) throw Refusal{{"有一根红绳已经系上了", "One of you wears a thread already"}};
        marry(other, role.id);
        auto who = WhoIs(other.id, role);
        tie(role, &*who);
    });
    f.practice<ResponseDivorce>([](auto& answer, Role& role) {
        Role& other = WhoAsked(answer.player, divorce, role);
        if (!answer.agrees) return other.tell<Notice>({Text{"{0}不想解开红绳。", "{0} wants to keep the thread."}(role.name).str()});
        tie(other, nullptr);
        tie(role, nullptr);
    });
    practice().used.push_back([](Role& role, int item, int) {
        if (IsFirework(item)) role.tell<LiHua>({role.map, 1, i32(role.at.x * 10000), i32(role.at.z * 10000)});
    });
}
