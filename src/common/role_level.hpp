#pragma once
#include "account/attributes.hpp"
#include "core/routine.hpp"
#include "net/connection.hpp"

#include <memory>
#include <optional>

// A higher level is heard, but for the first that is told of a role. 0 tells nothing.
void SetRoleLv(int level);

Routine LearnRoleInfo(Wait wait = Wait::shown);                                // what the role can do and bear, as the server has it now
using Figures = std::shared_ptr<std::optional<Attributes>>;
void AskFigures(Figures into, Wait wait);               // the same without waiting here

struct Role;
void TellRoleInfo(Role& role);                          // in the practice world, to its player: what it has become
