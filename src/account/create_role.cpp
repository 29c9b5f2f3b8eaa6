// A new role: its school, its gender and its name. Then the opening story, and the world.
#include "account/entering.hpp"
#include "account/form.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "home/homestead.hpp"
#include "world/guide.hpp"

namespace {
const std::vector<Text> arts = {                        // what each school is good at
    {"飞剑和雷，专攻一个强敌", "swords and thunder, against one strong enemy"},
    {"治伤，下毒，一个人也走得远", "heals wounds, poisons enemies, and gets far alone"},
    {"治好大家，让敌人变慢、沉默", "heals everybody, slows and silences enemies"},
    {"出手最重，一打一片", "the hardest blows, at many at once"},
    {"保护同伴，封住敌人", "guards friends, and seals enemies"},
};
constexpr int schools = 5, longestName = 14;            // in letters: 7 Chinese characters
int width(const std::string& name) {
    return 2 * length(name) - int(std::ranges::count_if(name, [](unsigned char c) { return c < 128; }));
}

struct CreateRole {
    static constexpr int id = 1003;
    static constexpr bool isVital = true;
    struct Request { u8 school, gender; u32 user; std::string password, name; };         // gender: 0 a woman, 1 a man
    struct Reply {
        u32 role;
        std::string name;
        i32 homeCoins, immortalStones, homeLevel, homeExp, homeNextExp;
        u8 school;
        i32 kind;
        i16 level;
        i32 certificate, mails;
        u8 speed;
        i16 offers;
    };
};

class CreateRoleLayer : public FormLayer {
public:
    static constexpr bool isEntrance = true;
    CreateRoleLayer() {
        std::vector<Text> names;
        for (int id = 1; id <= schools; ++id) names.push_back(GetSchoolNameBySchoolId(id));
        Choice({"门派", "Faction"}, names, school, arts);
        Choice({"性别", "Gender"}, {{"男", "Male"}, {"女", "Female"}}, gender);
        auto& name = Field({"角色名", "Role Name"}, {.limit = Text::english ? longestName : longestName / 2});
        Send({"创建角色", "Create a Role"}, [this, &name] { return create(trimmed(name.text)); });
    }

private:
    int school = 0, gender = 0;

    Routine create(std::string name) {
        know(co_await net().ask<CreateRole>({u8(school + 1), u8(!gender), home().UserID, home().Password, name}));
        co_await open("StartAudio");                    // lost meanwhile, the connection takes this screen with it
        home<Guide>().process = GuideProcess::start;
        StepIntoWorld();
    }
};

// The practice world

CreateRole::Reply newRole(const CreateRole::Request& asked, Visit& visit) {
    auto& roles = practice().roles;
    if (!visit.account->id) throw Refusal{{"请先登录", "Log in first"}};
    if (asked.school < 1 || asked.school > schools) throw Refusal{{"没有这个门派", "There is no such faction"}};
    NeedFreeName(asked.name);
    u32 id = std::max({70'000u, practice().lastGone, roles.rbegin()->first}) + 1;          // guests are always there, below
    Role& role = roles[id] = {.id = id, .name = asked.name, .account = visit.account->id};
    role.kind = asked.school * 2 - (asked.gender ? 1 : 0);
    visit.enter(role);
    return {
        id, role.name, Balance(Currency::coins, role), Balance(Currency::immortalStones, role), 1, 0, role.get<Homestead>().NextExp(), asked.school, role.kind, i16(role.level), 1, 0, 0, GlobalHome::lifeSouls};
}
}

void NeedFreeName(const std::string& name) {
    bool marks = std::ranges::any_of(name, [](unsigned char c) { return c < 128 && !std::isalnum(c); });
    if (name.empty() || width(name) > longestName || marks)
        throw Refusal{{"角色名只能用文字和数字，最多7个字", "A role name has up to 14 letters and digits"}};
    if (std::ranges::any_of(practice().roles, [&](auto& each) { return each.second.name == name; }))
        throw Refusal{{"这个角色名已被使用，请换一个", "This name is taken, choose another one"}};
}

void roleCreation(Feature& f) {
    f.screen<CreateRoleLayer>("CreateRole");
    f.practice<CreateRole>(newRole);
}
