// The friends' screen: who they are, who would like to be one, and whom the player doesn't want to hear.
#include "common/gate.hpp"
#include "common/people.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/friend_messages.hpp"
#include "social/friends.hpp"

#include <algorithm>

namespace {
Routine OnAddFriendUpperLimit() {
    if (net().isOwed(AddFriendUpperLimit::id)) co_await net().ask<FriendList>();           // the next ones may cost more
    int limit = home<Friends>().FriendLimit;
    if (limit >= mostFriends) co_await Refuse({"好友位上限已达到最大值", "There is no room for more friends"});
    co_await UseItemPasswordSure(Text{"增加好友位上限需要{0}仙石，可以增加5个上限，是否确定？", "Make room for 5 more friends for {0} Immortal Stone{s}?"}(
        MoreFriendsCost(limit)));
    co_await net().ask<AddFriendUpperLimit>();
}

Text row(const FriendItem& one, const Text& form) {
    return form(one.name, GetSchoolNameByModelId(one.faceId), one.level, GetGender(one.faceId), Presence(one.away));
}

Routine look() {
    co_await net().ask<FriendApplyList>();
    ++home<Friends>().looks;
}

class FriendLayer : public GameBase {
public:
    FriendLayer() {
        finishSound = "Sound/UI/Friend";
        friends(elements.Plain({"好友页面", "Friends"}));
        applications(elements.Plain({"好友申请页面", "Friend Requests"}).Before(look));
        blackList(elements.Plain({"黑名单页面", "Blacklist"}).Before(Fetch<BlackList>));
        net().ask<FriendList>({}, Wait::quiet);
    }

private:
    Entry wanted;                                       // whom the player would like to add

    void friends(ScreenElement& page) {
        auto say = [](auto& one) { return row(one, {"{0}，{1}，等级{2}，性别{3}，{4}，点击查看详情", "{0}, {4}, level {2}, {1}, {3}, click for more"}); };
        page.List({"好友", "Friends"}, []() -> auto& { return home<Friends>().FriendList; }, &FriendItem::roleId, say, [](auto& one) { open("ReqRoleInfo", one.roleId); })
            .Limit([] { return home<Friends>().FriendLimit; }).Detail({"您所有的好友信息，以及好友功能", "Who they are, and what you can do together"});
        page.Plain([] {
            auto& all = home<Friends>().FriendList;
            auto online = std::ranges::count(all, 0, &FriendItem::away), there = std::ranges::count_if(all, [](auto& one) { return one.away < 60; });
            return Text{"好友数量{0},在线{1}，托管{2}，上限{3}", "{0} of {3} friends, {1} online, {2} on autopilot"}(all.size(), online, there - online, home<Friends>().FriendLimit);
        });
        page.Button({"增加好友人数上限", "Make Room for More Friends"}, OnAddFriendUpperLimit).Detail({"增加好友上限可以添加更多好友", "Five more for Immortal Stones"});
        page.Input({"添加好友角色ID或角色名", "ID or name of a role"}, wanted);
        page.Button({"确定添加", "Add them"}, [this] { return OnAddFriend(); }).Detail({"对你所输入的好友ID进行添加好友申请", "They have to agree"});
    }
    void applications(ScreenElement& page) {
        auto say = [](auto& one) { return row(one, {"{0}，{1}，等级{2}，性别{3}，点击同意添加为好友", "{0}, level {2}, {1}, {3}, click to accept"}); };
        page.List({"好友申请", "Friend Requests"}, []() -> auto& { return home<Friends>().applyList; }, &FriendItem::roleId, say,
                [](auto& one) { net().ask<AgreeFriendApply>({i32(one.roleId)}, [](auto&) {}); })
            .Detail({"好友申请的数量，进行添加好友申请进行操作", "Who would like to be your friend"});
        page.Plain([] { return Text{"好友数量{0},上限{1}", "{0} of {1} friends"}(home<Friends>().FriendList.size(), home<Friends>().FriendLimit); });
        page.Button({"忽略所有好友添加申请", "Ignore All Friend Requests"}, Fetch<IgnoreAllFriendApply>)
            .Detail({"清空好友申请列表的请求", "Nobody is told"});
    }
    void blackList(ScreenElement& page) {
        auto say = [](auto& one) { return row(one, {"{0}，{1}，等级{2}，性别{3}，点击从黑名单中移除该玩家", "{0}, level {2}, {1}, {3}, click to unblock"}); };
        page.List({"黑名单", "Blacklist"}, []() -> auto& { return home<Friends>().BlackList; }, &FriendItem::roleId, say,
                [](auto& one) { net().ask<CancelBlack>({i32(one.roleId)}, [](auto&) {}); })
            .Limit([] { return home<Friends>().BlackLimit; }).Detail({"名单里的人禁止与角色进行互动", "Whoever is on this list can't approach you"});
        page.Plain([] { return Text{"屏蔽数量{0},上限{1}", "{0} of {1} blocked"}(home<Friends>().BlackList.size(), home<Friends>().BlackLimit); });
        page.Button([] { return prefs().IsDetail ? Text{"全部取消", "Cancel All"} : Text{"取消所有黑名单", "Unblock All"}; }, Fetch<CancelAllBlack>)
            .Detail({"将黑名单里的全部玩家清空", "All of them can write to you again"});
    }

    Routine OnAddFriend() {
        std::string whom = wanted.text;
        if (whom.empty()) co_await Refuse({"请先输入角色ID或角色名", "Enter a role's ID or name first"});
        auto id = wholeNumber(trimmed(whom));
        if (id && *id >= 10001 && *id <= 999999) co_await net().ask<AddFriendById>({*id});
        else co_await net().ask<AddFriendByName>({whom});
        wanted.sent(whom);
    }
};
}

void friendScreen(Feature& f) { f.screen<FriendLayer>("FriendKq"); }
