// The states that the role is in, what drugs and food add to them, and what a battle leaves of them.
#include "world/states.hpp"

#include "account/attributes.hpp"
#include "common/messages.hpp"
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "world/my_world.hpp"

#include <algorithm>

namespace {
struct GetPlayerBuff {
    static constexpr int id = 1564;
    struct Request {};
    struct Buff { i32 id, left; };
    struct Reply { Rows<Buff> all; };
};
struct GetAddBuff {                                     // one has begun, changed or ended
    static constexpr int id = 1565;
    struct Reply { i32 id, left; };
};

i64 minute() { return std::chrono::floor<std::chrono::minutes>(platform().now()).time_since_epoch().count(); }

Text say(const States::State& state) {
    auto& known = buffs[state.id];
    Text left = state.isFood() ? Text{"，剩余{0}场战斗", ", {0} battle{s} left"} : Text{"，剩余{0}分钟", ", {0} minute{s} left"};
    return known.name + (known.about.empty() ? Text() : Text{"，", ", "} + known.about) + left(state.left());
}

// What the practice world's food and drugs do.
struct Effect { int id, battles; };
Table<Effect> effects{"Item", {"ItemId", "EffectValue"}};
constexpr int incense = 12252, doubleIncense = 12236, anHour = 60;
constexpr std::pair<int, i32> stateOf[] = {             // by item
    {11201, States::wellFed}, {11202, States::wellFed}, {11204, States::wellFed}, {11205, States::wellFed},
    {11203, States::teaWarmed}, {11206, States::teaWarmed}, {incense, States::warded}, {doubleIncense, States::doubled},
};

const Share<Role> meals{[](const Role& role, Strength& sum) {
    if (role.get<States>().left(States::wellFed)) sum.percent.HP += 10;
    if (role.get<States>().left(States::teaWarmed)) sum.percent.MP += 10;
}};

void use(Role& role, int item, int count) {
    auto found = std::ranges::find(stateOf, item, &std::pair<int, i32>::first);
    if (found == std::end(stateOf)) return;
    i32 state = found->second, each = States::State{state}.isFood() ? effects[item].battles : anHour;
    GiveState(role, state, role.get<States>().left(state) + each * std::min(count, 100));
    TellRoleInfo(role);
}
}

i32 States::State::left() const { return i32(isFood() ? end : end - minute()); }

std::vector<States::State> States::now() const {
    std::vector<State> all;
    std::ranges::copy_if(playerBuffList, std::back_inserter(all), [](auto& state) { return state.left() > 0; });
    return all;
}

i32 States::left(i32 id) const {
    auto state = std::ranges::find(playerBuffList, id, &State::id);
    return state == playerBuffList.end() ? 0 : std::max(0, state->left());
}

void States::UpdateBuff(i32 id, i32 left) {
    auto known = std::ranges::find(playerBuffList, id, &State::id);
    if (left < 1) {
        if (known != playerBuffList.end()) playerBuffList.erase(known);
        return;
    }
    if (known == playerBuffList.end()) known = playerBuffList.insert(known, {id});
    known->end = known->isFood() ? left : minute() + left;
}

std::vector<States::State> States::UpdateFoodBuff() {
    std::vector<State> used;
    for (auto& state : playerBuffList)
        if (state.isFood()) --state.end, used.push_back(state);
    std::erase_if(playerBuffList, [](auto& state) { return state.left() < 1; });
    return used;
}

void GiveState(Role& role, i32 id, i32 left) {
    role.get<States>().UpdateBuff(id, left);
    role.tell<GetAddBuff>({id, left});
}

void TellWhatABattleLeft() {
    if (auto& role = home<Attributes>(); role.HPLimit && role.HP <= 9)
        Msg({"您当前血气过低，可以前往主城找药商恢复血量！",
            "Your HP is low. The Medicine Merchant in the main city heals you!"});
    for (auto& food : home<States>().UpdateFoodBuff())
        if (food.left() <= 5) Msg(Text{"{0}还剩{1}场战斗", "{0}: {1} battle{s} left"}(buffs[food.id].name, food.left()));
}

void MyWorldLayer::states() {
    upper.root.List({"状态", "Status"}, [] { return home<States>().now(); }, &States::State::id, say, [](auto& state) { PlayTextSound(say(state)); });
}

void roleStates(Feature& f) {
    f.on<GetPlayerBuff>([](auto& told) {
        home<States>() = {};
        for (auto& [id, left] : told.all) home<States>().UpdateBuff(id, left);
    });
    // The ward ends when its incense is used, but for what the server says of it meanwhile: that is newer.
    auto isRenewed = std::make_shared<bool>(false);
    constexpr double soon = 0.5;                        // after a thing was used
    auto used = std::make_shared<double>(-soon);
    f.on<UseItem>([used](auto&) { *used = gameTime(); });
    f.on<GetAddBuff>([=](auto& told) {
        home<States>().UpdateBuff(told.id, told.left);
        if (told.id == States::warded) *isRenewed = net().awaits(UseItem::id);
        bool isWanted = net().awaits(UseItem::id) || gameTime() < *used + soon;
        if (isWanted && told.left > 0) Msg(Text{"{0}，{1}", "{0}: {1}"}(buffs[told.id].name, buffs[told.id].about));
    });
    f.atEntry<GetPlayerBuff>();
    f.atEntry([isRenewed] {
        home<Bag>().changed = [isRenewed](int item) {
            if (item == incense && !std::exchange(*isRenewed, false)) home<States>().RemoveBuff(States::warded);
        };
    });
    f.practice<GetPlayerBuff>([](auto&, Role& role) {
        GetPlayerBuff::Reply reply;
        for (auto& state : role.get<States>().now()) reply.all.push_back({state.id, state.left()});
        return reply;
    });
    practice().used.push_back(use);
}
