// Dark chess as one plays it: a board walked square by square, and the table where it stands.
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "core/speech.hpp"
#include "games/chess_messages.hpp"
#include "games/offers.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"

#include <cmath>

namespace {
Text pieceName(int piece) {
    static const Text names[2][8] = {
        {{}, {"红帅", "Red King"}, {"红仕", "Red Advisor"}, {"红相", "Red Bishop"}, {"红车", "Red Rook"}, {"红马", "Red Knight"}, {"红炮", "Red Cannon"}, {"红兵", "Red Pawn"}},
        {{}, {"黑将", "Black King"}, {"黑士", "Black Advisor"}, {"黑象", "Black Bishop"}, {"黑车", "Black Rook"}, {"黑马", "Black Knight"}, {"黑炮", "Black Cannon"}, {"黑卒", "Black Pawn"}}};
    return piece / 10 < 2 && piece % 10 < 8 ? names[piece / 10][piece % 10] : Text();
}
Text letter(int piece) {                                // as it stands on the board
    static const Text letters[2][8] = {{{}, {"帅", "K"}, {"仕", "A"}, {"相", "B"}, {"俥", "R"}, {"傌", "N"}, {"炮", "C"}, {"兵", "P"}},
        {{}, {"将", "k"}, {"士", "a"}, {"象", "b"}, {"車", "r"}, {"馬", "n"}, {"砲", "c"}, {"卒", "p"}}};
    Text known = piece / 10 < 2 && piece % 10 < 8 ? letters[piece / 10][piece % 10] : Text();
    return ChessBoard::IsRed(piece) ? "<color=red>" + known + "</color>" : known;
}
Text withoutColour(Text name) {
    constexpr size_t oneCharacter = 3;
    return {name.zh.substr(std::min(name.zh.size(), oneCharacter)), name.en};
}

class ChessLayer : public GameBase {
public:
    ChessLayer(std::string red, std::string black, std::optional<ChessGame> robots = {})
        : GameBase(2), red(std::move(red)), black(std::move(black)), robots(std::move(robots)) {
        whileOpen<Undisturbed>(Saying::chat);
        elements.Columns(8);
        for (int child = 0; child < ChessBoard::squares; ++child) {         // the highest row is drawn first
            int square = (3 - child / 8) * 8 + child % 8;
            elements.Plain([this, square] { return words(square); }, [this, square] { press(square); }).Seen([this, square] { return seen(square); });
        }
        elements.current = 24;
        headline = {"暗棋", "Dark chess"};
        operations[FingerLeft] = [this] { walk(-1, 0, "left_select"); };
        operations[FingerRight] = [this] { walk(+1, 0, "right_select"); };
        operations[FingerDown] = [this] { walk(0, -1, "left_select"); };
        operations[FingerUp] = [this] { walk(0, +1, "right_select"); };
        operations[Press] = [this] { press(focused()); };
        operations[Back] = [this] { PlayAudio("Sound/System/back"), run(quit()); };
        operations[FingerLeftII] = [this] { PlayTextSound(state()); };
        operations[FingerRightII] = [this] { PlayTextSound(last); };
    }
    explicit ChessLayer(const ResumeChess::Reply& game) : ChessLayer(game.red, game.black) {
        resumed = true;
        board.at = game.squares;
        isRedRound = game.isRedRound;
        turnEnds = ToldAt() + game.seconds;
    }
    void Init() override {
        if (resumed) return PlayTextSound(state());
        PlayTextSound(opening(), Channel::chat);
        if (robots && !amRed()) run(think());
    }
    void UpdateAlways() override {
        if (robots || std::exchange(secondsTold, secondsLeft()) == secondsLeft()) return;
        if ((secondsTold >= 1 && secondsTold <= 5) || secondsTold == 10) PlayAudio("Voice/Game/" + std::to_string(secondsTold), {.voice = true});
    }

