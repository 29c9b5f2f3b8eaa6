// What others ask the player about marriage, apprenticeship and sworn friendship, and what comes of it.
#include "social/vows.hpp"

#include "common/gate.hpp"
#include "common/people.hpp"
#include "common/unasked.hpp"
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/bonds.hpp"
#include "ui/input_sure.hpp"

namespace {
constexpr int untilNo = 30;                             // seconds

PlayersQuestion toConfirm(const Text& question) { return {question, 0, {"确定", "Confirm"}, {"取消", "Cancel"}}; }
void askForTitle() { net().ask<BondTitles>({}, Wait::quiet); }          // the server doesn't tell what the sworn friends are called now

// Somebody's question, answered with a message of its own.
template <class Asked, class Answer> void asked(Feature& f, const Text& words) {
    f.on<Asked>([words](auto& asked) {
        if (asked.player) AskedBy(asked.player, toConfirm(words(Tamed(asked.name))), [id = asked.player](bool agrees) { net().ask<Answer>({id, agrees}, [](auto&) {}); });
    });
}

void OnWantTeacherBreak(const WantTeacherBreak::Reply& asked) {
    static const Text luxurious{"{0}希望出师，有豪华出师礼包，是否接受？", "{0} would like to graduate, with a splendid parting gift. Do you agree?"};
    static const Text plain{"{0}希望出师，无豪华出师礼包，是否接受？", "{0} would like to graduate, without the splendid parting gift. Do you agree?"};
    static const Text parts{"{0}希望与您解除师徒关系，是否接受？", "{0} would like to end the apprenticeship. Do you agree?"};
    auto& words = !asked.graduates ? parts : asked.hasLuxury ? luxurious : plain;
    AskedBy(asked.player, toConfirm(words(Tamed(asked.name))), [id = asked.player](bool agrees) { net().ask<ResponseBreak>({id, agrees}, [](auto&) {}); });
}

Routine OnSetJieyiTitle(JieyiTitle kind) {
    co_await AfterTyping();
    std::string title = co_await CreateInputSure({.tip = {"请设置结义称号，最多4个汉字：", "What shall your circle be called? Up to 4 characters:"},
        .name = {"结义称号", "Sworn title"}, .entry = {.limit = 4}, .empty = {"请输入称号", "Enter a title"}});
    if (kind == JieyiTitle::changed)
        co_await UseItemPasswordSure(Text{"修改结义称号需要花费100仙石，确定修改为{0}吗？", "Change the sworn title to {0} for 100 Immortal Stones?"}(title));
    auto paid = Paying(Currency::immortalStones, kind == JieyiTitle::changed ? newTitleCost : 0);
    net().tell<SetJieyiTitle>({kind, title});           // what comes back would be a new question
    net().ask<BondTitles>({}, [paid, before = home<Bonds>().JieyiTitle](auto&) {
        if (home<Bonds>().JieyiTitle != before) paid();
    }, Wait::quiet);
}

void OnJieyiApply(const JieyiApply::Reply& asked) {
    static const Text questions[] = {
        {"{0}请求队伍结义，结义成员有{1}，结义称号为{2}，是否同意？", "{0} asks the team to become sworn friends: {1}, with the sworn title {2}. Do you agree?"},
        {"{0}请求将{1}加入{2}的结义队伍，是否同意？", "{0} asks to add {1} to the sworn friends of {2}. Do you agree?"},
        {"{0}请求将{2}移出结义队伍，是否同意？", "{0} asks to remove {2} from the sworn friends. Do you agree?"},
    };
    if (!asked.player || asked.kind >= std::size(questions)) return;
    AskedBy(asked.player, {questions[asked.kind](Tamed(asked.name), Tamed(asked.newName), Tamed(asked.oldName)), untilNo}, [id = asked.player](bool agrees) {
        net().tell<ReplyJieyi>({id, agrees});
        if (agrees) askForTitle();
    });
}

void OnLiHua(const LiHua::Reply& told) {
    if (told.map == home().CurMapId) PlayAudio("Sound/Wish/firework", {.at = Place{float(told.x / 10000), float(told.z / 10000)}});
}
}

void vows(Feature& f) {
    asked<WantMarry, ResponseMarry>(f, {"{0}向您求婚，是否接受？", "{0} proposes to you. Do you accept?"});
    asked<WantDivorce, ResponseDivorce>(f, {"{0}请求离婚，是否同意？", "{0} asks for a divorce. Do you agree?"});
    asked<WantTeacher, ResponseTeacher>(f, {"{0}希望拜您为师，是否接受？", "{0} would like to learn from you. Do you accept?"});
    f.on<WantTeacherBreak>(OnWantTeacherBreak);
    f.on<ResponseTeacher>([](auto& told) {
        if (!told.agrees) return;
        home<Bonds>().TeacherPupilTitle = ParseServerString(told.title).str();
        Msg(Text{"{0}已收{1}为徒", "{0} has taken {1} as an apprentice"}(Tamed(told.teacherName), Tamed(told.pupilName)));
    });
    f.on<ResponseBreak>([](auto& told) {
        if (!told.teacher) return;
        home<Bonds>().TeacherPupilTitle = ParseServerString(told.title).str();
        Msg(told.graduated ? Text{"{0}已出师", "{0} has graduated"}(Tamed(told.pupilName))
                           : Text{"{0}和{1}已解除师徒关系", "{0} and {1} are no longer master and apprentice"}(Tamed(told.teacherName), Tamed(told.pupilName)));
    });
    f.on<AskJieyiTitle>([](auto& asked, const ReplyFrame& frame) {
        if (!frame.body.empty() && asked.kind <= JieyiTitle::changed) afterBattle([kind = asked.kind] { game().routines.start(OnSetJieyiTitle(kind)); });
    });
    f.on<JieyiApply>(OnJieyiApply);
    f.on<DengjiApply>([](auto& asked) {
        if (asked.player) AskedBy(asked.player, {{"队长请求开服登记，是否同意？", "The captain signs the team up for the other servers. Do you agree?"}, untilNo}, [id = asked.player](bool agrees) { net().tell<ReplyDengji>({id, agrees}); });
    });
    f.on<LiHua>(OnLiHua);
    f.on<SharedHome>([](auto& told) { home().ShareHome = told.home; });
}
