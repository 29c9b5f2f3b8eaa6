// Friendship in the practice world. Its players agree once they know somebody a little; a few come by themselves.
#include "battle/training.hpp"
#include "common/letters.hpp"
#include "common/people.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "practice/sayings.hpp"
#include "social/friend_messages.hpp"
#include "social/friends.hpp"

#include <algorithm>

namespace {
struct Friendships {
    struct Friend {
        u32 id = 0;
        std::chrono::sys_seconds since = {};
        std::string mark = {};                          // what the role calls him
        bool isFavorite = false;
        int presence = 0;                               // as the role was told last: an action of AttentionFriend
        int gave = 0;                                   // the last day on which he sent a present
    };
    std::vector<Friend> all = {};
    std::vector<u32> applicants = {}, blocked = {};
    std::set<u32> asked = {};                           // who hasn't agreed yet
    std::set<u32> came = {};                            // by himself
    int limit = 20;

    Friend* find(u32 id) {
        auto found = std::ranges::find(all, id, &Friend::id);
        return found == all.end() ? nullptr : &*found;
    }
};
constexpr int mostBlocked = 50;

int presenceOf(const Somebody& who) { return !who.away ? AttentionFriend::comes : who.away < 60 ? AttentionFriend::isHosted : AttentionFriend::goes; }

// Becoming friends

void add(Role& role, const Somebody& who) {
    auto& mine = role.get<Friendships>();
    mine.asked.erase(who.id);
    std::erase(mine.applicants, who.id);
    if (!mine.find(who.id)) mine.all.push_back({who.id, RightNow(), "", false, presenceOf(who)});
}
void agree(Role& role, const Somebody& who) {           // with the role, which has asked
    add(role, who);
    role.tell<FriendAdded>({i32(who.id), who.name, who.kind, u8(who.away ? 60 : 0), RightNow(), who.level, role.get<Friendships>().limit});
}

Routine rejoice(u32 id, const Fellow& who) {            // in his own way
    co_await wait(3);
    if (auto* role = PlayedRole(id)) Whisper(*role, who, AnswerOf(*role, who, "friend"));
}

bool knows(const Role& role, const Fellow& who) { return who.IsOn() && Closeness(role, who.id) >= friendly; }
Routine consider(u32 id, const Fellow& who) {
    co_await wait(3);
    auto* role = FindRole(id);
    if (!role || !role->visit || !role->get<Friendships>().asked.contains(who.id)) co_return;
    if (knows(*role, who)) agree(*role, *WhoIs(who.id, *role)), practice().run(rejoice(id, who));
    else if (who.IsOn()) Whisper(*role, who, AnswerOf(*role, who, "stranger"));
}

void ask(Role& role, const std::optional<Somebody>& who) {
    auto& mine = role.get<Friendships>();
    if (!who) throw Refusal{{"没有这个玩家", "There is no such player"}};
    if (who->id == role.id) throw Refusal{{"不能添加自己为好友", "You can't befriend yourself"}};
    if (mine.find(who->id)) throw Refusal{Text{"{0}已经是你的好友", "{0} is your friend already"}(who->name)};
    if (int(mine.all.size()) >= mine.limit) throw Refusal{{"好友数量已达上限", "Your friend list is full"}};
    mine.asked.insert(who->id);
    auto* other = FindRole(who->id);
    if (auto* fellow = FindFellow(who->id)) practice().run(consider(role.id, *fellow));
    else if (other && !std::ranges::count(other->get<Friendships>().applicants, role.id) && !Shuns(*other, role.id)) {
        other->get<Friendships>().applicants.push_back(role.id);
        other->tell<FriendApplies>({role.name});
    }
}

AgreeFriendApply::Reply accept(const AgreeFriendApply::Request& asked, Role& role) {
    auto& mine = role.get<Friendships>();
    u32 id = u32(asked.player);
    auto who = WhoIs(id, role);
    if (!who || !std::ranges::count(mine.applicants, id)) throw Refusal{{"申请已经失效", "This request is no longer there"}};
    if (int(mine.all.size()) >= mine.limit) throw Refusal{{"好友数量已达上限", "Your friend list is full"}};
    add(role, *who);
    if (auto* other = FindRole(id)) agree(*other, *WhoIs(role.id, *other));
    else if (auto* fellow = FindFellow(id)) practice().run(rejoice(role.id, *fellow));
    return {asked.player};
}

void part(Role& role, u32 id) {                         // on both sides
    std::erase_if(role.get<Friendships>().all, [id](auto& one) { return one.id == id; });
    auto* other = FindRole(id);
    if (!other || !std::erase_if(other->get<Friendships>().all, [&](auto& one) { return one.id == role.id; })) return;
    other->tell<FriendLost>({i32(role.id), role.name, role.kind, true, RightNow(), role.level});
}

// What the role sees of them

Rows<Stranger> strangers(const Role& role, const std::vector<u32>& ids) {           // who is still there
    Rows<Stranger> all;
    for (u32 id : ids)
        if (auto who = WhoIs(id, role)) all.push_back({i32(id), who->name, who->kind, !who->away, RightNow(), who->level});
    return all;
}
FriendList::Reply list(const FriendList::Request&, Role& role) {
    auto& mine = role.get<Friendships>();
    std::erase_if(mine.all, [&](auto& one) { return !WhoIs(one.id, role); });         // gone for good: there is room for another one
    FriendList::Reply all{strangers(role, mine.applicants).empty() ? mine.limit : -mine.limit, {}};
    for (auto& one : mine.all) {
        auto who = *WhoIs(one.id, role);
        all.friends.push_back({i32(one.id), one.mark.empty() ? who.name : one.mark, who.kind, who.away, one.since, who.level, Closeness(role, one.id), one.isFavorite});
    }
    return all;
}

Friendships::Friend& friendOf(Role& role, u32 id) {
    auto* one = role.get<Friendships>().find(id);
    if (!one || !WhoIs(id, role)) throw Refusal{{"你们不是好友", "You aren't friends"}};
    return *one;
}

GiveFriendItem::Reply give(const GiveFriendItem::Request& asked, Role& role) {
    friendOf(role, u32(asked.player));
    constexpr int givesFrom = 20;                       // so that nobody plays ten roles for one
    if (FindRole(u32(asked.player)) && role.level < givesFrom) throw Refusal{Text{"{0}级起才能给其他玩家送东西", "You can give things to other players from level {0} on"}(givesFrom)};
    auto left = role.get<Bag>().TakeFree(asked.uuid, asked.count);
    GivePresent(role, u32(asked.player), left.ItemID, asked.count);
    return {left.ItemID, left.ItemNum, left.ItemLimitNum};
}

AddFriendUpperLimit::Reply raise(const AddFriendUpperLimit::Request&, Role& role) {
    int& limit = role.get<Friendships>().limit;
    if (limit >= mostFriends) throw Refusal{{"好友位上限已达到最大值", "There is no room for more friends"}};
    Pay(role, Currency::immortalStones, MoreFriendsCost(limit));
    limit += 5;
    return {Balance(Currency::immortalStones, role), u8(limit)};
}

// By themselves

constexpr u32 shenQinghe = 900'002, baiXiaoman = 900'005, xiaChan = 900'031;
struct Comer { u32 id; int level; Text words; };
const Comer comers[] = {
    {baiXiaoman, 6, {"你身上有芝麻味。我们做朋友吧！", "You smell of sesame. Let's be friends!"}},
    {shenQinghe, 15, {"你的名字我记了好几天了。加个好友吧，路上也好叫你。", "I've kept your name for days. Be my friend, so that I can call you on the road."}},
    {xiaChan, 25, {"我早知道我们会成为好友，申请都替你写好了。", "I knew we'd be friends, so I've sent the request already."}},
};
void comes(Role& role) {
    auto& mine = role.get<Friendships>();
    for (auto& [id, level, words] : comers) {
        if (role.level < level || mine.find(id) || mine.came.contains(id) || Shuns(role, id)) continue;
        if (!IsTurn(role, Chatter::whisper)) return;
        mine.came.insert(id);
        auto& who = *FindFellow(id);
        mine.applicants.push_back(id);
        Whisper(role, who, words);
        role.tell<FriendApplies>({who.name.str()});
        return;
    }
}

void tellPresence(Role& role) {
    for (auto& one : role.get<Friendships>().all)
        if (auto who = WhoIs(one.id, role); who && std::exchange(one.presence, presenceOf(*who)) != presenceOf(*who) && one.isFavorite)
            role.tell<AttentionFriend>({AttentionFriend::Action(one.presence), one.id});
}

// Each day another friend comes first, with something that he hasn't said yet.
void fromAFriend(Role& role, const char* what, auto wordsOf, auto say) {
    auto& all = role.get<Friendships>().all;
    for (size_t i = 0; i < all.size() && !role.get<Limits>().today(what); ++i) {
        auto* who = FindFellow(all[(size_t(ServerDay()) + i) % all.size()].id);
        auto words = who && who->IsOn() ? wordsOf(*who) : Text();
        if (!words.empty()) say(*who, words), ++role.get<Limits>().today(what);
    }
}
struct Present { u32 from; int item, count; };
constexpr Present presents[] = {{baiXiaoman, 11202, 1}, {shenQinghe, 11001, 2}, {0, 11005, 1}};
void sendPresent(Role& role) {
    constexpr int week = 7;
    auto& mine = role.get<Friendships>();
    auto wordsOf = [&](auto& who) { return ServerDay() < mine.find(who.id)->gave + week ? Text() : RemarkOf(role, who, "gift"); };
    fromAFriend(role, "present from a friend", wordsOf, [&](auto& who, auto& words) {
        mine.find(who.id)->gave = ServerDay();
        auto present = std::ranges::find_if(presents, [&](auto& present) { return !present.from || present.from == who.id; });
        SendLetter(role, {who.name, {"一点心意", "A small thing"}, words, {{present->item, present->count}}});
    });
}
void tellNews(Role& role) {
    fromAFriend(role, "remark of a friend", [&](auto& who) { return NewsOf(role, who, Chatter::whisper); }, [&](auto& who, auto& words) { Whisper(role, who, words); });
}

Routine live() {
    constexpr double arrives = 40;
    constexpr double breath = 12;                       // the last blows of a battle are still heard, or a new level
    struct Known { double since, calm; int level; };
    std::map<int, Known> visits;
    for (;; co_await wait(5))
        for (auto& visit : practice().visits) {
            if (!visit.role || !visit.role->account) continue;
            auto& role = *visit.role;
            auto& [since, calm, level] = visits.try_emplace(visit.number, Known{gameTime(), 0, role.level}).first->second;
            if (std::exchange(level, role.level) != role.level || role.get<Training>().arena) calm = gameTime() + breath;
            if (gameTime() < calm) continue;
            tellPresence(role);
            for (u32 id : std::set(role.get<Friendships>().asked))
                if (auto* who = FindFellow(id); who && knows(role, *who) && gameTime() > since + arrives) agree(role, *WhoIs(id, role));
            NoteThatItIsThere(role);
            if (gameTime() < since + arrives) continue;
            comes(role);
            if (gameTime() >= since + 3 * arrives) sendPresent(role), tellNews(role);
        }
}
}

