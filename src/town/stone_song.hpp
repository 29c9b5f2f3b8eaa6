#pragma once
struct Role;

void SingWithStone(Role& role);                         // refused when it doesn't sing
