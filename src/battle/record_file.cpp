#include "battle/record_file.hpp"

#include "core/chance.hpp"
#include "core/date.hpp"
#include "core/store.hpp"
#include "net/message.hpp"
#include "net/record.hpp"
#include "platform/folders.hpp"

#include <algorithm>
#include <fstream>

namespace fs = std::filesystem;

// The numbers of the fields. Where a record is kept otherwise than it is played, a struct of its own says how.
void fields(auto& io, RolePack& role) { io(1, role.posId, 2, role.name, 3, role.modelId, 4, role.type, 5, role.maxHp, 6, role.curHp); }
void fields(auto& io, StartRolePack& fighter) {
    fields(io, fighter.role);
    std::vector<i32> states;
    for (auto& state : fighter.buffList) states.push_back(state.id);
    io(7, states);
    fighter.buffList.clear();
    for (i32 state : states) fighter.buffList.push_back({i16(state)});
}
void fields(auto& io, BuffChangePack& change) { io(1, change.posId, 2, change.isGet, 3, change.buffId); }
void fields(auto& io, BuffEffectPack& effect) {
    io(1, effect.posId, 2, effect.buffId, 3, effect.effectType, 4, effect.effectValue, 5, effect.hp, 6, effect.buffChangeList);
}
void fields(auto& io, ActionTargetPack& target) {
    using Hit = ActionTargetPack;
    constexpr std::pair<int, Hit::Effect> flags[] = {{2, Hit::isDuck}, {3, Hit::isCrits}, {4, Hit::isDefence}, {5, Hit::isDead}, {6, Hit::isTraceHit},
        {7, Hit::isBlock}, {8, Hit::nonTarget}, {12, Hit::getHp}, {15, Hit::isProtected}, {16, Hit::isProtector}};
    u16 effect = 0;
    for (auto [field, flag] : flags) {
        bool isSet = target.effect & flag;
        io(field, isSet);
        if (isSet) effect |= flag;
    }
    u8 type = target.effect & Hit::hitType1 ? 1 : target.effect & Hit::hitType2 ? 2 : 0;
    io(1, target.posId, 9, type, 10, target.hpChange, 11, target.hp, 13, target.buffChangeList, 14, target.buffEffectList);
    target.effect = u16(effect | (type == 1 ? Hit::hitType1 : type == 2 ? Hit::hitType2 : 0));
}
namespace {
struct Stage {                                          // those whom an action meets at once
    std::vector<ActionTargetPack> targets;
};
void fields(auto& io, Stage& stage) { io(1, stage.targets); }
}
void fields(auto& io, ActionPack& action) {
    std::vector<Stage> stages;
    for (auto& target : action.targets) {
        size_t order = std::max<size_t>(1, target.order);
        if (stages.size() < order) stages.resize(order);
        stages[order - 1].targets.push_back(target);
    }
    io(1, action.posId, 2, action.skillId, 3, action.forbid, 4, action.effectsBefore, 5, action.hpChange, 6, action.hp, 7, stages,
       8, action.effectsAfter, 9, action.roleList);
    action.targets.clear();
    for (u8 order = 1; auto& stage : stages) {
        for (auto& target : stage.targets) target.order = order, action.targets.push_back(target);
        ++order;
    }
}
void fields(auto& io, RoundPack& round) {
    io(1, round.round, 2, round.winner, 3, round.rolesBefore, 4, round.changesBefore, 5, round.effectsBefore, 6, round.actionList,
       7, round.effectsAfter, 8, round.rolesAfter, 9, round.changesAfter);
}
void fields(auto& io, StartPack& start) { io(1, start.battleUuid, 2, start.round, 3, start.roleList, 4, start.environment); }
void fields(auto& io, BattlePack& battle) { io(1, battle.start, 2, battle.rounds); }

