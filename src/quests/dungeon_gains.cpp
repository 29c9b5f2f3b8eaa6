// What a step in a dungeon, or in the realm of ghosts, has changed for the role.
#include "account/attributes.hpp"
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/role_level.hpp"
#include "companions/pets.hpp"
#include "core/audio.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/souls.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "quests/dungeon.hpp"
#include "quests/gains.hpp"

namespace {
struct DungeonGains {
    static constexpr int id = 2510;
    struct Grown { i16 level; i32 exp, change; };       // level: the low byte; the same below
    struct Pet { std::string uuid; i16 kind; i32 exp; u16 level; i32 change; };
    struct Things { std::string uuid; i32 item, free, limited; i16 event; };
    struct Trained { i16 training; i32 exp, change; };
    struct Sum { enum Kind : u8 { immortalStones, spiritStones, coins }; u8 kind; i32 change, now; };
    struct Body { i32 hp, hpLimit, mp, mpLimit; };
    struct Explored { i16 event; i32 score; i16 change; i32 total; };
    struct Merit { i16 realm; i32 merits, change, vitality, soulPoints; };
    struct Reply {
        i32 certificate = 1, has = 0;                   // has: a bit for each of the lists that follow
        Rows<Grown, u8> role = {};
        Rows<Pet, u8> pets = {};
        Rows<Things, u8> things = {};
        Rows<Trained, u8> trained = {};
        Rows<Sum, u8> sums = {};
        Rows<Body, u8> body = {};
        Rows<Explored, u8> explored = {};
        Rows<Merit, u8> merits = {};
        std::string words = {};
        void wire(auto& io) {
            io(certificate, has);
            int bit = 1;
            auto list = [&](auto& all) {
                if (has & bit) io(all);
                bit *= 2;
            };
            list(role), list(pets), list(things), list(trained), list(sums), list(body), list(explored), list(merits);
            io(words);
        }
    };
};
constexpr Currency currencies[] = {Currency::immortalStones, Currency::spiritStones, Currency::coins};         // by the kind of their sum
constexpr i32 unchanged = std::numeric_limits<i32>::min();
struct ExploreEvent { int id; Text words; };
Table<ExploreEvent> exploreEvents{"ExploreEvent", {"ID", "Describe"}};

Text eventOf(int id, const char* gap, const Text& filling) {
    Text words = exploreEvents[id].words;
    replaceAll(words.zh, gap, filling.zh), replaceAll(words.en, gap, filling.en);
    return words;
}

void explore(Gains& gains, const DungeonGains::Explored& now) {
    home<Explored>() = {now.score, now.total};
    if (!now.event) return;
    Text words = eventOf(now.event & 255, "%d", std::to_string(std::abs(now.change)));
    if (now.event > 255) words += Text{"，今日已开启{0}个宝箱", ", {0} treasure chest{s} opened today"}(now.event >> 8);
    gains.line(words);
}

bool rise(Gains& gains, const DungeonGains::Merit& now) {           // gives whether a higher realm was reached
    int realm = now.realm & 255;
    bool isHigher = now.change > 0 && home<Souls>().UpLv < realm;
    if (now.change > 0) {
        gains.line(Text{"获得{0}功德", "Got {0} merit"}(now.change));
        SetBalance(Currency::merit, now.merits);
        home<Souls>().UpLv = std::max(home<Souls>().UpLv, realm);
    }
    if (isHigher) gains.line(Text{"恭喜您提升至{0}境界！", "Congratulations on reaching the realm {0}!"}(RealmName(realm)));
    if (now.vitality > 0) {
        home<Attributes>().VitalityValue = now.vitality;
        gains.line(Text{"当前拥有{0}活力", "You have {0} vitality"}(now.vitality));
    }
    if (now.soulPoints > 0) {
        home<Souls>().SoulEnergy = now.soulPoints;
        gains.line(Text{"当前拥有{0}命魂点数", "You have {0} soul point{s}"}(now.soulPoints));
    }
    return isHigher;
}

void keepBody(const DungeonGains::Body& now) {
    auto& mine = home<Attributes>();
    for (auto [to, value] : {std::pair(&mine.HP, now.hp), {&mine.HPLimit, now.hpLimit}, {&mine.MP, now.mp}, {&mine.MPLimit, now.mpLimit}})
        if (value != unchanged) *to = value;
}

void changed(const DungeonGains::Reply& now) {
    Gains gains;
    int event = now.things.empty() ? 0 : now.things[0].event;           // the first one's is that of all
    for (auto& [uuid, item, free, limited, own] : now.things) gains.thing(uuid, item, free, limited, event > 0 ? eventOf(event, "%p", items[item].name) : Text());
    if (!now.trained.empty()) gains.training(now.trained[0].training, now.trained[0].exp, now.trained[0].change);
    for (auto& [kind, change, sum] : now.sums)
        if (kind < std::size(currencies)) gains.money(currencies[kind], change, sum);
    if (!now.role.empty()) gains.experience(now.role[0].change, now.role[0].exp);
    if (!now.pets.empty()) gains.pet(now.pets[0].uuid, now.pets[0].level, now.pets[0].exp, now.pets[0].change);
    if (!now.explored.empty()) explore(gains, now.explored[0]);
    bool isHigher = !now.merits.empty() && rise(gains, now.merits[0]);
    if (!now.body.empty()) keepBody(now.body[0]);
    if (!now.words.empty()) gains.line(now.words);

    bool isPaid = std::ranges::any_of(now.sums, [](auto& sum) { return sum.change > 0; }), isRewarded = !now.role.empty() || !now.merits.empty();
    afterBattle([=] {
        if (isPaid) PlayAudio("Sound/Game/xianbi");
        if (isRewarded) PlayAudio("Sound/Game/fubenjiangli");
        if (isHigher) PlayAudio("Sound/Game/shengjile", {.voice = true});
    });
    if (!now.role.empty()) SetRoleLv(now.role[0].level & 255);
    gains.tell();
}
}

