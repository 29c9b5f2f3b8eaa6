#pragma once

struct HomePet;

// What a pet gains in the gang's practice room, on both sides.
constexpr int mostMinutes = 8 * 60;                     // that count in a day
int PracticeExp(int minutes, int petLevel);
bool MayPractice(const HomePet& pet, int roleLevel);
