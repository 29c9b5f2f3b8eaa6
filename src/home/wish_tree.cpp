// The wish tree of a home: friends make wishes there, and ten of them bear fruit. And the list of who has left something behind.
#include "common/gain.hpp"
#include "common/messages.hpp"
#include "common/travel.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "home/farm.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "practice/role.hpp"
#include "ui/dialogs.hpp"

#include <charconv>

namespace {
constexpr int ripe = 10, resting = 11;                  // wishes, and what the server says of a tree whose fruit is picked

struct GetWishTree {
    static constexpr int id = 2547;
    struct Request { i32 owner; };                      // 0: where the player lives
    struct Reply { u8 wishes; std::chrono::sys_seconds next; };
};
struct MakeWish {
    static constexpr int id = 2548;
    struct Request { i32 owner; };
};
struct GetWishAward {
    static constexpr int id = 2549;
    struct Request { static constexpr Keys<0> keys{}; };
};
struct GetWishRecord {
    static constexpr int id = 2526;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { Run<std::string, u8> records; };    // "900026@许闻笛"
};

Text toTheSecond(i64 seconds) {
    const std::pair<int, Text> units[] = {{3600, {"{0}小时", "{0} hour{s}"}}, {60, {"{0}分钟", "{0} minute{s}"}}, {1, {"{0}秒", "{0} second{s}"}}};
    Text all;
    for (auto& [unit, words] : units) {
        if (seconds >= unit) all += (all.empty() ? Text() : Text{"", " "}) + words(seconds / unit);
        seconds %= unit;
    }
    return all;
}
Text state(const GetWishTree::Reply& tree) {
    Text words = Text{"许愿进度{0}", "{0} wish{s}"}(std::min<int>(tree.wishes, ripe));
    if (tree.wishes < ripe) return words + Text{"，许愿进度达到10，主人可领取许愿果", ". At 10 the owner can pick a wish fruit"};
    auto left = (tree.next - RightNow()).count();
    if (tree.wishes != resting || left <= 0) return words;
    return words + Text{"，{0}后可以许愿", ". You can make a wish in {0}"}(toTheSecond(left));
}

Routine AtWishTree() {
    auto& farm = home<Farm>();
    i32 owner = farm.IsMyHome() ? 0 : i32(farm.FriendHomeId ? farm.FriendHomeId : home().RoleId);
    auto tree = co_await net().ask<GetWishTree>({owner});
    enum { wish, claim, look };
    std::vector<int> acts;
    std::vector<Option> options;
    if (tree.wishes < ripe) acts.push_back(wish), options.push_back({{"许愿", "Wish"}});
    if (tree.wishes == ripe && !owner) acts.push_back(claim), options.push_back({{"领取奖励", "Claim reward"}});
    acts.push_back(look), options.push_back({{"查看许愿记录", "View wish records"}});
    int chosen = acts[size_t(co_await CreateDialog({state(tree), options}))];
    if (chosen == wish) net().tell<MakeWish>({owner});
    else if (chosen == claim) net().tell<GetWishAward>();
    else open("WishRecord");
}

// Who has been there

struct Wish { u32 player; Text name; int line; };
std::vector<Wish> known(const GetWishRecord::Reply& told) {
    std::vector<Wish> all;
    for (auto& record : told.records) {
        size_t at = record.find('@');
        u32 player = 0;
        if (at == record.npos || std::from_chars(record.data(), record.data() + at, player).ptr != record.data() + at) continue;
        all.push_back({player, record.substr(at + 1), int(all.size())});
    }
    return all;
}

class WishRecordLayer : public GameBase {
public:
    explicit WishRecordLayer(const GetWishRecord::Reply& told) : wishes(known(told)) {
        elements.entersOnlyList = false;
        elements.List({"许愿记录", "Wish record"}, [this] { return wishes; }, &Wish::line,
            [](auto& wish) {
                Text words = wish.name + Text{"在此许愿", " made a wish here"};
                return wish.player == home().RoleId ? words : words + Text{"，点击回访", ", click to visit them"};
            },
            [this](auto& wish) {
                if (wish.player == home().RoleId) return;
                GoFriendHome(wish.player);
                leave();
            });
    }

private:
    std::vector<Wish> wishes;
};

// The practice world: two friends come by each day, and a tree that has borne fruit rests for one

struct Wishes {
    std::vector<std::string> records = {};              // who it was, by number; in older ones a name follows
    int count = 0, day = 0;                             // the server's day on which friends came last
    std::chrono::sys_seconds rests = {};                // until then, once the fruit is picked
    std::map<u32, int> wished = {};                     // on which day the role did so, at whose tree
    u32 shown = 0;                                      // whose tree it stands at

