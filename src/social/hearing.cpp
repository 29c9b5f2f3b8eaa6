// What the server sends of the chat becomes lines.
#include "common/unasked.hpp"
#include "core/audio.hpp"
#include "core/date.hpp"
#include "data/server_text.hpp"
#include "game/feature.hpp"
#include "social/channels.hpp"
#include "social/conversations.hpp"
#include "social/messages.hpp"

#include <algorithm>

namespace {
using std::chrono::sys_seconds;
sys_seconds when(const std::string& time) { return serverTime(time).value_or(sys_seconds()); }          // none: now
sys_seconds when(sys_seconds time) { return time; }

ChatInfo line(const auto& sent) {
    ChatInfo line{.senderId = u32(sent.player), .senderName = sent.name, .msg = sent.comment, .type = ChatInfo::Kind(sent.type)};
    if constexpr (requires { sent.time; }) line.dateTime = when(sent.time);
    if constexpr (requires { sent.face; }) line.faceId = sent.face;
    return line;
}

// Whatever isn't plain words: what somebody does, a red packet's rustle, and what the server says by number.
ChatInfo understood(ChatInfo line) {
    if (line.type == ChatInfo::emote) line.msg = HandleHudong(line.senderName, line.msg);
    if (line.type == ChatInfo::redPacket || line.type == ChatInfo::chatPacket) PlayAudio("Sound/Game/Hongbao");
    if (!line.senderId) line.senderName = ParseServerString(line.senderName).str();
    bool isNumbered = line.type == ChatInfo::recruits || (line.type == ChatInfo::text && !line.senderId);
    if (isNumbered) line.msg = ParseServerString(line.msg).str();
    return line;
}

void hearWorld(const WorldMessages::Reply& sent) {
    std::vector<ChatInfo> world;
    for (auto each : sent.lines) {
        bool isAll = each.type >= WorldMessages::allServers;
        if (isAll) each.type -= WorldMessages::allServers;
        auto heard = understood(line(each));
        isAll ? AddChat(ChatChannel::servers, heard) : world.push_back(heard);
    }
    AddChat(ChatChannel::world, world);
}

void hearBroadcast(const BroadcastMessages::Reply& sent) {
    static const std::string star = "★";               // between the Chinese text and the English one
    for (auto& each : sent.lines) {
        auto heard = line(each);
        if (size_t at = heard.msg.find(star); at != heard.msg.npos)
            heard.msg = Text::english ? heard.msg.substr(heard.msg.rfind(star) + star.size()) : heard.msg.substr(0, at);
        heard.msg = ParseServerString(heard.msg).str();
        if (!heard.senderId) heard.senderName = ParseServerString(heard.senderName).str();
        AddChat(ChatChannel::broadcast, heard);
    }
}

void hearMissed(const MissedMessages::Reply& sent) {
    std::vector<ChatInfo> lines;
    for (auto& each : sent.lines) lines.push_back(line(each));
    std::ranges::stable_sort(lines, {}, &ChatInfo::dateTime);
    AddChat(ChatChannel::personal, lines);
    if (lines.size() > 1) MentionAtEntry(Text{"{0}条私聊消息", "{0} private messages"}(lines.size()));
}
}

void chatMessages(Feature& f) {
    f.atEntry(ReadTalks);
    f.atEntry<MissedMessages>();
    f.on<MissedMessages>(hearMissed);
    f.on<PersonalMessage>([](auto& sent) { AddChat(ChatChannel::personal, line(sent)); });
    f.on<TeamMessage>([](auto& sent) { AddChat(ChatChannel::team, understood(line(sent))); });
    f.on<GangMessage>([](auto& sent) {
        ChatInfo heard = understood(line(sent));
        if (heard.type == ChatInfo::chatPacket) heard.msg = ParseServerString(heard.msg).str();         // elsewhere a player's own words
        AddChat(ChatChannel::gang, heard);
    });
    f.on<PoolMessage>([](auto& sent) { AddChat(ChatChannel::pool, line(sent)); });
    f.on<WorldMessages>(hearWorld);
    f.on<BroadcastMessages>(hearBroadcast);
    f.on<BroadcastSound>([](auto&) { PlayAudio("Sound/Game/guangboxiaoxi"); });
    f.door("AddSystemChat", [](const std::string& words) { AddSystemChat(words); });
}
