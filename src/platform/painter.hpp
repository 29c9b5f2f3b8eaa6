/*
 * Offers the one call that puts a whole drawing on a canvas.
 */
#pragma once
#include "platform/canvas.hpp"

void paint(const Drawing& drawing, Canvas& canvas);
