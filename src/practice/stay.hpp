#pragma once
#include "core/routine.hpp"
#include "practice/role.hpp"

// A role's stay ends when it logs out, not when its line is lost. What it waits for ends then, too:
//     practice().run(match(role.id).asLongAs(ItStays(role)));
struct Stay { std::shared_ptr<void> now = std::make_shared<bool>(); };

inline std::function<Ready()> ItStays(const Role& role) {
    return [now = std::weak_ptr(role.get<Stay>().now)] { return now.expired() ? Ready::never : Ready::no; };
}
