// The practice world's half of dark chess: the other side of the board, and what a game brings.
#include "core/chance.hpp"
#include "games/chess_messages.hpp"
#include "games/game_won.hpp"
#include "practice/fellows.hpp"

namespace {
constexpr int minutes = 10;                             // games with the old man, played to their end

Routine takeRevenge(u32 id, u32 with) {
    co_await wait(8);
    if (auto* role = PlayedRole(id); role && !MatchOf(*role)) role->tell<ChessInvitation::Asked>({with, NameOfPlayer(with)});
}

class ChessMatch : public Match {
public:
    using Match::Match;

    void show(const Role& role, bool isNew) const override {
        std::string other = NameOfPlayer(with), red = amRed ? role.name : other, black = amRed ? other : role.name;
        if (isNew) return role.tell<StartChess>({red, black});
        role.tell<ResumeChess>({red, black, game.isRedRound, u8(std::max(0.0, turnEnds - gameTime())), game.board.at});
    }
    bool isTheirs() const override { return game.isRedRound != amRed; }
    void play(Role& role) override {
        auto chosen = game.choose();
        chosen ? move(role, !amRed, *chosen) : finish(role, amRed);
    }
    void runOut(Role& role) override { end(role, !amRed); }

    void move(Role& role, bool isRed, const ChessMove& move) {
        auto seen = game.play(isRed, move);
        if (!seen) return;
        role.tell<ChessPlayed>(*seen);
        if (auto hasRedWon = game.hasRedWon()) return finish(role, *hasRedWon);
        passTurn();
    }
    bool amRed = Any(2) == 0;                           // the role

private:
    ChessGame game = ChessGame::Deal();

    static void end(Role& role, bool hasRedWon) {
        LeaveTable(role);
        role.tell<ChessEnded>({hasRedWon});
    }
    void finish(Role& role, bool hasRedWon) {
        end(role, hasRedWon);
        if (with == oldPlayer) CountGame(role, Hours::darkChess, minutes);
        if (hasRedWon != amRed) return;
        PayForGame(role);
        practice().run(takeRevenge(role.id, with));
    }
};
}

void chessMatches(Feature& f) {
    ChessInvitation::answer(f, [](u32 with) { return std::make_shared<ChessMatch>(with); });
    f.practice<PlayChess>([](auto& move, Role& role) {
        if (auto match = std::dynamic_pointer_cast<ChessMatch>(MatchOf(role))) match->move(role, match->amRed, move);
    });
    f.practice<GiveUpChess>([](auto&, Role& role) { LeaveTable(role); });
}
