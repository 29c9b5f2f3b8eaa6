#pragma once
#include <functional>
#include <string>

// Walks to "(6,299,303)": map, x and z; map 0 is the present one. Leads over other maps where it must.
void StartTraceNpc(const std::string& target, std::function<void()> arrived = {});

bool isExpectedElsewhere();                     // the role has asked for another map, and the answer isn't there yet
