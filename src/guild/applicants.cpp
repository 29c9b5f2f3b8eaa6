// Who wants to join the gang.
#include "common/gate.hpp"
#include "common/people.hpp"
#include "common/unasked.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "guild/members.hpp"
#include "guild/messages.hpp"
#include "player.hpp"

#include <algorithm>
#include <set>

namespace {
struct Applying {
    std::vector<Applicant> all = {};                    // as the player has asked last
    std::set<std::string> decided = {};                 // of whom nobody needs to hear any more
};
auto& applicants() { return home<Applying>().all; }

Text say(const Applicant& one) {
    return Text{"{0}，等级{1}，门派{2}，性别{3}，竞技场杯数{4}，申请时间{5}，点击操作", "{0}, level {1}, {2}, {3}, {4} arena cup{s}, applied {5}, click to answer"}(
        one.name, one.level, GetSchoolNameBySchoolId((one.kind + 1) / 2), one.isMan ? Text{"男", "male"} : Text{"女", "female"}, one.cups, SaidTime(one.since));
}

Routine decide(Applicant one, bool agrees) {
    co_await UseItemPasswordSure();
    co_await net().ask<DecideOnApplicant>({i32(one.id), agrees});
}

void decided(const DecideOnApplicant::Reply& on) {
    auto one = std::ranges::find(applicants(), u32(on.role), &Applicant::id);
    if (one == applicants().end()) return;
    if (on.agrees == 1) net().ask<GangMembers>({{on.role}}, Wait::quiet);
    Msg((on.agrees == 1 ? Text{"招收成功，{0}成为本帮新成员。", "{0} has joined the gang"} : Text{"已拒绝{0}的入帮申请", "{0} is turned away"})(one->name));
    home<Applying>().decided.insert(one->name);
    applicants().erase(one);
}

Routine clear(std::function<void()> isEmpty) {
    co_await UseItemPasswordSure({"是否清空申请列表？", "Clear the application list?"});
    co_await net().ask<ClearApplications>();
    for (auto& one : applicants()) home<Applying>().decided.insert(one.name);
    applicants().clear();
    isEmpty();
}
}

void AddApplications(ScreenElement& elements, std::function<void(ScreenElement&)> show) {
    auto& group = elements.Plain({"入帮申请按钮", "Applications"}).When([] { return May(Right::accept); })
                      .Detail({"处理申请加入帮派的玩家", "Who would like to join"}).Before(Fetch<Applicants>);
    auto one = group.List({"入帮申请", "Application List"}, []() -> auto& { return applicants(); }, &Applicant::id, say);
    one.Button({"接受", "Accept"}, [](Applicant one) { return decide(one, true); });
    one.Button({"拒绝", "Refuse"}, [](Applicant one) { return decide(one, false); });
    one.Button({"查看信息", "View Info"}, [](auto& one) { open("ReqRoleInfo", one.id); });
    group.Button({"一键清空", "Clear All"}, [&group, show] { return clear([&group, show] { show(group); }); }).Detail({"清空帮派申请名单列表", "Turns all of them away"});
}

void gangApplicants(Feature& f) {
    f.on<Applicants>([](auto& told) { applicants().assign(told.applicants.begin(), told.applicants.end()); });
    f.on<DecideOnApplicant>([](auto& on) { decided(on); });
    f.on<SomebodyApplies>([](auto& told) {
        home<Applying>().decided.erase(told.name);
        Mention(Text{"{0}申请加入帮派", "{0} would like to join the gang"}(told.name), {}, [name = told.name] { return !home<Applying>().decided.contains(name); });
        if (May(Right::accept) && screens().find("GangKq")) net().ask<Applicants>({}, Wait::quiet);
    });
}
