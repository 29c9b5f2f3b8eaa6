// How one comes to a gang: by finding one and applying, or by founding it.
#include "common/gate.hpp"
#include "common/messages.hpp"
#include "common/order.hpp"
#include "common/pages.hpp"
#include "core/clock.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "guild/buildings.hpp"
#include "guild/clan.hpp"
#include "guild/gangs.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "ui/input_sure.hpp"

#include <algorithm>

namespace {
struct AllGangs {
    static constexpr int id = 2984;
    struct Request {};
    struct Gang { std::string id; };
    struct Reply { Rows<Gang> gangs; };
};
struct SomeGangs {
    static constexpr int id = 2939;
    struct Request { std::string gangs; };              // each with a ";" behind it
    struct Gang { std::string id, name; u16 level, members; u32 masterId; std::string master; };
    struct Reply { Rows<Gang> gangs; };
};
using Gang = SomeGangs::Gang;
struct ApplyToGang {
    static constexpr int id = 2937;
    struct Request { std::string gang; static constexpr Keys keys{"FactionId"}; };
    struct Reply {};
};
struct FoundGang {
    static constexpr int id = 2936;
    struct Request { std::string name; static constexpr Keys keys{"FactionName"}; };
    struct Reply { std::string gang; i32 immortalStones; };
};
constexpr int foundingPrice = 100;                      // immortal stones, in the practice world

// Finding one

Text say(const Gang& gang) {
    return Text{"{0}，帮主{1}，等级{2}，成员数量{3}，上限{4}，点击申请加入", "{0}, level {2}, {3} of {4} members, leader {1}, click to apply"}(
        gang.name, gang.master, gang.level, gang.members, buildingLevels[gang.level].capacity);
}

class GangJoinLayer : public GameBase {
public:
    explicit GangJoinLayer(std::vector<Gang> found) : gangs(std::move(found)) {
        elements.List({"帮派", "Gang"}, [this] { return order(gangs); }, &Gang::id, say, apply);
        order.AddTo(elements, {"帮派列表排序方式选择", "Sort the Gangs"});
        elements.Button({"刷新列表", "Refresh List"}, [this] { return refresh(); });
        elements.Plain([this] { return Text{"帮派数量{0}", "{0} gang{s}"}(gangs.size()); }).TouchOnly();
    }
    static RoutineFor<std::vector<Gang>> ask() {
        std::vector<std::string> ids;
        for (auto& gang : (co_await net().ask<AllGangs>()).gangs) ids.push_back(gang.id);
        std::vector<Gang> all;
        for (auto& part : InParts(ids, 20)) {
            SomeGangs::Request asked;
            for (auto& id : part) asked.gangs += id + ";";
            for (auto& gang : (co_await net().ask<SomeGangs>(asked)).gangs) all.push_back(gang);
        }
        co_return all;
    }

private:
    std::vector<Gang> gangs;
    Order<Gang> order{{
        {{"帮派等级排序", "Sort by Gang Level"}, Falling(&Gang::level), {"已按帮派等级降序排列", "The highest level first"}, {"已按帮派等级升序排列", "The lowest level first"}},
        {{"成员数量排序", "Sort by Member Count"}, Falling(&Gang::members), {"已按成员数量降序排列", "The largest first"}, {"已按成员数量升序排列", "The smallest first"}},
    }};

