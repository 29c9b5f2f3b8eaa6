#include "battle/battles.hpp"
#include "common/messages.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "service/setting.hpp"
#include "ui/dialogs.hpp"

#include <cmath>

namespace {
// Which players around are heard: a name for the choice, and what is said of the mode.
struct HidingMode {
    Text name, state;
};
const HidingMode hidingModes[] = {
    {{"显示所有玩家", "Show all players"}, {"屏蔽周围玩家功能已关闭", "Nearby players are shown"}},
    {{"只显示队员", "Only show team members"}, {"已屏蔽除队伍以外的周围玩家", "Nearby players hidden, except the team"}},
    {{"只显示队长", "Only show captain"}, {"已屏蔽除队长以外的周围玩家", "Nearby players hidden, except the captain"}},
    {{"屏蔽周围玩家", "Hide nearby players"}, {"已屏蔽周围玩家", "Nearby players hidden"}},
    {{"不显示队员", "Hide team members"}, {"已屏蔽队伍成员", "Team members hidden"}},
};

HidingMode hidingMode() {
    int mode = prefs().IsHidePlayer;
    return mode >= 0 && mode < int(std::size(hidingModes)) ? hidingModes[mode] : HidingMode();
}

void changeTouchTime(Text& shown, float by) {
    float now = prefs().TouchTime;
    if (by < 0 ? now > 0.21f : now < 0.99f) prefs().TouchTime = std::round((now + by) * 20) / 20;
    shown = Text("{0:F2}")(prefs().TouchTime.get());
    PlayTextSound(Text{"{0}秒", "{0} seconds"}(shown));
}
}

void SettingLayer::functionTab() {
    auto& p = prefs();
    auto& t = tab({"功能设置", "Function Settings"}, {"对游戏操作方式的设定", "How the game is operated"});
    rows(t, {
        {{"触摸浏览", "Touch Browsing"}, {"可使用手指触摸点击控件", "A resting finger reads what lies under it, two taps press it"}, p.IsTouchTts},
        {{"宠物跟随", "Pet Follow"}, {"宠物出战时跟随自己", "The fighting pet walks behind you"}, p.IsPetFollow},
        {{"朗读坐标", "Say the Coordinates"}, {"停下时朗读角色当前所在坐标", "Whenever you stop"}, p.IsSpeakPos},
        {{"朗读方向", "Say the Direction"}, {"转向时朗读角色面朝方位", "Whenever you turn"}, p.IsSpeakDir},
        {{"朗读前方", "Say What Lies Ahead"}, {"转向完朗读前方信息", "Whenever you have turned"}, p.IsSpeakForward},
        {{"自动朗读区域", "Say the Region"}, {"跨区域时自动朗读区域", "Say it whenever you enter another region"}, p.IsSpeakRegion},
    });
    t.children.front()->Enabled([&p] { return p.GestureEnable.get(); });           // without gestures every finger presses
    t.Button([] { return hidingMode().state; }, [this] { run(chooseHidden()); })
        .Detail({"不显示周围玩家，可节省性能, 屏蔽周围玩家无法跟随，适合网络不好时使用",
                 "Fewer players near you to load, for a slow connection. Those who are hidden can't be followed"});
    rows(t, {
        {{"锁定方向", "Eight Directions Only"}, {"锁定为八个方向", "Turning stops at one of them"}, p.IsLockDir},
        {{"朗读消息发送时间", "Say When a Message Came"}, {"查看聊天消息记录时朗读消息发送时间", "While you go through the chat"}, p.IsSpeakTime},
    });
    auto delay = std::make_shared<Text>(Text("{0}")(p.TouchTime.get()));          // with two decimals once it has been changed
    t.Plain([delay] { return Text{"减小触摸延时按钮，当前{0}秒", "Shorter touch delay, {0} seconds now"}(*delay); }, [delay] { changeTouchTime(*delay, -0.05f); });
    t.Plain([delay] { return Text{"增加触摸延时按钮，当前{0}秒", "Longer touch delay, {0} seconds now"}(*delay); }, [delay] { changeTouchTime(*delay, +0.05f); });
    rows(t, {
        {{"自动朗读焦点详情", "Say Details at Once"}, {"开启后将在朗读焦点后紧跟着朗读焦点详情", "Each time, without being asked"}, p.IsDetail},
        {{"自动朗读战斗伤害", "Say the Damage in Battles"}, {"开启后将朗读战斗中的伤害", "Who hits whom, and how hard"}, p.IsBattleDamage},
        {{"屏蔽高级坐骑出场音效", "Greater mounts arrive silently"}, {"开启后屏蔽高级坐骑的出场音效", "No sound when they come near"}, p.isBanMountEffect},
    });
    t.Button({"技能方案", "Skill Plan"}, [] { open("SkillPlanLayer"); }).Detail({"开启技能方案界面", "Which skills automatic mode uses"});
    t.Toggle({"战斗自动模式", "Automatic Battles"}, [] { return home<Battles>().AutoSkill; }, [](bool on) { home<Battles>().AutoSkill = on; })
        .Detail({"设置战斗中的自动模式或手动模式", "Commands are given by themselves"});
    rows(t, {
        {{"战斗自动喊话", "Speak to the team in battle"}, {"设置战斗中进行某些操作时自动在队伍聊天频道喊话", "What you do in a battle is told in the team's channel"}, p.IsAutoSpeak},
        {{"群体攻击中音效叠加播放", "Let hits sound at once when many are struck"}, {}, p.IsMultiTargetSound},
        {{"战斗展示宠物伙伴原始名称", "Call pets and partners by their kind in battle"}, {}, p.IsShowRealName},
        {{"战斗展示状态详细描述", "Tell what states do in battle"}, {}, p.IsShowBuffDes},
    });
    t.Toggle({"手势操作", "Gesture Operation"}, [&p] { return p.GestureEnable.get(); }, [&p](bool on) {
        p.GestureEnable = on;
        if (!on) TellSilence();
        p.IsTouchTts = false;
    }).TouchOnly();
    t.AskedToggle({"锁定登录", "Lock login"}, [] { return home().LockMachine == 1; }, [](bool on) -> Routine {
        co_await net().ask<LockLogin>({on});
    }).TouchOnly();
}

Routine SettingLayer::chooseHidden() {
    static constexpr int offered[] = {0, 1, 2, 4};
    std::vector<Option> options;
    for (int mode : offered) options.push_back({hidingModes[mode].name});
    int mode = offered[co_await CreateMakeSelect(
        Text{"请选择视野显示玩家模式，当前模式为{0}，屏蔽周围玩家后您可以在网络较差的环境下继续游戏，但是将不能进行组队跟随等操作。",
             "Which players shall be shown? Now: {0}. Hidden players spare a slow connection, but can't be followed."}(
            hidingMode().name),
        options)];
    prefs().IsHidePlayer = mode;
    if (mode != 4)                                      // the team alone is hidden without the server
        co_await net().ask<HidePlayers>({u8(mode), u8(home().CurMapId)});
    Msg(mode == 0 ? Text{"已取消屏蔽周围玩家", "Nearby players are shown"} : hidingModes[mode].state);
}
