// What can be done with a member of the gang, and with oneself.
#include "common/gate.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "guild/buildings.hpp"
#include "guild/clan.hpp"
#include "guild/members.hpp"
#include "guild/messages.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"

#include <algorithm>

namespace {
OwnGang& gang() { return home<OwnGang>(); }

// Resource packs

Routine share(GangMember with) {
    int left = (co_await net().ask<PacksLeft>()).left;
    if (left < 1) co_await Refuse({"资源包没有剩余了", "No resource packs left"});
    co_await CreateMakeSure(Text{"当前剩余{0}个资源包，你确定要分配1个资源包给{1}吗?", "Give a resource pack to {1}? {0} left"}(left, with.name));
    co_await net().ask<GivePack>({u32(with.id)});
    Msg({"分配成功", "Given out"});
}

Routine shareWithAll(GangMember) {
    int left = (co_await net().ask<PacksLeft>()).left;
    if (left < 1) co_await Refuse({"资源包没有剩余了", "No resource packs left"});
    co_await CreateMakeSure(Text{"当前剩余{0}个资源包，一键分配会按照成员贡献由高到低自动分配资源包，确定要一键分配吗？",
        "Give out all {0} resource pack{s}, first to those who contribute most?"}(left));
    Text names;
    for (auto& [role] : (co_await net().ask<GivePacks>()).members)
        if (auto* member = gang().Find(i32(role))) names += (names.empty() ? Text() : Text{"，", ", "}) + Text(member->name);
    Msg(names.empty() ? Text{"一键分配失败", "They couldn't be given out"} : names + Text{"获得了资源包", " received resource packs"});
}

// Posts

struct Post { Job job; int all; };
std::vector<Post> posts() {
    auto& now = buildingLevels[gang().level];
    return {{Job::vice, 1}, {Job::elder, now.elders}, {Job::elite, now.elites}, {Job::beauty, 1}, {Job::member, 0}};
}
Text say(const Post& post) {
    if (post.job == Job::member) return JobToString(post.job);
    int held = int(std::ranges::count(gang().members, post.job, &GangMember::job));
    return JobToString(post.job) + Text{"({0}，空缺{1})", ", {0} taken, {1} free"}(held, post.all - held);
}

Routine appoint(GangMember one) {
    auto all = posts();
    std::vector<Option> options;
    for (auto& post : all) options.push_back({say(post)});
    int chosen = co_await CreateDialog({Text{"你要任免{0}为何种职务？", "Which post shall {0} have?"}(one.name), options});
    Job job = all[size_t(chosen)].job;
    co_await UseItemPasswordSure(Text{"是否确定任免{0}为{1}？", "Appoint {0} as {1}?"}(one.name, JobToString(job)));
    co_await net().ask<Appoint>({one.id, job});
}

void set(i32 role, Job job) {
    if (role == i32(home().RoleId)) gang().job = job;
    if (auto* member = gang().Find(role)) member->job = job;
}

void appointed(const Appoint::Reply& now) {
    set(now.role, now.job);
    auto* one = gang().Find(now.role);
    if (!one) return;
    if (now.role == i32(home().RoleId)) return Msg(Text{"你现在是帮派的{0}", "Your post in the gang is {0} now"}(JobToString(now.job)));
    Msg(now.job == Job::member ? Text{"解除成功，{0}职务变更为帮众。", "{0} has no post any more"}(one->name)
                               : Text{"任免成功，{0}职务变更为{1}", "{0} is {1} now"}(one->name, JobToString(now.job)));
}

Routine transfer(GangMember to) {
    std::string password = co_await UseItemPasswordSure(Text{"每周只能禅让1次帮主，确认禅让帮主职务给副帮主{0}吗？",
        "Hand the gang over to your deputy {0}? That can be done once a week"}(to.name));
    co_await net().ask<TransferGang>({password});
}
void transferred(const TransferGang::Reply& now) {
    set(now.before, Job::member);
    set(now.master, Job::master);
    Msg(Text{"禅让成功，{0}成为新帮主", "{0} leads the gang now"}(gang().Master()));
}

Routine resign(GangMember) {
    std::string password = co_await UseItemPasswordSure({"确认辞去职务变为帮众吗？", "Give up your post?"});
    co_await net().ask<ResignPost>({password});
}
void resigned(const ResignPost::Reply& now) {
    set(i32(home().RoleId), now.now);
    Msg({"你已成为普通帮众", "You have no post any more"});
}

// Farewells

Routine dismiss(GangMember one) {
    co_await UseItemPasswordSure(Text{"是否确定请离帮派成员{0}？", "Send {0} away from the gang?"}(one.name));
    co_await net().ask<Dismiss>({one.id});
}
void dismissed(const Dismiss::Reply& gone) {
    auto* one = gang().Find(gone.role);
    if (!one) return;
    Msg(Text{"{0}已被请离帮派", "{0} was sent away"}(one->name));
    std::erase_if(gang().members, [&](auto& each) { return each.id == gone.role; });
}

Routine leave(GangMember) {
    std::string password = co_await UseItemPasswordSure({"确认脱离帮派吗？", "Leave the gang?"});
    co_await net().ask<QuitGang>({password});
}

// The four that gangs fight for

Routine sendToTerritory(GangMember one) {
    const std::vector<Option> options{{{"落雪冰原", "Snowfield"}}, {{"惊鸿岭", "Jinghong Ridge"}}, {{"烈焰谷", "Flame Valley"}}, {{"望月岛", "Moon Island"}}};
    constexpr int first = 21;
    int chosen = co_await CreateDialog({Text{"你要安排{0}为争夺哪个领地的队长？", "Which territory shall {0} fight for?"}(one.name), options});
    co_await net().ask<SendToTerritory>({u32(one.id), u8(first + chosen)});
    Msg({"安排成功", "Arranged"});
}

struct Offered { Text words; GangDeed deed; Routine (*act)(GangMember); };
const Offered offered[] = {
    {{"分配资源", "Give a resource pack"}, GangDeed::share, share},
    {{"一键分配", "Give out all packs"}, GangDeed::shareWithAll, shareWithAll},
    {{"领地争夺战派遣", "Captains for the territories"}, GangDeed::territory, sendToTerritory},
    {{"职务任免", "Give a post"}, GangDeed::appoint, appoint},
    {{"禅让帮主", "Hand over the gang"}, GangDeed::transfer, transfer},
    {{"请离帮派", "Send away"}, GangDeed::dismiss, dismiss},
    {{"辞去职务", "Resign"}, GangDeed::resign, resign},
    {{"脱离帮派", "Leave Gang"}, GangDeed::leave, leave},
};
}

void AddDeeds(const RowElement<GangMember>& member) {
    auto may = [](GangDeed deed) { return [=](const GangMember& one) { return May(gang().job, deed, one.job, one.id == i32(home().RoleId)); }; };
    member.Button({"查看信息", "View Info"}, [](auto& one) { open("ReqRoleInfo", one.id); }).When(may(GangDeed::view));
    for (auto& [words, deed, act] : offered) member.Button(words, act).When(may(deed));
}

void gangPosts(Feature& f) {
    f.on<Appoint>([](auto& now) { appointed(now); });
    f.on<TransferGang>([](auto& now) { transferred(now); });
    f.on<ResignPost>([](auto& now) { resigned(now); });
    f.on<Dismiss>([](auto& gone) { dismissed(gone); });
    f.on<QuitGang>([](auto&) {
        LoseGang();
        Msg({"你退出了帮派", "You quit the gang"});
    });
}
