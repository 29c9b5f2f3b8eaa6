#include "economy/purse.hpp"

#include "data/tables.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "player.hpp"

namespace {
struct Kind {
    Currency currency;
    Text name;
    std::string one;                                    // of it, in English
    int worth;                                          // in immortal coins
    i64 Purse::*held = nullptr;
    const char* measure = "";                           // between number and name, in Chinese
};
const Kind kinds[] = {
    {Currency::coins, {"仙币", "Immortal Coins"}, "Immortal Coin", 1, &Purse::HomeCoin},
    {Currency::immortalStones, {"仙石", "Immortal Stones"}, "Immortal Stone", 5000, &Purse::Xianshi},
    {Currency::spiritStones, {"灵石", "Spirit Stones"}, "Spirit Stone", 67, &Purse::Lingshi},
    {Currency::diamonds, {"钻石", "Diamonds"}, "Diamond", 5000, &Purse::Diamond},
    {Currency::gold, {"金币", "Gold"}, "Gold", 1, &Purse::Gold},
    {Currency::contribution, {"帮贡", "Gang Contribution"}, "Gang Contribution", 500, &Purse::BangGong},
    {Currency::battleContribution, {"冰火战歌贡献", "Ice-Fire Battle Contribution"}, "Ice-Fire Battle Contribution", 500, &Purse::BangZhanScore},
    {Currency::medals, {"勋章", "medals"}, "medal", 500, &Purse::AdventureMedal},
    {Currency::merit, {"功德", "merit"}, "merit", 8, &Purse::Merits},
    {Currency::experience, {"经验", "experience"}, "experience", 6},
    {Currency::bubbles, {"泡泡", "Bubbles"}, "Bubble", 1000, nullptr, "个"},
};
const Kind& kind(Currency currency) {
    auto found = std::ranges::find(kinds, currency, &Kind::currency);
    if (found == std::end(kinds)) throw std::runtime_error("There is no currency " + std::to_string(int(currency)));
    return *found;
}

struct Worth { int item, price, limit; };
Table<Worth> worths{"Item", {"ItemId", "ItemPrice", "PriceLimit"}};

struct LargerBag {                                      // what is said of a bag that was paid for; the number of stones always holds
    static constexpr int id = 1230;
    struct Reply { i16 cells; i32 stones; };
};
struct Told {                                           // of one currency, by the server
    i64 now = 0;
    double asked = -1;                                  // when the newest question was asked whose answer has told it
    std::map<double, i64> booked = {};                  // for answers to later ones, which didn't tell what the player had then
    i64 byItself = 0;                                   // added and taken off without being asked

    i64 all() const {
        i64 sum = now;
        for (auto& [_, change] : booked) sum += change;
        return sum;
    }
};
struct Tellings {
    std::array<Told, 1 + int(Currency::bubbles)> of = {};           // by currency
    double newest = -1;                                 // when the newest question was asked that has been answered
};

// An answer tells what the player had before all that he has asked for later. What the server tells by itself holds all that it has
// answered by then.
void OnHandled(std::optional<double> asked) {
    if (!game().player) return;
    auto& [of, newest] = home<Tellings>();
    newest = std::max(newest, asked.value_or(newest));
    double then = asked.value_or(newest);
    for (auto& each : kinds) {
        auto& told = of[int(each.currency)];
        i64 now = Balance(each.currency), change = now - told.all();
        if (!change) continue;
        if (!asked) told.byItself += change;
        if (then >= told.asked) {
            told.now = now, told.asked = then;
            told.booked.erase(told.booked.begin(), told.booked.upper_bound(then));
        }
        SetBalance(each.currency, told.all());
    }
}

Text lacking(Currency currency, i64 wanted, i64 has) {
    if (has >= wanted) return {};
    auto& [_, name, one, worth, held, measure] = kind(currency);
    Text called = currency == Currency::battleContribution ? Text("贡献") : name;
    Text needed = currency == Currency::medals ? Text() : Text("{0}" + std::string(measure))(wanted);
    return Text{"{0}不足{1}，当前{0}{2}", "That takes {3}, you have {2}"}(called, needed, has, Money(currency, wanted));
}
}

