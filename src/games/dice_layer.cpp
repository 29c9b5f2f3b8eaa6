// Liar dice: what one believes, what one bids, and who sits at the other side.
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "core/speech.hpp"
#include "games/dice.hpp"
#include "games/game_won.hpp"
#include "games/invitations.hpp"
#include "games/offers.hpp"
#include "home/farm.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"

namespace {
using DiceInvitation = Invitation<1261, 1262>;
struct StartDice {
    static constexpr int id = 1263;
    struct Reply { std::string name; i32 player; bool isFirst; std::array<u8, 3> dice; };
};
struct PlayDice {
    static constexpr int id = 1264;
    struct Request { u8 count, face; };
};
struct DicePlayed {
    static constexpr int id = 1264;
    struct Reply { bool isFirst; u8 count, face; };
};
struct GiveUpDice {
    static constexpr int id = 1265;
    struct Request { static constexpr Keys<0> keys{}; };
};
struct DiceEnded {
    static constexpr int id = 1265;
    struct Reply { bool won; std::array<u8, 3> dice; };
};
const Text waitForOther{"请先等待对方选择", "Wait for the other player"};

void practise();

class DiceLayer : public GameBase {
public:
    explicit DiceLayer(const StartDice::Reply& start) : player(u32(start.player)), isFirst(start.isFirst) {
        whileOpen<Undisturbed>(Saying::chat);
        if (player) std::ranges::copy(start.dice, dice.begin() + 3);
        else dice = Rolled(), isFirst = Any(2) == 0;
        elements.Plain([this] { return Text{"我的点数：", "Your dice: "} + faces(3); });
        elements.Plain([this] { return Text{"对方点数：", "Theirs: "} + (won ? faces(0) : Text{"未知", "Unknown"}); });
        elements.Plain([this] { return standing.count ? Text{"当前叫数：", "Current bid: "} + said(standing) : Text{"还未叫数", "No bid yet"}; });
        choose({"设置叫数数量，当前{0}", "How many, {0} now"}, next.count);
        choose({"设置叫数点数，当前{0}", "Which number, {0} now"}, next.face);
        elements.Plain({"相信并叫数", "Believe it, and bid"}, [this] { return bid(next); });
        elements.Plain({"不信", "Don't believe it"}, [this] { return disbelieve(); });
        elements.Plain([this] { return state(); }, [this] { if (won && mayGoOn()) again(); });
        elements.back = [this] { return quit(); };
    }
    void Init() override {
        focus.JumpToLayer(elements, 0, false);
        PlayTextSound((isFirst ? Text{"先手叫数，", "You bid first. "} : Text{"对方叫数，", "They bid first. "}) + focus.Words(), Channel::chat);
        takeTurn();
    }

    void OnSendSelect(bool byFirst, const DiceBid& bid) {
        bool mine = byFirst == isFirst;
        if (!bid.count)
            return PlayTextSound(mine ? Text{"你选择不信", "You don't believe it"} : Text{"对方选择不信", "They don't believe it"});
        standing = bid;
        PlayTextSound(said(bid), Channel::chat);
        isFirstsTurn = !byFirst;
        takeTurn();
    }
    void OnGameResult(bool isWon, const std::array<u8, 3>& theirs) {
        std::ranges::copy(theirs, dice.begin());
        won = isWon;
        PlayOutcome(isWon);
        if (mayGoOn()) focus.JumpToLayer(elements, elements.size() - 1, false);         // where the click is that it tells of
        PlayTextSound(Text{"对方点数：", "Theirs: "} + faces(0) + Text{"，", ". "} + state());
    }
    bool isWithRobot() const { return !player; }

private:
    const u32 player;                                   // 0: a robot
    bool isFirst;                                       // the player bids first
    Dice dice = {};                                     // the other's are known in the end, a robot's from the start
    bool isFirstsTurn = true;
    DiceBid standing, next{1, 2};
    std::optional<bool> won;
    double turnEnds = 0;

    int secondsLeft() const { return int(std::max(0.0, turnEnds - gameTime())); }
    bool isMyTurn() const { return isFirstsTurn == isFirst; }
    bool mayGoOn() const { return !player || home<Farm>().IsMyField(); }
    Text faces(size_t from) const { return Text{"{0}，{1}，{2}", "{0}, {1}, {2}"}(dice[from], dice[from + 1], dice[from + 2]); }
    static Text said(const DiceBid& bid) { return Text{"{0}个{1}", "{0} time{s} a {1}"}(bid.count, bid.face); }
    Text state() const {
        if (won) return (*won ? Text{"游戏胜利", "You win"} : Text{"游戏失败", "You lose"}) + (mayGoOn() ? Text{"，点击继续下一局", ", click to continue"} : Text());
        Text left = player ? Text{"，剩余{0}秒", ", {0} second{s} left"}(secondsLeft()) : Text();
        return (isMyTurn() ? Text{"该你选择", "Your turn to choose"} : Text{"等待对方选择", "Waiting for them"}) + left;
    }
    void choose(const Text& name, int& value) {
        auto& group = elements.Plain([name, &value] { return name(value); });
        for (int i = 1; i <= 6; ++i) group.Plain(std::to_string(i), [this, &value, i] { value = i, focus.JumpToLayer(elements); });
    }

