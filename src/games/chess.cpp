#include "games/chess.hpp"

#include "core/chance.hpp"

#include <algorithm>
#include <cstdlib>

namespace {
enum Rank { king = 1, advisor, bishop, rook, knight, cannon, pawn };
constexpr int worth[] = {0, 80, 75, 70, 65, 60, 72, 55}, plain = 10;

Rank rankOf(int piece) { return Rank(piece % 10); }

bool isOutranked(Rank attacker, Rank target) {
    if (target == pawn) return attacker != king;
    if (target == king) return attacker == king || attacker == pawn;
    return target >= attacker;
}

int distance(int from, int to) {                        // 0 where they share no line
    int columns = std::abs(from % 8 - to % 8), rows = std::abs(from / 8 - to / 8);
    return columns && rows ? 0 : columns + rows;
}

// What stands between two squares of a line, open or hidden.
int between(const ChessBoard& board, int from, int to) {
    int step = from / 8 == to / 8 ? 1 : 8, count = 0;
    for (int square = std::min(from, to) + step; square < std::max(from, to); square += step) count += board.at[size_t(square)] != ChessBoard::nobody;
    return count;
}
}

ChessMove Turn(int square) { return {u8(square % 8), u8(square / 8), ChessMove::turning, 0}; }
ChessMove Move(int from, int to) { return {u8(from % 8), u8(from / 8), u8(to % 8), u8(to / 8)}; }

bool ChessBoard::MayMove(int from, int to) const {
    int piece = at[size_t(from)], target = at[size_t(to)], far = distance(from, to);
    if (target == nobody) return far == 1;
    if (target == hidden || IsRed(target) == IsRed(piece)) return false;
    if (rankOf(piece) == cannon) return far > 1 && between(*this, from, to) == 1;
    return far == 1 && isOutranked(rankOf(piece), rankOf(target));
}

void ChessBoard::apply(const ChessMove& move) {
    if (move.isTurn()) at[size_t(move.from())] = move.dy;
    else at[size_t(move.to())] = std::exchange(at[size_t(move.from())], nobody);
}

ChessGame ChessGame::Deal() {
    ChessGame game;
    constexpr int counts[] = {0, 1, 2, 2, 2, 2, 2, 5};
    std::vector<u8> set;
    for (int colour : {0, 10})
        for (int rank = king; rank <= pawn; ++rank) set.insert(set.end(), size_t(counts[rank]), u8(colour + rank));
    for (auto& piece : game.dealt) {
        auto drawn = set.begin() + Any(int(set.size()));
        piece = *drawn;
        set.erase(drawn);
    }
    return game;
}

std::optional<ChessMove> ChessGame::play(bool isRed, ChessMove move) {
    if (isRed != isRedRound || !move.isOnBoard()) return {};
    auto from = size_t(move.from());
    if (move.isTurn()) {
        if (board.at[from] != ChessBoard::hidden) return {};
        move.dy = dealt[from];
    } else {
        if (!board.IsOpen(int(from)) || ChessBoard::IsRed(board.at[from]) != isRed || !board.MayMove(int(from), move.to())) return {};
        dealt[size_t(move.to())] = std::exchange(dealt[from], ChessBoard::nobody);
    }
    board.apply(move);
    isRedRound = !isRedRound;
    return move;
}

std::optional<ChessMove> ChessGame::choose() const {
    std::vector<ChessMove> best;
    int most = 0;
    auto offer = [&](ChessMove move, int value) {
        if (value > most) best.clear(), most = value;
        if (value == most) best.push_back(move);
    };
    for (int from = 0; from < ChessBoard::squares; ++from) {
        if (board.at[size_t(from)] == ChessBoard::hidden) offer(Turn(from), plain);
        if (!board.IsOpen(from) || ChessBoard::IsRed(board.at[size_t(from)]) != isRedRound) continue;
        for (int to = 0; to < ChessBoard::squares; ++to)
            if (board.MayMove(from, to)) offer(Move(from, to), board.IsOpen(to) ? worth[rankOf(board.at[size_t(to)])] : plain);
    }
    if (best.empty()) return {};
    return best[size_t(Any(int(best.size())))];
}

std::optional<bool> ChessGame::hasRedWon() const {
    auto isLeft = [this](bool isRed) { return std::ranges::any_of(dealt, [=](u8 piece) { return piece != ChessBoard::nobody && ChessBoard::IsRed(piece) == isRed; }); };
    bool red = isLeft(true), black = isLeft(false);
    return red && black ? std::nullopt : std::optional(red);
}
