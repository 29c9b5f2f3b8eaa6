// The practice world keeps the battles that are shared there. Lei Dasheng shows his own now and then, mostly those that he lost.
#include "battle/arena.hpp"
#include "battle/record_file.hpp"
#include "battle/shares.hpp"
#include "common/messages.hpp"
#include "core/date.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "practice/fellows.hpp"
#include "social/messages.hpp"

#include <algorithm>

namespace {
constexpr auto keeps = std::chrono::days(15);
constexpr u32 proud = 900'013;

struct Shared {
    u32 player;
    std::string name;
    i64 time;
    std::string record;
    bool isListed;
};
struct Shares {
    std::vector<Shared> all;                            // a battle's number is its place, from 1
    std::chrono::sys_seconds last = {};

    u32 add(u32 player, const std::string& name, std::string record, bool isListed) {
        last = std::max(last + std::chrono::seconds(1), RightNow());           // tells battles apart
        all.push_back({player, name, wire_detail::asTicks(last), std::move(record), isListed});
        return u32(all.size());
    }
};

struct Uploads {                                        // of a role, for everybody's list: they were paid for, so they outlive the program
    struct Upload { i64 time = 0; Bytes record = {}; };
    std::vector<Upload> all = {};
};
bool isOver(i64 time) { return platform().now() >= wire_detail::fromTicks(time) + keeps; }

void remember(Shares& shares) {
    for (auto& [id, role] : practice().roles)
        for (auto& [time, record] : role.get<Uploads>().all)
            if (std::ranges::none_of(shares.all, [&](auto& each) { return each.player == id && each.time == time; }))
                shares.all.push_back({id, role.name, time, {record.begin(), record.end()}, true});
}

void tell(i32 player, const std::string& name, u32 battle) {
    auto now = serverTime(RightNow());
    for (auto& visit : practice().visits)
        if (visit.role) visit.tell<WorldMessages>({{{std::to_string(battle), player, name, now, 7}}});
}

void share(Shares& shares, const SendBattle::Request& sent, Role& role) {
    Bytes packed(4);                                    // the mark of a packed record
    packed.insert(packed.end(), sent.record.begin(), sent.record.end());
    auto record = packedBattle(unpackedBattle(unpackedRecord(packed)));         // what can't be read ends here
    bool isListed = sent.channel == ShareChannel::everybody;
    if (isListed) Pay(role, Currency::immortalStones, forEverybody);
    u32 battle = shares.add(role.id, role.name, record, isListed);
    if (isListed) {
        auto& uploads = role.get<Uploads>().all;
        std::erase_if(uploads, [](auto& each) { return isOver(each.time); });
        uploads.push_back({shares.all.back().time, {record.begin(), record.end()}});
    }
    if (sent.channel == ShareChannel::world) tell(i32(role.id), role.name, battle);
    if (sent.channel == ShareChannel::gang)
        role.tell<GangMessage>({i32(role.id), std::to_string(battle), serverTime(RightNow()), i16(role.kind), role.name, 7});
    role.tell<Notice>({Text{"战斗已分享", "The battle is shared"}.str()});
}

Bytes found(auto battle, const auto& all) {
    if (battle == all.end()) throw Refusal{{"这场战斗已经不在了", "This battle is no longer there"}};
    return {battle->record.begin(), battle->record.end()};
}

// A bout of his own
void boast(Shares& shares) {
    auto& who = *FindFellow(proud);
    Role him{.id = who.id, .name = who.name.str(), .level = 20, .kind = who.kind};
    Arena arena(him, "boast", {0, {4, 12, 4}, 200, aLeader});
    auto battle = seen(arena.start(), him.id, him.id);
    auto strike = std::to_string(std::ranges::find(battle.start.roleList, RolePack::ownRole, [](auto& each) { return each.role.type; })->skills.at(0).id);
    constexpr u8 inTheMiddle = 0x22;
    while (!arena.winner && battle.rounds.size() < 12) battle.rounds.push_back(seen(arena.play({1, strike, inTheMiddle}, {}), battle, him.id));
    tell(i32(who.id), who.name.str(), shares.add(who.id, him.name, packedBattle(battle), true));
}
Routine live(std::shared_ptr<Shares> shares) {
    for (;;) {
        co_await wait(600);
        bool isHeard = std::ranges::any_of(practice().visits, [](auto& visit) { return visit.role != nullptr; });
        if (isHeard && FindFellow(proud)->IsOn()) boast(*shares), co_await wait(6600);
    }
}
}

void sharedBattles(Feature& f) {
    auto shares = std::make_shared<Shares>();
    f.practice<SendBattle>([=](auto& sent, Role& role) { share(*shares, sent, role); });
    f.practice<ChatBattle>([=](auto& asked, Role&) -> ChatBattle::Reply {
        auto& all = shares->all;
        return {found(asked.battle && asked.battle <= all.size() ? all.begin() + asked.battle - 1 : all.end(), all)};
    });
    f.practice<SharedBattle>([=](auto& asked, Role&) -> SharedBattle::Reply {
        return {found(std::ranges::find_if(shares->all, [&](auto& each) { return each.player == asked.player && each.time == asked.time; }), shares->all)};
    });
    f.practice<SharedBattles>([=](auto&, Role&) {
        remember(*shares);
        SharedBattles::Reply reply;
        for (auto& [player, name, time, record, isListed] : shares->all)
            if (isListed && !isOver(time)) reply.battles.push_back({player, name, time});
        std::ranges::sort(reply.battles, std::greater{}, &SharedBattles::Battle::time);
        if (reply.battles.size() > 255) reply.battles.resize(255);
        return reply;
    });
    practice().run(live(shares));
}
