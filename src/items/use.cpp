#include "items/use.hpp"

#include "common/gain.hpp"
#include "common/gate.hpp"
#include "common/ghost_realm.hpp"
#include "common/messages.hpp"
#include "common/pickers.hpp"
#include "common/travel.hpp"
#include "companions/pets.hpp"
#include "companions/stable.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/speech.hpp"
#include "core/tell.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/souls.hpp"
#include "growth/war_spirits.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "social/bonds.hpp"
#include "ui/input_sure.hpp"

namespace {
struct MakeWish {
    static constexpr int id = 1247;
    struct Request { i32 item; std::string wish; static constexpr Keys keys{"ID", "Content"}; };
    struct Reply { std::string uuid; i32 free, limited; };
};

// clang-format off

// Things that are used on another screen, which is told the thing: all of a type, or one by its id.
struct Elsewhere { std::vector<int> things; std::string screen; Text question; };
const Elsewhere elsewhere[] = {
    {{12, 13, 14, 15}, "Pet", {"该物品需要跳转宠物界面使用，是否确定跳转", "It is used on a pet. Go to your pets?"}},
    {{17, 18}, "HorseRiding", {"该物品需要跳转坐骑界面使用，是否确定跳转", "It is used on a mount. Go to your mounts?"}},
    {{4, 6, 7, 8, 9}, "Equipment", {"该物品需要跳转装备界面使用，是否确定跳转", "It is used on equipment. Go there?"}},
    {{20034}, "ChatHongbao", {"是否使用一个帮派口令红包？", "Use a gang password red packet?"}},
    {{20035}, "ChatHongbao", {"是否使用一个帮派成语接龙红包？", "Use a gang idiom red packet?"}},
    {{20100}, "ZhuanHun", {"是否使用转魂珠?", "Use a Soul Turning Bead?"}},
};
enum Type { treasureMap = 19, homeObject = 23, wish = 29, forTheAltar = 32 };

// Things that become what the player chooses.
Text thing(int id) { return items[id].name; }
Text mount(int id) { return mountModels[id].name; }
Text warSpirit(int id) { return warSpiritKinds[id].name; }
Text soul(int id) { return Text{"{0}（{1}）", "{0}, {1}"}(items[id].name, soulKinds[id].about); }
std::vector<int> from(int first, int last) {
    std::vector<int> all;
    for (int id = first; id <= last; ++id) all.push_back(id);
    return all;
}
struct Choice { int thing; Text question; std::vector<int> options; Text (*name)(int); };
const Choice choices[] = {
    {12306, {"请选择获得一个奖励", "What do you choose?"}, {4, 2, 1, 6, 5}, mount},
    {13233, {"请选择获得一个S品战灵", "Choose an S-grade war spirit"}, from(1, 12), warSpirit},
    {13235, {"请选择获得一个4级命魂", "Choose a level 4 life soul"}, from(14161, 14180), soul},
    {13239, {"请选择获得一个奖励", "What do you choose?"}, {13235, 13233}, thing},
};

// What is worth the bank password.
struct Range { int first, last; };
const Range precious[] = {
    {10301, 10301}, {10303, 10304}, {10505, 10505}, {12001, 12001}, {12237, 12237}, {12241, 12250}, {13201, 13204}, {13209, 13209},
    {13214, 13316}, {13358, 13359}, {20028, 20031}, {20034, 20035}, {20101, 20101}, {20107, 20112}, {20114, 20126},
};

// clang-format on

bool isPrecious(int item) {
    return std::ranges::any_of(precious, [item](auto& range) { return item >= range.first && item <= range.last; });
}

const Elsewhere* whereElse(int item) {
    auto place = std::ranges::find_if(elsewhere,
        [item](auto& place) { return std::ranges::count(place.things, items[item].type) || std::ranges::count(place.things, item); });
    return place == std::end(elsewhere) ? nullptr : place;
}
Routine sure(int item, Text question) {
    if (isPrecious(item)) co_await UseItemPasswordSure(question);
    else co_await CreateMakeSure(question);
}
Routine goThere(const Elsewhere& there, int item) {
    co_await sure(item, there.question);
    open(there.screen, item);
}

// One at a time

Routine search(BagRow map) {
    if (auto* bag = screens().find("Bag")) bag->leave();
    open("GetTreasure", map.ItemUUID);
    co_return;
}

Routine setUp(BagRow object) {
    open("SetHomeBuilding", object.ItemID);
    co_return;
}

Routine makeWish(BagRow lantern) {
    co_await UseItemPasswordSure();
    std::string words = co_await CreateInputSure({{"请输入一段50字以内的祝福文字：", "Write your wish, up to 50 characters:"},
        {"祝福文字", "Blessing text"}, {.limit = 50}});
    co_await net().ask<MakeWish>({lantern.ItemID, words});
    Msg({"发送成功!", "Sent!"});
}

Routine choose(const Choice& choice, std::string uuid) {
    int option = co_await Choose(choice.question, choice.options, choice.name);
    Text sure = choice.name == warSpirit ? Text{"你确定要选择获得战灵{0}吗？", "Do you choose {0}?"}
                                         : Text{"你确定要选择获得{0}吗？", "Do you choose {0}?"};
    co_await UseItemPasswordSure(sure(choice.name(option)));
    co_await net().ask<UseItem>({uuid, 1, option});
}

Routine use(BagRow thing) {
    bool isAtAltar = home().region.zh == "无暇坛" || home().region.en == "Flawless Altar";
    if (items[thing.ItemID].type == forTheAltar && !isAtAltar) {
        co_await CreateMakeSure(
            Text{"只能在无暇坛使用{0}，是否前往无暇坛？", "{0} can only be used at the Flawless Altar. Go there?"}(thing.name()));
        open("StartTraceNpc", "(6,299,303)");
        co_return;
    }
    co_await sure(thing.ItemID, Text{"是否使用{0}？", "Use the {0}?"}(thing.name()));
    co_await net().ask<UseItem>({thing.ItemUUID, 1, 0});
}

// Several

Routine useMany(BagRow thing) {
    if (isPrecious(thing.ItemID)) co_await UseItemPasswordSure();
    Text tip = Text{"你拥有{0}个{1}，请输入批量使用数量：", "You have {0} {1}{s}. How many will you use?"}(thing.count(), thing.name());
    int count = co_await HowManyOf(thing, tip, {"批量数量", "How many"});
    co_await CreateMakeSure(Text{"是否使用{0}个{1}物品？", "Use {0} {1}{s}?"}(count, thing.name()));
    co_await net().ask<UseItem>({thing.ItemUUID, count, 0});
}

i64 left(const std::string& uuid) {
    auto* stack = home<Bag>().FindItemByUUID(uuid);
    return stack ? stack->all() : 0;
}

class AutoUseLayer : public GameBase {                  // one after the other, until the player goes back
public:
    explicit AutoUseLayer(const BagRow& thing) {
        elements.Plain(
            [thing] { return Text{"正在自动使用{0}，剩余数量{1}", "Using {0}, {1} left"}(thing.name(), left(thing.ItemUUID)); });
        run(useAll(thing.ItemUUID));
    }
    void Init() override {                              // said behind what the first has brought, the number would be old
        PlayAudio(finishSound);
        focus.JumpToLayer(elements, 0, false);
    }

private:
    Routine useAll(std::string uuid) {
        for (i64 before = left(uuid); before; before = left(uuid)) {
            co_await attempt(net().ask<UseItem>({uuid, 1, 0}));
            if (!left(uuid) || left(uuid) >= before) break;
            co_await wait(2);
            co_await until([] { return !game().isInBattle; });         // where nobody could stop it
        }
        leave();
    }
};

Routine useAll(BagRow thing) {
    Text question = Text{"是否自动使用{0}？自动使用后会一直使用此道具，直到数量为0，中途可向下终止使用",
        "Use {0} until none is left? Down stops it"}(thing.name());
    co_await sure(thing.ItemID, question);
    screens().LoadScene<AutoUseLayer>(thing);
}

// What the server says is left

void OnGetBatchUse(const UseItem::Reply& now) {
    auto* used = home<Bag>().FindItemByUUID(now.uuid);
    if (int item = used ? used->ItemID : 0) {           // what came out of it
        auto choice = std::ranges::find(choices, item, &Choice::thing);
        if (item == petEgg) AskForPets();
        if (choice != std::end(choices) && choice->name == mount) AskForHorses();
    }
    home<Bag>().SetBagItemNum({{now.uuid, 0, now.free, now.limited}});
    bool isUpInGhostRealm = home().CurMapId >= GhostRealm::first && home().CurMapId < GhostRealm::first + 3;
    if (screens().find("Bag") || isUpInGhostRealm || Late::is) Tell("Voice/Wine/shiyongchenggong", phrases[Phrase::used].text);
}

// What things do in the practice world: they pay the reward that has their number, become what was chosen, or hold a surprise.
struct Surprise { int thing; Run<i32> things; int rare; };
Table<Surprise> surprises{"Surprise", {"ID", "Things", "Rare"}};

constexpr int wildKinds = 6;                            // of pets: any of them hatches from an egg
constexpr int loversLock = 13389;

int surprise(int item) {
    auto& [thing, all, rare] = surprises[item];
    return rare && Any(100) == 0 ? rare : all[size_t(Any(int(all.size())))];
}

UseItem::Reply used(const UseItem::Request& asked, Role& role) {
    auto* stack = role.get<Bag>().FindItemByUUID(asked.uuid);
    int item = stack ? stack->ItemID : 0;
    bool isForOthers = whereElse(item) || items[item].type == homeObject || items[item].type == wish;
    if (items[item].use != 1 || isForOthers) throw Refusal{{"这件物品不能这样使用", "This can't be used like that"}};
    if (int level = items[item].level; level > role.level) throw Refusal{Text{"{0}级才能使用", "It can be used from level {0} on"}(level)};
    auto choice = std::ranges::find(choices, item, &Choice::thing);
    bool isChosen = choice != std::end(choices);
    if (isChosen && !std::ranges::count(choice->options, asked.otherRole)) throw Refusal{{"请先选择", "Choose one first"}};

    u32 spouse = role.get<Bonds>().SpouseRoleId;
    if (item == petEgg) NeedRoomForPet(role, asked.count);
    if (item == homingCharm) CheckLeaving(role, MapId::town);
    if (item == loversLock && !spouse) throw Refusal{{"你还没有伴侣", "You have no spouse yet"}};

    auto now = role.get<Bag>().Take(asked.uuid, asked.count);
    for (int i = 0; i < asked.count; ++i) {
        if (item == petEgg) GivePet(role, 1 + Any(wildKinds));
        else if (isChosen && choice->name == mount) GiveMount(role, asked.otherRole);
        else if (isChosen && choice->name == warSpirit) GiveWarSpirit(role, asked.otherRole);
        else if (isChosen) GiveReward(role, asked.otherRole);
        else if (surprises.has(item)) GiveReward(role, item, surprise(item));
        else if (HasReward(item)) GiveReward(role, item);
    }
    if (item == loversLock) ComeCloser(role, spouse, Closer::gift);
    if (item == homingCharm) role.tell<BackToTheTown>({});
    for (auto& step : practice().used) step(role, item, asked.count);
    return {now.ItemUUID, now.ItemNum, now.ItemLimitNum};
}

MakeWish::Reply wished(const MakeWish::Request& asked, Role& role) {
    auto now = role.get<Bag>().Take(std::to_string(asked.item), 1);
    return {now.ItemUUID, now.ItemNum, now.ItemLimitNum};
}
}

