// The cold pool's evenings as one hears them: who practises beside one, how long one has, and what they say to each other.
#include "honour/cold_pool.hpp"

#include "common/gate.hpp"
#include "common/hours.hpp"
#include "common/reward.hpp"
#include "common/voice_message.hpp"
#include "core/settings.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/titles.hpp"
#include "player.hpp"
#include "social/channels.hpp"
#include "ui/touch.hpp"

namespace {
struct Evening {                                        // as it was told last, and when that was
    GetPracticeGroup::Reply now = {};
    std::chrono::system_clock::time_point told = {};

    int minutes() const { return now.minutes + (now.practises() ? MinutesOfPractice(told, platform().now()) : 0); }
};
GetPracticeGroup::Reply& now() { return home<Evening>().now; }
int ownGroup() { return GroupOf(home().RoleLv); }
void askAgain() {
    if (ownGroup()) net().ask<GetPracticeGroup>({u8(ownGroup())}, [](auto&) {}, Wait::quiet);
}

// Rules and titles

const Text rules[] = {
    {"寒潭修炼{0}开放。30级以上的角色可以参加。", "You can practice at the cold pool {0}. Roles from level 30 on can take part."},
    {"开始一小时以后，每分钟都计入修炼时间。", "From an hour after the opening on, each minute counts as practice."},
    {"角色按等级分成六组，只能进入自己的那一组。", "There are six groups by level, and everybody belongs to one."},
    {"坐在碧水寒潭边才能修炼，走开就停止。", "Sit beside the cold pool to practice. Walk away, and you stop."},
    {"每分钟消耗1点精力，每10分钟得到角色经验和修炼经验。精力用完以后，时间照样累计。", "Each minute takes 1 energy, and every ten bring experience for the role and its training. Without energy only the time counts."},
    {"每天可以免费挑战3次同组的人，赢的人从对方那里得到5点精力。", "Three times a day you can challenge somebody of your group for free. The winner takes 5 energy from the other."},
    {"修炼的人可以用语音聊天。", "Those who practice can talk to each other by voice."},
};
constexpr int firstTitle = 143, lastTitle = 148;

// What one can do

Routine PracticeBuyNum() {
    if (net().isOwed(BuyChallenges::id)) co_await net().ask<GetPracticeGroup>({u8(ownGroup())});           // the next ones cost more
    co_await UseItemPasswordSure(Text{"是否花费<color=yellow>{0}</color>仙石购买<color=yellow>{1}</color>次挑战次数？", "Spend <color=yellow>{0}</color> Immortal Stones to buy <color=yellow>{1}</color> challenges?"}(
        PriceOfChallenges(now().purchase), challengesAtOnce));
    co_await net().ask<BuyChallenges>();
}

class DireduZezuLayer : public GameBase {
public:
    DireduZezuLayer() {
        auto& explained = elements.Plain({"修炼规则", "Practice Rules"}).Anew();
        for (auto& rule : rules) explained.Plain(rule(HoursOf(Hours::coldPool)));
        for (int group = 1; group <= practiceGroups; ++group) practice(group);
        titles();

        addVoiceMessages(keys, touches, [] { return ChatChannel::pool; });
        keys["Space"] = touches[TouchInput::code(1, TouchInput::ClickThree)] = [this] { ReadVoiceMessages(); };
        operations[Back] = [this] { IsRecordingVoice() ? void(open("StopRecordVoice", false)) : usual(Back); };
    }

private:
    double lastReqStartTime = -1;
    int total = -1;                                     // minutes of practice in all; −1: not asked yet
    std::vector<ScreenElement*> voices;                 // the lists of what was said

    void practice(int group) {
        int from = 10 + 20 * group;
        auto& tab = elements.Plain(group < practiceGroups ? Text{"{0}到{1}级", "Levels {0} to {1}"}(from, from + 19) : Text{"{0}级以上", "Level {0} and above"}(from)).Anew();
        tab.Before([group]() -> Routine {
            if (group != ownGroup()) co_await Refuse({"等级不符合无法进入", "That group isn't yours"});
            co_await net().ask<GetPracticeGroup>({u8(group)});
        });
        auto other = tab.List({"仙池修炼玩家", "People at the cold pool"}, []() -> auto& { return now().all; }, &Practiser::id, [](auto& one) {
            return Text{"姓名{0}、等级{1}、门派{2}、点击可查看详细信息和进行挑战", "{0}, level {1}, {2}, click for more"}(one.name, one.level, GetSchoolNameBySchoolId(one.school));
        });
        other.Button({"详细信息", "Details"}, [](auto& one) { open("ReqRoleInfo", one.id); });
        other.Button({"挑战", "Challenge"}, [this](auto& one) {
            net().ask<ChallengePractiser>({i32(one.id)}, [](auto&) {});
            focus.TriggerReturnEvent();                 // to the others
        }).Enabled([](auto& one) { return one.id != home().RoleId; });
        tab.Plain([] { return Text{"状态：{0}", "{0}"}(now().practises() ? Text{"修炼中", "practicing"} : Text{"空闲中", "Idle"}); });
        tab.Plain([] { return Text{"精力：{0}", "{0} energy"}(now().energy); });
        tab.Plain([] { return Text{"剩余挑战次数：{0}", "{0} challenge{s} left"}(now().challenges()); }, PracticeBuyNum)
            .Detail({"点击打开商城购买挑战次数", "Click to buy more"});
        tab.Plain([] { return Text{"今天积累仙池修炼时间：{0}", "{0} minute{s} of practice today"}(home<Evening>().minutes()); });
        tab.Button([] { return now().practises() ? Text{"取消修炼", "Cancel Practice"} : Text{"开始修炼", "Start Practice"}; }, [this] { return StartPratice(); })
            .Detail({"可以参加和取消对应等级的仙池修炼", "You practice with those of about your level"});
        const Text whoTalks{"修炼中的人才可以进行语音聊天", "Only those who practice can talk here"};
        voices.push_back(&tab.List({"仙池语音聊天", "Voice chat at the cold pool"}, []() -> auto& { return home<Chat>()[ChatChannel::pool]; }, &ChatInfo::number,
            [](auto& line) { return line.senderName + WhatIsSaid(line); }, [](auto& line) {
                if (line.senderId && line.senderId != home().RoleId) open("ReqRoleInfo", line.senderId);
            }).Detail(whoTalks));
        tab.Button([] { return IsRecordingVoice() ? Text{"松开发送", "Release to Send"} : Text{"按住说话", "Hold to Talk"}; },
            [] { IsRecordingVoice() ? open("StopRecordVoice", true) : open("StartRecordVoice", ChatChannel::pool); }).Detail(whoTalks);
    }

