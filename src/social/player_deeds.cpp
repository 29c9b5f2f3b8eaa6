// What one can do with another player, as his card lists it.
#include "common/gate.hpp"
#include "common/ghost_realm.hpp"
#include "common/messages.hpp"
#include "common/people.hpp"
#include "common/pickers.hpp"
#include "common/travel.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "social/duels.hpp"
#include "social/friend_messages.hpp"
#include "social/messages.hpp"
#include "social/player_card.hpp"
#include "ui/input_sure.hpp"
#include "world/players.hpp"
#include "world/team.hpp"

#include <algorithm>
#include <map>

namespace {
struct Gift { int id; bool isGiven; };
Table<Gift> gifts{"Item", {"ItemId", "IsGive"}};

// Where one is

struct Ring { int map; Place middle; float radius; };
constexpr int huoyunMountain = 4;
constexpr Ring rings[] = {{MapId::town, {376, 250}, 20}, {huoyunMountain, {152, 156}, 30}};
bool isInRing(Place at) {
    return std::ranges::any_of(rings, [&](auto& ring) { return ring.map == home().CurMapId && distance(at, ring.middle) <= ring.radius; });
}
bool isWild() { return home().CurMapId == MapId::voidLand || home().CurMapId == MapId::lawless; }
bool isInGhostdom() { return GhostRealm::holds(home().CurMapId); }
OtherPlayer* avatar(const PlayerCard& card) { return home<Players>().inSight(card.id); }

// What must hold before; else one hears why not.
Routine freely() {
    if (isLed()) co_await Refuse("");
}
Routine beside(PlayerCard card) {
    co_await freely();
    if (!avatar(card)) co_await Refuse({"你们距离太远了", "You are too far away"});
}
Routine besidePeacefully(PlayerCard card) {
    co_await beside(card);
    if (avatar(card)->isFighting) co_await Refuse({"对方正在战斗中", "They are in a battle"});
}

// Fights

Routine OnAtkLearnBtn(PlayerCard card) {
    co_await besidePeacefully(card);
    if (!isInRing(home().at)) co_await Refuse({"你不在擂台", "You are not in the arena"});
    if (!isInRing(avatar(card)->at)) co_await Refuse({"对方不在擂台", "They are not in the arena"});
    bool isAlone = home().CurMapId == MapId::town;
    int comesAlone = isAlone ? 1 : co_await CreateMakeSelect({"是否携带伙伴切磋？", "Duel with your partners?"}, {{{"携带", "Bring"}}, {{"不携带", "Without"}}});
    net().ask<GetBattle>({i32(card.id), u8(!comesAlone)}, [](auto&) {});
}
Routine OnLookBattleBtn(PlayerCard card) {
    co_await beside(card);
    if (!avatar(card)->isFighting) co_await Refuse({"对方不在战斗中", "They are not in a battle"});
    open("BattleLook", card.id);
}
Routine OnAtkBtn(PlayerCard card) {
    co_await besidePeacefully(card);
    if (!isWild()) co_await Refuse({"此处不能攻击", "No attacks here"});
    net().ask<GetAtk>({i32(card.id)}, [](auto&) {});
}
Routine OnCollision(PlayerCard card) {
    open("OnCollision", card.id);
    co_return;
}
Routine OnAt1kBtn(PlayerCard card) {
    net().ask<GhostChallenge>({i32(card.id)}, [](auto&) {});
    co_return;
}
Routine OnUsePropBtn(PlayerCard card) {
    BagRow thing = co_await CreateSelectTool([](auto& stack) { return IsFirework(stack.ItemID); });
    co_await net().ask<UseItem>({thing.ItemUUID, 1, i32(card.id)});
}

// Company

struct Invitations {
    std::map<u32, double> sent = {};                    // when the last one was, by player
};

Routine OnFollowBtn(PlayerCard card) {
    if (!FollowPlayer(card.id)) co_await Refuse("");
}
Routine OnPrivateChatBtn(PlayerCard card) {
    AddPrivateChat(card.id, card.name, card.kind);
    co_return;
}
Routine OnInviteTeamBtn(PlayerCard card) {
    constexpr double pause = 15;
    auto& last = home<Invitations>().sent.try_emplace(card.id, -pause).first->second;
    if (!card.team && gameTime() < last + pause) co_await Refuse({"刚刚邀请过，请稍后再试", "You have just invited them. Wait a moment"});
    last = gameTime();
    GetTeamInvite(card.id);
    Msg(card.team ? Text{"已提交申请", "You have applied"} : Text{"已邀请{0}", "You have invited {0}"}(card.name));
}
Routine OnGoHomeBtn(PlayerCard card) {
    if (!SetOutForHome(card.id)) co_await Refuse("");
}
Routine OnForbidBtn(PlayerCard card) {
    net().tell<BanChat>({card.ban == PlayerCard::mayTalk, i32(card.id)});
    co_return;
}

// Friends

FriendItem* isFriend(const PlayerCard& card) { return home<Friends>().FindFriendByID(card.id); }

Routine OnGiveBtn(PlayerCard card) {
    auto isGiven = [](auto& stack) { return stack.ItemNum > 0 && gifts[stack.ItemID].isGiven; };
    BagRow thing = co_await CreateSelectTool(isGiven, true);
    int count = co_await CreateNumberSure(Text{"输入你要赠送给{0}的数量", "How many for {0}?"}(card.name), {"赠送数量", "How Many"}, thing.count(), "1", 0, {},
        Text{"请输入正确的数值，目前只有{0}个{1}可赠送", "You only have {0} {1}{s} to give"}(thing.count(), thing.name()));
    co_await UseItemPasswordSure(Text{"确定要把{0}个{1}赠送好友{2}吗？", "Give {0} {1}{s} to your friend {2}?"}(count, thing.name(), card.name));
    co_await net().ask<GiveFriendItem>({i32(card.id), thing.ItemUUID, count});
}
Routine OnMarkBtn(PlayerCard card) {
    co_await UseItemPasswordSure();
    std::string mark = co_await CreateInputSure({{"请输入好友备注名称，最多7个字：", "What will you call them? Up to 7 characters:"}, {"备注名称", "Your name for them"}, {.limit = 7, .mayBeEmpty = true}});
    net().tell<MarkFriend>({i32(card.id), mark});
}
Routine OnDelFriendBtn(PlayerCard card) {
    co_await UseItemPasswordSure(Text{"是否删除好友{0}", "Delete friend {0}?"}(card.name));
    co_await net().ask<DelFriend>({i32(card.id)});
}
Routine OnAttentionBtn(PlayerCard card) {
    co_await UseItemPasswordSure(Text{"是否关注好友{0}", "Make {0} a favorite?"}(card.name));
    co_await net().ask<AttentionFriend>({card.id, AttentionFriend::begins});
}
Routine OnCloseAttentionBtn(PlayerCard card) {
    co_await UseItemPasswordSure(Text{"是否取消关注好友{0}", "Remove {0} from your favorites?"}(card.name));
    co_await net().ask<AttentionFriend>({card.id, AttentionFriend::ends});
}
Routine OnAddFriendBtn(PlayerCard card) { co_await net().ask<AddFriendById>({i32(card.id)}); }
Routine OnMastPlayerBtn(PlayerCard card) {
    co_await CreateMakeSure(Text{"你确定要屏蔽{0}吗？", "Block {0}?"}(card.name));
    co_await net().ask<AddToBlack>({i32(card.id)});
}

Routine OnHudong(PlayerCard card) {
    open("Hudong", card.name);
    co_return;
}
Routine OnReportBtn(PlayerCard card) {
    open("Report", card.id, card.name);
    co_return;
}

// The list

bool always(const PlayerCard& card) { return card.isKnown; }
bool areFriends(const PlayerCard& card) { return card.isKnown && isFriend(card); }
bool areStrangers(const PlayerCard& card) { return card.isKnown && !isFriend(card); }
bool isHunted(const PlayerCard& card) { return card.isNearby && isInGhostdom(); }

const PlayerDeed deeds[] = {
    {{"切磋", "Duel"}, [](auto& card) { return card.isInRing; }, OnAtkLearnBtn},
    {{"观战", "Watch"}, [](auto& card) { return card.isInBattle; }, OnLookBattleBtn},
    {{"攻击", "Attack"}, [](auto& card) { return card.isKnown && isWild(); }, OnAtkBtn},
    {{"攻击", "Attack"}, [](auto& card) { return home().CurMapId == MapId::resourceArea && card.gang != home().GangName; }, OnCollision, true},
    {{"攻击", "Attack"}, isHunted, OnAt1kBtn},
    {{"使用道具", "Use Item"}, isHunted, OnUsePropBtn},
    {{"跟随", "Follow"}, always, OnFollowBtn},
    {{"开始聊天", "Chat"}, always, OnPrivateChatBtn},
    {{"{0}人队伍，申请入队", "Apply to their team of {0}"}, [](auto& card) { return card.team > 0 && !home<Team>().has(card.id); }, OnInviteTeamBtn},
    {{"邀请组队", "Invite Team"}, [](auto& card) { return card.isKnown && !card.team; }, OnInviteTeamBtn},
    {{"拜访家园", "Visit Home"}, always, OnGoHomeBtn},
    {{"帮派禁言", "Gang chat ban"}, [](auto& card) { return card.ban == PlayerCard::mayTalk; }, OnForbidBtn},
    {{"取消帮派禁言", "Lift gang chat ban"}, [](auto& card) { return card.ban == PlayerCard::isSilenced; }, OnForbidBtn},
    {{"赠送", "Gift"}, areFriends, OnGiveBtn, true},
    {{"修改备注", "Rename for yourself"}, areFriends, OnMarkBtn, true},
    {{"删除好友", "Delete Friend"}, areFriends, OnDelFriendBtn},
    {{"取消关注", "Remove from favorites"}, [](auto& card) { return areFriends(card) && isFriend(card)->isAttention; }, OnCloseAttentionBtn},
    {{"特别关注", "Add to favorites"}, [](auto& card) { return areFriends(card) && !isFriend(card)->isAttention; }, OnAttentionBtn},
    {{"添加好友", "Add Friend"}, areStrangers, OnAddFriendBtn},
    {{"屏蔽", "Block"}, areStrangers, OnMastPlayerBtn},
    {{"互动", "Interact"}, always, OnHudong, true},
    {{"举报", "Report"}, [](auto&) { return true; }, OnReportBtn, true},
};
}

std::span<const PlayerDeed> PlayerDeeds() { return deeds; }

void PlayerCard::look(bool wasNearby) {
    auto* he = avatar(*this);
    isNearby = wasNearby;
    isInBattle = he && he->isFighting && !isInGhostdom();
    isInRing = he && !isInBattle && ::isInRing(home().at) && ::isInRing(he->at);
}
