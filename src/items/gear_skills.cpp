// The skills that a pet's or child's gear brings: up to two on each piece, drawn by chance, and by wishing long enough.
#include "common/gate.hpp"
#include "companions/pets.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "items/companion_gear.hpp"
#include "items/smith.hpp"
#include "ui/dialogs.hpp"

namespace {
struct DrawSkills {
    static constexpr int id = 2612;
    enum Action : u8 { draw, replace, gain };           // gain: there was none, and what is drawn holds at once
    struct Request { std::string who; i32 slot; u8 action; static constexpr Keys keys{"PetUUID", "EquipType", "Action"}; };
    struct Reply { u8 action; i32 skill1, skill2, wish1, wish2; u8 single, notWished; Rows<StackLeft, u8> left; };
};
struct WishSkills {
    static constexpr int id = 2623;
    struct Request { std::string who; u8 slot; i32 skill1, skill2; };
    struct Reply { i32 skill1, skill2; };
};
constexpr int essence = 10121, sureOfTwo = 12, sureOfWish = 36, priceOfWish = 200;

void drawn(EquipmentInfo& piece, const DrawSkills::Reply& now) {
    piece.petWishSkill = {now.wish1, now.wish2};
    piece.singleSkillTimes = now.single, piece.notWishSkillTimes = now.notWished;
    (now.action == DrawSkills::draw ? piece.petTempSkill : piece.petSkill) = {now.skill1, now.skill2};
    if (now.action == DrawSkills::replace) piece.petTempSkill = {};
}

Routine ask(Wearer wearer, EquipmentInfo piece, DrawSkills::Action action) {
    auto what = std::make_shared<DrawSkills::Reply>();
    co_await AskSmith<DrawSkills>({wearer.who, piece.slot()}, {wearer.who, piece.slot(), action}, [what](auto& piece, auto& now) { drawn(piece, *what = now); });
    if (what->action == DrawSkills::replace) co_return Msg({"技能替换成功", "Skill replaced"});
    Text later = what->action == DrawSkills::draw ? Text{"，替换技能后生效", ". It counts once you take it"} : Text();
    Msg(Text{"转换成功，获得技能{0}", "It has {0} now"}(SkillNames({what->skill1, what->skill2})) + later);
    PlayAudio("Sound/Game/CastCover");
    if (what->skill1 && what->skill2) PlayAudio("Sound/Game/fubenjiangli");
}

Text question(const EquipmentInfo& piece) {
    auto& wish = piece.petWishSkill;
    Text first, next{"本次转换必定出现2个技能", "This reroll brings two skills for sure"};
    if (piece.notWishSkillTimes >= sureOfWish)
        first = Text{"许愿值已满，请仔细核对当前许愿的技能：{0}。", "The next reroll grants a wish. You have wished for {0}. "}(
            wish[0] && wish[1] ? SkillNames(wish) : Text{"未许愿", "nothing yet"});
    if (int single = sureOfTwo - piece.singleSkillTimes; single > 0)
        next = Text{"再出现{0}次单技能后，下次转换必定出现2个技能", "After {0} more reroll{s} with one skill, the next brings two for sure"}(single);
    return first + Text{"本次转换需要消耗装备之魄{0}个，转换后装备技能会随机重置，最多2个技能，{1}，是否确定进行转换？",
        "Reroll for {0} Equipment Essence{s}? It gets one or two new skills. {1}"}(piece.kind().changeThings, next);
}
}

Text SkillNames(const std::array<i32, 2>& skills) {
    Text all;
    for (int skill : skills)
        if (skill) all += (all.empty() ? Text() : Text{"、", ", "}) + GetSkillName(skill);
    return all;
}

