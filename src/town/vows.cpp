#include "town/vows.hpp"

#include "common/messages.hpp"
#include "common/people.hpp"
#include "practice/practice.hpp"
#include "world/parties.hpp"

#include <algorithm>

std::vector<u32> Companions(const Role& role) {
    auto* party = Parties::instance().of(role.id);
    std::vector<u32> all;
    if (party) std::ranges::copy_if(party->members, std::back_inserter(all), [&](u32 id) { return id != role.id && FindRole(id); });
    return all;
}
Text NameOf(u32 id, const Role& role) {
    auto who = WhoIs(id, role);
    return who ? who->name : "";
}
std::vector<Choice> OrLater(std::vector<Choice> choices) {
    choices.push_back({{"再想想", "Let me think"}});
    return choices;
}

namespace {
const Text notClose{"心里还没有底呢。多说说话，一起走走，送点小东西，再来问我。", "My heart isn't sure yet. Talk with me, walk with me, bring a small thing, then ask again."};

Routine consider(u32 id, const Fellow& who, std::function<void(Role&)> agreed) {
    auto isThere = [id] { return PlayedRole(id) || !FindRole(id); };
    do {
        co_await until(isThere);                        // whoever has gone hears it when he is back
        co_await wait(7);                               // one has heard by then that they are asked
    } while (!isThere());
    auto* role = PlayedRole(id);
    if (!role) co_return;
    Closeness(*role, who.id) >= devoted ? agreed(*role) : Whisper(*role, who, notClose);
}
}

void ConsiderVow(Role& role, u32 fellow, std::function<void(Role&)> agreed) { practice().run(consider(role.id, *FindFellow(fellow), std::move(agreed))); }

Role* Reached(u32 id, Role& role) {
    auto* other = PlayedRole(id);
    if (!other) role.tell<Notice>({Text{"{0}不在，等人回来再问。", "{0} is away. Ask again later."}(NameOf(id, role)).str()});
    return other;
}
Role& WhoAsked(u32 id, Vow vow, const Role& role) {         // nobody answers what he wasn't asked
    auto* other = FindRole(id);
    if (!other || !other->get<Vows>().asked.contains(vow) || other->get<Vows>().asked[vow] != role.id) throw Refusal{{"这件事已经过去了", "That is over by now"}};
    other->get<Vows>().asked.erase(vow);
    return *other;
}

void Decline(Role& other, const Role& role) { other.tell<Notice>({Text{"{0}还没有准备好。", "{0} isn't ready yet."}(role.name).str()}); }