namespace {
struct Moment {                                         // the player's clock, in the largest unit that fits
    i64 count = 0;                                      // since 1970, zigzag
    int unit = 0;                                       // 0 days, 1 hours, 2 minutes, 3 seconds; others also save 4 milliseconds, 5 ticks
};
void fields(auto& io, Moment& moment) { io(1, moment.count, 2, moment.unit); }

struct Saved {
    BattlePack battle = {};
    std::string title = {}, content = {};
    Moment saveTime = {};
};
void fields(auto& io, Saved& saved) { io(1, saved.battle.start, 2, saved.battle.rounds, 3, saved.title, 4, saved.content, 5, saved.saveTime); }

constexpr i64 units[] = {86400, 3600, 60, 1};
Moment momentNow() {
    std::time_t now = std::chrono::system_clock::to_time_t(platform().now());
    std::tm local{};
    localtime_r(&now, &local);
    i64 seconds = timegm(&local);
    int unit = int(std::ranges::find_if(units, [=](i64 unit) { return seconds % unit == 0; }) - units);
    return {2 * (seconds / units[unit]), unit};
}
i64 secondsOf(const Moment& moment) {
    constexpr i64 parts[] = {1000, 10'000'000};         // of a second
    i64 count = moment.count / 2;
    if (size_t(moment.unit) < std::size(units)) return count * units[moment.unit];
    size_t part = size_t(moment.unit) - std::size(units);
    return part < std::size(parts) ? count / parts[part] : 0;
}

// Whoever sends a battle may write anything: who stands nowhere isn't there.
template <class T> void dropNobody(T& value) {
    if constexpr (std::ranges::range<T> && !std::is_same_v<T, std::string>) {
        if constexpr (requires { value[0].posId; }) std::erase_if(value, [](auto& row) { return row.posId > 23; });
        if constexpr (requires { value[0].role; }) std::erase_if(value, [](auto& row) { return row.role.posId > 23; });
        if constexpr (std::is_aggregate_v<typename T::value_type>)
            for (auto& row : value) std::apply([](auto&... each) { (dropNobody(each), ...); }, members(row));
    }
}

BattlePack playable(BattlePack battle) {
    dropNobody(battle.start.roleList);
    dropNobody(battle.rounds);
    if (battle.start.environment) battle.start.flag |= StartPack::hasEnvironment;
    return battle;
}

fs::path folder() { return homeFolder() / "BattleRem"; }
std::string freshName() {                               // never that of another one
    for (;;) {
        auto name = dated(platform().now(), "%Y%m%d%H%M%S") + std::to_string(1000 + Any(8999)) + ".btr";
        if (!fs::exists(folder() / name)) return (folder() / name).string();
    }
}
}

std::string packedBattle(const BattlePack& battle) { return recordOf(battle); }
BattlePack unpackedBattle(std::string_view record) { return playable(fromRecord<BattlePack>(record)); }

void SaveBattle(BattleRemItem& battle, const std::string& title) {
    fs::create_directories(folder());
    std::string file = battle.file.empty() ? freshName() : battle.file;
    auto bytes = packedRecord(recordOf(Saved{battle.pack, title, battle.content, momentNow()}));
    writeWhole(file, {bytes.begin(), bytes.end()});
    battle.file = file;
    battle.title = title;
}

std::vector<std::shared_ptr<BattleRemItem>> SavedBattles() {
    std::vector<std::pair<i64, std::shared_ptr<BattleRemItem>>> all;
    std::error_code failed;
    for (auto& entry : fs::directory_iterator(folder(), failed)) {
        if (entry.path().extension() != ".btr") continue;
        try {
            std::ifstream in(entry.path(), std::ios::binary);
            std::string bytes{std::istreambuf_iterator(in), {}};
            auto saved = fromRecord<Saved>(unpackedRecord({reinterpret_cast<const u8*>(bytes.data()), bytes.size()}));
            if (saved.battle.start.roleList.empty()) continue;             // no battle: an empty file reads like that
            all.emplace_back(secondsOf(saved.saveTime), std::make_shared<BattleRemItem>(saved.title, saved.content, playable(saved.battle), entry.path().string()));
        } catch (const std::exception&) {               // a folder can't be read either
        }
    }
    std::ranges::stable_sort(all, std::greater{}, [](auto& each) { return each.first; });
    std::vector<std::shared_ptr<BattleRemItem>> battles;
    for (auto& [time, battle] : all) battles.push_back(battle);
    return battles;
}