    static Routine apply(Gang gang) {
        co_await CreateMakeSure(Text{"确定申请加入帮派{0}吗？", "Apply to join {0}?"}(gang.name));
        co_await net().ask<ApplyToGang>({gang.id});
        Msg({"已发出入帮申请", "Your application is sent"});
    }
    Routine refresh() {
        gangs = co_await ask();
        order.Reset();
        focus.JumpToLayer(elements, 0);
    }
};
RoutineFor<std::unique_ptr<GangJoinLayer>> findGangs() { co_return std::make_unique<GangJoinLayer>(co_await GangJoinLayer::ask()); }

// Founding one

Routine CreateGang() {
    bool isPriceKnown = IsPracticeWorld();
    std::string name = co_await CreateInputSure(
        {{"请输入帮派名称，最多5个汉字：", "Name your gang, up to 5 characters:"}, {"帮派名称", "Gang Name"}, {.limit = 5}});
    co_await UseItemPasswordSure(isPriceKnown ? Text{"花{0}创建帮派{1}？", "Found the gang {1} for {0}?"}(Money(Currency::immortalStones, foundingPrice), name)
                                              : Text{"确定创建帮派{0}吗？", "Found the gang {0}?"}(name));
    co_await net().ask<FoundGang>({name}, [](auto& founded) { home<Purse>().Xianshi = founded.immortalStones; });
    Msg({"创建帮派成功", "You have founded a gang"});
    AskAboutGang();
}

Routine OnFaction() {
    if (!home().GangName.empty()) co_return void(open("GangKq"));
    int choice = co_await CreateDialog({{"你还没有加入帮派，你可以选择加入一个现有的帮派或自己创建一个帮派。",
                                         "You are in no gang yet. Join one, or found your own."},
                                        {{{"加入帮派", "Join a gang"}}, {{"创建帮派", "Found a gang"}}}});
    if (choice == 0) open("GangJoin");
    else co_await CreateGang();
}

// The practice world

int numberOf(const std::string& id) {
    int number = wholeNumber(id).value_or(0);
    if (number < 1 || number > int(gangs.size())) throw Refusal{{"没有这个帮派", "There is no such gang"}};
    return number;
}

Gang known(int number, const Role& role) {
    auto& gang = gangs[size_t(number - 1)];
    int members = gang.fillers;
    Fellow master = Filler(gang.firstFiller);
    for (auto& who : fellows())
        if (int(who.gang) == number) {
            ++members;
            if (who.post == Post::master) master = who;
        }
    return {std::to_string(number), gang.name.str(), u16(gang.LevelBeside(role)), u16(members), master.id, master.name.str()};
}

Routine decide(u32 id, int number) {
    auto& gang = gangs[size_t(number - 1)];
    co_await wait(gang.thinks);
    auto found = practice().roles.find(id);
    if (found == practice().roles.end() || found->second.get<Clan>().gang) co_return;
    Role& role = found->second;
    if (role.level < gang.wants)
        co_return SendLetter(role, {gang.name, {"入帮申请", "Your application"}, Text{"多谢来信。练到{0}级，我们再谈。", "We thank you for your letter. Write again at level {0}."}(gang.wants)});
    JoinClan(role, number);
    role.tell<MembershipChange>({MembershipChange::admitted, std::to_string(number)});
    co_await wait(12);
    if (auto* member = PlayedRole(id); member && member->get<Clan>().gang && member->map != MapId::guildLand)
        member->tell<Notice>({Text{"{0}的大院等你来坐坐。社交里的帮派界面能带你过去，总管会告诉你有什么可做。", "The courtyard of {0} is yours, too. The gang's screen, under Social, leads you there, and the steward tells what there is to do."}(member->get<Clan>().name).str()});
}

void apply(const ApplyToGang::Request& asked, Role& role) {
    int number = numberOf(asked.gang);
    if (role.get<Clan>().gang) throw Refusal{{"你已经有帮派了", "You are in a gang already"}};
    practice().run(decide(role.id, number));
}

FoundGang::Reply found(const FoundGang::Request& asked, Role& role) {
    std::string name = trimmed(asked.name);
    if (role.get<Clan>().gang) throw Refusal{{"你已经有帮派了", "You are in a gang already"}};
    if (name.empty() || length(name) > 5) throw Refusal{{"名称要有1到5个字", "A name has 1 to 5 characters"}};
    if (std::ranges::any_of(gangs, [&](auto& gang) { return gang.name.zh == name || gang.name.en == name; })) throw Refusal{{"已经有这个帮派了", "There is a gang of that name already"}};
    Pay(role, Currency::immortalStones, foundingPrice);
    JoinClan(role, Clan::founded, name);
    return {std::to_string(Clan::founded), Balance(Currency::immortalStones, role)};
}
}

void gangFinding(Feature& f) {
    f.screen("GangJoin", findGangs);
    f.door("OnFaction", OnFaction);
    f.practice<AllGangs>([](auto&, Role&) {
        AllGangs::Reply reply;
        for (size_t i = 1; i <= gangs.size(); ++i) reply.gangs.push_back({std::to_string(i)});
        return reply;
    });
    f.practice<SomeGangs>([](auto& asked, Role& role) {
        SomeGangs::Reply reply;
        for (auto& id : split(asked.gangs, ";"))
            if (!id.empty()) reply.gangs.push_back(known(numberOf(id), role));
        return reply;
    });
    f.practice<ApplyToGang>(apply);
    f.practice<FoundGang>(found);
}
