#pragma once
#include "core/text.hpp"
#include "net/wire.hpp"

#include <deque>

// What is said in the game. Lines belong to the role that plays: who has something to tell files it here, whether or not the chat
// is open, and the player can go back to it.
enum class ChatChannel : u8 { broadcast, personal, team, gang, servers, world, system, pool, none };       // pool: of those who practise there

struct ChatInfo {
    enum Kind : u8 { text, voice, redPacket, attributes, chatPacket, recruits, emote, battle, recalled };
    u32 senderId = 0;                                   // 0: the system
    std::string senderName = {};
    std::chrono::sys_seconds dateTime = {};             // none: now
    std::string msg = {};                               // of a voice message, a packet or a battle its number; of a recall the line's time
    int faceId = 0;
    Kind type = text;
    bool privateIsSelf = false;                         // the player's own, in a talk
    int number = 0;                                     // tells lines apart; 0: nothing has been said yet
};
using ChatLines = std::deque<ChatInfo>;                 // the newest first

struct PrivateChatInfo {                                // a talk with one player
    u32 senderID = 0;
    std::string senderName = {};
    int faceID = 0;
    ChatLines chatList = {};
};

struct Chat {
    std::array<ChatLines, 8> channels = {};             // but for private talks
    std::deque<PrivateChatInfo> privateChatList = {};   // the one that began last first
    std::set<u32> blocked = {};                         // whom the player doesn't want to hear: his black list

    ChatChannel chatChannel = ChatChannel::team;        // the one on the screen
    u32 currentPrivateUserId = 0;                       // with whom a talk is open there; 0: nobody
    int lines = 0;                                      // filed so far

    ChatLines& operator[](ChatChannel channel) { return channels[size_t(channel)]; }
    PrivateChatInfo* talk(u32 player);
};

// Files a line, and tells it as the player has set it for this channel: AddChat(ChatChannel::team, {.msg = words.str()});
void AddChat(ChatChannel channel, ChatInfo line);
void AddChat(ChatChannel channel, std::vector<ChatInfo> lines);         // that came together: the last one is told
void KeepChat(ChatChannel channel, ChatInfo line);      // only to be found there
void AddSystemChat(const Text& words);                  // the same, in the system's channel

bool IsRecordingVoice();                                // the player speaks into a message
Text ChatRefusal(ChatChannel channel);                  // why the player can't speak there now; empty: he can
void AddPrivateChat(u32 player, const std::string& name, int face);     // opens a talk with somebody, on the screen
