#pragma once
#include "net/wire.hpp"

#include <array>
#include <optional>
#include <vector>

// One turn, as both players see it: an open piece moves from one square to another, or a hidden one is turned over.
struct ChessMove {
    u8 sx = 0, sy = 0, dx = 0, dy = 0;                  // turned over, dx is 255 and dy the piece that shows

    static constexpr u8 turning = 255;
    bool isTurn() const { return dx == turning; }
    int from() const { return sx + 8 * sy; }
    int to() const { return dx + 8 * dy; }
    bool isOnBoard() const { return sx < 8 && sy < 4 && (isTurn() || (dx < 8 && dy < 4)); }
};
ChessMove Turn(int square);
ChessMove Move(int from, int to);

// Dark chess: 32 pieces lie face down on four rows of eight squares. A piece is its rank, from the king to the pawn, and black ones
// have 10 added.
struct ChessBoard {
    static constexpr int squares = 32;
    static constexpr u8 hidden = 0, nobody = 255;
    std::array<u8, squares> at = {};

    static bool IsRed(int piece) { return piece < 10; }
    bool IsOpen(int square) const { return at[size_t(square)] != hidden && at[size_t(square)] != nobody; }
    bool MayMove(int from, int to) const;               // the open piece that stands there
    void apply(const ChessMove& move);
};

// Deals, judges, and plays for a robot.
struct ChessGame {
    ChessBoard board = {};                              // what both see
    std::array<u8, ChessBoard::squares> dealt = {};     // what stands there in truth
    bool isRedRound = true;

    static ChessGame Deal();
    std::optional<ChessMove> play(bool isRed, ChessMove move);      // what both see then; none: it is against the rules
    std::optional<ChessMove> choose() const;            // for whose turn it is: the best capture, else anything; none: nothing is left
    std::optional<bool> hasRedWon() const;              // once only one side has pieces
};