i64& Purse::operator[](Currency currency) {
    auto held = kind(currency).held;
    if (!held) throw std::logic_error(kind(currency).name.en + " don't lie in a purse");
    return this->*held;
}

Text NameOf(Currency currency) { return kind(currency).name; }

Text Money(Currency currency, i64 amount) {
    auto& [_, name, one, worth, held, measure] = kind(currency);
    return Text{"{0}" + std::string(measure) + "{1}", "{0} {1}"}(amount, Text(name.zh, amount == 1 ? one : name.en));
}

Text InShort(i64 amount) {
    if (amount < 10'000) return std::to_string(amount);
    bool isHuge = amount >= 100'000'000;
    return {isHuge ? Text("{0}亿")(double(amount) / 1e8).zh : Text("{0}万")(double(amount) / 1e4).zh,
        amount >= 1'000'000 ? Text("{0} million")(double(amount) / 1e6).en : Text("{0}k")(double(amount) / 1e3).en};
}

i64 Balance(Currency currency) {
    if (currency == Currency::experience) return home().CurExp;
    if (currency == Currency::bubbles) return home<Bag>().GetBagItemNum(bubbleItem);
    return home<Purse>()[currency];
}

void SetBalance(Currency currency, i64 now) {
    if (currency == Currency::experience) home().CurExp = now;
    else if (kind(currency).held) home<Purse>()[currency] = now;
}

std::function<void(Currency, i64)> Booking() {
    return [asked = gameTime(), before = home<Tellings>().of](Currency currency, i64 change) {
        auto& told = home<Tellings>().of[int(currency)];
        i64 byItself = told.byItself - before[int(currency)].byItself;
        bool byLaterAnswer = told.asked > asked;        // an earlier one tells nothing of it
        bool byServer = byItself == change || (change < 0 && byItself < change);       // a price perhaps together with others
        if (byLaterAnswer || byServer) return;          // it has been told already
        SetBalance(currency, Balance(currency) + change);
        told.booked[asked] += change;
    };
}

std::function<void()> Paying(Currency currency, i64 price) {
    return [=, book = Booking()] { book(currency, -price); };
}

Text TooLittle(Currency currency, i64 wanted) { return lacking(currency, wanted, Balance(currency)); }

// The practice world

Purse Purse::first(const Role& role) {
    if (role.account) return {.HomeCoin = 3'000, .Xianshi = 50};
    return {.HomeCoin = 100'000, .Xianshi = 300, .Lingshi = 5'000, .Gold = 30'000};        // guests want to try things
}

i32 Balance(Currency currency, const Role& role) {
    if (currency == Currency::experience) return role.exp;
    i64 has = currency == Currency::bubbles ? role.get<Bag>().GetBagItemNum(bubbleItem) : role.get<Purse>().*kind(currency).held;
    return i32(std::min(has, Purse::most));
}

i32 Pay(Role& role, Currency currency, i64 amount) {
    if (amount < 0) throw Refusal{{"价格不对", "That can't be a price"}};
    Text no = lacking(currency, amount, Balance(currency, role));
    if (!no.empty()) throw Refusal{no};
    if (currency == Currency::experience) role.exp -= i32(amount);
    else if (currency == Currency::bubbles) role.get<Bag>().Spend(bubbleItem, i32(amount));
    else role.get<Purse>()[currency] -= amount;
    return Balance(currency, role);
}

i64 PriceOf(int item, Currency currency) {
    auto& [_, price, limit] = worths[item];
    i64 coins = limit ? limit / 2 : 500 * price;
    return std::max<i64>(1, coins / kind(currency).worth);
}

void TellStones(const Role& role) { role.tell<LargerBag>({i16(role.get<Bag>().BagCapacity), Balance(Currency::immortalStones, role)}); }

void purse(Feature& f) {
    net().handled = OnHandled;
    f.on<LargerBag>([](auto& now) {
        home<Bag>().BagCapacity = now.cells;
        home<Purse>().Xianshi = now.stones;
    });
    f.on<SetResource>([](auto& now) {
        auto set = [](i64& value, i64 told) {
            if (told != -1) value = told;
        };
        set(home<Purse>().Diamond, now.diamond);
        set(home<Purse>().Ingot, now.ingot);
        set(home<Purse>().BankGold, now.bank);
        set(home<Purse>().Gold, now.gold);
    });
}