    void takeTurn() {
        turnEnds = ToldAt() + Match::turnLasts;
        if (!player && !isMyTurn()) run(robotsTurn());
    }
    Routine robotsTurn() {
        co_await wait(1);
        select(RobotsBid(dice, standing));
    }
    void select(const DiceBid& bid) {                       // by whose turn it is, in a game with the robot
        if (bid.count) return OnSendSelect(isFirstsTurn, bid);
        bool holds = Showing(dice, standing.face) >= standing.count;
        OnGameResult(holds != isMyTurn(), {u8(dice[0]), u8(dice[1]), u8(dice[2])});
    }
    void send(const DiceBid& bid) { player ? net().tell<PlayDice>({u8(bid.count), u8(bid.face)}) : select(bid); }

    Routine bid(DiceBid bid) {
        if (won) co_return;
        if (!isMyTurn()) co_await Refuse(waitForOther);
        co_await RefuseIf(WhyNot(standing, bid));
        send(bid);
    }
    Routine disbelieve() {
        if (won) co_return;
        if (!isMyTurn()) co_await Refuse(waitForOther);
        if (!standing.count) co_await Refuse({"对方还没有叫数，只能选择相信并叫数", "There is no bid yet. Make one"});
        send({});
    }
    void again() {
        if (!player) return practise();
        net().tell<DiceInvitation::Ask>({player});
        Msg({"已向对方发送邀请", "They are invited"});
        leave();
    }
    Routine quit() {
        if (!won) {
            co_await CreateMakeSure({"你确定要退出本局游戏吗？", "Give up this game?"});
            if (player) net().tell<GiveUpDice>();
        }
        leave();
    }
};

void stand(const StartDice::Reply& start) {             // in place of the game before
    if (auto* before = screens().GetSceneLayerController<DiceLayer>()) before->close();
    screens().LoadScene<DiceLayer>(start);
}
void practise() { stand({robotName.str(), 0, false, {}}); }

GameTable table() {
    return {{"你不是酒桌的主人，不能邀请", "This table isn't yours, so you can't invite anybody"},
        {"你不是酒桌的主人，不能进行游戏", "This table isn't yours, so you can't play here"},
        [](u32 player) { net().tell<DiceInvitation::Ask>({player}); }, practise,
        {{{"查看游戏规则", "View game rules"},
            {"双方交替轮流叫数，如3个2，对方可以选择相信或不信。\n选择相信则需要叫数，叫数的数量不能比对方的低，数量和对方相同时点数必须高于对方。\n选择不信则查看双方6个数字，6个数字中叫数点数是否至少有叫数数量那么多，有则叫数方获胜，质疑方失败，反之质疑方获胜，叫数方失败。\n数字1可以代替任意点数。",
                "You take turns to bid, such as 3 times a 2. The other either believes it and bids higher, or doesn't.\nA bid is higher if it has more dice, or as many with a higher number.\nIf it isn't believed, all six dice are shown. If they hold the bid, whoever made it wins, otherwise the doubter.\nA 1 stands for any number."}}}};
}

// The practice world's half: the other side of the table

class DiceMatch : public Match {
public:
    using Match::Match;

    void show(const Role& role, bool) const override {
        role.tell<StartDice>({NameOfPlayer(with), i32(with), isFirst, {u8(dice[3]), u8(dice[4]), u8(dice[5])}});
        if (standing.count) role.tell<DicePlayed>({!isFirstsTurn, u8(standing.count), u8(standing.face)});
    }
    bool isTheirs() const override { return isFirstsTurn != isFirst; }
    void play(Role& role) override { select(role, RobotsBid(dice, standing)); }
    void runOut(Role& role) override { end(role, false); }

    void select(Role& role, const DiceBid& bid) {       // by whose turn it is
        if (bid.count ? !WhyNot(standing, bid).empty() || bid.count > 7 || bid.face > 6 : !standing.count) return;
        role.tell<DicePlayed>({isFirstsTurn, u8(bid.count), u8(bid.face)});
        if (!bid.count) return end(role, (Showing(dice, standing.face) >= standing.count) == isTheirs());
        standing = bid;
        isFirstsTurn = !isFirstsTurn;
        passTurn();
    }

private:
    const bool isFirst = Any(2) == 0;                   // the role bids first
    const Dice dice = Rolled();
    DiceBid standing;
    bool isFirstsTurn = true;

    void end(Role& role, bool won) {
        LeaveTable(role);
        role.tell<DiceEnded>({won, {u8(dice[0]), u8(dice[1]), u8(dice[2])}});
        if (won) PayForGame(role);
    }
};
}

void dice(Feature& f) {
    f.door("Dice", practise);
    f.door("TalkNpc108", [] { return AtTable(table()); });
    f.door("DiceTable", [] { return AtTable(table(), oldPlayer); });
    f.offer(oldPlayer, {"玩大话骰子", "Play liar dice"}, "DiceTable");

    DiceInvitation::hear(f, {"邀请你进行大话骰子游戏，你要接受邀请吗？", " invites you to a game of liar dice. Do you accept?"});
    f.on<StartDice>([](auto& game) { OnceFree([game] { stand(game); }); });
    f.on<DicePlayed>([](auto& move) { PlayOn<DiceLayer>([move](auto& table) { if (!table.isWithRobot()) table.OnSendSelect(move.isFirst, {move.count, move.face}); }); });
    f.on<DiceEnded>([](auto& game) { PlayOn<DiceLayer>([game](auto& table) { if (!table.isWithRobot()) table.OnGameResult(game.won, game.dice); }); });

    DiceInvitation::answer(f, [](u32 with) { return std::make_shared<DiceMatch>(with); });
    f.practice<PlayDice>([](auto& bid, Role& role) {
        if (auto match = std::dynamic_pointer_cast<DiceMatch>(MatchOf(role)); match && !match->isTheirs()) match->select(role, {bid.count, bid.face});
    });
    f.practice<GiveUpDice>([](auto&, Role& role) { LeaveTable(role); });
}