Routine RerollSkills(Wearer wearer, EquipmentInfo piece) {
    if (piece.petSkill[0] && piece.petTempSkill[0]) {
        int choice = co_await CreateMakeSelect(Text{"当前新获得技能{0}，是否要替换原技能{1}", "It got {0}. Does it replace {1}?"}(SkillNames(piece.petTempSkill), SkillNames(piece.petSkill)),
            {{{"替换技能", "Replace"}}, {{"重新转换", "Reroll"}}});
        if (!choice) {
            co_await UseItemPasswordSure({"你确定要使用新技能替换原技能吗？", "Replace the old skill?"});
            co_return co_await ask(wearer, piece, DrawSkills::replace);
        }
    }
    co_await UseItemPasswordSure(question(piece));
    co_await ask(wearer, piece, DrawSkills::draw);
}

// Wishing

namespace {
class PetSkillListLayer : public AskingLayer<std::array<i32, 2>> {
public:
    PetSkillListLayer(EquipmentInfo piece, Answer<std::array<i32, 2>> wished) : AskingLayer(wished), piece(std::move(piece)) {
        if (auto& now = this->piece.petWishSkill; now[0] && now[1]) wishes.assign(now.begin(), now.end());
        elements.Plain(Text{"你可以花费200仙石选择两个想要的技能许愿。转换出现两个技能时，如果不是许愿的两个技能，许愿值加1。许愿值达到36后，下次转换必定出现许愿的两个技能，出现后许愿值清零。",
            "For 200 Immortal Stones, wish for two skills. Each time two others come, your wish grows by 1; at 36 the next reroll brings the two, and it begins anew."});
        elements.Plain(Text{"当前许愿值{0}", "Your wish stands at {0} of 36"}(this->piece.notWishSkillTimes));
        elements.List([this] { return listName(); }, [this] { return pool(); }, std::identity(), [this](int skill) { return say(skill); }, [this](int skill) { choose(skill); });
        elements.Button({"确定许愿", "Wish for These"}, [this] { return wish(); });
    }

private:
    const EquipmentInfo piece;
    std::vector<i32> wishes;                            // in the order in which they were chosen

    bool isWished(int skill) const { return std::ranges::count(wishes, skill); }
    Text names() const { return SkillNames({wishes.size() > 0 ? wishes[0] : 0, wishes.size() > 1 ? wishes[1] : 0}); }
    Text listName() const {
        return Text{"技能列表，共{0}项，", "Skill list, {0} item{s}, "} +
               (wishes.empty() ? Text{"未选择许愿技能", "nothing wished for"} : Text{"已选择的许愿技能：{0}", "you wish for {0}"}(names())) +
               Text{"，点击选择许愿技能", ", click to wish"};
    }
    std::vector<int> pool() const {                     // what is wished for already comes first
        auto all = GetChangeSkillList(piece.slot());
        auto& now = piece.petWishSkill;
        std::ranges::stable_sort(all, {}, [&](int skill) { return skill == now[0] ? 0 : skill == now[1] ? 1 : 2; });
        return all;
    }
    Text say(int skill) const { return (isWished(skill) ? Text{"已许愿，", "wished for, "} : Text()) + Text{"{0}：{1}", "{0}: {1}"}(GetSkillName(skill), GetSkillDec(skill)); }
    void choose(int skill) {
        if (isWished(skill)) std::erase(wishes, skill);
        else if (wishes.size() == 2) return Msg({"最多选择两个技能进行许愿", "Two wishes at most"});
        else wishes.push_back(skill);
        PlayTextSound(say(skill));
    }
    Routine wish() {
        auto& now = piece.petWishSkill;
        if (wishes.empty() && !now[0] && !now[1]) {
            leave();
            co_return Msg({"未许愿", "No wish"});
        }
        if (wishes.size() != 2) co_await Refuse({"请选择两个技能进行许愿", "Choose two skills to wish for"});
        if (isWished(now[0]) && isWished(now[1])) {
            leave();
            co_return Msg({"许愿技能未变化", "The wish stays as it was"});
        }
        co_await UseItemPasswordSure(Text{"你确定要花费200仙石将{0}和{1}作为许愿技能吗？", "Wish for {0} and {1} for 200 Immortal Stones?"}(
            GetSkillName(wishes[0]), GetSkillName(wishes[1])));
        give({wishes[0], wishes[1]});
    }
};
}

