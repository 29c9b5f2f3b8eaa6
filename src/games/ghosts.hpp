#pragma once
#include "data/map_file.hpp"

Area SquareOf(int ghost);                               // that it guards
