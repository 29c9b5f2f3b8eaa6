#include "items/bag.hpp"

#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "platform/log.hpp"
#include "player.hpp"
#include "practice/practice.hpp"

#include <algorithm>
#include <unordered_map>

namespace {
bool isFarms(int item) { return items[item].type >= 1 && items[item].type <= 3; }
i32 many(i32 count) { return count < 0 ? Bag::unlimited : count; }

bool comesFirst(const HomeBagInfoItem* a, const HomeBagInfoItem* b) {
    auto order = [](auto& stack) {
        bool isPack = stack.ItemID >= 12101 && stack.ItemID <= 12119;
        return std::tuple(!isPack, stack.ItemID, -i64(stack.ItemNum), -i64(stack.ItemLimitNum));
    };
    return order(*a) < order(*b);
}

std::string uuidOf(int item, const std::vector<HomeBagInfoItem>& list) {
    auto known = std::ranges::find(list, item, &HomeBagInfoItem::ItemID);
    return known == list.end() ? std::to_string(item) : known->ItemUUID;
}
bool isNothing(HomeBagInfoItem& stack) {                // used up, or of no item
    if (!stack.ItemNum && !stack.ItemLimitNum) return true;
    if (!stack.ItemID) stack.ItemID = wholeNumber(stack.ItemUUID).value_or(0);
    if (!stack.ItemID) LogError("a stack of no item: " + stack.ItemUUID);
    return !stack.ItemID;
}
}

Text HomeBagInfoItem::name() const { return items[ItemID].name; }

std::vector<HomeBagInfoItem> StacksOf(const std::vector<StackLeft>& left) {
    std::vector<HomeBagInfoItem> stacks;
    for (auto& [uuid, free, limited] : left) stacks.push_back({uuid, 0, free, limited});
    return stacks;
}
std::vector<HomeBagInfoItem> StacksOf(const std::vector<ItemLeft>& left) {
    std::vector<HomeBagInfoItem> stacks;
    for (auto& [item, free, limited] : left) stacks.push_back({"", item, free, limited});
    return stacks;
}
Rows<ItemLeft> ItemsLeftOf(const std::vector<HomeBagInfoItem>& stacks) {
    Rows<ItemLeft> left;
    for (auto& stack : stacks) left.push_back({stack.ItemID, stack.ItemNum, stack.ItemLimitNum});
    return left;
}

void Bag::SetBagItemNum(std::vector<HomeBagInfoItem> left) {
    std::unordered_map<std::string_view, HomeBagInfoItem*> held;
    for (auto& stack : BagItemList) held.try_emplace(stack.ItemUUID, &stack);
    std::vector<HomeBagInfoItem> added;
    added.reserve(left.size());                         // so that each stays where it is
    for (auto& told : left) {
        if (told.ItemUUID.empty()) told.ItemUUID = uuidOf(told.ItemID, BagItemList);
        auto& stack = held[told.ItemUUID];
        bool isNew = !stack;
        if (isNew) stack = &added.emplace_back(told);
        stack->ItemNum = many(told.ItemNum);
        stack->ItemLimitNum = many(told.ItemLimitNum);
        if (!isNew && changed) changed(stack->ItemID);
    }
    BagItemList.insert(BagItemList.begin(), std::move_iterator(added.rbegin()), std::move_iterator(added.rend()));
    std::erase_if(BagItemList, isNothing);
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
    std::vector<const HomeBagInfoItem*> fitting;
    for (auto& stack : BagItemList)
        if (!isFarms(stack.ItemID) && fits(stack)) fitting.push_back(&stack);
    std::ranges::stable_sort(fitting, comesFirst);

    std::vector<BagRow> rows;
    for (auto* stack : fitting) {
        auto& item = items[stack->ItemID];
        int most = item.pile < 1 ? unlimited : item.pile;
        auto cut = [&](i32 HomeBagInfoItem::*copies) {
            i32 rest = stack->*copies, size = rest / most < 1000 ? most : rest;         // what is without limit is one row
            for (int place = 0; rest > 0; rest -= std::min(rest, size)) {
                BagRow row{{stack->ItemUUID, stack->ItemID}, place++};
                row.*copies = std::min(rest, size);
                rows.push_back(std::move(row));
            }
        };
        if (!item.piles) rows.push_back({*stack});
        else cut(&HomeBagInfoItem::ItemNum), cut(&HomeBagInfoItem::ItemLimitNum);
    }
    return rows;
}

namespace {
struct Things { i32 item, free, bound = 0; };
const std::vector<Things> newRoles = {{11001, 5}, {11005, 3}, {12005, 4}, {12101, 0, 1}};
const std::vector<Things> guests = {                   // they want to try something of each kind
    {10100, 0, 20}, {10101, 10}, {10200, 8}, {12302, 5}, {14104, 1}, {14201, 12},                  // materials and souls
    {11001, 5}, {11005, 3}, {11041, 2}, {11050, 3}, {12001, 3}, {12005, 4},                        // drugs and food
    {12101, 0, 1}, {12102, 0, 1}, {12201, 3}, {12237, 5}, {13201, 2}, {13239, 1},                  // to open
    {13402, 2}, {13403, 1}, {13404, 1}, {13451, 0, 1},                                             // to do something with
};
}

