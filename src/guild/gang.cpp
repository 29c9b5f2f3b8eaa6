// The player's own gang: what one is in it and may do, and how one is admitted, leaves or is sent away.
#include "guild/gang.hpp"

#include "common/travel.hpp"
#include "core/conductor.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "guild/messages.hpp"
#include "player.hpp"
#include "world/team.hpp"

#include <algorithm>

namespace {
void know(const GangInfo::Reply& told) {
    auto& gang = home<OwnGang>();
    if (told.name.empty() && !gang.id.empty()) return LoseGang(), Msg({"你的帮派已经不在了", "Your gang is no more"});
    if (told.gang != gang.id) gang = {};
    home().GangName = told.name;
    gang.id = told.gang, gang.level = told.level, gang.funds = told.funds, gang.unpaid = told.unpaid, gang.mails = told.mails;
    gang.notice = told.notice.empty() ? Text{"无", "None"}.str() : told.notice;
}

void know(const GangMembers::Reply& told) {
    auto& gang = home<OwnGang>();
    for (auto& member : told.members) {
        if (member.id == i32(home().RoleId)) gang.job = member.job, home<Purse>().BangGong = member.contribution;
        if (auto* known = gang.Find(member.id)) *known = member;
        else gang.members.push_back(member);
    }
}

void change(const MembershipChange::Reply& told) {
    if (told.change == MembershipChange::admitted) {
        Msg({"帮主已同意您加入帮派", "The gang takes you in"}, {.isGain = true});
        AskAboutGang();
    }
    if (told.change == MembershipChange::sentAway)
        afterBattle([] {
            LoseGang();
            Msg({"您已被请离帮派", "You are no longer in the gang"}, {.isGain = true});
        });
}
}

Text JobToString(Job job) { return job <= Job::beauty ? phrases[1370 + int(job)].text : Text(); }
int RankOf(Job job) { return job == Job::member ? 10 : int(job); }

GangMember* OwnGang::Find(i32 role) {
    auto found = std::ranges::find(members, role, &GangMember::id);
    return found == members.end() ? nullptr : &*found;
}
std::string OwnGang::Master() const {
    auto found = std::ranges::find(members, Job::master, &GangMember::job);
    return found == members.end() ? "" : found->name;
}

void LoseGang() {
    Late anyway(false);                                 // who is in its rooms or on its land can't stay
    home<OwnGang>() = {};
    home().GangName.clear();
    home<Purse>().BangGong = 0;
    for (auto* name : {"GangKq", "GangNews", "GiftCode", "MirrorFate"})
        if (auto* screen = screens().find(name)) screen->leave();
    if (int map = home().CurMapId; map == MapId::guildLand || map == MapId::resourceArea) EnterTown(altar);
    AskAboutGang();                                     // an older answer may still be on its way
}

void AskAboutGang() {
    net().ask<GangInfo>({}, [](auto& gang) {
        if (gang.name.empty()) return;
        net().ask<GangMembers>({{i32(home().RoleId)}}, Wait::untilThere);
    }, Wait::untilThere);
}

bool GoToGangLand(Place at) {
    if (isLed()) return false;
    int map = home().CurMapId;
    if (map != MapId::guildLand && map > MapId::lastAroundTheTown && map != MapId::aHome) return Msg({"当前场景不能进入帮派地图", "You can't go to the gang's land from here"}), false;
    EnterFactionLand(at);
    return true;
}

bool May(Job me, Right right) {
    using enum Right;
    constexpr u8 all = 15, rights[] = {all, all, all - u8(giveCodes), u8(ban) | u8(accept), u8(accept), 0, u8(ban)};
    return size_t(me) < std::size(rights) && rights[size_t(me)] & u8(right);
}
bool May(Right right) { return May(home<OwnGang>().job, right); }

bool May(Job me, GangDeed deed, Job them, bool isSelf) {
    using enum Job;
    bool holdsPost = me == vice || me == elder || me == elite || me == beauty;
    switch (deed) {
    case GangDeed::view: return !isSelf;
    case GangDeed::share:
    case GangDeed::shareWithAll:
    case GangDeed::territory: return me == master;
    case GangDeed::appoint: return me == master && !isSelf;
    case GangDeed::transfer: return me == master && !isSelf && them == vice;
    case GangDeed::dismiss: return !isSelf && ((me == master && them != vice) || (me == vice && them >= elder) || (me == elder && them >= elite));
    case GangDeed::resign: return isSelf && holdsPost;
    case GangDeed::leave: return isSelf && me != master && me != none && !holdsPost;
    }
    return false;
}

void ownGang(Feature& f) {
    f.atEntry(AskAboutGang);
    for (auto* shop : {"ShopKq3", "ShopKq4"})           // where one pays with one's contribution: it comes with the goods
        f.beforeScreen(shop, []() -> Routine { co_return void(net().ask<GangMembers>({{i32(home().RoleId)}}, Wait::quiet)); });
    f.on<GangInfo>([](auto& told) { know(told); });
    f.on<GangMembers>([](auto& told) { know(told); });
    f.on<MembershipChange>([](auto& told) { change(told); });
}
