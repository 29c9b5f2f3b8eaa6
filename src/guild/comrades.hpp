#pragma once
#include "practice/sayings.hpp"

#include <vector>

// Where a gang fights, nobody of the practice world's is alone: two of those who are there come along.
std::vector<u32> ComradesOf(Role& role);
Text NamesOf(const std::vector<u32>& comrades);         // "陆行舟和沈青禾"; none: "大家"
void BringComrades(Role& role, const std::string& talk);        // into the next battle; talk: their moment in the table Saying
Text WhatComradesSay(Role& role, const std::string& talk, std::optional<Chatter> turn = {});      // empty: nothing that is new
