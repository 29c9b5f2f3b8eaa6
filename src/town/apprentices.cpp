// The Master of Rites hands over the tea to whom one chooses as a master, and one is asked to teach oneself.
#include "town/vows.hpp"

#include "common/letters.hpp"
#include "common/messages.hpp"
#include "common/people.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/titles.hpp"
#include "practice/limits.hpp"
#include "social/bonds.hpp"

#include <algorithm>

namespace {
constexpr u32 masters[] = {900'010, 900'011}, apprentice = 900'029;
constexpr int graduates = 40, takesApprentices = 40;    // levels
constexpr int lessons = 3;                              // days until an apprentice can graduate

std::string masterOf(const Role& role) {                // he may be gone for good: then he is still known by name
    auto who = WhoIs(role.get<Vows>().master, role);
    return who ? who->name : role.get<Bonds>().Master();
}
void nameBond(Role& role) {                             // whoever still learns is known for that, though he may teach as well
    auto& vows = role.get<Vows>();
    std::string names;
    for (u32 id : vows.apprentices)
        if (auto who = WhoIs(id, role)) names += (names.empty() ? "P" : ";") + who->name;
    role.get<Bonds>().TeacherPupilTitle = vows.master ? "T" + masterOf(role) : names;
}
void learn(Role& role, const Somebody& teacher) {
    role.get<Vows>().master = teacher.id;
    role.get<Vows>().apprenticeSince = ServerDay();
    nameBond(role);
    role.tell<ResponseTeacher>({teacher.id, teacher.name, role.id, role.name, true, role.get<Bonds>().TeacherPupilTitle});
}
void part(Role& pupil, bool isGraduation) {
    std::string name = masterOf(pupil);
    u32 master = std::exchange(pupil.get<Vows>().master, 0);
    nameBond(pupil);
    pupil.tell<ResponseBreak>({master, name, pupil.id, pupil.name, isGraduation, pupil.get<Bonds>().TeacherPupilTitle});
    if (isGraduation)
        SendLetter(pupil, {name, {"出师礼", "For your graduation"}, {"我教你的，只是怎么站稳。往后的路，你听得比我远。", "I only taught you to stand firmly. From here on you'll hear farther than I do."}, {{12302, 5}, {12201, 1}}, 10'000});
}

void OfferMaster(Role& role) {
    if (u32 master = role.get<Vows>().master) {
        bool isReady = role.level >= graduates && ServerDay() >= role.get<Vows>().apprenticeSince + lessons;
        std::vector<Choice> all;
        if (isReady) all.push_back({{"我要出师", "I'd like to graduate"}, [master](Role& role) {
            FindRole(master) ? AskForVow<WantTeacherBreak>(role, master, graduation, {}) : part(role, true);
        }});
        all.push_back({{"解除师徒", "End the apprenticeship"}, [master](Role& role) {
            FindRole(master) ? AskForVow<WantTeacherBreak>(role, master, parting, {}) : part(role, false);
        }});
        Text words = isReady ? Text{"你跟{0}学得够久了，脚步声都像。", "You have learned long enough from {0}: even your steps sound alike."}(masterOf(role))
                             : Text{"{0}说，学满{1}天，到了{2}级，你就能出师。", "{0} says you can graduate after {1} days, at level {2}."}(masterOf(role), lessons, graduates);
        return AskInTown(role, masterOfRites, words, OrLater(std::move(all)));
    }
    std::vector<Choice> all;
    auto add = [&](u32 id) {
        all.push_back({NameOf(id, role), [id](Role& role) {
            role.tell<Notice>({Text{"茶已经递过去了。等一等。", "The tea has been handed over. Wait a moment."}.str()});
            AskForVow<WantTeacher>(role, id, apprenticeship, [id](Role& role) {
                if (!role.get<Vows>().master) learn(role, *WhoIs(id, role));           // else another one was quicker
            });
        }});
    };
    for (u32 id : masters)
        if (FindFellow(id)->IsOn()) add(id);
    std::ranges::for_each(Companions(role), add);
    Text words = all.empty() ? Text{"现在没有师父在。魏百岁早上来，纪如初傍晚来。", "No master is here now. Wei Baisui comes in the morning, Ji Ruchu in the evening."}
                             : Text{"拜谁为师？先跟人家熟起来，茶才喝得下去。", "Whose apprentice will you be? Get to know them first, or the tea stays untouched."};
    AskInTown(role, masterOfRites, words, OrLater(std::move(all)));
}

// Tang Doudou looks for a master, too.
void teach(Role& role) {
    auto& vows = role.get<Vows>();
    auto& pupil = *FindFellow(apprentice);
    int& today = role.get<Limits>().today("apprentice");
    bool learns = vows.apprentices.contains(pupil.id), asks = learns ? ServerDay() >= vows.teachesSince + lessons : !vows.hasTaught;
    if (role.level < takesApprentices || role.map > MapId::lastOfTheWorld || !pupil.IsOn() || today || !asks || !IsTurn(role, Chatter::whisper)) return;
    ++today;
    if (learns) role.tell<WantTeacherBreak>({pupil.id, pupil.name.str(), true, false});
    else role.tell<WantTeacher>({pupil.id, pupil.name.str()});
}
ResponseTeacher::Reply takeApprentice(const ResponseTeacher::Request& answer, Role& role) {
    if (FindFellow(answer.player) && answer.player != apprentice) throw Refusal{{"这件事已经过去了", "That is over by now"}};
    auto who = WhoIs(answer.player, role);
    Role* pupil = FindFellow(answer.player) ? nullptr : &WhoAsked(answer.player, apprenticeship, role);
    if (pupil && !answer.agrees) Decline(*pupil, role);
    else if (pupil && pupil->get<Vows>().master) throw Refusal{Text{"{0}已经有师父了", "{0} has a master already"}(pupil->name)};
    if (answer.agrees) {
        role.get<Vows>().apprentices.insert(answer.player);
        role.get<Vows>().teachesSince = ServerDay();
        nameBond(role);
        if (pupil) learn(*pupil, *WhoIs(role.id, *pupil));
    }
    return {role.id, role.name, answer.player, who ? who->name : "", answer.agrees, role.get<Bonds>().TeacherPupilTitle};
}
ResponseBreak::Reply letGo(const ResponseBreak::Request& answer, Role& role) {
    auto who = WhoIs(answer.player, role);
    if (!who || !role.get<Vows>().apprentices.contains(answer.player)) throw Refusal{{"这件事已经过去了", "That is over by now"}};
    auto* pupil = FindRole(answer.player);
    bool isGraduation = !pupil || pupil->get<Vows>().asked.contains(graduation);
    if (pupil) WhoAsked(answer.player, isGraduation ? graduation : parting, role);
    if (pupil && !answer.agrees) Decline(*pupil, role);
    if (!answer.agrees) return {};
    role.get<Vows>().apprentices.erase(answer.player);
    nameBond(role);
    if (isGraduation) CountDeed(role, Deed::apprentice);
    if (pupil) part(*pupil, isGraduation);
    else {
        role.get<Vows>().hasTaught = true;
        SendLetter(role, {who->name, {"谢谢师父", "Thank you, Master"}, {"谢谢！我会自己听路了。谢谢！", "Thank you! I can hear my own way now. Thank you!"}, {{12302, 5}}, 10'000});
    }
    return {role.id, role.name, answer.player, who->name, isGraduation, role.get<Bonds>().TeacherPupilTitle};
}

Routine live() {
    constexpr double arrives = 150;
    std::map<int, double> since;                        // by visit
    for (;; co_await wait(10))
        for (auto& visit : practice().visits)
            if (visit.role && visit.role->account && gameTime() >= since.try_emplace(visit.number, gameTime()).first->second + arrives) teach(*visit.role);
}
}

void apprentices(Feature& f) {
    f.offer(masterOfRites, {"拜师", "Find a master"}, OfferMaster, 18);
    f.practice<ResponseTeacher>(takeApprentice);
    f.practice<ResponseBreak>(letGo);
    practice().run(live());
}
