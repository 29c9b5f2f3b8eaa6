// The gift codes that the gang has earned last month. Members mark those that they hand on.
#include "common/pages.hpp"
#include "core/date.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"

#include <algorithm>

namespace {
enum Flag : u8 { unmarked, marked, redeemed };
struct GiftCodes {
    static constexpr int id = 3009;
    struct Request { u8 page; };
    struct Code { std::string code; u8 flag; };
    struct Reply { u8 month, page, unmarked, marked, redeemed; Rows<Code, u16> codes; };       // counted over all pages
};
struct MarkGiftCode {
    static constexpr int id = 3010;
    struct Request { std::string code; u8 flag; };
    struct Reply { u8 flag; };
};
constexpr int perPage = 20;

Text say(const GiftCodes::Code& each) {
    const Text states[] = {{"，未标记，点击标记", ", free, click to mark it"}, {"，已标记，点击取消标记", ", marked, click to free it"}, {"，已兑换", ", used"}};
    return each.code + states[std::min<int>(each.flag, redeemed)];
}

class GiftCodeLayer : public GameBase {
public:
    explicit GiftCodeLayer(const GiftCodes::Reply& first) {
        store(first);
        elements.Plain([this] {
            return Text{"共{0}，已兑换{1}，已标记{2}，未标记{3}", "{0} in all, {1} used, {2} marked, {3} free"}(total(), now.redeemed, now.marked, now.unmarked);
        });
        auto& codes = elements.List({"礼包码", "Gift Code"}, [this]() -> auto& { return pages[now.page]; }, &GiftCodes::Code::code, say, [this](GiftCodes::Code code) { return mark(code); });
        AddPages(codes, [this] { return PageOf{now.page, (std::max(1, total()) - 1) / perPage + 1}; }, [this](int page) { return turn(page); });
        elements.Plain({"标记自己要用的礼包码，别人就不会重复使用。在福利的礼包码兑换里输入。", "Mark the code that you are going to use, so that nobody else tries it. Codes are typed under Bonuses, Gift Code Exchange."});
    }

private:
    GiftCodes::Reply now;                               // the page on show, and the counts
    std::map<int, Rows<GiftCodes::Code, u16>> pages;    // that have been received

    int total() const { return now.unmarked + now.marked + now.redeemed; }
    void store(const GiftCodes::Reply& told) {
        if (told.month != now.month) pages.clear();
        now = told;
        pages[told.page] = told.codes;
    }
    Routine turn(int page) {
        if (pages.contains(page)) co_return void(now.page = u8(page));
        u8 month = now.month;
        store(co_await net().ask<GiftCodes>({u8(page)}));
        if (now.month != month && now.page != 1) store(co_await net().ask<GiftCodes>({1}));         // another month has begun
    }

    u8& count(u8 flag) { return flag == unmarked ? now.unmarked : flag == marked ? now.marked : now.redeemed; }
    Routine mark(GiftCodes::Code code) {
        if (code.flag >= redeemed) co_return;
        u8 flag = (co_await net().ask<MarkGiftCode>({code.code, u8(code.flag == unmarked)})).flag;
        for (auto& [page, codes] : pages)
            for (auto& each : codes)
                if (each.code == code.code && each.flag != flag) --count(each.flag), ++count(flag), each.flag = flag;
        code.flag = flag;
        Late::is ? PlayTextSound(say(code)) : focus.ExecuteCurAction();         // he may be at another one by now
    }
};

// The practice world: three codes for each member, and some have been quicker.

struct GangCodes {
    int month = 0, gang = 0;
    std::map<std::string, u8> flags = {};
    bool hasRedeemed = false;                           // with whichever gang
};

GangCodes& codesOf(Role& role) {
    auto& clan = ClanOf(role);
    auto date = std::chrono::year_month_day(std::chrono::floor<std::chrono::days>(ServerNow()));
    int month = int(date.year()) * 12 + int(unsigned(date.month())) - 1;            // the last one, counted from 1
    auto& own = role.get<GangCodes>();
    if (own.month == month && own.gang == clan.gang) return own;
    own = {.month = month, .gang = clan.gang, .hasRedeemed = own.month == month && own.hasRedeemed};
    for (int i = 0; i < std::min(80, 3 * int(clan.members.size())); ++i) {
        u64 number = (u64(month) * 7919 + u64(clan.gang) * 104'729 + u64(i + 1)) * 2'654'435'761u % 9'000'000'000u + 1'000'000'000u;
        own.flags[std::to_string(number)] = i % 5 == 1 ? redeemed : i % 7 == 3 ? marked : unmarked;
    }
    return own;
}

GiftCodes::Reply page(const GiftCodes::Request& asked, Role& role) {
    if (!May(ClanOf(role).self.job, Right::giveCodes)) throw Refusal{notAllowed};
    auto& own = codesOf(role);
    auto count = [&](u8 flag) { return u8(std::ranges::count(own.flags, flag, [](auto& each) { return each.second; })); };
    GiftCodes::Reply reply{u8((own.month - 1) % 12 + 1), asked.page, count(unmarked), count(marked), count(redeemed), {}};
    int from = (asked.page - 1) * perPage, at = 0;
    if (asked.page < 1 || (from && from >= int(own.flags.size()))) throw Refusal{{"没有这一页", "There is no such page"}};
    for (auto& [code, flag] : own.flags)
        if (int now = at++; now >= from && now < from + perPage) reply.codes.push_back({code, flag});
    return reply;
}

MarkGiftCode::Reply mark(const MarkGiftCode::Request& asked, Role& role) {
    auto& flags = codesOf(role).flags;
    auto code = flags.find(asked.code);
    if (code == flags.end() || asked.flag > marked) throw Refusal{{"没有这个礼包码", "There is no such gift code"}};
    if (code->second != redeemed) code->second = asked.flag;
    return {code->second};
}
}

bool RedeemGangCode(Role& role, const std::string& typed) {
    if (!role.get<Clan>().gang) return false;
    auto& own = codesOf(role);
    auto code = own.flags.find(typed);
    if (code == own.flags.end()) return false;
    if (code->second == redeemed) throw Refusal{{"这个礼包码已经有人用过了", "Somebody has used this gift code"}};
    if (std::exchange(own.hasRedeemed, true)) throw Refusal{{"每人每月只能兑换1个帮派礼包码", "Everybody can redeem one of the gang's codes a month"}};
    code->second = redeemed;
    return true;
}

void gangGiftCodes(Feature& f) {
    f.screen<GiftCodeLayer, GiftCodes>("GiftCode");
    f.practice<GiftCodes>(page);
    f.practice<MarkGiftCode>(mark);
}
