// The player's friends and his black list, as the server tells of them.
#include "social/friends.hpp"

#include "common/people.hpp"
#include "common/unasked.hpp"
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "core/speech.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "social/friend_messages.hpp"
#include "ui/dialogs.hpp"

#include <algorithm>

namespace {
template <class M> void askAgain() { net().ask<M>({}, Wait::quiet); }

FriendItem known(const auto& told, int away) {
    return {.roleId = u32(told.player), .name = Tamed(told.name), .level = u16(told.level), .faceId = u8(told.kind), .away = away};
}
std::vector<FriendItem> known(const Rows<Stranger>& told) {
    std::vector<FriendItem> all;
    for (auto& one : told) all.push_back(known(one, one.isOnline ? 0 : 60));
    return all;
}

// Who is there comes first, then whose game plays on alone, then who has left last; favorites lead each of the three.
auto place(const FriendList::Friend* one) {
    int band = one->away == 0 ? 0 : one->away <= 60 ? 1 : 2;
    return std::tuple(band, one->attention != 1, one->away);
}

auto IsNews() {                                         // that somebody would like to be a friend, until the player has seen who
    return [looks = home<Friends>().looks] { return home<Friends>().isAsked && home<Friends>().looks == looks; };
}

void OnGetFriendList(const FriendList::Reply& told) {
    auto& mine = home<Friends>();
    mine.FriendLimit = u16(std::abs(i64(told.limit)));
    std::vector<const FriendList::Friend*> inOrder;
    for (auto& one : told.friends) inOrder.push_back(&one);
    std::ranges::stable_sort(inOrder, {}, place);
    mine.FriendList.clear();
    mine.FriendList.reserve(inOrder.size());
    for (auto* one : inOrder) {
        constexpr u32 longest = std::numeric_limits<int>::max();
        mine.FriendList.push_back(known(*one, int(std::min(one->away, longest))));
        mine.FriendList.back().isAttention = one->attention == 1;
    }
    bool isKnown = std::exchange(mine.isAsked, told.limit < 0);         // a lost connection asks anew
    if (mine.isAsked && !isKnown && !screens().find("FriendKq"))
        MentionAtEntry([isNews = IsNews()] { return isNews() ? Text{"有玩家申请添加您为好友", "Somebody would like to be your friend"} : Text(); });
}

void OnGetBlackList(const BlackList::Reply& told) {
    auto& mine = home<Friends>();
    mine.BlackLimit = u16(told.limit);
    mine.BlackList = known(told.players);
    auto& blocked = home<Chat>().blocked;
    blocked.clear();
    for (auto& one : mine.BlackList) blocked.insert(one.roleId);
}

void OnAddFriend() {
    PlayAudio("Sound/Game/shengqingjiahaoyou");
    Msg({"已向对方发送添加好友申请，请等待对方同意", "Your request is sent"});
}

Routine OnDelFriend(i32 player) {
    askAgain<FriendList>();
    co_await CreateMakeSure({"删除成功，是否将其屏蔽？", "Deleted. Block them, too?"});
    co_await net().ask<AddToBlack>({player});
}

// Favorites, and who comes and goes
void OnAttentionFriend(const AttentionFriend::Reply& told) {
    auto* one = home<Friends>().FindFriendByID(told.player);
    if (!one) return;
    if (told.action <= AttentionFriend::begins) {
        one->isAttention = told.action == AttentionFriend::begins;
        return Msg(one->isAttention ? Text{"特别关注成功", "Now a favorite"} : Text{"取消关注成功", "No longer a favorite"});
    }
    struct { Text words; int away; } static const news[] = {
        {{"您的好友{0}已上线", "Your friend {0} has gone online"}, 0},
        {{"您的好友{0}已下线", "Your friend {0} has gone offline"}, 60},
        {{"您的好友{0}已托管", "Your friend {0} is on autopilot"}, 1},
    };
    if (told.action > AttentionFriend::isHosted) return;
    auto& [words, away] = news[told.action - AttentionFriend::comes];
    one->away = away;
    AddSystemChat(words(one->name));
    Mention(words(one->name), "presence of " + std::to_string(told.player));
}

void OnGetFriendListVary(const FriendAdded::Reply& told) {
    if (!told.player || home<Friends>().FindFriendByID(u32(told.player))) return;
    auto& added = home<Friends>().FriendList.emplace_back(known(told, told.away));
    Text words = Text{"{0}同意了你的添加好友申请", "{0} is your friend now"}(added.name);
    conductor().say({.text = words.str(), .kind = Saying::chat, .channel = Channel::chat, .isPersonal = true});        // before what he says to that
}
}

FriendItem* Friends::FindFriendByID(u32 role) {
    auto found = std::ranges::find(FriendList, role, &FriendItem::roleId);
    return found == FriendList.end() ? nullptr : &*found;
}

void friends(Feature& f) {
    f.atEntry<FriendList>({"FriendKq"});
    f.atEntry<BlackList>();
    f.on<FriendList>(OnGetFriendList);
    f.on<BlackList>(OnGetBlackList);
    f.on<FriendApplyList>([](auto& told) {
        home<Friends>().applyList = known(told.players);
        home<Friends>().isAsked = !told.players.empty();
    });
    f.on<AddFriendById>([](auto&) { OnAddFriend(); });
    f.on<AddFriendByName>([](auto&) { OnAddFriend(); });
    f.on<AgreeFriendApply>([](auto&) {
        askAgain<FriendApplyList>();
        askAgain<FriendList>();
        PlayTextSound({"已同意", "Approved"});
    });
    f.on<IgnoreAllFriendApply>([](auto&) {
        askAgain<FriendApplyList>();
        PlayTextSound({"已忽略所有好友申请", "All requests are ignored"});
    });
    f.on<CancelBlack>([](auto&) {
        askAgain<BlackList>();
        PlayTextSound({"已从黑名单中移除该玩家", "They can write to you again"});
    });
    f.on<CancelAllBlack>([](auto&) {
        askAgain<BlackList>();
        PlayTextSound({"已从黑名单中移除所有玩家", "All of them can write to you again"});
    });
    f.on<AddToBlack>([](auto&) {
        Msg({"已将该玩家加入黑名单", "They are blocked"});
        askAgain<BlackList>();
    });
    f.on<DelFriend>([](auto& told) { game().routines.start(OnDelFriend(told.player)); });
    f.on<FriendAdded>(OnGetFriendListVary);
    f.on<GameTableOffered>([](auto&, const ReplyFrame& invitation) { Msg(invitation.description); });
    f.on<FriendLost>([](auto& told) { std::erase_if(home<Friends>().FriendList, [&](auto& one) { return one.roleId == u32(told.player); }); });
    f.on<FriendApplies>([](auto& told) {
        PlayAudio("Sound/Game/shoudaohaoyoushenqing");
        home<Friends>().isAsked = true;
        Mention(Text{"{0}申请添加您为好友", "{0} would like to be your friend"}(Tamed(told.name)), {}, IsNews());
    });
    f.on<GiveFriendItem>([](auto& left) {
        Msg({"赠送成功", "Your present is on its way"});
        home<Bag>().SetBagItemNum({{"", left.item, left.free, left.limited}});
    });
    f.on<AddFriendUpperLimit>([](auto& now) {
        home<Purse>().Xianshi = now.immortalStones;
        home<Friends>().FriendLimit = now.limit;
        Msg({"增加好友位成功", "There is room for more friends"});
    });
    f.on<MarkFriend>([](auto&) {
        Msg({"修改备注成功", "Note changed"});
        askAgain<FriendList>();
    });
    f.on<AttentionFriend>(OnAttentionFriend);
}
