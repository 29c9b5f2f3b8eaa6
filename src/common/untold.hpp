#pragma once
#include "core/routine.hpp"
#include "ui/element.hpp"

// Stands in front of a list that the server hasn't told, and asks for it once more.
void AddUntold(ScreenElement& to, const Text& name, std::function<bool()> isTold, std::function<Routine()> ask);
