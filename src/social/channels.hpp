#pragma once
#include "core/conductor.hpp"
#include "core/prefs.hpp"
#include "player.hpp"
#include "social/chat.hpp"

// How the channels differ.
struct ChannelKind {
    Text name;
    Text from = {};                                     // in front of who speaks there
    const char* sound = "";
    Pref<bool> GamePrefs::*tips = nullptr, GamePrefs::*speak = nullptr, GamePrefs::*play = nullptr;      // what the player has set for new lines
};
const ChannelKind& kindOf(ChatChannel channel);

Text WhatIsSaid(const ChatInfo& line);                  // "：" and the words, or what somebody has done
std::string HandleHudong(const std::string& who, const std::string& sent);         // the sentence of what somebody does
Routine SendChat(ChatChannel channel, std::string words, ChatInfo::Kind kind, u32 player = home<Chat>().currentPrivateUserId);
void AreFound(ChatChannel channel, u32 talk);           // its lines are on the screen: those that wait aren't told any more
void PlayVoiceMessage(const std::string& clip, Word turn = {.kind = Saying::chat});           // one after the other
