// The gang's main screen: what it is, who is in it, and what one's post lets one do for all.
#include "common/gate.hpp"
#include "common/order.hpp"
#include "common/pages.hpp"
#include "common/people.hpp"
#include "common/travel.hpp"
#include "core/clock.hpp"
#include "core/date.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "guild/buildings.hpp"
#include "guild/clan.hpp"
#include "guild/members.hpp"
#include "guild/messages.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "social/messages.hpp"
#include "ui/input_sure.hpp"

#include <algorithm>

namespace {
constexpr int longest = 150;

OwnGang& gang() { return home<OwnGang>(); }

// What it is

int count(auto fits) { return int(std::ranges::count_if(gang().members, fits, &GangMember::presence)); }

Text numbers() {
    return Text{"成员数量{0}，在线{1}，托管{2}，上限{3}", "{0} member{s}, {1} online, {2} on autopilot, limit {3}"}(gang().members.size(),
        count([](u32 away) { return away == 0; }), count([](u32 away) { return away > 0 && away < 60; }), buildingLevels[gang().level].capacity);
}
Text price() {
    Text words = Text{"维护费用{0}", "Upkeep {0}"}(UpkeepOf(gang().level));
    if (gang().unpaid) words += Text{"，维护费用不足扣除{0}次", ", couldn't be paid {0} time{s}"}(gang().unpaid);
    return words;
}

Routine OnChangeName() {
    if (gang().job != Job::master) co_await Refuse({"只有帮主才可以修改帮派名称", "Only the leader can change the gang's name"});
    std::string name = co_await CreateInputSure({Text{"本次改名需要花费{0}个改名卡，请输入新的名称，新名称最多5个汉字：", "A new name takes {0} Rename Cards. Up to 5 characters:"}(RenameGang::cards),
        {"帮派名称", "Gang Name"}, {.limit = 5}});
    co_await UseItemPasswordSure(Text{"本次改名需要花费{0}个改名卡，确定改名为{1}吗？", "Rename the gang to {1} for {0} Rename Cards?"}(RenameGang::cards, name));
    co_await net().ask<RenameGang>({name});
    Msg({"修改帮派名称成功", "The gang has its new name"});
}

void about(ScreenElement& elements) {
    auto& about = elements.Plain({"帮派信息", "Gang Info"}).Detail({"观看帮派的详细信息", "Its name, leader, level and funds"});
    about.Plain([] { return Text{"帮派名称{0}", "Gang Name {0}"}(home().GangName) + (gang().job == Job::master ? Text{"，点击修改", ", click to change"} : Text()); },
        [] { if (gang().job == Job::master) runHere(OnChangeName()); });
    about.Plain([] { return Text{"现任帮主{0}", "Leader {0}"}(gang().Master()); });
    about.Plain([] { return Text{"帮派等级{0}", "Gang Level {0}"}(gang().level); });
    about.Plain(numbers);
    about.Plain([] { return Text{"帮派资金{0}", "Gang Funds {0}"}(gang().funds); });
    about.Plain(price);
}

// Who is in it

Text say(const GangMember& one) {
    return Text{"{0}，{1}，等级{2}，冰火战歌总贡献{3}，当前帮贡{4}，周帮贡{5}，总帮贡{6}，{7}，入帮时间{8}，点击操作",
        "{0}, {1}, level {2}, {3} for the Ice-Fire Battle, {4} gang contribution, {5} earned this week, {6} in all, {7}, joined {8}, click for more"}(
        one.name, JobToString(one.job), one.level, one.cups, one.contribution, one.week, one.total, Presence(one.presence), SaidDay(one.joined));
}

int rank(const GangMember& one) { return RankOf(one.job); }
bool usually(const GangMember& a, const GangMember& b) {           // first oneself, then who is there
    auto place = [](const GangMember& one) {
        int away = one.presence == 0 ? 0 : one.presence <= 60 ? 1 : 2;
        return std::tuple(one.id != i32(home().RoleId), away, rank(one), -int(one.level));
    };
    return place(a) < place(b);
}
auto there(const GangMember& one) { return std::tuple(one.presence, one.job, -int(one.level)); }

// What is done for all

Text way() { return home().CurMapId == MapId::guildLand ? Text{"离开帮派", "Leave the Gang's Land"} : Text{"回到帮派", "Return to Gang"}; }
void OnGoScene() {
    bool isThere = home().CurMapId == MapId::guildLand;
    if (!isThere && !GoToGangLand({75, 75})) return;
    screens().find("GangKq")->close();
    if (!isThere) return;
    open("LeaveBlessedLand");
    EnterTown(altar);
}

struct Ban { double last = -3; };                       // when it was imposed or lifted
Routine ban(bool isBanned) {
    if (gameTime() - home<Ban>().last < 3) co_return Msg(Phrase::tooSoon);
    co_await UseItemPasswordSure(isBanned
        ? Text{"禁言后只有帮花或以上成员可在帮派频道发言，确定要继续吗？", "From then on only beauties and higher posts can speak in the gang's chat. Go on?"}
        : Text{"取消禁言后所有成员都可以在帮派频道发言，确定要继续吗？", "From then on every member can speak in the gang's chat again. Go on?"});
    net().tell<BanChat>({isBanned, 0});
    home<Ban>().last = gameTime();
}

struct Unsent { std::string notice = {}, letter = {}; };                 // each stays until the server has taken it

Routine OnNotice() {
    co_await UseItemPasswordSure();
    home<Unsent>().notice = co_await CreateInputSure({Text{"请输入公告内容(限制{0}字)", "Write the notice, {0} characters at most"}(longest), {"公告内容", "Notice Content"},
        {.text = home<Unsent>().notice, .limit = longest}});
    co_await net().ask<SetGangNotice>({home<Unsent>().notice});
    home<Unsent>().notice.clear();
    Msg({"公告发布成功", "The notice is up"});
    net().ask<GangInfo>({}, Wait::quiet);
}

Routine OnMail() {
    if (gang().mails < 1) co_await Refuse({"本周群发邮件次数已用完", "No more letters to all this week"});
    co_await UseItemPasswordSure();
    std::string words = home<Unsent>().letter = co_await CreateInputSure({Text{"邮件内容限制{0}字,本周还可发送{1}次", "{0} characters at most. {1} more letter{s} this week"}(longest, gang().mails),
        {"邮件内容", "Mail Content"}, {.text = home<Unsent>().letter, .limit = longest}});
    if (wholeNumber(words.substr(0, words.find_first_of(",|")))) co_await Refuse({"邮件内容格式非法，请重新编辑", "The letter holds words that can't be sent. Change it"});        // the server would take it for one of its texts
    co_await net().ask<MailToAll>({words});
    home<Unsent>().letter.clear();
    Msg({"发送成功，所有帮派成员将会收到该邮件。", "Sent to all members."});
}

// All of them, one part after the other.
Routine fetchMembers() {
    std::vector<i32> ids;
    for (auto& member : (co_await net().ask<MemberIds>({}, Wait::quiet)).members) ids.push_back(member.role);
    std::erase_if(gang().members, [&](auto& known) { return !std::ranges::count(ids, known.id); });
    for (auto& part : InParts(ids, 20)) co_await net().ask<GangMembers>({{part.begin(), part.end()}}, Wait::quiet);
}

class GangKqLayer : public GameBase {
public:
    GangKqLayer() {
        finishSound = "Sound/UI/Gang";
        elements.Button(way, OnGoScene)
            .Detail({"传送回帮派可参加各种帮派活动,回到墨川大陆可体验更多玩法", "Back to the gang there are its events, back to the mainland everything else"});
        about(elements);
        auto member = elements.List({"帮派成员", "Gang Members"}, [this] { return order(gang().members); }, &GangMember::id, say);
        member->Detail({"观看帮派成员的详细信息", "Who is in it"});
        AddDeeds(member);
        order.AddTo(elements, {"帮派成员列表排序方式选择", "Sort Member List"});
        elements.Button({"帮派事件", "Gang Events"}, [] { open("GangNews", 1); }).Detail({"查看帮派最近发生的事件", "What has happened lately"});
        elements.Plain({"帮派公告", "Gang Notice"}, [] { PlayTextSound(gang().notice); });

        auto may = [](Right right) { return [=] { return May(right); }; };
        elements.Button({"帮派禁言", "Gang chat ban"}, [] { return ban(true); }).When(may(Right::ban));
        elements.Button({"取消帮派禁言", "Lift gang chat ban"}, [] { return ban(false); }).When(may(Right::ban));
        elements.Button({"发布公告", "Edit Notice"}, OnNotice).When(may(Right::write)).Detail({"发布最新的帮派信息和活动提供给帮派成员看", "What all members shall know"});
        elements.Button({"群发邮件", "Letter to All"}, OnMail).When(may(Right::write)).Detail({"发送邮件于全体成员", "A letter to all members"});
        elements.Button({"查看礼包码", "Gift Codes"}, []() -> Routine {
            co_await UseItemPasswordSure();
            open("GiftCode", 1);
        }).When(may(Right::giveCodes)).Detail({"查看上月帮派获得的礼包码", "Codes that the gang has for its members"});
        AddApplications(elements, [this](auto& applications) { focus.JumpToLayer(applications, 0); });
    }
    void Init() override {
        GameBase::Init();
        net().ask<GangInfo>({}, Wait::quiet);
        run(fetchMembers());
    }
    void UpdateMemberList() { order.Reset(); }

private:
    using Key = Order<GangMember>::Key;
    Order<GangMember> order{{
        Key{{"成员名称排序", "Sort by Name"}, Rising(&GangMember::name), {"已按成员名称升序排列", "Names from A to Z"}, {"已按成员名称降序排列", "Names from Z to A"}},
        Key{{"职位排序", "Sort by Post"}, Rising(rank), {"已按职位降序排列", "The highest post first"}, {"已按职位升序排列", "The lowest post first"}},
        Key{{"等级排序", "Sort by Level"}, Falling(&GangMember::level), {"已按等级降序排列", "The highest level first"}, {"已按等级升序排列", "The lowest level first"}},
        Key{{"冰火战歌总贡献排序", "Sort by Ice-Fire Battle Contribution"}, Falling(&GangMember::cups), {"已按冰火战歌总贡献降序排列", "The highest Ice-Fire Battle contribution first"}, {"已按冰火战歌总贡献升序排列", "The lowest Ice-Fire Battle contribution first"}},
        Key{{"当前帮贡排序", "Sort by Current Contribution"}, Falling(&GangMember::contribution), {"已按当前帮贡降序排列", "The highest contribution first"}, {"已按当前帮贡升序排列", "The lowest contribution first"}},
        Key{{"周帮贡排序", "Sort by Weekly Contribution"}, Falling(&GangMember::week), {"已按周帮贡降序排列", "The highest of this week first"}, {"已按周帮贡升序排列", "The lowest of this week first"}},
        Key{{"总帮贡排序", "Sort by Total Contribution"}, Falling(&GangMember::total), {"已按总帮贡降序排列", "The highest in all first"}, {"已按总帮贡升序排列", "The lowest in all first"}},
        Key{{"在线状态排序", "Sort by Online Status"}, Rising(there), {"已按在线优先排列", "Who is online first"}, {"已按离线优先排列", "Who is offline first"}, Falling(&GangMember::presence)},
        Key{{"入帮时间排序", "Sort by Join Time"}, Rising(&GangMember::joined), {"已按入帮时间升序排列", "The oldest members first"}, {"已按入帮时间降序排列", "The newest members first"}},
    }, usually};
};
}

void gangScreen(Feature& f) {
    f.screen<GangKqLayer>("GangKq");
    f.on<RenameGang>([](auto& now) {
        home().GangName = now.name;
        home<Purse>().Xianshi = now.immortalStones;
    });
    f.on<GangMembers>([](auto&) {
        if (auto* screen = screens().GetSceneLayerController<GangKqLayer>()) screen->UpdateMemberList();
    });
    f.on<MailToAll>([](auto& now) { gang().mails = now.left; });
}
