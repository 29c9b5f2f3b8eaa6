// The role: who it is, and what each of its figures is good for.
#include "common/figures.hpp"
#include "common/gate.hpp"
#include "common/people.hpp"
#include "common/role_level.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/abilities.hpp"
#include "growth/souls.hpp"
#include "growth/titles.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "ui/input_sure.hpp"

namespace {
const Attributes& mine() { return home<Attributes>(); }
bool hasRisen() { return home<Souls>().UpLv; }
Text realm() { return RealmName(home<Souls>().UpLv); }

int DaysOpen() { return int(std::chrono::floor<std::chrono::days>(platform().now() - home().ServerOpenDateTime).count()) + 1; }          // the first one is 1
int OpenLevel() { return std::min(GetMaxPlayerLv(GetNowLimitDay(DaysOpen())) + 1, GetMaxLv()); }       // the highest that the server has opened

// Who it is

Text who() {
    Text more = hasRisen() ? Text{"，境界：{0}，罪恶：{1}", ", realm {0}, evil {1}"}(realm(), mine().EvilValue) : Text();
    return Text{"{0}，{1}，{2}，{3}级{4}，ID{5}", "{0}, {1}, {2}, level {3}{4}, ID {5}"}(
        home().RoleName, GetSchoolNameByModelId(home().myRole), GetGender(home().myRole), home().RoleLv, more, home().RoleId);
}

Text ServerTimeDayInfo() {
    int open = OpenLevel();
    Text more{",当前开放等级为满级", ", which is the highest there is"};
    if (open < GetMaxLv()) {
        auto next = home().ServerOpenDateTime + std::chrono::days(GetNextLimitDay(DaysOpen()) - 1);
        more = Text{"，下次等级开放是在{0}", ", the next levels open on {0}"}(SaidDay(next));
    }
    return Text{"等级{0},当前服务器开放等级是{1}级{2}", "Level {0}, the server has opened level {1}{2}"}(home().RoleLv, open, more);
}

Routine OnRenameBtnClick() {
    std::string name = co_await CreateInputSure({{"本次改名需要花费4个改名卡，请输入新的名称，新名称最多7个汉字：", "Renaming takes 4 Rename Cards. Enter the new name, up to 14 letters:"},
        {"角色名", "Role Name"}, {.limit = Text::english ? 14 : 7}});
    co_await UseItemPasswordSure(Text{"本次改名需要花费4个改名卡，确定改名为<color=yellow>{0}</color>吗？", "Call yourself <color=yellow>{0}</color> for 4 Rename Cards?"}(trimmed(name)));
    open("RoleRename", trimmed(name));
}

Text title() {
    int worn = home<Titles>().TitleId;
    return worn < 1 ? Text{"你未设置称号，点击可进行称号设置", "No title, click to choose one"}
                    : Text{"称号{0}，点击可进行称号设置", "Title {0}, click to choose another"}(GetTitleName(worn));
}
Routine OnTitleBtnClick() {
    if (InOrder(home<Titles>(), home<Bonds>()).empty()) co_await Refuse({"没有获得称号", "No titles obtained"});
    open("Title");
}
Text gang() { return home().GangName.empty() ? Text{"你未加入帮派", "Not in a gang"} : Text{"帮派{0}", "Gang {0}"}(home().GangName); }

void addPerson(ScreenElement& group) {
    group.Plain([] { return Text{"角色名{0}，点击修改", "Role name {0}, click to change"}(home().RoleName); }, OnRenameBtnClick);
    group.Plain([] { return Text{"门派{0}，性别{1}", "Faction {0}, gender {1}"}(GetSchoolNameByModelId(home().myRole), GetGender(home().myRole)); });
    group.Plain(ServerTimeDayInfo);
    group.Plain([] { return Text{"境界：{0}", "Realm {0}"}(realm()); }).When(hasRisen);
    group.Plain([] { return Text{"罪恶：{0}", "Evil {0}"}(mine().EvilValue); }).When(hasRisen);
    group.Plain([] { return Text{"ID{0}", "ID {0}"}(home().RoleId); });
    group.Button({"会员", "Membership"}, [] { open("HuiYuanExchange"); });
    group.Plain(title, OnTitleBtnClick);
    group.Plain(gang);
}

// Its figures

Text line(Ability ability) { return Text{"{0}{1}", "{0} {1}"}(NameOf(ability), Amount(ability, ValueOf(ability, mine()))); }

Text basics() {
    Text all = Text{"血气{0}，上限{1}，真气{2}，上限{3}", "HP {0} of {1}, MP {2} of {3}"}(mine().HP, mine().HPLimit, mine().MP, mine().MPLimit);
    for (auto ability : AbilitiesFrom(firstBasic, lastBasic)) all += Text{"，", ", "} + line(ability);
    return all;
}
Text details() {
    Text all;
    for (auto ability : AbilitiesFrom(firstDetail, lastOnSheets)) all += (all.empty() ? Text() : Text{"，", ", "}) + line(ability);
    return all;
}
void addAbilities(ScreenElement& group, Ability first, Ability last) {
    for (auto ability : AbilitiesFrom(first, last))
        group.Plain([ability] { return line(ability) + Text{"，", ", "} + UseOf(ability); });
}

const Figure<Attributes> general[] = {
    {{"战斗力{0}，战斗力是综合属性评分", "Power {0}, all figures taken together"}, {&Attributes::Power}},
    {{"移动速度{0}，在场景中的移动速度", "Walking speed {0}"}, {[](auto&) { return home().MoveSpeed; }}},
    {{"血气{0}，上限{1}，血气为0时阵亡", "HP {0} of {1}, at 0 you are defeated"}, {&Attributes::HP, &Attributes::HPLimit}},
    {{"真气{0}，上限{1}，使用技能消耗真气", "MP {0} of {1}, skills cost MP"}, {&Attributes::MP, &Attributes::MPLimit}},
};

// Where it is going

Text experience() {
    i64 more = roleGrowth[home().RoleLv].exp - home().CurExp;
    if (more < 0) return Text{"当前等级已达服务器上限，当前经验已超过升级经验{0}", "No higher level is open yet. Experience beyond it: {0}"}(-more);
    Text words = Text{"经验{0}，升级还需经验{1}", "Experience {0}, {1} more to the next level"}(home().CurExp, more);
    return home().RoleLv < OpenLevel() ? words : words + Text{"，下一级还没开放", ", which isn't open yet"};
}
Text merit() {
    i64 has = home<Purse>().Merits, more = realms[home<Souls>().UpLv].merits - has;
    return more < 0 ? Text{"当前境界已达服务器上限，当前功德已超过提升境界功德{0}", "No higher realm is open yet. Merit beyond it: {0}"}(-more)
                    : Text{"功德{0}，提升境界还需功德{1}", "Merit {0}, {1} more to the next realm"}(has, more);
}
Text vitality() {
    return Text{"活力{0}，活跃度达到60后可在日程指引界面领取100活力", "Vitality {0}. With 60 activity, claim 100 vitality in the schedule"}(mine().VitalityValue);
}

void share() { CopyLinkDataToClipboard(Text{"[链接][战斗属性]", "[Link][Battle Attributes]"}.str(), ChatInfo::attributes); }

class RoleLayer : public GameBase {
public:
    RoleLayer() {
        finishSound = "Sound/UI/Attribute";
        addPerson(elements.Plain(who));
        auto& basic = elements.Plain(basics);
        AddFigures(basic, general, mine);
        addAbilities(basic, firstBasic, lastBasic);
        addAbilities(elements.Plain(details), firstDetail, lastOnSheets);
        elements.Plain(experience);
        elements.Plain(merit).When(hasRisen);
        elements.Plain(vitality).When(hasRisen);
        elements.Button({"分享战斗属性", "Share your figures"}, share);
    }
};
}

void roleSheet(Feature& f) {
    f.screen<RoleLayer>("Role");
    f.beforeScreen("Role", [] { return LearnRoleInfo(); });
}
