// The Ice-Fire Battle: for an hour a week two gangs fight for a field that is another map.
#include "common/hours.hpp"
#include "common/travel.hpp"
#include "core/date.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "guild/land.hpp"
#include "guild/rivals.hpp"
#include "player.hpp"

#include <algorithm>

namespace {
struct IceAndFire {
    static constexpr int id = 3006;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Gang { std::string id, name; u16 level; };
    struct Reply { Rows<Gang> gangs; Ticks begins, ends; };
};

void tell(const IceAndFire::Reply& now) {
    auto rival = std::ranges::find_if(now.gangs, [](auto& gang) { return gang.name != home().GangName; });
    Text words = rival == now.gangs.end() ? Text{"本次对战还没有对手。", "No gang has been found for this battle yet. "}
                                          : Text{"本次对战{0}级帮派{1}。", "This battle is against the level {0} gang {1}. "}(rival->level, rival->name);
    Say(words + Text{"开始时间:{0}。结束时间:{1}", "Start time: {0}. End time: {1}"}(SaidTime(now.begins), SaidTime(now.ends)),
        {{{"进入", "Enter"}, EnterDuoQi}, {back, TalkAboutIceAndFire}});
}
}

void TalkAboutIceAndFire() {
    Say(Text{"帮派3级开放此活动，多人战斗，{0}开启，在战场中为我帮采集军需或攻打敌帮玩家与建筑。",
            "From gang level 3 on, {0}: gather supplies for the gang, or fight the rivals and their towers."}(HoursOf(Hours::iceAndFire)),
        {{{"进入", "Enter"}, [] { net().ask<IceAndFire>({}, [](auto& now) { tell(now); }); }}, {{"冰火战歌对阵表", "Match list of the Ice-Fire Battle"}, [] { open("GangBattleTable", 2); }},
            {{"冰火战歌贡献兑换", "Ice-Fire Battle Contribution Exchange"}, [] { open("ShopKq6"); }}, {back, TalkToAdvisor}});
}

void gangIceAndFire(Feature& f) {
    f.practice<IceAndFire>([](auto&, Role& role) {
        auto& clan = ClanOf(role);
        CheckLevelFor(Hours::iceAndFire, clan);
        auto& rival = RivalOf(clan);
        auto period = BattlePeriod::Of(iceAndFire);
        return IceAndFire::Reply{{{std::to_string(clan.gang), clan.name.str(), u16(clan.level)}, {"r", rival.name.str(), u16(rival.LevelBeside(role))}}, period.begins, period.ends};
    });
}
