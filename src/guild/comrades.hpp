#pragma once

struct Role;

void BringComrades(Role& role);                         // two of its gang fight at its side in the next battle, unless its team does
