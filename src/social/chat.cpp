// What is said is filed here, each line in the list of its channel, and told as the player has set it.
#include "social/chat.hpp"

#include "common/people.hpp"
#include "core/audio.hpp"
#include "core/captions.hpp"
#include "core/conductor.hpp"
#include "core/date.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/channels.hpp"
#include "social/conversations.hpp"

#include <algorithm>

namespace {
using Prefs = GamePrefs;
const ChannelKind kinds[] = {
    {{"广播频道", "Broadcast Channel"}},
    {{"私聊频道", "Private Channel"}, {}, "Sound/Game/siliaoxiaoxi", nullptr, &Prefs::IsPrivateSpeak, &Prefs::IsPrivatePlay},
    {{"队伍频道", "Team Channel"}, {"队伍", "Team, "}, "Sound/Game/msgTeam", &Prefs::IsTeamTips, &Prefs::IsTeamSpeak, &Prefs::IsTeamPlay},
    {{"帮派频道", "Gang Channel"}, {"帮派", "Gang, "}, "Sound/Game/msgGang", &Prefs::IsFactionTips, &Prefs::IsFactionSpeak, &Prefs::IsFactionPlay},
    {{"跨服频道", "Cross-Server Channel"}, {"跨服", "Cross-server, "}, "Sound/Game/msgCross", &Prefs::IsMapTips, &Prefs::IsMapSpeak, &Prefs::IsMapPlay},
    {{"世界频道", "World Channel"}, {"世界", "World, "}, "Sound/Game/youxixiaoxi", &Prefs::IsWorldTips, &Prefs::IsWorldSpeak, &Prefs::IsWorldPlay},
    {{"系统频道", "System Channel"}},
    {{"寒潭频道", "Cold Pool Channel"}, {"潭边", "By the pool, "}, "Sound/Game/youxixiaoxi", nullptr, &Prefs::IsPrivateSpeak},
};
constexpr size_t mostLines = 50, fewLines = 15;
constexpr size_t longest = 3000;                        // bytes

size_t limit(ChatChannel channel) {
    bool isTalk = channel == ChatChannel::personal || channel == ChatChannel::broadcast || channel == ChatChannel::system;
    return !isTalk && prefs().IsSubMsgCount ? fewLines : mostLines;
}

// How each line is told
struct Telling {
    struct Line { ChatChannel channel; u32 talk; Said said; };
    std::vector<Line> lines = {};                       // that may still wait for their turn
    std::array<double, 8> last = {};                    // when somebody has spoken, by channel
};

Text told(ChatChannel channel, const ChatInfo& line) {
    if (channel == ChatChannel::personal) return phrases[Phrase::inPrivate].text(line.senderName, line.msg);
    if (line.type == ChatInfo::emote || (!line.senderId && line.type != ChatInfo::redPacket)) return line.msg;
    bool isDeed = line.type == ChatInfo::redPacket || line.type == ChatInfo::battle;
    Text name = line.senderId ? Text(line.senderName) : Text{"系统", "system"};
    return kindOf(channel).from + name + (isDeed ? WhatIsSaid(line) : Text{"说", ": "} + line.msg);
}

void broadcast(const ChatInfo& line) {
    if (line.type == ChatInfo::voice) return PlayVoiceMessage(line.msg);
    const char* colour = line.type == ChatInfo::redPacket ? "red" : "green";
    BroadMsg(Text("<color={0}>{1}</color>{2}")(colour, line.senderName, WhatIsSaid(line)));
}

// When a line is heard, in words or as a recording.
Word turnOf(ChatChannel channel, const ChatInfo& line) {
    bool isTeams = channel == ChatChannel::team;
    if (channel == ChatChannel::personal) return {.kind = Saying::chat, .isPersonal = true};
    if (isTeams && !line.senderId && !game().isInBattle) return {.kind = Saying::brought};           // who leads, who has come: before what they say
    if (isTeams && line.senderId && game().isInBattle)  // who fights beside one says what he is about to do
        return {.kind = Saying::chat, .isUrgent = true, .matters = [isNew = within(20)] { return game().isInBattle || isNew(); }};
    return {.kind = Saying::chat, .matters = [channel, old = gameTime() + 60] {           // once the talk has gone on: else whoever is busy only hears what was said minutes ago
        return home<Telling>().last[size_t(channel)] < old;
    }};
}

void tell(ChatChannel channel, const ChatInfo& line) {   // in words
    Word word = turnOf(channel, line);
    word.text = told(channel, line).str(), word.channel = Channel::chat;
    if (word.text.empty()) return;
    auto& lines = home<Telling>().lines;
    std::erase_if(lines, [](auto& each) { return each.said->isOver(); });
    lines.push_back({channel, channel == ChatChannel::personal ? line.senderId : 0, conductor().say(std::move(word))});
}

void announce(ChatChannel channel, const ChatInfo& line) {
    if (channel == ChatChannel::broadcast) return broadcast(line);
    auto& kind = kindOf(channel);
    if (!*kind.sound || line.privateIsSelf) return;
    home<Telling>().last[size_t(channel)] = gameTime();
    if (!kind.tips || prefs().*kind.tips) PlayAudio(kind.sound);
    if (line.type == ChatInfo::voice && (!kind.play || prefs().*kind.play)) PlayVoiceMessage(line.msg, turnOf(channel, line));
    if (line.type != ChatInfo::voice && prefs().*kind.speak) tell(channel, line);
}

// The same sender's line of that second is taken back.
void recall(ChatLines& lines, const ChatInfo& notice) {
    auto time = serverTime(notice.msg);
    auto isMeant = [&](auto& line) {
        return line.senderId == notice.senderId && line.privateIsSelf == notice.privateIsSelf && line.dateTime == time;
    };
    auto line = std::ranges::find_if(lines, isMeant);
    if (!time || line == lines.end()) return;
    line->type = ChatInfo::recalled;
    line->msg = Text{"撤回了一条消息", "took a message back"}.str();
}
}

