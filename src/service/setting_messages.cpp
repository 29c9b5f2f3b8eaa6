#include "service/setting.hpp"

void SettingLayer::messageTab() {
    auto& p = prefs();
    auto& t = tab({"消息设置", "Message Settings"}, {"信息功能设定", "What is said when somebody writes"});
    const Text friends{"私聊频道", "Private Channel"}, team{"队伍频道", "Team Channel"}, gang{"帮派频道", "Gang Channel"},
        world{"世界频道", "World Channel"}, servers{"跨服频道", "Cross-server Channel"};
    rows(t.Plain({"聊天消息音效提示设置", "Chat Sound Alert Settings"}), {
        {team, {}, p.IsTeamTips},
        {gang, {}, p.IsFactionTips},
        {world, {}, p.IsWorldTips},
        {servers, {}, p.IsMapTips},
    });
    rows(t.Plain({"聊天文本消息自动朗读设置", "Chat Messages Read Aloud"}), {
        {friends, {}, p.IsPrivateSpeak},
        {team, {}, p.IsTeamSpeak},
        {gang, {}, p.IsFactionSpeak},
        {world, {}, p.IsWorldSpeak},
        {servers, {}, p.IsMapSpeak},
    });
    rows(t.Plain({"聊天语音消息自动播放设置", "Voice Messages Played at Once"}), {
        {friends, {}, p.IsPrivatePlay},
        {team, {}, p.IsTeamPlay},
        {gang, {}, p.IsFactionPlay},
        {world, {}, p.IsWorldPlay},
        {servers, {}, p.IsMapPlay},
    });
    rows(t, {
        {{"减少公聊频道消息记录数量", "Keep fewer public messages"}, {}, p.IsSubMsgCount},
        {{"有人申请入队时询问", "Ask me when somebody wants to join the team"}, {}, p.IsTeamApplyAsk},
        {{"启用文本替换", "Enable Text Replacement"}, {}, p.TextReplacement},
    });
}