    void OnMoveChess(const ChessMove& move) {           // what either side has done
        if (!move.isOnBoard()) return;
        last = sentence(move);
        PlayAudio(move.isTurn() ? "Sound/Game/ChessTurn" : "Sound/Game/ChessMove");
        if (!move.isTurn() && board.IsOpen(move.to())) PlayAudio("Sound/Game/ChessEat");
        board.apply(move);
        if (selected == move.to()) selected.reset();    // it has been taken
        PlayTextSound(last, isMyTurn() ? Channel::common : Channel::chat);
        isRedRound = !isRedRound;
        turnEnds = ToldAt() + Match::turnLasts;
    }
    void OnGameResult(bool hasRedWon) {
        bool won = hasRedWon == amRed();
        bool isNews = began == gameTime() && !resumed;  // over before one heard it begin
        PlayOutcome(won);
        Msg((isNews ? headline + Text{"，", ". "} + opening() + Text{"，", ". "} : Text()) + (won ? Text{"游戏胜利", "You win"} : Text{"游戏失败", "You lose"}));
        leave();
    }
    bool isWithRobot() const { return robots.has_value(); }

private:
    const double began = gameTime();
    std::string red, black;
    std::optional<ChessGame> robots;                    // a game that a robot deals and judges
    ChessBoard board;
    bool isRedRound = true, resumed = false;
    std::optional<int> selected;
    Text last;
    double turnEnds = ToldAt() + Match::turnLasts;
    int secondsTold = 0;

    bool amRed() const { return red == home().RoleName; }
    bool isMyTurn() const { return isRedRound == amRed(); }
    int secondsLeft() const { return std::max(0, int(turnEnds - gameTime())); }
    int focused() const { return (3 - elements.current / 8) * 8 + elements.current % 8; }

    static Text name(int piece) { return piece == ChessBoard::hidden ? Text{"暗", "Hidden"} : piece == ChessBoard::nobody ? Text{"空", "Empty"} : pieceName(piece); }
    Text words(int square) const {
        return Text{"{0}{1}，{2}", "{0} {1}, {2}"}(name(board.at[size_t(square)]), square % 8 + 1, square / 8 + 1);
    }
    Text seen(int square) const {
        int piece = board.at[size_t(square)];
        Text word = piece == ChessBoard::hidden ? Text("●") : piece == ChessBoard::nobody ? Text("·") : letter(piece);
        return selected == square ? "[" + word + "]" : word;
    }
    Text opening() const { return amRed() ? Text{"你是红方，先手行动", "You are Red, move first"} : Text{"你是黑方，对方先手", "You are Black, they move first"}; }
    Text state() const {
        Text time = robots ? Text() : Text{"，剩余{0}秒", ", {0} second{s} left"}(secondsLeft());
        return Text{"{0}行动{1}，红方{2}，黑方{3}", "{0} to move{1}, Red is {2}, Black is {3}"}(isRedRound ? Text{"红方", "Red"} : Text{"黑方", "Black"}, time, red, black);
    }
    Text sentence(const ChessMove& move) const {
        if (move.isTurn()) return Text{"翻{0}，{1}{2}", "{0}, {1} turns over, {2}"}(move.sx + 1, move.sy + 1, pieceName(move.dy));
        int right = move.dx - move.sx, up = move.dy - move.sy;
        Text way = right > 0 ? Text{"右", "Right "} : right < 0 ? Text{"左", "Left "} : up > 0 ? Text{"上", "Up "} : Text{"下", "Down "};
        Text eaten = pieceName(board.IsOpen(move.to()) ? board.at[size_t(move.to())] : 0);
        if (!eaten.empty()) eaten = Text{"吃", ", takes the "} + withoutColour(eaten);
        return Text{"{0}，{1}{2}{3}{4}", "{0}, {1} {2} {3}{4}"}(
            move.sx + 1, move.sy + 1, pieceName(board.at[size_t(move.from())]), way + std::to_string(std::abs(right ? right : up)), eaten);
    }

    void walk(int right, int up, const std::string& sound) {
        int x = focused() % 8 + right, y = focused() / 8 + up;
        bool isThere = x >= 0 && x < 8 && y >= 0 && y < 4;
        PlayAudio("Sound/System/" + sound);
        if (!isThere) PlayAudio("Sound/System/edge");
        focus.JumpToLayer(elements, isThere ? (3 - y) * 8 + x : elements.current);
    }

    void press(int square) {
        int piece = board.at[size_t(square)];
        if (!isMyTurn()) return;
        if (piece == ChessBoard::hidden) return act(Turn(square));
        if (board.IsOpen(square) && ChessBoard::IsRed(piece) == amRed()) {
            bool again = selected == square;
            PlayAudio(again ? "Sound/Game/ChessSelectCancel" : "Sound/Game/ChessSelect");
            selected = again ? std::nullopt : std::optional(square);
        } else if (selected && board.MayMove(*selected, square)) act(Move(*selected, square));
        else if (selected) PlayAudio("Sound/Game/ChessForbid");
    }
    void act(const ChessMove& move) {
        selected.reset();
        if (!robots) return net().tell<PlayChess>(move);
        judge(robots->play(amRed(), move));
        run(think());
    }
    Routine think() {
        co_await wait(1);
        if (robots->isRedRound == amRed()) co_return;
        auto chosen = robots->choose();
        if (!chosen) co_return OnGameResult(amRed());
        judge(robots->play(!amRed(), *chosen));
    }
    void judge(const std::optional<ChessMove>& move) {
        if (auto hasRedWon = robots->hasRedWon()) OnGameResult(*hasRedWon);
        else if (move) OnMoveChess(*move);
    }

