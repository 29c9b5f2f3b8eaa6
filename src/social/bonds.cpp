// Whom the role is bound to, as the server tells it.
#include "social/bonds.hpp"

#include "data/server_text.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"

namespace {
struct Style { Text wife, husband; };
const Style styles[] = {
    {{"的妻子", "'s Wife"}, {"的丈夫", "'s Husband"}},
    {{"的老婆", "'s Wifey"}, {"的老公", "'s Hubby"}},
    {{"的女人", "'s Woman"}, {"的男人", "'s Man"}},
    {{"的娘子", "'s Lady"}, {"的夫君", "'s Lord"}},
    {{"的太太", "'s Madam"}, {"的先生", "'s Sir"}},
    {{"的梦姑", "'s Dream Girl"}, {"的梦郎", "'s Dream Boy"}},
    {{"的猪婆", "'s Piggy"}, {"的菜牙", "'s Veggie"}},
    {{"的老婆子", "'s Old Wife"}, {"的老头子", "'s Old Man"}},
    {{"的红太狼", "'s Red Wolf"}, {"的灰太狼", "'s Grey Wolf"}},
};
}

Text GetMarryTitle(const std::string& spouse, int kind, int style) {
    if (spouse.empty()) return {};
    if (style < 0 || style >= int(std::size(styles))) return Text{"{0}的配偶", "{0}'s Spouse"}(spouse);
    return Text(spouse) + (kind % 2 ? styles[style].husband : styles[style].wife);
}

namespace {
// The practice world: names with ";" between them, in the language that is played in now.
std::string calledNow(const std::string& names, const Role& role) {
    std::string all;
    for (auto& name : split(names, ";")) {
        auto who = WhoIs(name, role);
        all += (all.empty() ? "" : ";") + (who ? who->name : name);
    }
    return all;
}
}

void bonds(Feature& f) {
    f.atEntry<MarriageInfo>();
    f.atEntry<BondTitles>();
    f.on<MarriageInfo>([](auto& told) {
        auto& mine = home<Bonds>();
        mine.SpouseName = told.spouse, mine.SpouseRoleId = told.role, mine.MarryTitleStyle = told.style;
    });
    f.on<BondTitles>([](auto& told) {
        home<Bonds>().TeacherPupilTitle = ParseServerString(told.teacherPupil).str();
        home<Bonds>().JieyiTitle = ParseServerString(told.sworn).str();
    });
    f.practice<MarriageInfo>([](auto&, Role& role) {
        auto& his = role.get<Bonds>();
        his.SpouseName = calledNow(his.SpouseName, role);
        return MarriageInfo::Reply{his.SpouseName, his.SpouseRoleId, his.MarryTitleStyle};
    });
    f.practice<BondTitles>([](auto&, Role& role) {
        auto& his = role.get<Bonds>();
        if (auto& title = his.TeacherPupilTitle; !title.empty()) title = title[0] + calledNow(title.substr(1), role);
        return BondTitles::Reply{his.TeacherPupilTitle, his.JieyiTitle};
    });
}
