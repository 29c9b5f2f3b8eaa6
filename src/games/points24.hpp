#pragma once
#include <vector>

// All hands of four numbers from 1 to 10 of which 24 can be made, each number used once; fractions may come in between.
using Hand = std::vector<double>;
const std::vector<Hand>& Hands24();

double Reckon(double left, int operation, double right);        // 0 to 3: plus, minus, times, by
bool Is24(double number);                               // whatever thirds and sevenths leave behind
bool Makes24(const Hand& numbers);
