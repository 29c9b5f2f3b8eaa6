#pragma once
#include "common/people.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "games/match.hpp"

// One invites, the other one is asked, and then they play. Each game has numbers of its own for it.
template <int inviting, int answering> struct Invitation {
    struct Ask { static constexpr int id = inviting; struct Request { u32 player; }; };
    struct Asked { static constexpr int id = inviting; struct Reply { u32 player; std::string name; }; };
    struct Answer { static constexpr int id = answering; struct Request { u32 player; bool accepts; }; };
    struct Refused { static constexpr int id = answering; struct Reply {}; };

    static void hear(Feature& f, const Text& invites) { // what is said behind the name of whoever does
        f.on<Asked>([invites](auto& asked) {
            AskedBy(asked.player, {Tamed(asked.name) + invites, 0, {"接受", "Accept"}}, [player = asked.player](bool accepts) { net().tell<Answer>({player, accepts}); });
        });
        f.on<Refused>([](auto&) { Msg(Phrase::hasDeclined); });
    }
    static void answer(Feature& f, const Deal& deal) {  // in the practice world
        f.practice<Ask>([deal](auto& asked, Role& role) { Invite(role, asked.player, deal, [](auto& role) { role.template tell<Refused>({}); }); });
        f.practice<Answer>([deal](auto& answer, Role& role) {
            if (answer.accepts && !NameOfPlayer(answer.player).empty()) SitDown(role, deal(answer.player));
        });
    }
};
