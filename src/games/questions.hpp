#pragma once
#include "data/tables.hpp"

#include <vector>

// What is worth knowing, in four subjects. The school asks it, and the examination.
enum Subject { mixed = -1, history = 1, language = 2, commonSense = 4, biology = 5 };
const Question& AnyQuestion(int subject);               // an empty one if there is none
std::vector<Text> AnswersOf(const Question& question);  // in any order
