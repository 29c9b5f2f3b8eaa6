#include "common/reward.hpp"

#include "common/payment.hpp"
#include "common/role_level.hpp"
#include "companions/pets.hpp"
#include "companions/stable.hpp"
#include "core/conductor.hpp"
#include "core/spoken.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/skills.hpp"
#include "items/bag.hpp"
#include "items/gear.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "world/states.hpp"

Report& Report::gain(const Text& what, i64 count, Worth worth) { return add({worth, what, count}), *this; }
Report& Report::thing(int item, i64 count) {
    return add({Worth::thing, [name = items[item].name](i64 all) { return Text{"{0}个{1}", "{0} {1}{s}"}(all, name); }, count}), *this;
}
Report& Report::money(Currency currency, i64 amount) {
    return add({currency == Currency::experience ? Worth::rest : Worth::money, [=](i64 all) { return Money(currency, all); }, amount}), *this;
}
Report& Report::line(const Text& text) { return gain(text, 1, Worth::sentence); }
Report& Report::done(const Text& text) { return success = text, *this; }
bool Report::grows(HomePet& pet, int now, i32 exp) {
    bool rises = pet.level < now;
    pet.level = u16(now), pet.exp = exp;
    if (!rises) return false;
    level(Text{"{0}升到{1}级了", "{0} reached level {1}"}(pet.name(), Text("{0}")), now);
    afterBattle([pet] { Calls(pet); });
    return true;
}

void Report::add(const Gain& gain) {
    if (gain.count <= 0) return;
    auto same = std::ranges::find_if(gains, [&](auto& other) { return other.what(1) == gain.what(1); });
    if (same != gains.end()) same->count = gain.worth == Worth::level ? gain.count : same->count + gain.count;
    else gains.insert(std::ranges::upper_bound(gains, gain.worth, {}, &Gain::worth), gain);
}
void Report::add(const Report& more) {
    for (auto& gain : more.gains) add(gain);
    if (!more.success.empty()) success = more.success;
}

Text Report::words() const {
    if (gains.empty()) return success;
    Text all;
    bool isListed = false;                              // what was won
    for (auto& [worth, what, count] : gains) {
        bool isSentence = worth == Worth::next || worth >= Worth::sentence;
        if (isListed && !isSentence) all += {"，", ", "};
        else if (!all.empty()) all += "\n";
        if (!isSentence && !std::exchange(isListed, true)) all += {"获得", "Got "};
        all += what(count);
    }
    return all;
}

namespace {
struct Reported {                                       // last
    Report report;
    Said said;
    std::weak_ptr<Report> together = {};                // what is still to come
};
}

OneReport::OneReport() : all(home<Reported>().together.lock()) {
    if (all) return;
    auto tell = [isThere = whoPlays()](Report* all) {
        if (isThere()) all->tell();
        delete all;
    };
    home<Reported>().together = all = std::shared_ptr<Report>(new Report, tell);
}

void Report::tell() const {
    if (gains.empty() && success.empty()) return;
    if (auto all = home<Reported>().together.lock()) return all->add(*this);
    if (!gains.empty()) AddSystemChat(words());
    afterBattle([now = *this] {
        auto& [last, said, together] = home<Reported>();
        if (now.gains.empty() && said && !said->isOver()) {            // it takes nothing away from what is still being told
            Msg(now.words(), false);
            return PlayTextSound(now.words());
        }
        if (now.gains.empty() || !conductor().takeBack(said)) last = {};
        last.add(now);
        Msg(now.words(), false);
        said = conductor().say({.text = ForTheVoice(last.words().str()), .kind = Saying::brought, .channel = Channel::chat, .isSeen = true, .matters = whoPlays()});
    });
}

namespace {
Report paid(const CurrencyReward::Reply& now, int level) {
    auto& row = payments[now.payment];
    Report report;
    if (row.pet) report.gain(Text{"宠物{0}", "the pet {0}"}(pets[row.pet].name), 1, Report::Worth::rare);
    if (row.mount) report.gain(Text{"坐骑{0}", "the mount {0}"}(mountModels[row.mount].name), 1, Report::Worth::rare);
    auto things = row.things();
    for (size_t i = 0; i < things.size(); ++i)
        if (now.things[i]) report.thing(things[i].item, things[i].count);
    if (now.isSurprised) report.thing(now.surprise, 1);
    report.money(Currency::coins, Amount{row.coins, row.coinsType}.at(level));
    report.money(Currency::experience, WithInsight(Amount{row.exp, row.expType}.at(level) * ExpTimes(home<States>()), home<Gear>().worn[ownGear]));
    if (home<Pets>().FindPet(now.pet)) report.gain({"{0}宠物经验", "{0} experience for your pet"}, Amount{row.petExp, row.petExpType}.at(level));
    report.gain({"{0}修炼经验", "{0} training experience"}, Amount{row.training, row.trainingType}.at(level));
    if (now.isBagFull) report.line({"因为背包限制，剩余道具转为邮件发送。", "Your bag is full, the rest comes by mail."});
    return report;
}

void OnGetCurrencyReward(const CurrencyReward::Reply& now) {
    if (!now.payment)
        return Report().line({"超过获得奖励的次数，没有奖励", "You have had all rewards that there are"}).tell();
    Report report = now.payment == CurrencyReward::unnamed ? Report() : paid(now, home().RoleLv);
    if (auto* pet = home<Pets>().FindPet(now.pet)) report.grows(*pet, now.petLevel, now.petExp);
    report.tell();
    home().CurExp = now.exp;
    SetRoleLv(now.level);
    StoreTraining(now.training, now.trainingExp);
    home<Purse>().HomeCoin = now.coins;
    home<Bag>().SetBagItemNum(now.stacks);
    if (payments[now.payment].pet) AskForPets();
    if (payments[now.payment].mount) AskForHorses();
}
}

void rewards(Feature& f) { f.on<CurrencyReward>(OnGetCurrencyReward); }
