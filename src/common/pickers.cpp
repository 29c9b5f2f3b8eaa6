#include "common/pickers.hpp"

#include "common/people.hpp"
#include "data/tables.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "world/players.hpp"

namespace {
Text say(const BagRow& row) {
    return Text{"{0}，拥有{1}个，{2},点击选择", "{0}, you have {1}, {2}, click to choose"}(row.name(), row.count(), items[row.ItemID].about);
}
}

RoutineFor<BagRow> CreateSelectTool(std::function<bool(const HomeBagInfoItem&)> fits, bool isForOthers) {
    co_await LearnBag();
    auto rows = [fits = std::move(fits), isForOthers] {
        auto all = home<Bag>().BagItemsByCondition(fits);
        if (isForOthers) std::erase_if(all, [](auto& row) { return row.isBound(); });
        return all;
    };
    co_return co_await Pick({"道具", "Items"}, rows, &BagRow::key, say, {"背包中没有合适的道具", "There is nothing suitable in your bag"});
}

Answer<PlayerItem> CreateSelectMapPlayer() {
    return Pick({"周围玩家", "Nearby players"}, [] { return home<Players>().items(); }, &PlayerItem::roleId, &PlayerItem::roleName,
                {"周围没有任何玩家", "Nobody is near you"});
}

Answer<FriendItem> CreateSelectFriend() {
    auto say = [](const FriendItem& one) {
        return Text{"{0}，{1}，等级{2}，性别{3}，{4}，点击选择", "{0}, level {2}, {1}, {3}, {4}, click to choose"}(
            one.name, GetSchoolNameByModelId(one.faceId), one.level, GetGender(one.faceId), Presence(one.away));
    };
    return Pick({"好友", "Friends"}, []() -> auto& { return home<Friends>().FriendList; }, &FriendItem::roleId, say, {"你没有任何好友", "You have no friends yet"});
}
