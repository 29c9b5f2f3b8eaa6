#include "common/reward.hpp"

#include "common/payment.hpp"
#include "common/role_level.hpp"
#include "common/unasked.hpp"
#include "companions/pets.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/skills.hpp"
#include "items/bag.hpp"
#include "items/gear.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "world/states.hpp"

Report& Report::line(const Text& text) {
    words += words.empty() ? text : Text("\n") + text;
    return *this;
}
Report& Report::gain(const Text& text, i64 count) { return count ? line(text(count)) : *this; }
void Report::tell() const {
    AddSystemChat(words);
    auto say = [](Text words) -> Routine {
        auto isThere = whoPlays();
        co_await until([=] { return !isThere() || !IsSomebodyTalking(); });
        if (isThere()) Msg(words);
    };
    afterBattle([say, words = words] { game().routines.start(say(words)); });
}

namespace {
Report paid(const CurrencyReward::Reply& now, int level) {
    auto& row = payments[now.payment];
    Report report;
    report.gain({"角色经验{0}", "{0} experience"}, WithInsight(Amount{row.exp, row.expType}.at(level) * ExpTimes(home<States>()), home<Gear>().worn[ownGear]));
    report.gain({"宠物经验{0}", "{0} experience for your pet"}, Amount{row.petExp, row.petExpType}.at(level));
    report.gain({"修炼经验{0}", "{0} training experience"}, Amount{row.training, row.trainingType}.at(level));
    report.gain({"仙币{0}", "{0} Immortal Coins"}, Amount{row.coins, row.coinsType}.at(level));
    if (row.pet) report.line(Text{"宠物{0}", "Pet {0}"}(pets[row.pet].name));
    if (row.mount) report.line(Text{"坐骑{0}", "Mount {0}"}(mountModels[row.mount].name));
    auto things = row.things();
    for (size_t i = 0; i < things.size(); ++i)
        if (now.things[i]) report.line(Text{"{0}{1}个", "{1} {0}"}(items[things[i].item].name, things[i].count));
    if (now.isSurprised) report.line(Text{"随机道具{0}{1}个", "A surprise, {1} {0}"}(items[now.surprise].name, 1));
    if (now.isBagFull)
        report.line({"因为背包限制，剩余道具转为邮件发送。", "Your bag is full, the rest comes by mail."});
    return report;
}

void OnGetCurrencyReward(const CurrencyReward::Reply& now) {
    if (!now.payment)
        return Report().line({"超过获得奖励的次数，没有奖励", "The reward limit has been reached, so there are no rewards"}).tell();
    if (now.payment != CurrencyReward::unnamed) paid(now, home().RoleLv).tell();
    home().CurExp = now.exp;
    SetRoleLv(now.level);
    if (auto* pet = home<Pets>().FindPet(now.pet)) {
        pet->exp = now.petExp;
        pet->level = u16(now.petLevel);
    }
    StoreTraining(now.training, now.trainingExp);
    home<Purse>().HomeCoin = now.coins;
    home<Bag>().SetBagItemNum(now.stacks);
}
}

void rewards(Feature& f) { f.on<CurrencyReward>(OnGetCurrencyReward); }
