#pragma once
#include "games/chess.hpp"
#include "games/invitations.hpp"

// Dark chess between two players. The server deals, judges, and keeps the time.
using ChessInvitation = Invitation<1241, 1242>;
struct StartChess {
    static constexpr int id = 1243;
    struct Reply { std::string red, black; };
};
struct PlayChess {
    static constexpr int id = 1244;
    using Request = ChessMove;
};
struct ChessPlayed {
    static constexpr int id = 1244;
    using Reply = ChessMove;
};
struct GiveUpChess {
    static constexpr int id = 1245;
    struct Request { static constexpr Keys<0> keys{}; };
};
struct ChessEnded {
    static constexpr int id = 1245;
    struct Reply { bool hasRedWon; };
};
struct ResumeChess {
    static constexpr int id = 1248;
    struct Reply { std::string red, black; bool isRedRound; u8 seconds; std::array<u8, ChessBoard::squares> squares; };
};
