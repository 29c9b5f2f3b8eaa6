// The practice world lets accounts in, and their roles.
#include "account/cross_zone.hpp"
#include "account/messages.hpp"
#include "common/map_messages.hpp"
#include "common/messages.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "home/homestead.hpp"
#include "net/cipher.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"

namespace {
using std::chrono::floor, std::chrono::seconds;

Account& known(const std::string& name, const std::string& password) {
    for (auto& [id, account] : practice().accounts) {
        if (account.name != name) continue;
        if (account.password.text == password) return account;
        if (!account.password.locked.empty())
            throw Refusal{{"这台机器上的密钥文件丢失或损坏，原来的密码已经读不出来。角色都在，请用忘记密码设置一个新密码",
                "This machine's key file is lost or damaged, and your old password with it. Your roles are safe: set a new password under "
                "Forgot password"}};
        throw Refusal{{"密码错误。忘记密码时可以用手机重新设置", "Wrong password. If you forgot it, you can set it anew with your phone"}};
    }
    throw Refusal{{"没有这个账号，请检查账号，或注册一个新账号", "There is no such account. Check its name, or register a new one"}};
}

std::string newKey() {
    std::string key;
    while (key.size() < 32) key += "0123456789abcdef"[Any(16)];
    return key;
}

LogIn::Reply logIn(const LogIn::Request& asked, Visit& visit) {
    Account& account = known(asked.account, asked.password);
    for (auto& other : practice().visits) {
        if (&other == &visit || other.account != &account || other.isOver()) continue;
        if (!asked.kicks) throw Refusal{phrases[LogIn::alreadyOnline].text, LogIn::alreadyOnline};
        other.tell<ServerNotice>({ServerNotice::elsewhere});
        other.close();
    }
    visit.leave();
    visit.account = &account;
    visit.signKey = newKey();
    auto now = RightNow();
    LogIn::Reply reply{
        .signKey = EncodePwd(visit.signKey), .user = account.id, .zone = 1, .phone = account.phone, .idNo = account.idNo.text};
    for (auto& [id, role] : practice().roles)
        if (role.account == account.id)
            reply.roles.push_back({id, role.level, role.name, role.lastLogin, i16(role.kind),
                role.deletable ? i32(std::max(seconds(0), *role.deletable - now).count()) : -1});
    return reply;
}

EnterRole::Reply enterRole(const EnterRole::Request& asked, Visit& visit) {
    Role& role = practice().owned(asked.role, visit);
    visit.enter(role);
    visit.tell<LockLogin>({visit.account->lock});
    if (role.map == MapId::aHome && !WhoIs(role.visits, role)) role.visits = HomeIdOf(role);            // whose home it was is gone for good
    SentPlace at = sent(role.at);
    bool isInDungeon = role.map == MapId::dungeon;
    auto& lives = WhereItLives(role);
    // clang-format off
    return {.crossServer = role.get<Abroad>().isThere, .spiritStones = Balance(Currency::spiritStones, role), .immortalStones = Balance(Currency::immortalStones, role), .homeCoins = Balance(Currency::coins, role), .homeLevel = lives.level,
            .homeExp = lives.exp, .homeNextExp = lives.NextExp(),
            .school = u8((role.kind + 1) / 2), .kind = role.kind, .level = u16(role.level), .role = role.id, .name = role.name,
            .x = at.x, .z = at.z, .map = i16(isInDungeon ? int(role.visits) : role.map), .offers = GlobalHome::lifeSouls,
            .mapType = u8(role.map == MapId::aHome ? MapType::aHome : isInDungeon ? EnterRole::dungeon : MapType::openWorld), .mapId = std::to_string(role.visits), .certificate = 1, .speed = 8, .sharedHome = i32(role.get<Homestead>().shared)};
    // clang-format on
}
}

void roleEntry(Feature& f) {
    f.practice<ServerList>([](auto&, Visit&) { return ServerList::Reply{{{"practice", 0, Text{"本地世界", "Local World"}.str(), 0}}}; });
    f.practice<LogIn>(logIn);
    f.practice<EnterRole>(enterRole);
}
