// Another player's card: who it is, and what one can do together. Whatever names players leads here.
#include "social/player_card.hpp"

#include "common/people.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/titles.hpp"
#include "guild/clan.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "social/bonds.hpp"
#include "world/parties.hpp"
#include "world/players.hpp"

#include <algorithm>

namespace {
struct ReqRoleInfo {
    static constexpr int id = 2706;
    struct Request { i32 player; bool isElsewhere; };   // isElsewhere: on another server, perhaps
    struct Reply {
        i32 player = 0;
        std::string name = {};                          // empty: the server knows nothing of him
        i32 level = 0, kind = 0;
        u8 team = 0;                                    // how many are in it
        std::string gang = {};
        u8 title = 0, realm = 0, ban = 0;               // title: of the table, or below
        std::string spouse = {};
        u8 marriageStyle = 0;
        i32 closeness = -1;                             // −1: none
        std::string mentorTitle = {}, swornTitle = {};
    };
};
enum BondTitle : u8 { sworn = Titles::sworn, mentored = Titles::pupil, married = Titles::married };

Text titleOf(const ReqRoleInfo::Reply& is) {
    if (is.title == married) return GetMarryTitle(is.spouse, is.kind, is.marriageStyle);
    if (is.title == mentored) return ParseServerString(is.mentorTitle);
    if (is.title == sworn) return ParseServerString(is.swornTitle);
    return TitleName(is.title);
}

PlayerCard shown(const ReqRoleInfo::Reply& is, bool isNearby, const std::string& name) {
    PlayerCard card{.id = u32(is.player), .name = Tamed(is.name.empty() ? name : is.name), .isKnown = !is.name.empty(), .kind = u8(is.kind), .level = u8(is.level),
        .team = is.team, .ban = is.ban, .closeness = is.closeness, .title = titleOf(is), .gang = is.gang};
    if (is.realm && home().IsFly()) card.realm = RealmName(is.realm);
    card.look(isNearby);
    return card;
}

Text summary(const PlayerCard& card) {
    if (!card.isKnown) return Text{"{0}，ID{1}", "{0}, ID {1}"}(card.name, card.id);
    auto part = [](const Text& label, const Text& value) { return value.empty() ? Text() : label + value; };
    return Text{"{0}{1}，等级{2}{3}{4}，性别{5}，门派{6}，ID{7}，{8}", "{0}{1}, level {2}{3}, {6}, {5}{4}, {8}, ID {7}"}(
        card.name, part({"，称号", ", title "}, card.title), card.level, part({"，境界", ", realm "}, card.realm),
        card.closeness < 0 ? Text() : Text{"，亲密度{0}", ", closeness {0}"}(card.closeness), GetGender(card.kind), GetSchoolNameByModelId(card.kind), card.id,
        card.gang.empty() ? Text{"帮派无", "no gang"} : Text{"帮派{0}", "gang {0}"}(card.gang));
}

class UserDetailLayer : public GameBase {
public:
    explicit UserDetailLayer(PlayerCard shown) : card(std::move(shown)) {
        auto& about = elements.Plain(summary(card));
        if (card.isKnown) {
            about.Plain(card.title.empty() ? Text(card.name) : card.name + Text{"，称号", ", title "} + card.title);
            about.Plain(GetSchoolNameByModelId(card.kind));
            about.Plain(GetGender(card.kind));
            about.Plain(Text{"ID{0}", "ID {0}"}(card.id));
            about.Plain(Text{"等级{0}", "Level {0}"}(card.level));
            if (!card.realm.empty()) about.Plain(Text{"境界{0}", "Realm {0}"}(card.realm));
            about.Plain(card.gang.empty() ? Text{"帮派无", "No gang"} : Text{"帮派{0}", "Gang {0}"}(card.gang));
        }
        if (card.id == home().RoleId) return;
        for (auto& deed : PlayerDeeds())
            elements.Button(deed.name(card.team), [this, &deed] { return perform(deed); }).When([this, &deed] { return deed.isOffered(card); });
    }

private:
    const PlayerCard card;

    Routine perform(const PlayerDeed& deed) {
        co_await deed.act(card);
        if (!deed.stays) leave();
    }
};

RoutineFor<std::unique_ptr<UserDetailLayer>> ask(u32 player, int isNearby, std::string name) {
    auto is = co_await net().ask<ReqRoleInfo>({i32(player), !name.empty()});
    co_return std::make_unique<UserDetailLayer>(shown(is, isNearby, name));
}

// The practice world tells of its players, and of others who play there.
ReqRoleInfo::Reply tell(const ReqRoleInfo::Request& asked, Role& role) {
    u32 id = u32(asked.player);
    ReqRoleInfo::Reply told{.player = asked.player};
    if (int closeness = Closeness(role, id)) told.closeness = closeness;
    if (auto who = WhoIs(id, role)) told.name = who->name, told.level = who->level, told.kind = who->kind, told.gang = who->gang;
    else if (!asked.isElsewhere) throw Refusal{{"没有这个玩家", "There is no such player"}};
    if (auto& clan = role.get<Clan>(); clan.Has(id)) {
        told.gang = clan.name.str();
        if (May(clan.self.job, Right::ban)) told.ban = clan.silenced.contains(id) ? PlayerCard::isSilenced : PlayerCard::mayTalk;
    }
    if (auto* party = Parties::instance().of(id)) told.team = u8(party->members.size());
    if (auto other = practice().roles.find(id); other != practice().roles.end()) {
        auto& his = other->second.get<Bonds>();
        told.title = u8(other->second.get<Titles>().TitleId), told.spouse = his.SpouseName, told.marriageStyle = his.MarryTitleStyle, told.swornTitle = his.JieyiTitle;
        if (!his.Master().empty()) told.mentorTitle = Text{"{0}的徒弟", "{0}'s Apprentice"}(his.Master()).str();
        return told;
    }
    auto& bonds = role.get<Bonds>();
    if (bonds.SpouseRoleId == id) told.title = married, told.spouse = role.name, told.marriageStyle = bonds.MarryTitleStyle;
    else if (bonds.Master() == told.name) told.title = mentored, told.mentorTitle = Text{"{0}的师父", "{0}'s Master"}(role.name).str();
    else if (std::ranges::count(bonds.Pupils(), told.name)) told.title = mentored, told.mentorTitle = Text{"{0}的徒弟", "{0}'s Apprentice"}(role.name).str();
    return told;
}
}

void playerCard(Feature& f) {
    f.screen("ReqRoleInfo", ask);
    f.practice<ReqRoleInfo>(tell);
}
