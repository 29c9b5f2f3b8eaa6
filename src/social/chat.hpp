#pragma once
#include "net/wire.hpp"

// What has been said, the newest first.
struct ChatInfo {
    u32 senderId = 0;
    std::string msg;
    int type = 0;                                       // 0: plain text, 1: a voice message
};
struct PrivateChatInfo {
    std::vector<ChatInfo> chatList;                     // with one player
};
struct Chat {
    std::vector<ChatInfo> teamChatList, factionChatList, worldChatList, mapChatList;
    std::vector<PrivateChatInfo> privateChatList;
};
