#pragma once
#include "common/role_level.hpp"
#include "core/text.hpp"

// What a step makes of the role. The server only tells it when asked, so this asks right before the step and right behind it:
//     Stronger role;
//     auto now = co_await net().ask<RefineOwn>(…);
//     co_await role.tell({"精炼成功", "It worked"});             // "精炼成功，攻击增加3"
// Who goes on before he has heard it hears the sum with the next one.
class Stronger {
public:
    Stronger();
    Until tell(const Text& done, const Text& next = {}) const;         // next: what stands behind the figures

private:
    Figures before = std::make_shared<std::optional<Attributes>>(), after = std::make_shared<std::optional<Attributes>>();
};
