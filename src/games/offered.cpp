#include "games/offered.hpp"

#include "ui/dialogs.hpp"

Routine OfferGame(Text greeting, Text begin, Text rules) {
    while (co_await CreateDialog({greeting, {{begin}, {{"查看规则", "View rules"}}}}))
        co_await CreateDialog({rules, {{{"我知道了", "I see"}}}});
}
