#include "service/setting.hpp"

#include "common/gate.hpp"
#include "common/messages.hpp"
#include "common/travel.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "practice/stay.hpp"
#include "ui/coaching.hpp"
#include "ui/dialogs.hpp"
#include "world/guide.hpp"

namespace {
struct ProbeDelay {
    static constexpr int id = 1038;
    struct Request {};
    struct Reply {};
};
}

SettingLayer::SettingLayer() {
    finishSound = "Sound/UI/Setting";
    headline = {"设置", "Settings"};
    functionTab();
    messageTab();
    soundTab();
    graphicsTab();
    services();

    for (auto [two, one] : {std::pair{TwoFingersLeft, FingerLeft}, {TwoFingersRight, FingerRight}})      // from tab to tab
        operations[two] = [this, one = one] {
            focus.JumpToLayer(elements, -1, false);
            usual(one);
        };
}

ScreenElement& SettingLayer::tab(const Text& name, const Text& about) { return elements.Plain(name).Detail(about); }

void SettingLayer::rows(ScreenElement& tab, const std::vector<Row>& rows) {
    for (auto& row : rows) {
        auto set = [&value = row.value, also = row.also](bool on) {
            value = on;
            if (also) also(on);
        };
        auto& toggle = tab.Toggle(row.name, [&value = row.value] { return value.get(); }, set);
        if (!row.about.empty()) toggle.Detail(row.about);
    }
}

void SettingLayer::oneOf(ScreenElement& group, Pref<int>& setting, const std::vector<Choice>& choices, std::function<void()> also) {
    for (auto& [value, name] : choices)
        group.Toggle(name, [&setting, value] { return setting == value; }, [&setting, value, name, also](bool) {
            setting = value;
            if (also) also();
            PlayTextSound(Text{"已选择{0}", "{0} selected"}(name));
        }).answersLater = true;
}

void SettingLayer::services() {
    elements.Button({"安全中心", "Security Center"}, [] { open("Security"); });
    elements.Button({"墨川文集", "Driftmoor Collection"}, [this] { home().IsCrossServer ? Msg(notAcrossServers) : instead("WenJi"); })
        .Detail({"墨川玩家写的优秀文章合集", "The best that players of Driftmoor have written"});
    elements.Button({"公告", "Notice"}, [this] { instead("Notice"); })
        .Detail({"游戏内最新的玩法及活动说明", "News of the game and its events"});
    auto& help = elements.Button({"帮助", "Help"}, [this] { instead("Help"); })
        .Detail({"帮助玩家更深入的理解游戏操作以及玩法", "How the game is played"});
    guide(help);
    elements.Button({"战斗记录", "Battle Record"}, [this] { instead("BattleRem"); })
        .Detail({"查看玩家进行战斗次数以及回顾战斗信息", "Go through your last battles again"});
    elements.Button({"查看延时", "Connection Delay"}, [this] { run(probeDelay()); }).Detail({"查看当前网络延时", "How long the server takes to answer"});
    elements.Plain([] {
        int unread = home().countNewReply;
        return unread < 1 ? Text{"意见反馈按钮", "Feedback Button"} : Text{"意见反馈，{0}条客服回复未读", "Feedback, {0} new answer{s}"}(unread);
    }, [this] { run(feedback()); })
        .Detail({"反馈对游戏的意见或建议给客服", "Write to customer service"});
    elements.Button({"注销登录", "Log Out"}, [this] { run(OnQuit()); }).Detail({"返回登录游戏界面", "Back to the login"});
    elements.Button({"退出游戏", "Quit Game"}, QuitGame);
}

void SettingLayer::guide(ScreenElement& help) {
    auto isGuided = [] { return home<Guide>().isAt(GuideProcess::help1); };
    help.text = [=, usual = help.text] { return isGuided() ? Coached({"请按上光标进入帮助功能", "Press Up for Help"}) : usual(); };
    help.control = [=, usual = help.control] { return isGuided() ? Text() : usual(); };
    operations[Press] = [=, this, &help] {
        if (isGuided() && focus.Focused() != &help)
            return Msg(Coached({"请把焦点左右切换到帮助按钮再按上光标确定", "Go left or right to Help, and press up"}));
        if (isGuided()) home<Guide>().process = GuideProcess::finished;
        usual(Press);
    };
}

void SettingLayer::instead(const char* name) {
    open(name);
    if (screens().find(name)) close();
}

Routine SettingLayer::probeDelay() {
    if (viewDelayTime && gameTime() - *viewDelayTime < 1) {
        Msg({"请求太过频繁", "Too fast, try again in a moment"});
        co_return;
    }
    double sent = gameTime();
    viewDelayTime = sent;
    co_await net().ask<ProbeDelay>();
    Msg(Text{"延时{0}毫秒", "Delay {0} millisecond{s}"}(int((gameTime() - sent) * 1000)));
}

Routine SettingLayer::feedback() {
    co_await UseItemPasswordSure();
    instead("Feedback");
}

Routine SettingLayer::OnQuit() {
    int hosted = co_await CreateMakeSelect({"你确定要注销登录吗？", "Log out?"},
                                           {{{"注销登录", "Log out"}}, {{"托管1小时", "Stay on autopilot for 1 hour"}}});
    if (!hosted) net().tell<LogOut>();
    OnQuitAction();
}

void OnQuitAction() {
    net().close();
    open("Login");
}

void settingScreen(Feature& f) {
    f.screen<SettingLayer>("Setting");
    f.on<LockLogin>([](auto& answer) { home().LockMachine = answer.state; });
    f.practice<LockLogin>([](auto& asked, Visit& visit) { return LockLogin::Reply{visit.account->lock = asked.state}; });
    f.practice<ProbeDelay>([](auto&, Role&) {});
    f.practice<LogOut>([](auto&, Role& role) { role.get<Stay>() = {}; });
}
