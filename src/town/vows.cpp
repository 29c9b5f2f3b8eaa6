// Where vows are made in the practice world: the Matchmaker ties red threads, the Master of Rites hears whom one calls master or friend.
#include "social/vows.hpp"

#include "common/letters.hpp"
#include "common/people.hpp"
#include "core/date.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/titles.hpp"
#include "home/homes.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "social/bonds.hpp"
#include "social/messages.hpp"
#include "town/inhabitants.hpp"
#include "world/parties.hpp"

#include <algorithm>

namespace {
constexpr int matchmaker = 2105, masterOfRites = 2103;
constexpr u32 marriable[] = {900'003, 900'006}, masters[] = {900'010, 900'011}, apprentice = 900'029;
constexpr int graduates = 40, takesApprentices = 40;    // levels
constexpr int lessons = 3;                              // days until an apprentice can graduate
constexpr i64 newTitleCost = 100;                       // immortal stones

enum Vow { marriage, divorce, apprenticeship, graduation, parting };
struct Vows {                                           // what a role has asked and sworn
    std::map<int, u32> asked = {};                      // whom, by vow
    u32 master = 0;
    std::set<u32> apprentices = {}, sworn = {};
    std::set<u32> invited = {};                         // to swear with the role
    int apprenticeSince = 0;                            // the day
    bool wasAsked = false;                              // to teach
};

std::vector<Choice> orLater(std::vector<Choice> choices) {
    choices.push_back({{"再想想", "Let me think"}});
    return choices;
}
const Text notClose{"心里还没有底呢。多说说话，一起走走，送点小东西，再来问我。", "My heart isn't sure yet. Talk with me, walk with me, bring a small thing, then ask again."};

// Others in the role's team may be asked like the practice world's own.
std::vector<u32> companions(const Role& role) {
    auto* party = Parties::instance().of(role.id);
    std::vector<u32> all;
    if (party) std::ranges::copy_if(party->members, std::back_inserter(all), [&](u32 id) { return id != role.id && FindRole(id); });
    return all;
}
Text nameOf(u32 id, const Role& role) {
    auto who = WhoIs(id, role);
    return who ? who->name : "";
}

// A fellow thinks about it, another player is asked.
Routine consider(u32 id, const Fellow& who, std::function<void(Role&)> agreed) {
    co_await wait(4);
    auto* role = FindRole(id);
    if (!role || !role->visit) co_return;
    Closeness(*role, who.id) >= devoted ? agreed(*role) : Whisper(*role, who, notClose);
}
template <class Question> void ask(Role& role, u32 id, Vow vow, std::function<void(Role&)> agreed) {
    role.get<Vows>().asked[vow] = id;
    if (auto* fellow = FindFellow(id)) practice().run(consider(role.id, *fellow, std::move(agreed)));
    else if (auto* other = FindRole(id)) {
        if constexpr (std::is_same_v<Question, WantTeacherBreak>) other->tell<Question>({role.id, role.name, vow == graduation, false});
        else other->tell<Question>({role.id, role.name});
    }
}
Role& asker(u32 id, Vow vow, const Role& role) {         // nobody answers what he wasn't asked
    auto* other = FindRole(id);
    if (!other || !other->get<Vows>().asked.contains(vow) || other->get<Vows>().asked[vow] != role.id) throw Refusal{{"这件事已经过去了", "That is over by now"}};
    other->get<Vows>().asked.erase(vow);
    return *other;
}

// Marriage

void tie(Role& role, const Somebody* spouse) {
    if (!spouse) LiveApart(role);
    auto& bonds = role.get<Bonds>();
    bonds.SpouseName = spouse ? spouse->name : "", bonds.SpouseRoleId = spouse ? spouse->id : 0, bonds.MarryTitleStyle = 0;
    role.tell<MarriageInfo>({bonds.SpouseName, bonds.SpouseRoleId, bonds.MarryTitleStyle});
}
Routine celebrate(u32 id) {
    for (Place at : {Place{-6, 4}, {5, 8}, {0, 12}}) {
        auto* role = FindRole(id);
        if (!role || !role->visit) co_return;
        role->tell<LiHua>({role->map, 1, i32((role->at.x + at.x) * 10000), i32((role->at.z + at.z) * 10000)});
        co_await wait(2.5);
    }
}
void marry(Role& role, u32 id) {
    auto who = WhoIs(id, role);
    if (!who || role.get<Bonds>().SpouseRoleId) return;
    tie(role, &*who);
    auto words = Text{"{0}和{1}今天成亲，满城都听见了！", "{0} and {1} marry today, and the whole town hears it!"}(role.name, who->name).str() + "@BGM = wedding";
    for (auto& visit : practice().visits)
        if (visit.role) visit.tell<BroadcastMessages>({{{words, 0, Text{"红娘", "Matchmaker"}.str(), 0, 0}}});
    practice().run(celebrate(role.id));
}

void chooseTitle(Role& role) {
    auto& bonds = role.get<Bonds>();
    std::vector<Choice> titles;
    for (int style = 0; style < 9; ++style)
        titles.push_back({GetMarryTitle(bonds.SpouseName, role.kind, style), [style](Role& role) {
            auto& bonds = role.get<Bonds>();
            bonds.MarryTitleStyle = u8(style);
            role.tell<MarriageInfo>({bonds.SpouseName, bonds.SpouseRoleId, bonds.MarryTitleStyle});
            AskInTown(role, matchmaker, {"叫着顺口就好。", "As long as it's easily said."});
        }});
    AskInTown(role, matchmaker, Text{"红绳系得很牢。以后别人怎么称呼你？", "The thread holds. What shall others call you?"}, orLater(std::move(titles)));
}
void OfferMarriage(Role& role) {
    if (role.get<Bonds>().SpouseRoleId) return chooseTitle(role);
    std::vector<Choice> all;
    auto add = [&](u32 id) {
        all.push_back({nameOf(id, role), [id](Role& role) {
            AskInTown(role, matchmaker, Text{"我这就去问{0}。站着别动，听。", "I'll ask {0} at once. Stand still, and listen."}(nameOf(id, role)));
            ask<WantMarry>(role, id, marriage, [id](Role& role) { marry(role, id); });
        }});
    };
    std::ranges::for_each(marriable, add);
    std::ranges::for_each(companions(role), add);
    AskInTown(role, matchmaker, {"红绳的一头在你手里，另一头给谁？要一起走过路，它才系得牢。", "You hold one end of the red thread. Who gets the other? It only holds if you have walked together."}, orLater(std::move(all)));
}
void OfferDivorce(Role& role) {
    u32 spouse = role.get<Bonds>().SpouseRoleId;
    if (!spouse) return AskInTown(role, matchmaker, {"你手上没有红绳，解什么呢？", "There is no thread on your wrist. What should I untie?"});
    AskInTown(role, matchmaker, Text{"真要解开你和{0}的红绳？剪断了，可接不回去。", "Untie the thread between you and {0}? Once cut, it can't be mended."}(role.get<Bonds>().SpouseName),
        {{{"解开", "Untie it"}, [spouse](Role& role) {
            if (FindFellow(spouse)) {
                tie(role, nullptr);
                AskInTown(role, matchmaker, {"解开了。手腕会轻几天。", "It's done. Your wrist will feel light for a few days."});
            } else ask<WantDivorce>(role, spouse, divorce, {});
        }}, {{"还是留着", "Leave it"}}});
}

// Apprenticeship

void tellTitles(const Role& role) { role.tell<BondTitles>({role.get<Bonds>().TeacherPupilTitle, role.get<Bonds>().JieyiTitle}); }
void nameApprentices(Role& teacher) {
    std::string names;
    for (u32 id : teacher.get<Vows>().apprentices) names += (names.empty() ? "P" : ";") + nameOf(id, teacher).str();
    teacher.get<Bonds>().TeacherPupilTitle = names;
}
void learn(Role& role, const Somebody& teacher) {
    role.get<Vows>().master = teacher.id;
    role.get<Vows>().apprenticeSince = ServerDay();
    role.get<Bonds>().TeacherPupilTitle = "T" + teacher.name;
    role.tell<ResponseTeacher>({teacher.id, teacher.name, role.id, role.name, true, role.get<Bonds>().TeacherPupilTitle});
}
void part(Role& pupil, bool isGraduation) {
    auto teacher = WhoIs(std::exchange(pupil.get<Vows>().master, 0), pupil);
    pupil.get<Bonds>().TeacherPupilTitle.clear();
    if (!teacher) return tellTitles(pupil);
    pupil.tell<ResponseBreak>({teacher->id, teacher->name, pupil.id, pupil.name, isGraduation, ""});
    if (isGraduation)
        SendLetter(pupil, {teacher->name, {"出师礼", "For your graduation"}, {"我教你的，只是怎么站稳。往后的路，你听得比我远。", "I only taught you to stand firmly. From here on you'll hear farther than I do."}, {{12302, 5}, {12201, 1}}, 10'000});
}

void OfferMaster(Role& role) {
    if (u32 master = role.get<Vows>().master) {
        bool isReady = role.level >= graduates && ServerDay() >= role.get<Vows>().apprenticeSince + lessons;
        std::vector<Choice> all;
        if (isReady) all.push_back({{"我要出师", "I'd like to graduate"}, [master](Role& role) {
            FindFellow(master) ? part(role, true) : ask<WantTeacherBreak>(role, master, graduation, {});
        }});
        all.push_back({{"解除师徒", "End the apprenticeship"}, [master](Role& role) {
            FindFellow(master) ? part(role, false) : ask<WantTeacherBreak>(role, master, parting, {});
        }});
        Text words = isReady ? Text{"你跟{0}学得够久了，脚步声都像。", "You have learned long enough from {0}: even your steps sound alike."}(nameOf(master, role))
                             : Text{"{0}说，学满{1}天，到了{2}级，你就能出师。", "{0} says you can graduate after {1} days, at level {2}."}(nameOf(master, role), lessons, graduates);
        return AskInTown(role, masterOfRites, words, orLater(std::move(all)));
    }
    std::vector<Choice> all;
    auto add = [&](u32 id) {
        all.push_back({nameOf(id, role), [id](Role& role) {
            AskInTown(role, masterOfRites, {"茶已经递过去了。等一等。", "The tea has been handed over. Wait a moment."});
            ask<WantTeacher>(role, id, apprenticeship, [id](Role& role) { learn(role, *WhoIs(id, role)); });
        }});
    };
    for (u32 id : masters)
        if (FindFellow(id)->IsOn()) add(id);
    std::ranges::for_each(companions(role), add);
    Text words = all.empty() ? Text{"现在没有师父在。魏百岁早上来，纪如初傍晚来。", "No master is here now. Wei Baisui comes in the morning, Ji Ruchu in the evening."}
                             : Text{"拜谁为师？先跟人家熟起来，茶才喝得下去。", "Whose apprentice will you be? Get to know them first, or the tea stays untouched."};
    AskInTown(role, masterOfRites, words, orLater(std::move(all)));
}

// Tang Doudou looks for a master, too.
void teach(Role& role) {
    auto& vows = role.get<Vows>();
    auto& pupil = *FindFellow(apprentice);
    int& today = role.get<Limits>().today("apprentice");
    bool isReady = vows.apprentices.contains(pupil.id) && ServerDay() >= vows.apprenticeSince + lessons;
    if (role.level < takesApprentices || role.map > MapId::lastOfTheWorld || !pupil.IsOn() || today || (vows.wasAsked && !isReady) || !IsTurn(role, Chatter::whisper)) return;
    ++today;
    if (!std::exchange(vows.wasAsked, true)) role.tell<WantTeacher>({pupil.id, pupil.name.str()});
    else role.tell<WantTeacherBreak>({pupil.id, pupil.name.str(), true, false});
}
ResponseTeacher::Reply takeApprentice(const ResponseTeacher::Request& answer, Role& role) {
    if (FindFellow(answer.player) && answer.player != apprentice) throw Refusal{{"这件事已经过去了", "That is over by now"}};
    auto who = WhoIs(answer.player, role);
    Role* pupil = FindFellow(answer.player) ? nullptr : &asker(answer.player, apprenticeship, role);
    if (answer.agrees) {
        role.get<Vows>().apprentices.insert(answer.player);
        role.get<Vows>().apprenticeSince = ServerDay();
        nameApprentices(role);
        if (pupil) learn(*pupil, *WhoIs(role.id, *pupil));
    }
    return {role.id, role.name, answer.player, who ? who->name : "", answer.agrees, role.get<Bonds>().TeacherPupilTitle};
}
ResponseBreak::Reply letGo(const ResponseBreak::Request& answer, Role& role) {
    auto who = WhoIs(answer.player, role);
    if (!who || !role.get<Vows>().apprentices.contains(answer.player)) throw Refusal{{"这件事已经过去了", "That is over by now"}};
    auto* pupil = FindRole(answer.player);
    bool isGraduation = !pupil || pupil->get<Vows>().asked.contains(graduation);
    if (pupil) asker(answer.player, isGraduation ? graduation : parting, role);
    if (!answer.agrees) return {};
    role.get<Vows>().apprentices.erase(answer.player);
    nameApprentices(role);
    if (isGraduation) CountDeed(role, Deed::apprentice);
    if (pupil) part(*pupil, isGraduation);
    else SendLetter(role, {who->name, {"谢谢师父", "Thank you, Master"}, {"谢谢！我会自己听路了。谢谢！", "Thank you! I can hear my own way now. Thank you!"}, {{12302, 5}}, 10'000});
    return {role.id, role.name, answer.player, who->name, isGraduation, role.get<Bonds>().TeacherPupilTitle};
}

// Sworn friends

void OfferOath(Role& role) {
    auto& vows = role.get<Vows>();
    auto& mates = role.get<Company>().mates;
    auto isDevoted = [&](u32 id) { return Closeness(role, id) >= devoted; };
    bool isNew = vows.sworn.empty();
    std::vector<u32> newOnes;
    std::ranges::copy_if(mates, std::back_inserter(newOnes), [&](u32 id) { return isDevoted(id) && !vows.sworn.contains(id); });
    if (isNew && newOnes.empty() && companions(role).empty())
        return AskInTown(role, masterOfRites, mates.empty() ? Text{"结义要人。带上你的队伍来，站到桃树下。", "An oath needs friends. Bring your team, and stand below the peach trees."}
                                                           : Text{"他们还不够懂你。一起走路、说话、打架，三样都有了再来。", "They don't know you well enough. Walk, talk and fight together, then come back."});
    if (isNew) return role.tell<AskJieyiTitle>({JieyiTitle::first});
    std::vector<Choice> all{{{"改结义称号", "Change our title"}, [](Role& role) { role.tell<AskJieyiTitle>({JieyiTitle::changed}); }}};
    for (u32 id : newOnes)
        all.push_back({Text{"让{0}加入", "{0} joins us"}(nameOf(id, role)), [id](Role& role) {
            role.get<Vows>().sworn.insert(id);
            AskInTown(role, masterOfRites, Text{"桃花落了{0}一身。从今天起，你们是一家。", "Peach blossoms fall on {0}. From today on you are family."}(nameOf(id, role)));
        }});
    AskInTown(role, masterOfRites, Text{"{0}，一个也没少。", "{0}: not one is missing."}(role.get<Bonds>().JieyiTitle), orLater(std::move(all)));
}
void welcome(Role& role, const Text& names) {
    AskInTown(role, masterOfRites, Text{"桃花为证：你和{0}，从今天起是{1}。", "The peach blossoms are witness: from today on you and {0} are {1}."}(names, role.get<Bonds>().JieyiTitle));
}
void swear(const SetJieyiTitle::Request& told, Role& role) {
    auto& vows = role.get<Vows>();
    auto& title = role.get<Bonds>().JieyiTitle;
    std::string wanted = trimmed(told.title);
    if (wanted.empty() || length(wanted) > 4) throw Refusal{{"请输入称号", "Please enter a title"}};
    if (told.kind == JieyiTitle::changed) {
        if (vows.sworn.empty()) throw Refusal{{"你还没有结义", "You have no sworn friends yet"}};
        Pay(role, Currency::immortalStones, newTitleCost);
        TellStones(role);
    }
    title = wanted;
    Text names;
    for (u32 id : role.get<Company>().mates)
        if (Closeness(role, id) >= devoted) vows.sworn.insert(id);
    for (u32 id : vows.sworn) names += (names.empty() ? Text() : Text{"、", ", "}) + nameOf(id, role);
    for (u32 id : companions(role))
        if (!vows.sworn.contains(id) && vows.invited.insert(id).second) FindRole(id)->tell<JieyiApply>({JieyiApply::founds, role.id, role.name, title, (names.empty() ? role.name : names).str()});
    tellTitles(role);
    if (!names.empty()) welcome(role, names);
}
void answerOath(const ReplyJieyi::Request& answer, Role& role) {
    auto* other = FindRole(answer.player);
    if (!other || !other->get<Vows>().invited.erase(role.id)) throw Refusal{{"这件事已经过去了", "That is over by now"}};
    if (!answer.agrees) return other->tell<Notice>({Text{"{0}还没有准备好。", "{0} isn't ready yet."}(role.name).str()});
    role.get<Bonds>().JieyiTitle = other->get<Bonds>().JieyiTitle;
    for (auto [one, friendly] : {std::pair(&role, other), std::pair(other, &role)}) {
        one->get<Vows>().sworn.insert(friendly->id);
        tellTitles(*one);
        welcome(*one, friendly->name);
    }
}

Routine live() {
    constexpr double arrives = 150;
    std::map<int, double> since;                        // by visit
    for (;; co_await wait(10))
        for (auto& visit : practice().visits)
            if (visit.role && visit.role->account && gameTime() >= since.try_emplace(visit.number, gameTime()).first->second + arrives) teach(*visit.role);
}
}

void makingVows(Feature& f) {
    f.offer(matchmaker, {"成亲", "Marry"}, OfferMarriage, 24);
    f.offer(matchmaker, {"解开红绳", "Part"}, OfferDivorce, 24);
    f.offer(masterOfRites, {"拜师", "Find a master"}, OfferMaster, 18);
    f.offer(masterOfRites, {"结义", "Swear brotherhood"}, OfferOath, 18);
    f.practice<ResponseMarry>([](auto& answer, Role& role) {
        Role& other = asker(answer.player, marriage, role);
        if (!answer.agrees) return other.tell<Notice>({Text{"{0}还没有准备好。", "{0} isn't ready yet."}(role.name).str()});
        marry(other, role.id);
        auto who = WhoIs(other.id, role);
        tie(role, &*who);
    });
    f.practice<ResponseDivorce>([](auto& answer, Role& role) {
        Role& other = asker(answer.player, divorce, role);
        if (!answer.agrees) return other.tell<Notice>({Text{"{0}不想解开红绳。", "{0} wants to keep the thread."}(role.name).str()});
        tie(other, nullptr);
        tie(role, nullptr);
    });
    f.practice<ResponseTeacher>(takeApprentice);
    f.practice<ResponseBreak>(letGo);
    f.practice<SetJieyiTitle>(swear);
    f.practice<ReplyJieyi>(answerOath);
    f.practice<ReplyDengji>([](auto&, Role&) {});       // nobody registers here
    practice().used.push_back([](Role& role, int item, int) {
        if (item >= 13336 && item <= 13341) role.tell<LiHua>({role.map, 1, i32(role.at.x * 10000), i32(role.at.z * 10000)});
    });
    practice().run(live());
}
