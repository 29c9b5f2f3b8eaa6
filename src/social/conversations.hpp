#pragma once
#include "social/chat.hpp"

// Private talks, which outlive the program.
struct Addressed { ChatChannel channel = ChatChannel::none; u32 by = 0; double since = 0; };          // where somebody waits for an answer
PrivateChatInfo& TalkWith(u32 player, const std::string& name, int face);       // there as soon as somebody asks for it
PrivateChatInfo& TalkWith(const ChatInfo& line);
void BringForward(u32 player);                          // the latest talk stands first
void ReadTalks();                                       // of the role that plays, once
void KeepTalks();
