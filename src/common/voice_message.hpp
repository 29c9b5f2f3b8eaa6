#pragma once
#include "social/chat.hpp"

#include <functional>
#include <map>

// Who holds a key or a finger speaks to others: to the team, or where `to` says. With touch browsing a finger that rests reads; there
// one taps first. Added to the keys and touches of a screen on which that can be done.
void addVoiceMessages(std::map<std::string, std::function<void()>>& keys, std::map<int, std::function<void()>>& touches,
                      std::function<ChatChannel()> to = [] { return ChatChannel::team; });