    void remember(u32 player) {                         // the latest first
        records.insert(records.begin(), std::to_string(player));
        if (records.size() > 40) records.pop_back();
    }
};
constexpr int callers = 2;

Wishes& tended(Role& role) {
    auto& tree = role.get<Wishes>();
    if (tree.count == resting && RightNow() >= tree.rests) tree.count = 0;
    if (std::exchange(tree.day, ServerDay()) != ServerDay())
        for (int caller = 0; caller < callers && tree.count < ripe; ++caller) {
            auto& fellow = fellows()[size_t(ServerDay() * callers + caller) % fellows().size()];
            ++tree.count;
            tree.remember(fellow.id);
        }
    return tree;
}
// At a fellow's: a few wishes are there already, more on some days than on others.
int wishesAt(u32 owner, const Wishes& mine) {
    auto day = mine.wished.find(owner);
    return 2 + int(owner + u32(ServerDay())) % 6 + (day != mine.wished.end() && day->second == ServerDay());
}

GetWishTree::Reply tell(const GetWishTree::Request& asked, Role& role) {
    auto& tree = tended(role);
    tree.shown = u32(asked.owner) == role.id ? 0 : u32(asked.owner);
    if (tree.shown) return {u8(wishesAt(tree.shown, tree)), {}};
    return {u8(tree.count), tree.rests};
}
void wishHere(const MakeWish::Request& asked, Role& role) {
    auto& tree = tended(role);
    u32 owner = u32(asked.owner) == role.id ? 0 : u32(asked.owner);
    if (tree.wished[owner] == ServerDay()) throw Refusal{{"今天已经在这里许过愿了", "You have made your wish here for today"}};
    if (!owner && tree.count >= ripe) throw Refusal{{"许愿树已经挂满了", "The tree can't bear more"}};
    tree.wished[owner] = ServerDay();
    if (owner) ComeCloser(role, owner, Closer::visit);
    else ++tree.count, tree.remember(role.id);
    role.tell<Notice>({Text{"你许下了一个愿望", "Your wish hangs in the tree"}.str()});
}
void pick(Role& role) {
    auto& tree = tended(role);
    if (tree.count != ripe) throw Refusal{{"许愿果还没有熟", "The fruit isn't ripe yet"}};
    tree.count = resting;
    tree.rests = RightNow() + std::chrono::days(1);
    GiveReward(role, GetWishAward::id);
}
std::string record(u32 player, const Role& role) {
    auto who = WhoIs(player, role);
    return std::to_string(player) + "@" + (who ? who->name : "");
}
GetWishRecord::Reply records(Role& role) {
    auto& tree = tended(role);
    GetWishRecord::Reply told;
    if (!tree.shown)
        for (auto& wish : tree.records) told.records.push_back(record(u32(std::atoi(wish.c_str())), role));
    if (tree.wished.contains(tree.shown) && tree.shown) told.records.push_back(record(role.id, role));
    for (int i = 0; tree.shown && i < 4; ++i) {
        auto& fellow = fellows()[(tree.shown + size_t(ServerDay() + 5 * i)) % fellows().size()];
        if (fellow.id != tree.shown) told.records.push_back(record(fellow.id, role));
    }
    return told;
}
}

void wishTrees(Feature& f) {
    f.door("TalkNpc111", AtWishTree);
    f.screen<WishRecordLayer, GetWishRecord>("WishRecord");

    f.practice<GetWishTree>(tell);
    f.practice<MakeWish>(wishHere);
    f.practice<GetWishAward>([](auto&, Role& role) { pick(role); });
    f.practice<GetWishRecord>([](auto&, Role& role) { return records(role); });
}
