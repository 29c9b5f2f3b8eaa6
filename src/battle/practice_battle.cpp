// The other side of arenas in the practice world.
#include "battle/arena.hpp"
#include "battle/messages.hpp"
#include "battle/training.hpp"
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/role_level.hpp"
#include "companions/pets.hpp"
#include "core/settings.hpp"
#include "game/feature.hpp"
#include "practice/fellows.hpp"
#include "practice/sayings.hpp"
#include "world/parties.hpp"
#include "world/states.hpp"

namespace {
constexpr int countedADay = 10;                         // victories
constexpr int bout = drillMaster;                       // the row of what one with him pays

Table<Opponents> opponentRows{"Opponent", {"ID", "Monsters", "Strength", "Fight"}};
Opponents nextFor(const Role& role) {                   // past the last row they only grow stronger
    int number = std::max(0, int(settings().number("practice_opponents")) + role.get<Training>().victories), last = int(opponentRows.all().size()) - 1;
    auto next = opponentRows[std::min(number, last)];
    next.strength += 5 * std::max(0, number - last);
    return next;
}

void letTalk(Role& role, RoundPack& round) {            // by turns, every third round
    auto& company = role.get<Company>();
    constexpr int pause = 3;
    if (company.talk.empty() || round.winner || round.round % pause != 1) return;
    for (size_t i = 0, count = company.mates.size(); i < count; ++i) {
        u32 who = company.mates[(size_t(round.round / pause) + i) % count];
        auto place = role.get<Training>().arena->standsAt(who);
        auto words = place ? RemarkOf(role, *FindFellow(who), company.talk) : Text();
        if (!words.empty()) return round.sayList.push_back({*place, SayPack::afterwards, words.str()});
    }
}

void play(const CommandRound::Request& asked, Role& role) {
    auto& arena = role.get<Training>().arena;
    if (!arena || arena->uuid != asked.battle) return;
    auto round = arena->play({u8(asked.commands & 7), asked.param, asked.target}, {u8(asked.commands >> 3), std::to_string(asked.petParam), asked.petTarget});
    letTalk(role, round);
    auto fought = arena;
    if (round.winner) {
        for (u32 mate : role.get<Company>().mates) ComeCloser(role, mate, Closer::fight);
        role.get<Training>().harm = arena->harm();
        arena.reset();
        if (!role.get<States>().UpdateFoodBuff().empty()) TellRoleInfo(role);
    }
    role.tell<BattleRound>(round);
    if (!round.winner) return;
    round.winner == 1 ? Forget(role, Event::defeat) : Remember(role, Event::defeat);
    if (int& today = TimesToday(role, Hours::victories); round.winner == 1 && today < countedADay) ++today;
    auto won = std::exchange(role.get<Training>().won, {}), lost = std::exchange(role.get<Training>().lost, {});
    if (auto& then = round.winner == 1 ? won : lost) then(role);
    for (auto& pet : fought->called) PetFought(role, pet, std::ranges::count(fought->fallen, pet) > 0);         // its last fight is paid, too
    if (!role.get<Training>().arena && !role.get<Company>().talk.empty()) TeamOf(role);        // who came for this alone has left
}

void show(Role& role) {
    auto& training = role.get<Training>();
    training.shown = training.arena;
    role.tell<BattleStarts>(training.arena->start());
}

void spar(Role& role, std::function<void(Role&)> won) {             // each victory leads to stronger ones, each defeat a step back
    BeginPracticeBattle(role, nextFor(role), [won](Role& winner) {
        ++winner.get<Training>().victories;
        if (won) won(winner);
    }, [](Role& loser) {
        int& victories = loser.get<Training>().victories;
        victories = std::max(0, victories - 1);
    });
}
}

void BeginPracticeBattle(Role& role, const Opponents& opponents, std::function<void(Role&)> won, std::function<void(Role&)> lost) {
    auto& training = role.get<Training>();
    if (training.arena) return show(role);              // one after the other
    training.arena = std::make_shared<Arena>(role, "practice" + std::to_string(++training.begun), opponents);
    training.won = std::move(won), training.lost = std::move(lost);
    show(role);
}

void BeginPracticeBattle(Role& role) { spar(role, {}); }

void practiceBattle(Feature& f) {
    f.practice<StartBattle>([](auto&, Role& role) { BeginPracticeBattle(role); });
    f.offer(drillMaster, {"过两招", "Try a round"}, [](Role& role) { spar(role, [](Role& winner) { GiveReward(winner, bout); }); });
    f.practice<CommandRound>(play);
    f.practice<PullbackIntoBattle>([](auto&, Role& role) {
        auto& training = role.get<Training>();
        training.arena ? show(role) : training.shown.reset();
    });
    f.practice<BattleLook>([](auto&, Role&) { throw Refusal{{"对方不在战斗中", "They are not in a battle"}}; });
    f.practice<BattleQuitLook>([](auto&, Role&) {});
    f.practice<LeaveBattle>([](auto& left, Role& role) {            // it waits
        auto& shown = role.get<Training>().shown;
        if (shown && shown->uuid == left.battle) shown.reset();
    });
    f.practice<ApplicationPause>([](auto&, Role&) {});
}
