// Below the peach trees whole teams swear to be family.
#include "town/vows.hpp"

#include "common/messages.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "social/bonds.hpp"
#include "world/parties.hpp"

#include <algorithm>

namespace {
void OfferOath(Role& role) {
    auto& vows = role.get<Vows>();
    auto& mates = role.get<Company>().mates;
    auto isDevoted = [&](u32 id) { return Closeness(role, id) >= devoted; };
    bool isNew = vows.sworn.empty();
    std::vector<u32> newOnes;
    std::ranges::copy_if(mates, std::back_inserter(newOnes), [&](u32 id) { return isDevoted(id) && !vows.sworn.contains(id); });
    if (isNew && newOnes.empty() && Companions(role).empty())
        return AskInTown(role, masterOfRites, mates.empty() ? Text{"结义要人。带上你的队伍来，站到桃树下。", "An oath needs friends. Bring your team, and stand below the peach trees."}
                                                           : Text{"他们还不够懂你。一起走路、说话、打架，三样都有了再来。", "They don't know you well enough. Walk, talk and fight together, then come back."});
    if (isNew) return role.tell<AskJieyiTitle>({JieyiTitle::first});
    std::vector<Choice> all{{{"改结义称号", "Change our title"}, [](Role& role) { role.tell<AskJieyiTitle>({JieyiTitle::changed}); }}};
    for (u32 id : newOnes)
        all.push_back({Text{"让{0}加入", "{0} joins us"}(NameOf(id, role)), [id](Role& role) {
            role.get<Vows>().sworn.insert(id);
            AskInTown(role, masterOfRites, Text{"桃花落了{0}一身。从今天起，你们是一家。", "Peach blossoms fall on {0}. From today on you are family."}(NameOf(id, role)));
        }});
    AskInTown(role, masterOfRites, Text{"{0}，一个也没少。", "{0}: not one is missing."}(role.get<Bonds>().JieyiTitle), OrLater(std::move(all)));
}
void welcome(Role& role, const Text& names) {
    AskInTown(role, masterOfRites, Text{"桃花为证：你和{0}，从今天起是{1}。", "The peach blossoms are witness: from today on you and {0} are {1}."}(names, role.get<Bonds>().JieyiTitle));
}
void swear(const SetJieyiTitle::Request& told, Role& role) {
    auto& vows = role.get<Vows>();
    std::string wanted = trimmed(told.title);
    if (wanted.empty() || length(wanted) > 4) throw Refusal{{"请输入称号", "Enter a title"}};
    if (told.kind == JieyiTitle::changed) {
        if (vows.sworn.empty()) throw Refusal{{"你还没有结义", "You have no sworn friends yet"}};
        Pay(role, Currency::immortalStones, newTitleCost);
        TellStones(role);
    }
    auto& title = role.get<Bonds>().JieyiTitle = wanted;
    Text names;
    for (u32 id : role.get<Company>().mates)
        if (Closeness(role, id) >= devoted) vows.sworn.insert(id);
    for (u32 id : vows.sworn)
        if (auto who = WhoIs(id, role)) names += (names.empty() ? Text() : Text{"、", ", "}) + who->name;
    for (u32 id : Companions(role))
        if (!vows.sworn.contains(id) && vows.invited.insert(id).second) FindRole(id)->tell<JieyiApply>({JieyiApply::founds, role.id, role.name, title, (names.empty() ? role.name : names).str()});
    if (!names.empty()) welcome(role, names);
}
void answerOath(const ReplyJieyi::Request& answer, Role& role) {
    auto* other = FindRole(answer.player);
    if (!other || !other->get<Vows>().invited.erase(role.id)) throw Refusal{{"这件事已经过去了", "That is over by now"}};
    if (!answer.agrees) return Decline(*other, role);
    role.get<Bonds>().JieyiTitle = other->get<Bonds>().JieyiTitle;
    for (auto [one, friendly] : {std::pair(&role, other), std::pair(other, &role)}) {
        one->get<Vows>().sworn.insert(friendly->id);
        welcome(*one, friendly->name);
    }
}
}

void oaths(Feature& f) {
    f.offer(masterOfRites, {"结义", "Become sworn friends"}, OfferOath, 18);
    f.practice<SetJieyiTitle>(swear);
    f.practice<ReplyJieyi>(answerOath);
    f.practice<ReplyDengji>([](auto&, Role&) {});       // nobody registers here
}
