// Blessing gives a piece that the role wears a special skill for thirty days.
#include "common/gate.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "items/smith.hpp"
#include "items/workshop.hpp"

namespace {
struct Bless {
    static constexpr int id = 2305;
    struct Request { u8 slot; std::string password; static constexpr Keys keys{"EquipType", "Password"}; };
    struct Reply { i32 coins, equip; Rows<StackLeft, u8> left; Ticks since; i32 skill; };
};

std::vector<int> everySkill() {
    std::vector<int> all;
    for (int id = 100001; id <= 100046; ++id)
        if (id != 100014 && id != 100015) all.push_back(id);
    return all;
}
Text about(int skill) { return Text{"{0}，消耗斗气{1}", "{0}, costs {1} rage"}(skills[skill].about, skills[skill].ep); }
Text say(int skill) { return Text{"{0}：{1}", "{0}: {1}"}(GetSkillName(skill), about(skill)); }

bool isBlessed(const EquipmentInfo& piece) { return piece.skill.id && platform().now() < piece.skill.time + blessingLasts; }

Routine bless(EquipmentInfo piece) {
    std::string password = co_await UseItemPasswordSure(Text{"是否确定开光装备{0}？", "Bless the {0}?"}(piece.kind().name));
    int slot = co_await AskSmith<Bless>({ownGear, piece.slot()}, {u8(piece.slot()), password}, [](auto& piece, auto& now) { piece.skill = {now.skill, now.since}; });
    auto* now = home<Gear>().FindEquipByType(ownGear, slot);
    if (!now) co_return;
    PlayAudio("Sound/Game/kaiguang");
    Msg(Text{"开光成功，获得装备特技{0}，持续{1}天。", "Blessed: it has {0} for {1} days"}(GetSkillName(now->skill.id), blessingLasts.count()));
}
}

Text BlessingOf(const EquipmentInfo& piece, const Text& none) {
    return Text{"装备特技，", "Special skill, "} +
           (isBlessed(piece) ? Text{"{0}，持续到{1}", "{0}, until {1}"}(say(piece.skill.id), SaidTime(piece.skill.time + blessingLasts)) : none);
}

void AddBlessing(const Panel& panel) {
    panel.Plain({"装备开光说明、开光会随机更换装备的特技，新特技最多持续30天，并且不会与身上其他装备已有的特技重复。每次开光消耗装备之魄和仙币。",
        "A blessing gives a piece a random special skill for up to 30 days, never one that another piece of yours has. It takes Equipment Essence and Immortal Coins."});
    panel.Plain([](const EquipmentInfo& piece) { return BlessingOf(piece, {"无", "none"}); });
    panel.Plain([](const EquipmentInfo& piece) {
        Cost cost = BlessCost(piece);
        return Text{"本次开光需要消耗{0}装备之魄和{1}仙币，是否确认开光？", "It takes {0} Equipment Essence{s} and {1} Immortal Coins. Bless it?"}(cost.count, Amount(cost.coins));
    });
    panel.Plain([](const EquipmentInfo& piece) { return InStock(BlessCost(piece).item); });
    panel.Button({"开光预览", "Preview"}, [] { open("EquipSkillList"); }).Detail({"预览开光可能获得的特技", "Hear which skills it could get"});
    panel.Button({"开光", "Bless"}, bless).Detail({"装备开光能获得装备特技装备在人物身上，期限30天", "Gives it a special skill for 30 days"});
}

// The practice world

std::vector<i32> SpecialSkills(const Role& role) {
    std::vector<i32> all = {100001, 100016};            // what everybody can do
    for (auto& piece : role.get<Gear>().of(ownGear))
        if (isBlessed(piece) && !std::ranges::count(all, piece.skill.id)) all.push_back(piece.skill.id);
    return all;
}

void blessing(Feature& f) {
    f.screen("EquipSkillList", [](ScreenElement& elements) {
        elements.List({"装备特技", "Special skills"}, everySkill, std::identity(), say, [](int skill) { PlayTextSound(say(skill)); });
    });
    f.practice<Bless>([](auto& asked, Role& role) {
        Smith smith{role, WornPiece(role.get<Gear>().worn[ownGear], asked.slot), role.level};
        auto left = smith.take(BlessCost(smith.piece));
        auto fresh = everySkill();
        std::erase_if(fresh, [known = SpecialSkills(role)](int skill) { return std::ranges::count(known, skill); });
        smith.piece.skill = {fresh[size_t(Any(int(fresh.size())))], RightNow()};
        return Bless::Reply{Balance(Currency::coins, role), smith.piece.id, LeftOf<u8>(left), smith.piece.skill.time, smith.piece.skill.id};
    });
}
