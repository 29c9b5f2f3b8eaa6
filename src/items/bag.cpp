#include "items/bag.hpp"

#include "data/tables.hpp"
#include "platform/log.hpp"

#include <algorithm>
#include <unordered_map>

namespace {
bool isFarms(int item) { return items[item].type >= 1 && items[item].type <= 3; }
i32 many(i32 count) { return count < 0 ? Bag::unlimited : count; }
}

void Bag::SetBagItemNum(const std::vector<HomeBagInfoItem>& left) {
    std::unordered_map<std::string_view, const HomeBagInfoItem*> news;
    for (auto& stack : left) news[stack.ItemUUID] = &stack;
    auto use = [&](HomeBagInfoItem& stack) {            // false: nothing is left of it
        auto found = news.find(stack.ItemUUID);
        if (found == news.end()) return true;
        stack.ItemNum = many(found->second->ItemNum);
        stack.ItemLimitNum = many(found->second->ItemLimitNum);
        news.erase(found);
        return stack.ItemNum || stack.ItemLimitNum;
    };
    std::erase_if(BagItemList, [&](auto& stack) { return !use(stack); });
    if (news.empty()) return;

    std::vector<HomeBagInfoItem> added;
    for (auto& told : left | std::views::reverse) {
        if (!news.contains(told.ItemUUID)) continue;
        HomeBagInfoItem stack = told;
        if (!use(stack)) continue;
        if (!stack.ItemID) stack.ItemID = wholeNumber(stack.ItemUUID).value_or(0);
        if (stack.ItemID) added.push_back(std::move(stack));
        else LogError("a stack of no item: " + stack.ItemUUID);
    }
    BagItemList.insert(BagItemList.begin(), std::move_iterator(added.begin()), std::move_iterator(added.end()));
    std::ranges::stable_sort(BagItemList, {}, &HomeBagInfoItem::ItemID);
}

const HomeBagInfoItem* Bag::FindItemByUUID(const std::string& uuid) const {
    auto found = std::ranges::find(BagItemList, uuid, &HomeBagInfoItem::ItemUUID);
    return found == BagItemList.end() ? nullptr : &*found;
}

i64 Bag::GetBagItemNum(int item) const {
    i64 sum = 0;
    for (auto& stack : BagItemList)
        if (stack.ItemID == item) sum += i64(stack.ItemNum) + stack.ItemLimitNum;
    return sum;
}

std::vector<BagRow> Bag::BagItemsByCondition(const std::function<bool(const HomeBagInfoItem&)>& fits) const {
    std::vector<BagRow> rows;
    for (auto& stack : BagItemList) {
        if (isFarms(stack.ItemID) || !fits(stack)) continue;
        auto& item = items[stack.ItemID];
        int place = 0, most = item.pile < 1 ? unlimited : item.pile;
        auto cut = [&](i32 HomeBagInfoItem::*copies) {
            i32 rest = stack.*copies, size = rest / most < 1000 ? most : rest;          // what is without limit is one row
            for (; rest > 0; rest -= std::min(rest, size)) {
                BagRow row{{stack.ItemUUID, stack.ItemID}, place++};
                row.*copies = std::min(rest, size);
                rows.push_back(std::move(row));
            }
        };
        if (!item.piles) rows.push_back({stack});
        else cut(&HomeBagInfoItem::ItemNum), cut(&HomeBagInfoItem::ItemLimitNum);
    }
    return rows;
}