bool Shuns(const Role& role, u32 player) { return std::ranges::count(role.get<Friendships>().blocked, player) > 0; }
bool AreFriends(const Role& role, u32 other) { return std::ranges::count(role.get<Friendships>().all, other, &Friendships::Friend::id) > 0; }

void GivePresent(Role& role, u32 to, int item, int count, bool isBought) {
    if (auto* fellow = FindFellow(to)) {
        ComeCloser(role, to, Closer::gift);
        if (fellow->IsOn()) Whisper(role, *fellow, AnswerOf(role, *fellow, "present"));
    } else if (auto* other = FindRole(to))
        SendLetter(*other, {role.name, {"礼物", "A gift"}, Text{"{0}送给你的。", "From {0}."}(role.name), {{item, count}}, 0, 0, 0, isBought});
}

void friendships(Feature& f) {
    f.practice<FriendList>(list);
    f.practice<AddFriendById>([](auto& asked, Role& role) { ask(role, WhoIs(u32(asked.player), role)); });
    f.practice<AddFriendByName>([](auto& asked, Role& role) { ask(role, WhoIs(asked.name, role)); });
    f.practice<FriendApplyList>([](auto&, Role& role) { return FriendApplyList::Reply{role.get<Friendships>().limit, strangers(role, role.get<Friendships>().applicants)}; });
    f.practice<AgreeFriendApply>(accept);
    f.practice<IgnoreAllFriendApply>([](auto&, Role& role) { role.get<Friendships>().applicants.clear(); });
    f.practice<BlackList>([](auto&, Role& role) { return BlackList::Reply{mostBlocked, strangers(role, role.get<Friendships>().blocked)}; });
    f.practice<AddToBlack>([](auto& asked, Role& role) {
        auto& blocked = role.get<Friendships>().blocked;
        if (int(blocked.size()) >= mostBlocked) throw Refusal{{"黑名单已满", "Your blacklist is full"}};
        if (!WhoIs(u32(asked.player), role) || u32(asked.player) == role.id) throw Refusal{{"没有这个玩家", "There is no such player"}};
        if (!Shuns(role, u32(asked.player))) blocked.push_back(u32(asked.player));
    });
    f.practice<CancelBlack>([](auto& asked, Role& role) {
        std::erase(role.get<Friendships>().blocked, u32(asked.player));
        return CancelBlack::Reply{asked.player};
    });
    f.practice<CancelAllBlack>([](auto&, Role& role) { role.get<Friendships>().blocked.clear(); });
    f.practice<DelFriend>([](auto& asked, Role& role) {
        part(role, u32(asked.player));
        return DelFriend::Reply{asked.player};
    });
    f.practice<GiveFriendItem>(give);
    f.practice<AddFriendUpperLimit>(raise);
    f.practice<MarkFriend>([](auto& asked, Role& role) { friendOf(role, u32(asked.player)).mark = asked.mark; });
    f.practice<AttentionFriend>([](auto& asked, Role& role) {
        if (asked.action > AttentionFriend::begins) throw Refusal{{"没有这个操作", "There is no such thing to do"}};
        friendOf(role, asked.player).isFavorite = asked.action;
        return AttentionFriend::Reply{asked.action, asked.player};
    });
    practice().run(live());
}
