#pragma once
#include "core/clock.hpp"
#include "platform/platform.hpp"

// co_await PlayAudio("Sound/System/edge") goes on when it is over; a missing file never holds anything up.
Until PlayAudio(const std::string& name, const Sound& how = {});

void ApplyVolumes();                        // after a volume or the mute switch has changed
