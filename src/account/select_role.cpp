// The roles of the account: one enters the game with them, marks them for deletion, or gives them to another account.
#include "account/entering.hpp"
#include "account/form.hpp"
#include "common/gate.hpp"
#include "common/moving.hpp"
#include "common/people.hpp"
#include "core/audio.hpp"
#include "core/date.hpp"
#include "core/music.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "service/setting.hpp"

namespace {
struct OwnRole {                                        // what one has to prove before a role is given up
    u32 user;
    std::string password;
    u32 role;
    std::string bankPassword;
};
struct SetRolePreDelete {
    static constexpr int id = 1027;
    using Request = OwnRole;
    struct Reply { u32 role; i32 confirmDelSecs; };
};
struct ConfirmRolePreDelete {
    static constexpr int id = 1028;
    using Request = OwnRole;
    struct Reply { u32 role; };
};
struct CancelRolePreDelete {
    static constexpr int id = 1029;
    using Request = OwnRole;
    struct Reply { u32 role; };
};
struct RoleChangeAccount {
    static constexpr int id = 1039;
    struct Request { OwnRole role; u32 user; std::string name; };              // to the account that has a role of this name
    struct Reply { i32 role; };
};
struct RoleResolveJam {
    static constexpr int id = 1041;
    struct Request { u32 user, role; };
    struct Reply {};
};


class SelectRoleLayer : public GameBase {
public:
    explicit SelectRoleLayer(const Rows<LogIn::Role>& told) {
        newPlayer();
        standsAlone = true;
        for (auto& role : told) {
            auto& mine = roles[role.id];
            static_cast<LogIn::Role&>(mine) = role;
            if (role.deletable >= 0) mine.marked = RightNow() + std::chrono::seconds(role.deletable);
        }
        std::vector<u32> order;
        for (auto& [id, role] : roles) order.push_back(id);
        std::ranges::stable_sort(order, std::greater(), [this](u32 id) { return roles[id].lastLogin; });
        for (u32 id : order) group(id);
        create = int(elements.children.size());
        elements.Button({"创建角色", "Create a Role"}, [] { open("CreateRole"); });
        elements.Button({"返回登录", "Return to login"}, OnQuitAction);
        elements.back = OnQuitAction;
    }
    void Init() override {
        PlayBgMusic("login");
        PlayAudio(finishSound);
        focus.JumpToLayer(elements, roles.empty() ? create : 0);
    }
    void remove(u32 id) {
        roles[id].isGone = true;
        focus.JumpToLayer(elements);
    }

private:
    struct Mine : LogIn::Role {
        std::optional<std::chrono::sys_seconds> marked;             // marked for deletion, which can be confirmed from then on
        bool isGone = false;
        i64 left() const { return (*marked - RightNow()).count(); }
    };
    std::map<u32, Mine> roles;
    int create = 0;

    Text about(u32 id) {
        auto& role = roles[id];
        Text words = Text{"{0}，{1}级，{2}，{3}", "{0}, level {1}, {2}, {3}"}(
            role.name, role.level, GetSchoolNameByModelId(role.kind), GetGender(role.kind));
        if (!role.marked) return words;
        return words + (role.left() > 0 ? Text{"，{0}后可以删除", ", can be deleted in {0}"}(waiting(role))
                                        : Text{"，可以确认删除", ", deletion can be confirmed"});
    }
    static Text waiting(const Mine& role) { return GetTimeDes(unsigned(role.left() + 59) / 60 * 60); }

    void group(u32 id) {
        auto is = [this, id](bool marked, bool ripe = false) {
            return [this, id, marked, ripe] {
                auto& role = roles[id];
                return bool(role.marked) == marked && (!ripe || role.left() <= 0);
            };
        };
        auto& role = elements.Plain([this, id] { return about(id); }).When([this, id] { return !roles[id].isGone; });
        role.Button({"进入游戏", "Enter game"}, [id] { LoginDriftmoorRole(id); });
        role.Button({"删除角色", "Delete role"}, [this, id] { run(mark(id)); }).When(is(false));
        role.Button({"取消删除", "Cancel deletion"}, [this, id] { run(unmark(id)); }).When(is(true));
        role.Button({"确认删除", "Confirm deletion"}, [this, id] { run(erase(id)); }).When(is(true, true));
        role.Button({"转移角色", "Transfer role"}, [id] { open("TransferRole", int(id)); });
        role.Button({"解除卡死", "Free stuck role"}, [this, id] { run(free(id)); });
    }

