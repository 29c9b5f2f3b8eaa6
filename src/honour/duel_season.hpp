#pragma once

struct Role;

// The practice world's Righteous Duel, for whoever lets people onto the stage.
constexpr int duelsFrom = 40;                           // the role's level
bool IsDuelOpen();
void MountStage(Role& role);
