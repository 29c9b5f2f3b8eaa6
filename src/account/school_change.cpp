// A role leaves its school for another one. The server offers it, where somebody in the world does.
#include "common/gate.hpp"
#include "common/messages.hpp"
#include "common/role_level.hpp"
#include "common/unasked.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "ui/dialogs.hpp"

namespace {
struct Offered { std::weak_ptr<void> question; };

Routine decide(ChangeSchool::Reply offer) {
    auto asks = AskAlone(home<Offered>().question);
    if (!asks) co_return;
    Text question = Text{"更换为{0}需要{1}仙石，确定更换门派吗？", "Changing to {0} costs {1} immortal stones. Change your faction?"}(
        GetSchoolNameBySchoolId(offer.school), offer.cost);
    const std::vector<Option> options{{{"查看门派招式", "View faction skills"}}, {{"确定", "Confirm"}}, {{"取消", "Cancel"}, true}};
    co_await TurnToAsk();
    while (co_await CreateDialog({question, options}) == 0) co_await open("SkillList", offer.school);
    co_await UseItemPasswordSure();
    co_await net().ask<ChangeSchool>({offer.school});
}

void OnZhuanZhi(const ChangeSchool::Reply& told) {
    if (told.immortalStones == -1) return runForRole(decide(told));
    home<Purse>().Xianshi = told.immortalStones;
    if (GetSchool(home().myRole) == told.school) return;
    home().myRole = told.school * 2 - home().myRole % 2;        // the same gender
    Text words = Text{"你已加入{0}", "You have joined {0}"}(GetSchoolNameBySchoolId(told.school));
    AddSystemChat(words);
    Msg(words);
}
}

void schoolChange(Feature& f) {
    f.on<ChangeSchool>(OnZhuanZhi);
    f.practice<ChangeSchool>([](auto& asked, Role& role) {
        if (asked.school < 1 || asked.school > 5) throw Refusal{{"没有这个门派", "There is no such faction"}};
        if (asked.school == GetSchool(role.kind)) throw Refusal{Text{"你已经是{0}弟子了", "You already belong to {0}"}(GetSchoolNameBySchoolId(asked.school))};
        i32 left = Pay(role, Currency::immortalStones, ChangeSchool::price);
        role.kind = asked.school * 2 - role.kind % 2;
        TellRoleInfo(role);
        return ChangeSchool::Reply{ChangeSchool::price, left, asked.school};
    });
}
