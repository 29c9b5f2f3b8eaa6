#include "battle/shares.hpp"

#include "battle/record_file.hpp"
#include "core/speech.hpp"
#include "economy/purse.hpp"
#include "net/connection.hpp"
#include "net/record.hpp"

void ShareBattle(ShareChannel to, const BattlePack& battle) {
    auto record = gzipped(packedBattle(battle));
    if (record.size() > mostShared) return Msg({"战斗数据过大，无法分享", "The battle is too long to be shared"});
    net().ask<SendBattle>({to, record}, [paid = Paying(Currency::immortalStones, to == ShareChannel::everybody ? forEverybody : 0)](auto&) { paid(); }, Wait::quiet);
}
