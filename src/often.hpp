#pragma once
// What most files include: quick builds read it once for all of them. Each file still includes what it uses, as the release is built
// without this.
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "std.hpp"
#include "ui/input_sure.hpp"
