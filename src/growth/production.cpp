// Pills and dishes, from crops and coins.
#include "common/gate.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/crafts.hpp"
#include "growth/skills.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "ui/list.hpp"

namespace {
struct PillRecipes {
    static constexpr int id = 1221;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Row { i32 item; };
    struct Reply { Rows<Row> products; };
};
struct DishRecipes : PillRecipes { static constexpr int id = 1222; };
struct Refine {
    static constexpr int id = 1223;
    struct Request { i32 product; u8 count; };
    struct Reply { u8 successes, failures; i32 product, remains, coins, free, limited, remainsFree, remainsLimited; Rows<ItemLeft> left; };
};
struct Cook {
    static constexpr int id = 1224;
    using Request = Refine::Request;
    struct Reply { i32 product; u8 count; i32 coins, free, limited; Rows<ItemLeft> left; };
};

struct Recipe { int id, m1, m2, m3, m4, m5, n1, n2, n3, n4, n5, coins; };
Table<Recipe> recipes{"Product", {"ID", "Material1", "Material2", "Material3", "Material4", "Material5", "Num1", "Num2", "Num3", "Num4", "Num5", "CostXianbi"}};

std::vector<Needed> materials(int product, int times = 1) {               // one named twice takes the sum
    auto& r = recipes[product];
    std::vector<Needed> all;
    for (auto [item, count] : {Needed{r.m1, r.n1}, {r.m2, r.n2}, {r.m3, r.n3}, {r.m4, r.n4}, {r.m5, r.n5}}) {
        auto known = std::ranges::find(all, item, &Needed::item);
        if (known != all.end()) known->count += times * count;
        else if (item) all.push_back({item, times * count});
    }
    return all;
}

Text say(int product) { return Text{"{0}、{1}", "{0}, {1}"}(items[product].name, items[product].about); }

Needed material(int product, int which) {
    auto all = materials(product);
    return which < int(all.size()) ? all[size_t(which)] : Needed{};
}
Text sayMaterial(int product, int which) {
    auto [item, count] = material(product, which);
    return Text{"{0},拥有{1},所需{2}", "{0}, you have {1} of {2}"}(items[item].name, home<Bag>().GetBagItemNum(item), count);
}
Text missing(int product, int times) {
    Text all;
    for (auto& [item, count] : materials(product, times))
        if (i64 lacks = count - home<Bag>().GetBagItemNum(item); lacks > 0) all += Text{"{0}还差{1}", "{0}: {1} short. "}(items[item].name, lacks);
    return all;
}

Routine make(int product, int times, bool isCooking) {
    if (home<Purse>().HomeCoin < i64(times) * recipes[product].coins) co_await Refuse({"仙币不足", "Not enough Immortal Coins"});
    co_await RefuseIf(missing(product, times));
    co_await UseItemPasswordSure();
    if (isCooking) co_await net().ask<Cook>({product, u8(times)});
    else co_await net().ask<Refine>({product, u8(times)});
}

// What has come of it

void store(i32 coins, const Rows<ItemLeft>& left) {
    home<Purse>().HomeCoin = coins;
    home<Bag>().SetBagItemNum(StacksOf(left));
}
Text outcome(const Text& words, int tries, int item, int count) {          // of several tries one hears how many
    return words(tries > 1 ? Text{"{0}次", " {0} time{s}"}(count) : Text(), items[item].name, count);
}

void OnGetLianDan(const Refine::Reply& now) {
    store(now.coins, now.left);
    int tries = now.successes + now.failures;
    Text all;
    if (now.successes) {
        home<Bag>().SetBagItemNum({{"", now.product, now.free, now.limited}});
        all += outcome({"炼丹成功{0}！获得{1}{2}个", "The alchemy succeeded{0}. You get {2} {1}{s}"}, tries, now.product, now.successes);
    }
    if (now.failures && now.remains >= 1) {
        home<Bag>().SetBagItemNum({{"", now.remains, now.remainsFree, now.remainsLimited}});
        all += (all.empty() ? Text() : Text{"；", ". "}) + outcome({"炼丹失败{0}！获得{1}{2}个", "It failed{0}. You get {2} {1}{s}"}, tries, now.remains, now.failures);
    }
    Msg(all, {.isGain = true});
    PlayAudio(now.successes ? "Sound/Game/liandanchenggong" : "Sound/Game/liandanshibai");
}
void OnGetPengRen(const Cook::Reply& now) {
    store(now.coins, now.left);
    if (!now.count || now.product < 1) return;
    home<Bag>().SetBagItemNum({{"", now.product, now.free, now.limited}});
    Msg(outcome({"烹饪成功{0}！获得{1}{2}个", "Cooked{0}. You get {2} {1}{s}"}, now.count, now.product, now.count), {.isGain = true});
}

// The screen

class ProductLayer : public GameBase {
public:
    ProductLayer(bool isCooking, std::vector<int> offered) : products(std::move(offered)) {
        elements.entersOnlyList = false;
        auto product = elements.List(GetCraftName(BeginnerOf(isCooking ? cooking : alchemy)), [this]() -> auto& { return products; }, std::identity(), say);
        for (int i = 0; i < 5; ++i)
            product.Plain([i](int product) { return sayMaterial(product, i); }, [i](int product) { PlayTextSound(items[material(product, i).item].about); })
                .When([i](int product) { return material(product, i).item != 0; });
        product.Plain([](int product) { return Text{"所需仙币{0}", "It takes {0} Immortal Coins"}(recipes[product].coins); });
        const Text words[] = {isCooking ? Text{"开始烹饪", "Start Cooking"} : Text{"开始炼丹", "Start Alchemy"},
            isCooking ? Text{"烹饪{0}次", "Cook {0} Times"} : Text{"炼丹{0}次", "Refine {0} Times"}};
        for (int times : {1, 5, 20}) product.Button(words[times > 1](times), [=](int product) { return make(product, times, isCooking); });
    }

private:
    std::vector<int> products;
};

RoutineFor<std::unique_ptr<GameBase>> production(int craft) {
    std::vector<int> offered;
    auto take = [&](const auto& reply) {
        for (auto& [item] : reply.products) offered.push_back(item);
    };
    if (craft == cooking) take(co_await net().ask<DishRecipes>());
    else take(co_await net().ask<PillRecipes>());
    if (offered.empty()) co_await Refuse({"生产道具列表为空", "There is nothing to make yet"});
    co_return std::make_unique<ProductLayer>(craft == cooking, offered);
}

// The practice world

PillRecipes::Reply known(Role& role, int craft) {
    PillRecipes::Reply reply;
    for (i32 row : role.get<Skills>().AuxiliaryList)
        if (GetCraftType(row) == craft)
            for (i32 item : craftLevels[row].makes) reply.products.push_back({item});
    return reply;
}

std::vector<HomeBagInfoItem> spend(Role& role, int craft, const Refine::Request& asked) {
    auto offered = known(role, craft).products;
    if (!std::ranges::count(offered, asked.product, &PillRecipes::Row::item) || !asked.count || asked.count > 20)
        throw Refusal{{"你还不会做这个", "You can't make this yet"}};
    return Spend(role, i64(asked.count) * recipes[asked.product].coins, materials(asked.product, asked.count));
}

// A pill succeeds the surer, the further the craft is beyond it. Of a failure some of the first herb can be saved.
Refine::Reply refined(const Refine::Request& asked, Role& role) {
    auto left = spend(role, alchemy, asked);
    int chance = std::min(95, 70 + 10 * (LevelOfCraft(role.get<Skills>().AuxiliaryList, alchemy) - UnlocksAt(asked.product)));
    Refine::Reply reply{};
    reply.product = asked.product, reply.remains = materials(asked.product)[0].item, reply.left = ItemsLeftOf(left);
    for (int i = 0; i < asked.count; ++i) ++(Any(100) < chance ? reply.successes : reply.failures);
    if (reply.successes) {
        auto got = role.get<Bag>().Give(reply.product, reply.successes);
        reply.free = got.ItemNum, reply.limited = got.ItemLimitNum;
    }
    if (reply.failures) {
        auto got = role.get<Bag>().Give(reply.remains, reply.failures);
        reply.remainsFree = got.ItemNum, reply.remainsLimited = got.ItemLimitNum;
    }
    reply.coins = Balance(Currency::coins, role);
    return reply;
}
Cook::Reply cooked(const Cook::Request& asked, Role& role) {
    auto left = spend(role, cooking, asked);
    auto got = role.get<Bag>().Give(asked.product, asked.count);
    return {asked.product, asked.count, Balance(Currency::coins, role), got.ItemNum, got.ItemLimitNum, ItemsLeftOf(left)};
}
}

void production(Feature& f) {
    f.screen("Product", [](int craft) { return production(craft); });
    f.on<Refine>(OnGetLianDan);
    f.on<Cook>(OnGetPengRen);
    f.practice<PillRecipes>([](auto&, Role& role) { return known(role, alchemy); });
    f.practice<DishRecipes>([](auto&, Role& role) { return known(role, cooking); });
    f.practice<Refine>(refined);
    f.practice<Cook>(cooked);
}