    Routine quit() {
        co_await CreateMakeSure({"你确定要退出本局暗棋游戏吗？", "Give up this game of Dark Chess?"});
        if (!robots) net().tell<GiveUpChess>();
        leave();
    }
};

// The table

void practise() {
    std::string me = home().RoleName, robot = robotName.str();
    bool amRed = Any(2) == 0;
    screens().LoadScene<ChessLayer>(amRed ? me : robot, amRed ? robot : me, ChessGame::Deal());
}

GameTable table() {
    return {{"你不是棋桌的主人，不能邀请", "This board isn't yours, so you can't invite anybody"},
        {"你不是棋桌的主人，不能进行游戏", "This board isn't yours, so you can't play here"},
        [](u32 player) { net().tell<ChessInvitation::Ask>({player}); }, practise,
        {{{"查看游戏规则", "View game rules"},
             {"中国象棋的32个棋子背面朝上随机分布在4乘8格子的棋盘上。\n红黑双方交替轮流行动，可以选择翻开一个背面朝上的棋子，或者移动一个己方的棋子，每个棋子每次只能移动一格。\n按照将/帅>士>相>车>马>兵/卒>将/帅的规则吃子，相同类型的棋子也可以互吃。\n炮可以吃任何棋子，但需要中间间隔一子，除兵/卒外任何棋子也都可以吃炮。\n率先吃掉对方所有棋子的一方获得胜利。",
                 "The 32 pieces of Chinese chess lie face down, in random order, on a board of 4 rows with 8 squares each.\nRed and Black take turns. On your turn, turn a hidden "
                 "piece over, or move one of your own by one square.\nA piece takes those of its own rank or lower: king, advisor, bishop, rook, knight, pawn. The pawn alone takes the king, "
                 "who can't take it.\nA cannon takes anything, but only over exactly one other piece between. All but pawns can take a cannon.\nWhoever takes all pieces of the other side wins."}},
            {{"查看操作方法", "How to play it by ear"},
                {"下半屏上下左右滑切换棋子焦点，上半屏上滑选择棋子/走棋/翻棋，上半屏下滑退出游戏，上半屏左滑朗读当前棋局信息，上半屏右滑重复朗读最近一步走棋信息。用键盘时，光标切换棋子焦点，回车键选择棋子、走棋、翻棋，退格键退出游戏，Home键朗读当前棋局信息，End键重复朗读最近一步走棋信息。",
                    "The lower half of the screen: swipe to walk the board. The upper half: up selects, moves or turns a piece over, down leaves the game, left tells how it stands, right repeats the last move.\nWith a keyboard: arrows walk the board, Return selects, moves or turns a piece over, Backspace leaves the game, Home tells how it stands, End repeats the last move."}}}};
}

void stand(const auto&... game) {                       // in place of the one before
    if (auto* before = screens().GetSceneLayerController<ChessLayer>()) before->close();
    screens().LoadScene<ChessLayer>(game...);
}
}

void chess(Feature& f) {
    f.door("Chess", practise);
    f.door("TalkNpc105", [] { return AtTable(table()); });
    f.door("ChessTable", [] { return AtTable(table(), oldPlayer); });
    f.offer(oldPlayer, {"下暗棋", "Play dark chess"}, "ChessTable");

    ChessInvitation::hear(f, {"邀请你进行暗棋游戏，你要接受邀请吗？", " invites you to a game of dark chess. Do you accept?"});
    f.on<StartChess>([](auto& game) { OnceFree([game] { stand(game.red, game.black); }); });
    f.on<ResumeChess>([](auto& game) { OnceFree([game] { stand(game); }); });
    f.on<ChessPlayed>([](auto& move) { PlayOn<ChessLayer>([move](auto& board) { if (!board.isWithRobot()) board.OnMoveChess(move); }); });
    f.on<ChessEnded>([](auto& game) { PlayOn<ChessLayer>([game](auto& board) { if (!board.isWithRobot()) board.OnGameResult(game.hasRedWon); }); });
}