void PayInDungeon(Role& role, const DungeonPay& pay) {
    DungeonGains::Reply now;
    i64 exp = EarnsToday(role, i64(pay.exp) * role.level), coins = i64(pay.coins) * role.level;
    if (auto* pet = role.get<Pets>().FindBattlePet(); pet && exp) {
        Grow(role, *pet, exp * 2 / 5);
        now.pets.push_back({pet->uuid, i16(pet->id), pet->exp, pet->level, i32(exp * 2 / 5)});
    }
    Gain(role, Currency::experience, exp);
    if (exp) now.role.push_back({i16(role.level), role.exp, i32(exp)});
    if (coins) now.sums.push_back({DungeonGains::Sum::coins, i32(coins), Gain(role, Currency::coins, coins)});
    if (pay.stones) now.sums.push_back({DungeonGains::Sum::immortalStones, pay.stones, Gain(role, Currency::immortalStones, pay.stones)});
    if (pay.merit) {
        GainMerits(role, pay.merit);
        now.merits.push_back({i16(role.get<Souls>().UpLv), Balance(Currency::merit, role), pay.merit, 0, 0});
    }
    for (auto& [item, count] : pay.things) {
        auto stack = role.get<Bag>().Give(item, count);
        now.things.push_back({stack.ItemUUID, item, stack.ItemNum, stack.ItemLimitNum, i16(pay.found ? pay.found->thingsEvent : 0)});
    }
    if (auto& found = pay.found) now.explored.push_back({i16(found->event), found->now.score, i16(found->points), found->now.total});
    now.has = !now.role.empty() | !now.pets.empty() << 1 | !now.things.empty() << 2 | !now.sums.empty() << 4 | !now.explored.empty() << 6 | !now.merits.empty() << 7;
    role.tell<DungeonGains>(now);
    TellIfThatWasAll(role, exp);
}

void dungeonGains(Feature& f) { f.on<DungeonGains>(changed); }
