// Who may speak where, and how it is sent.
#include "common/messages.hpp"
#include "core/audio.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/channels.hpp"
#include "social/messages.hpp"
#include "world/team.hpp"

namespace {
constexpr int worldly = 10;                             // the level from which on strangers listen

template <class M> Routine send(std::string words, ChatInfo::Kind kind) { co_await net().ask<M>({words, kind}); }

Routine sendTo(u32 player, std::string words, ChatInfo::Kind kind) {
    auto sent = co_await net().ask<SendPersonalMessage>({i32(player), words, kind});
    PlayAudio("Sound/Game/siliaofachu");
    ChatInfo own{.senderId = player, .senderName = home().RoleName, .msg = words, .faceId = home().myRole, .type = kind, .privateIsSelf = true};
    own.dateTime = serverTime(sent.time).value_or(own.dateTime);
    AddChat(ChatChannel::personal, own);
    if (kind != ChatInfo::voice) PlayTextSound(words, Channel::chat);
}
}

Text ChatRefusal(ChatChannel channel) {
    switch (channel) {
        case ChatChannel::personal:
            return home<Chat>().currentPrivateUserId ? Text() : Text{"请先选择一个私聊对象", "Choose whom you write to first"};
        case ChatChannel::team: return home<Team>().TeamMemberList.empty() ? Text{"你不在队伍中", "You are not in a team"} : Text();
        case ChatChannel::gang: return home().GangName.empty() ? Text{"你没有帮派", "You are in no gang"} : Text();
        case ChatChannel::servers:
        case ChatChannel::world:
            return home().RoleLv < worldly ? Text{"10级后才能在此频道发送消息", "You can write here from level 10 on"} : Text();
        case ChatChannel::pool: return home().isInDireduZezuPra ? Text() : Text{"修炼中的人才可以进行语音聊天", "Only those who practice can talk here"};
        default: return {"此频道无法发送消息", "Nobody can write in this channel"};
    }
}

Routine SendChat(ChatChannel channel, std::string words, ChatInfo::Kind kind, u32 player) {
    bool isFree = channel == ChatChannel::personal ? player : channel == ChatChannel::world && kind == ChatInfo::emote;
    co_await RefuseIf(isFree ? Text() : ChatRefusal(channel));
    switch (channel) {
        case ChatChannel::personal: co_return co_await sendTo(player, words, kind);
        case ChatChannel::team: co_await send<SendTeamMessage>(words, kind); break;
        case ChatChannel::gang: co_await send<SendGangMessage>(words, kind); break;
        case ChatChannel::servers: co_await send<SendServersMessage>(words, kind); break;
        case ChatChannel::world: co_await send<SendWorldMessage>(words, kind); break;
        case ChatChannel::pool: co_return net().tell<SendPoolMessage>({words, kind});
        default: break;
    }
    if (!(prefs().*kindOf(channel).tips)) PlayAudio("Sound/Game/siliaofachu");         // else one hears it come back
}
