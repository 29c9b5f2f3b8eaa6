#pragma once
#include "social/chat.hpp"

// Private talks, which outlive the program.
PrivateChatInfo& TalkWith(u32 player, const std::string& name, int face);       // there as soon as somebody asks for it; the first one is open
PrivateChatInfo& TalkWith(const ChatInfo& line);
void ReadTalks();                                       // of the role that plays, once
void KeepTalks();
