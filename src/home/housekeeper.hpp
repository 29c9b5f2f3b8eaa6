#pragma once
#include "core/routine.hpp"

Routine Housekeeping();                                 // what the housekeeper does for whoever lives there
