#pragma once
#include "core/routine.hpp"

Routine Housekeeping(bool hasGreeted);                  // what the housekeeper does for whoever lives there
