#pragma once
#include "core/routine.hpp"
#include "items/bag.hpp"

// What a thing of the bag is good for: it is used here, one or several, or leads to where it is used.
bool IsUsable(const BagRow& thing);
Routine UseOne(BagRow thing);

Text SeveralName(const BagRow& thing);                  // several at once, or one after the other by themselves
bool AreSeveralUsable(const BagRow& thing);
Routine UseSeveral(BagRow thing);

RoutineFor<int> HowManyOf(BagRow thing, Text tip, Text name, std::string first = {});           // three digits at most