const ChannelKind& kindOf(ChatChannel channel) { return kinds[size_t(channel)]; }

void AreFound(ChatChannel channel, u32 talk) {
    for (auto& line : home<Telling>().lines)
        if (line.channel == channel && (channel != ChatChannel::personal || line.talk == talk)) conductor().takeBack(line.said);
}

Text WhatIsSaid(const ChatInfo& line) {
    switch (line.type) {
        case ChatInfo::voice: return {"发送了一条语音消息", " sent a voice message"};
        case ChatInfo::redPacket: return {"发送了一个红包", " sent a red packet"};
        case ChatInfo::battle: return {"分享了一场战斗", " shared a battle"};
        case ChatInfo::recalled: return {line.msg, " " + line.msg};
        default: return {"：" + line.msg, ": " + line.msg};
    }
}

PrivateChatInfo* Chat::talk(u32 player) {
    auto talk = std::ranges::find(privateChatList, player, &PrivateChatInfo::senderID);
    return talk == privateChatList.end() ? nullptr : &*talk;
}

void AddChat(ChatChannel channel, ChatInfo line) { AddChat(channel, std::vector{std::move(line)}); }

void AddChat(ChatChannel channel, std::vector<ChatInfo> lines) {
    auto& chat = home<Chat>();
    auto isUnwanted = [&](auto& line) { return line.type != ChatInfo::recalled && !line.privateIsSelf && chat.blocked.contains(line.senderId); };
    bool isHeard = channel == ChatChannel::team || channel == ChatChannel::broadcast;           // whoever travels with the player, or speaks to everybody
    if (!isHeard) std::erase_if(lines, isUnwanted);
    for (auto& line : lines) {
        if (line.senderId) line.msg = Tamed(line.msg, longest), line.senderName = Tamed(line.senderName);
        KeepChat(channel, line);
    }
    if (lines.empty()) return;
    if (channel == ChatChannel::personal) KeepTalks();
    if (lines.back().type != ChatInfo::recalled) announce(channel, lines.back());
}

void KeepChat(ChatChannel channel, ChatInfo line) {
    auto& chat = home<Chat>();
    auto& list = channel == ChatChannel::personal ? TalkWith(line).chatList : chat[channel];
    if (line.type == ChatInfo::recalled) return recall(list, line);
    if (line.dateTime == std::chrono::sys_seconds()) line.dateTime = RightNow();
    if (channel == ChatChannel::broadcast) line.msg = line.msg.substr(0, line.msg.find("@BGM = "));          // the sound it came with
    line.number = ++chat.lines;
    while (list.size() >= limit(channel)) list.pop_back();
    list.push_front(std::move(line));
}
void AddSystemChat(const Text& words) { KeepChat(ChatChannel::system, {.msg = words.str()}); }