Routine WishForSkills(Wearer wearer, EquipmentInfo piece) {
    Answer<std::array<i32, 2>> wished;
    screens().LoadScene<PetSkillListLayer>(piece, wished);
    auto [first, second] = co_await wished;
    co_await AskSmith<WishSkills>({wearer.who, piece.slot()}, {wearer.who, u8(piece.slot()), first, second},
        [paid = Paying(Currency::immortalStones, priceOfWish)](auto& piece, auto& now) { paid(), piece.petWishSkill = {now.skill1, now.skill2}; });
    Msg(Text{"许愿成功，当前许愿技能为：{0}", "You wish for {0}"}(SkillNames({first, second})));
}

// The practice world's half

namespace {
DrawSkills::Reply told(const EquipmentInfo& piece, u8 action, const std::array<i32, 2>& skills, const Smith::Stacks& left) {
    return {action, skills[0], skills[1], piece.petWishSkill[0], piece.petWishSkill[1], piece.singleSkillTimes, piece.notWishSkillTimes, LeftOf<u8>(left)};
}

std::array<i32, 2> chance(EquipmentInfo& piece) {
    auto& wish = piece.petWishSkill;
    bool wishes = wish[0] && wish[1];
    auto pool = GetChangeSkillList(piece.slot());
    std::array<i32, 2> skills = {pool[size_t(Any(int(pool.size())))]};
    if (wishes && piece.notWishSkillTimes >= sureOfWish) skills = wish;
    else if (piece.singleSkillTimes >= sureOfTwo || !Any(6)) {
        std::erase(pool, skills[0]);
        skills[1] = pool[size_t(Any(int(pool.size())))];
    }
    if (!skills[1]) return ++piece.singleSkillTimes, skills;
    piece.singleSkillTimes = 0;
    bool isWished = std::ranges::is_permutation(skills, wish);
    piece.notWishSkillTimes = isWished ? u8(0) : u8(piece.notWishSkillTimes + wishes);
    return skills;
}

DrawSkills::Reply draws(const DrawSkills::Request& asked, Role& role) {
    auto& who = CompanionOf(role, asked.who);
    Smith smith{role, WornPiece(GearOfCompanion(role, asked.who), asked.slot), who.level};
    auto& piece = smith.piece;
    if (asked.action == DrawSkills::replace) {
        if (!piece.petTempSkill[0]) throw Refusal{{"没有可以替换的技能", "There is no new skill"}};
        piece.petSkill = std::exchange(piece.petTempSkill, {});
        return told(piece, DrawSkills::replace, piece.petSkill, {});
    }
    auto left = smith.take({essence, piece.kind().changeThings, 0});
    bool isFirst = !piece.petSkill[0];
    auto& place = isFirst ? piece.petSkill : piece.petTempSkill;
    place = chance(piece);
    return told(piece, isFirst ? DrawSkills::gain : DrawSkills::draw, place, left);
}

WishSkills::Reply wishes(const WishSkills::Request& asked, Role& role) {
    auto& piece = WornPiece(GearOfCompanion(role, asked.who), asked.slot);
    auto pool = GetChangeSkillList(piece.slot());
    if (asked.skill1 == asked.skill2 || !std::ranges::count(pool, asked.skill1) || !std::ranges::count(pool, asked.skill2))
        throw Refusal{{"请选择两个技能进行许愿", "Choose two skills to wish for"}};
    Pay(role, Currency::immortalStones, priceOfWish);
    TellStones(role);
    piece.petWishSkill = {asked.skill1, asked.skill2};
    return {asked.skill1, asked.skill2};
}
}

void gearSkills(Feature& f) {
    f.practice<DrawSkills>(draws);
    f.practice<WishSkills>(wishes);
}