bool IsUsable(const BagRow& thing) {
    return items[thing.ItemID].use == 1 && !IsFirework(thing.ItemID);
}

Routine UseOne(BagRow thing) {
    if (auto* there = whereElse(thing.ItemID)) return goThere(*there, thing.ItemID);
    int type = items[thing.ItemID].type;
    if (type == treasureMap) return search(thing);
    if (type == homeObject) return setUp(thing);
    if (type == wish) return makeWish(thing);
    auto choice = std::ranges::find(choices, thing.ItemID, &Choice::thing);
    return choice == std::end(choices) ? use(thing) : choose(*choice, thing.ItemUUID);
}

Text SeveralName(const BagRow& thing) {
    return items[thing.ItemID].batch == 2 ? Text{"自动使用", "Use them all"} : Text{"批量使用", "Use several"};
}
bool AreSeveralUsable(const BagRow& thing) { return IsUsable(thing) && items[thing.ItemID].batch != 1 && thing.count() > 1; }

Routine UseSeveral(BagRow thing) {
    if (auto* there = whereElse(thing.ItemID)) return goThere(*there, thing.ItemID);
    return items[thing.ItemID].batch ? useAll(thing) : useMany(thing);
}

RoutineFor<int> HowManyOf(BagRow thing, Text tip, Text name, std::string first) {
    return CreateNumberSure(std::move(tip), std::move(name), thing.count(), std::move(first), std::min(thing.count(), 999),
        {"请输入大于0的数值", "Enter a number above 0"});
}

void itemUse(Feature& f) {
    f.on<UseItem>(OnGetBatchUse);
    f.on<MakeWish>([](auto& now) { home<Bag>().SetBagItemNum({{now.uuid, 0, now.free, now.limited}}); });
    f.practice<UseItem>(used);
    f.practice<MakeWish>(wished);
}