    Routine StartPratice() {
        if (now().practises()) co_return void(co_await net().ask<EndPractice>());
        if (lastReqStartTime >= 0 && gameTime() < lastReqStartTime + 1) co_await Refuse({"点击太过频繁，请稍后再试", "Too fast, try again in a moment"});
        if (game().isInBattle) co_await Refuse({"战斗中不能开始修炼", "You can't practice during a battle"});
        lastReqStartTime = gameTime();
        co_await net().ask<BeginPractice>();
    }

    void titles() {
        auto& page = elements.Plain({"修炼称号", "Practice Titles"}).Anew();
        page.Before([this]() -> Routine {
            if (total < 0) total = (co_await net().ask<GetPracticeTime>()).minutes;
        });
        page.Plain({"修炼时间够长，就能得到称号：", "Practice long enough, and you win a title:"});
        for (int title = firstTitle; title <= lastTitle; ++title)
            page.Plain([title] { return Text{"{0}，{1}", "{0}: {1}"}(titleTexts[title].name, titleTexts[title].source); });
        page.Plain([this] { return Text{"当前总修炼分钟数：{0}", "{0} minute{s} of practice in all"}(total); });
    }

    void ReadVoiceMessages() {                          // the one on which the focus is
        if (!std::ranges::count(voices, &focus.Level())) return;
        auto& lines = home<Chat>()[ChatChannel::pool];
        int row = focus.Level().focusedRow();
        if (row >= 0 && row < int(lines.size()) && lines[size_t(row)].type == ChatInfo::voice) open("PlayVoiceMessage", lines[size_t(row)].msg);
    }
};

// What the server says

void announce(const std::string& description, const Text& otherwise) {
    if (description.empty()) Msg(otherwise);
    else Report().line(ParseServerString(description)).tell();
}
}

int GroupOf(int level) { return std::clamp((level - 10) / 20, 0, practiceGroups); }
int PriceOfChallenges(int purchase) { return int(u32(purchase) * 50); }

int MinutesOfPractice(std::chrono::system_clock::time_point since, std::chrono::system_clock::time_point until) {
    using namespace std::chrono;
    int count = 0;
    bool always = settings().on("always_open");
    for (auto minute = floor<minutes>(since) + 1min; minute <= until; minute += 1min) {
        auto there = minute + 8h;
        count += always || there - floor<days>(there) >= 18h;
    }
    return count;
}

void coldPool(Feature& f) {                             // 98 on the map
    f.screen<DireduZezuLayer>("DireduZezu");
    f.door("TalkNpc98", [](auto&) { open("DireduZezu"); });
    f.door("LeaveNpc98", [](auto&) {
        if (home().isInDireduZezuPra && home().CurMapId == poolMap) net().tell<EndPractice>();
    });
    f.on<GetPracticeGroup>([](auto& told) {
        home<Evening>() = {told, platform().now()};
        home().isInDireduZezuPra = told.practises();
    });
    f.on<BeginPractice>([](auto&, const ReplyFrame& answer) {
        announce(answer.description, {"参加修炼成功", "You have begun to practice"});
        if (answer.description.empty()) home().isInDireduZezuPra = true;           // else it may be a refusal: the group tells
        askAgain();
    });
    f.on<EndPractice>([](auto&, const ReplyFrame& answer) {
        announce(answer.description, {"取消修炼成功", "You have stopped"});
        home().isInDireduZezuPra = false;
        askAgain();
    });
    f.on<BuyChallenges>([](auto& bought) {
        SetBalance(Currency::immortalStones, bought.immortalStones);
        now().free = bought.free, now().bought = bought.bought, now().purchase = bought.purchase;
        Msg(Phrase::bought);
    });
}