    RoutineFor<OwnRole> prove(u32 id, Text question) {
        std::string bankPassword = co_await UseItemPasswordSure(question(roles[id].name));
        co_return OwnRole{home().UserID, home().Password, id, bankPassword};
    }
    Routine mark(u32 id) {
        auto r = co_await net().ask<SetRolePreDelete>(co_await prove(id, {"确定删除角色{0}吗？", "Delete the role {0}?"}));
        roles[id].marked = RightNow() + std::chrono::seconds(r.confirmDelSecs);
        Msg(roles[id].left() > 0 ? Text{"{0}后可以确认删除", "Deletion can be confirmed in {0}"}(waiting(roles[id]))
                                 : Text{"可以确认删除", "Deletion can be confirmed"});
    }
    Routine unmark(u32 id) {
        co_await net().ask<CancelRolePreDelete>(co_await prove(id, {"不删除角色{0}了吗？", "Keep the role {0}?"}));
        roles[id].marked.reset();
        Msg({"已取消删除", "Deletion canceled"});
    }
    Routine erase(u32 id) {
        co_await net().ask<ConfirmRolePreDelete>(
            co_await prove(id, {"角色{0}删除后无法找回，确定删除吗？", "Once deleted, the role {0} can't be brought back. Delete it?"}));
        remove(id);
        Msg({"角色已删除", "Role deleted"});
    }
    Routine free(u32 id) {
        co_await net().ask<RoleResolveJam>({home().UserID, id});
        Msg({"已解除卡死，请重新进入游戏", "The role is free, enter the game again"});
    }
};
class TransferRoleLayer : public FormLayer {
public:
    explicit TransferRoleLayer(int role) {
        auto& user = Field({"目标账号ID", "Target account ID"}, {.digits = true});
        auto& name = Field({"目标账号的角色名", "Name of a role on that account"});
        Send(submitName, [this, role, &user, &name] {
            return transfer(u32(role), wholeNumber<u32>(user.text).value_or(0), trimmed(name.text));
        });
    }

private:
    Routine transfer(u32 role, u32 user, std::string name) {
        std::string bankPassword = co_await UseItemPasswordSure(Text{"转移后这个账号不能再使用该角色，确定转移给账号{0}吗？",
            "After this the role no longer belongs to your account. Transfer it to account {0}?"}(user));
        co_await net().ask<RoleChangeAccount>({{home().UserID, home().Password, role, bankPassword}, user, name});
        close();
        if (auto* roles = screens().GetSceneLayerController<SelectRoleLayer>()) roles->remove(role);
        Msg({"角色已转移", "Role transferred"});
    }
};

// The practice world

Role& proved(const OwnRole& asked, Visit& visit) {
    if (asked.password != visit.account->password.text || asked.bankPassword != visit.account->bankPassword.text)
        throw Refusal{{"密码错误", "Wrong password"}};
    return practice().owned(asked.role, visit);
}
constexpr int daysToThinkAgain = 3;
}

void SelectRole(const Rows<LogIn::Role>& roles, const Text& outcome) {
    screens().add(std::make_unique<SelectRoleLayer>(roles), "SelectRole");
    if (!outcome.empty()) HearFirst(outcome);
    if (roles.empty()) PlayQueueTextSound({"还没有角色，请创建角色", "You have no role yet, create one"});
}

void roleSelection(Feature& f) {
    f.screen<TransferRoleLayer>("TransferRole");
    f.practice<SetRolePreDelete>([](auto& asked, Visit& visit) {
        auto& role = proved(asked, visit);
        role.deletable = RightNow() + std::chrono::days(daysToThinkAgain);
        return SetRolePreDelete::Reply{role.id, daysToThinkAgain * 86400};
    });
    f.practice<CancelRolePreDelete>([](auto& asked, Visit& visit) {
        auto& role = proved(asked, visit);
        role.deletable.reset();
        return CancelRolePreDelete::Reply{role.id};
    });
    f.practice<ConfirmRolePreDelete>([](auto& asked, Visit& visit) {
        auto& role = proved(asked, visit);
        if (!role.deletable || *role.deletable > RightNow()) throw Refusal{{"还不能删除这个角色", "This role can't be deleted yet"}};
        if (role.visit) role.visit->leave();
        practice().lastGone = std::max(practice().lastGone, role.id);
        practice().roles.erase(asked.role);
        return ConfirmRolePreDelete::Reply{asked.role};
    });
    f.practice<RoleChangeAccount>([](auto& asked, Visit& visit) {
        auto& role = proved(asked.role, visit);
        auto known = std::ranges::any_of(
            practice().roles, [&](auto& each) { return each.second.account == asked.user && each.second.name == asked.name; });
        if (!known || !asked.user) throw Refusal{{"目标账号没有这个名字的角色", "That account has no role of this name"}};
        role.account = asked.user;
        return RoleChangeAccount::Reply{i32(role.id)};
    });
    f.practice<RoleResolveJam>([](auto& asked, Visit& visit) {
        auto& role = practice().owned(asked.role, visit);
        MoveTo(role, MapId::town, altar, Moves::isSent);
    });
}
