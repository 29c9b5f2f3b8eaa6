#pragma once
#include "core/text.hpp"

// What newcomers are told in the words of keys, for whoever plays with fingers or the mouse now: 请按上光标 becomes 请向上滑.
Text Coached(Text withKeys);