Bag Bag::first(const Role& role) {
    Bag bag;
    for (auto [item, free, bound] : role.account ? newRoles : guests)
        bag.BagItemList.push_back({std::to_string(item), item, free, bound});
    std::ranges::sort(bag.BagItemList, {}, &HomeBagInfoItem::ItemID);
    return bag;
}

HomeBagInfoItem Bag::Give(int item, i32 count, bool isBound) {
    auto* held = FindItemByUUID(std::to_string(item));
    HomeBagInfoItem now = held ? *held : HomeBagInfoItem{std::to_string(item), item};
    (isBound ? now.ItemLimitNum : now.ItemNum) += count;
    SetBagItemNum({now});
    return now;
}

HomeBagInfoItem Bag::Take(const std::string& uuid, i32 count) {
    auto* held = FindItemByUUID(uuid);
    if (!held || count < 1 || held->all() < count) throw Refusal{{"物品数量不足", "You don't have that many"}};
    HomeBagInfoItem left = *held;
    i32 bound = std::min(count, left.ItemLimitNum);
    left.ItemLimitNum -= bound;
    left.ItemNum -= count - bound;
    SetBagItemNum({left});
    return left;
}

HomeBagInfoItem Bag::TakeFree(const std::string& uuid, i32 count) {
    auto* held = FindItemByUUID(uuid);
    if (!held || count < 1 || held->ItemNum < count) throw Refusal{{"物品数量不足", "You don't have that many"}};
    HomeBagInfoItem left = *held;
    left.ItemNum -= count;
    SetBagItemNum({left});
    return left;
}

int GivenFor(int item) {
    constexpr int spirit = 10101, givenSpirit = 10100;
    return item == spirit ? givenSpirit : 0;
}

namespace {
// Where there is more of what one runs out of: in a shop, the cheapest first, or elsewhere.
struct Ware { int id, shop, item; };
Table<Ware> wares{"Ware", {"ID", "Shop", "Item"}};
const struct { int shop; Text words; } sellers[] = {
    {5, {"，药商有卖", ". Sold by the Medicine Merchant"}}, {4, {"，灵石商店有卖", ". Sold in the Spirit Stone Shop"}}, {3, {"，仙石商店有卖", ". Sold in the Immortal Stone Shop"}}};
const struct { Text words; std::set<int> things; } elsewhere[] = {
    {{"，自家田里能种，药商也卖", ". They grow in your fields, and the Medicine Merchant sells them"}, {31, 32, 33, 34, 35, 36, 37, 38}},
    {{"，初级宝石袋里有", ". Junior Gem Bags hold some"}, {10003, 10004, 10005, 10007}},
    {{"，勋章商店和鬼塔里有", ". The medal shop and the Ghost Tower have some"}, {20113}},
};
Text whereFrom(int item) {
    for (auto& [words, things] : elsewhere)
        if (things.contains(item)) return words;
    for (auto& [shop, words] : sellers)
        if (std::ranges::any_of(wares.all(), [&](auto& ware) { return ware.shop == shop && ware.item == item; })) return words;
    return {};
}

std::vector<HomeBagInfoItem> stacksFor(const Bag& bag, int item, i32 count) {      // refused if there are fewer
    if (Text no = bag.Lacks(item, count); !no.empty()) throw Refusal{no};
    std::vector<HomeBagInfoItem> stacks;
    for (int each : {GivenFor(item), item})
        std::ranges::copy_if(bag.BagItemList, std::back_inserter(stacks), [each](auto& stack) { return stack.ItemID == each; });
    return stacks;
}
}

Text Bag::Lacks(int item, i64 count) const {
    i64 held = GetBagItemNum(item) + GetBagItemNum(GivenFor(item));
    return held < count ? Text{"还差{0}个{1}", "{0} {1}{s} short"}(count - held, items[item].name) + whereFrom(item) : Text();
}

std::vector<HomeBagInfoItem> Bag::Spend(int item, i32 count) {
    std::vector<HomeBagInfoItem> left;
    for (auto& stack : stacksFor(*this, item, count)) {
        if (!count) break;
        i32 taken = i32(std::min<i64>(count, stack.all()));
        left.push_back(Take(stack.ItemUUID, taken));
        count -= taken;
    }
    return left;
}

std::vector<HomeBagInfoItem> Spend(Role& role, i64 coins, const std::vector<Needed>& things) {
    auto& bag = role.get<Bag>();
    for (auto& [item, count] : things) stacksFor(bag, item, count);
    Pay(role, Currency::coins, coins);
    std::vector<HomeBagInfoItem> left;
    for (auto& [item, count] : things) std::ranges::copy(bag.Spend(item, count), std::back_inserter(left));
    return left;
}
