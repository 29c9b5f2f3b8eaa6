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

Report& Report::gain(const Text& what, i64 count) { return add({what, count}); }
Report& Report::thing(int item, i64 count, const Text& what) {
    return add({[=, name = items[item].name](i64 all) { return what(all, name); }, count});
}
Report& Report::money(Currency currency, i64 amount) {
    return add({[=](i64 all) { return Text{"获得{0}", "Got {0}"}(Money(currency, all)); }, amount});
}
Report& Report::won(const Text& text) {
    return won([=](i64) { return text; });
}
Report& Report::won(std::function<Text(i64)> what) { return add({std::move(what)}); }
Report& Report::line(const Text& text) { return add({[=](i64) { return text; }, 1, Gain::isSaid}); }
Report& Report::level(const Text& what, int now) { return add({what, now, Gain::isLevel}); }
void Report::grows(HomePet& pet, int now, i32 exp) {
    bool rises = pet.level < now;
    pet.level = u16(now), pet.exp = exp;
    if (!rises) return;
    AskForPets(pet.uuid);                               // how strong it is now
    level(Text{"你的宠物{0}升到{1}级了", "Your pet {0} reached level {1}"}(pet.name(), Text("{0}")), now);
    afterBattle([pet] { Calls(pet); });
}

Report& Report::add(const Gain& gain) {
    if (gain.count <= 0) return *this;
    auto same = std::ranges::find_if(gains, [&](auto& other) { return other.what(1) == gain.what(1); });
    if (same == gains.end()) gains.push_back(gain);
    else same->count = gain.kind == Gain::isLevel ? gain.count : same->count + gain.count;
    return *this;
}

void Report::add(const Report& more) {
    for (auto& gain : more.gains) add(gain);
    if (!more.success.empty()) success = more.success;
}

Text Report::words() const {
    if (gains.empty()) return success;
    Text all;
    for (auto& [what, count, kind] : gains) all += (all.empty() ? Text() : Text("\n")) + what(count);
    return all;
}

namespace {
struct Reported {                                       // last
    Report report;
    Said said;
    std::weak_ptr<Report> together = {};                // what is still to come
    double at = -1;                                     // when the last gains came
};

Routine endGathering(std::weak_ptr<Report> all) {       // where no answer comes, what there is so far is told, and what comes next by itself
    co_await wait(Expected::patience + 1);
    auto report = all.lock();
    if (!report) co_return;
    home<Reported>().together = {};
    std::exchange(*report, {}).tell();
}
}

OneReport::OneReport() : all(home<Reported>().together.lock()) {
    if (all) return;
    auto tell = [isThere = whoPlays()](Report* all) {
        if (isThere()) all->tell();
        delete all;
    };
    home<Reported>().together = all = std::shared_ptr<Report>(new Report, tell);
    game().routines.start(endGathering(all));
}

void Report::tell() const {
    if (gains.empty() && success.empty()) return;
    if (auto all = home<Reported>().together.lock()) return all->add(*this);
    if (!gains.empty()) AddSystemChat(words()), home<Reported>().at = gameTime();
    afterBattle([now = *this] {
        auto& [last, said, together, at] = home<Reported>();
        if (now.gains.empty() && said && !said->isOver()) {            // it takes nothing away from what is still being told
            Msg(now.words(), false);
            return PlayTextSound(now.words());
        }
        if (now.gains.empty() || !conductor().takeBack(said)) last = {};
        last.add(now);
        bool isGain = std::ranges::any_of(last.gains, [](auto& gain) { return gain.kind != Gain::isSaid; });
        said = Msg(now.words(), {.text = ForTheVoice(last.words().str()), .isGain = isGain, .matters = whoPlays()});
    });
}

bool Report::hasJustCome() { return gameTime() < home<Reported>().at + 0.1; }         // the server's messages are heard one after the other

namespace {
const Text ofRole{"角色经验{0}", "{0} experience"}, coins{"仙币{0}", "{0} Immortal Coin{s}"}, things{"{1}{0}个", "{0} {1}{s}"};

i64 grown(const CurrencyReward::Reply& now) {
    i64 all = now.exp - home().CurExp;
    for (auto& row : roleGrowth.all())
        if (row.level >= home().RoleLv && row.level < now.level) all += row.exp;
    return all;
}
// What one has gained: at least what the table says, at most what incense and insight stones make of that.
i64 experience(const CurrencyReward::Reply& now, i64 exp) {
    i64 most = WithInsight(exp * ExpTimes(home<States>()), home<Gear>().worn[ownGear]);
    return std::max(exp, std::min(grown(now), most));
}

Report byTable(const CurrencyReward::Reply& now, int level) {
    auto& row = payments[now.payment];
    Report report;
    report.gain(ofRole, experience(now, Amount{row.exp, row.expType}.at(level)));
    if (home<Pets>().FindPet(now.pet)) report.gain({"宠物经验{0}", "{0} experience for your pet"}, Amount{row.petExp, row.petExpType}.at(level));
    report.gain({"修炼经验{0}", "{0} training experience"}, Amount{row.training, row.trainingType}.at(level));
    report.gain(coins, Amount{row.coins, row.coinsType}.at(level));
    if (row.pet) report.line(Text{"宠物{0}", "The pet {0}"}(pets[row.pet].name));
    if (row.mount) report.line(Text{"坐骑{0}", "The mount {0}"}(mountModels[row.mount].name));
    auto all = row.things();
    for (size_t i = 0; i < all.size(); ++i)
        if (now.things[i]) report.thing(all[i].item, all[i].count, things);
    return report;
}
Report byCount(const CurrencyReward::Reply& now) {      // of newer tables: what one has more of
    Report report;
    report.gain(ofRole, grown(now)).gain(coins, now.coins - home<Purse>().HomeCoin);
    for (auto& stack : now.stacks) {
        auto* before = home<Bag>().FindItemByUUID(stack.ItemUUID);
        if (!now.isSurprised || stack.ItemID != now.surprise) report.thing(stack.ItemID, stack.all() - (before ? before->all() : 0), things);
    }
    return report;
}
Report paid(const CurrencyReward::Reply& now, int level) {
    Report report = payments.has(now.payment) ? byTable(now, level) : byCount(now);
    if (now.isSurprised) report.thing(now.surprise, 1, {"随机道具{1}{0}个", "A surprise: {0} {1}{s}"});
    if (now.isBagFull) report.line({"因为背包限制，剩余道具转为邮件发送。", "Your bag is full, the rest comes by mail."});
    return report;
}

void OnGetCurrencyReward(const CurrencyReward::Reply& now) {
    if (!now.payment)
        return Report().line({"超过获得奖励的次数，没有奖励", "You have had all rewards that there are"}).tell();
    Report report = now.payment == CurrencyReward::unnamed ? Report() : paid(now, home().RoleLv);
    if (auto* pet = home<Pets>().FindPet(now.pet)) report.grows(*pet, now.petLevel, now.petExp);
    home().CurExp = now.exp;
    SetRoleLv(now.level);
    report.tell();
    StoreTraining(now.training, now.trainingExp);
    home<Purse>().HomeCoin = now.coins;
    home<Bag>().SetBagItemNum(now.stacks);
    if (payments[now.payment].pet) AskForPets();
    if (payments[now.payment].mount) AskForHorses();
}
}

void rewards(Feature& f) { f.on<CurrencyReward>(OnGetCurrencyReward); }
