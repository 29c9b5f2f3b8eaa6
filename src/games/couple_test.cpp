// Two who are married answer the same ten questions, and hear how well they know each other.
#include "common/gain.hpp"
#include "common/people.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "core/music.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "games/match.hpp"
#include "games/offers.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "practice/limits.hpp"
#include "practice/role.hpp"
#include "social/bonds.hpp"
#include "ui/dialogs.hpp"

namespace {
constexpr int questionsInAll = 10;

struct CoupleInvited {
    static constexpr int id = 3049;
    struct Reply { u32 player; std::string name; };
};
struct AnswerCouple {
    static constexpr int id = 3050;
    struct Request { u32 player; bool accepts; };
};
struct CoupleQuestion {
    static constexpr int id = 3051;
    struct Reply { u8 number, question, husbands, wifes, alike, seconds; };         // answers from 1 on, 0: none yet; two seconds too many
};
struct ChooseCoupleAnswer {
    static constexpr int id = 3052;
    static constexpr bool isPush = true;                // to both
    struct Request { u8 answer; };                      // 0: the player leaves
    struct Reply { enum Type : u8 { over, own, others } type; u8 answer; };
};

struct LivingTogether {
    int id;
    std::string subject, answer1, answer2, answer3, subjectEn, answer1En, answer2En, answer3En;
    Text asks() const { return {subject, subjectEn}; }
    Text answer(int number) const { return number == 1 ? Text{answer1, answer1En} : number == 2 ? Text{answer2, answer2En} : number == 3 ? Text{answer3, answer3En} : Text(); }
};
Table<LivingTogether> questions{"CoupleQuestion.bytes"};

class CoupleQuestionLayer : public GameBase {
public:
    CoupleQuestionLayer() {
        whileOpen<Undisturbed>(), whileOpen<Story>();
        auto& sums = elements.Plain({"详细统计", "Detailed Statistics"});
        sums.Plain([this] { return Text{"第{0}题", "Question {0}"}(now.number); });
        sums.Plain([this] { return Text{"默契度：{0}", "Harmony {0}"}(now.alike); });
        sums.Plain([this] { return Text{"剩余时间：{0}", "Time left: {0}"}(secondsLeft()); });
        elements.Plain([this] { return questions[now.question].asks(); });
        for (size_t slot = 0; slot < order.size(); ++slot)
            elements.Plain([this, slot] { return words(slot); }, [this, slot] { return choose(order[slot]); });
        elements.back = [this] { return quit(); };
    }
    void Init() override {}                             // the question is what one hears
    void UpdateAlways() override {
        if (isOpen && gameTime() >= ends) run(choose(1 + Any(3)));
    }

    void GetQuestion(const CoupleQuestion::Reply& asked) { run(show(asked)); }
    void OnChooseAnswer(const ChooseCoupleAnswer::Reply& told) {
        Late anyway(false);                             // both go on
        if (isOver) return;                             // the result comes
        if (told.type == told.over) return leave();
        if (coming && told.type == told.others) return void((amHusband() ? coming->wifes : coming->husbands) = told.answer);
        if (told.type == told.others) theirs = told.answer;
        else if (told.answer) mine = told.answer;
        if (!mine || !theirs) return;
        if (!std::exchange(isRevealed, true)) PlayTextSound(Text{"对方选择了{0}", "They chose: {0}"}(questions[now.question].answer(theirs)));
        isOver = now.number == questionsInAll;
        if (isOver) run(end(now.alike + (mine == theirs)));
    }

private:
    CoupleQuestion::Reply now = {};
    std::optional<CoupleQuestion::Reply> coming;        // the next question, while the last answer is heard
    std::array<int, 3> order{1, 2, 3};                  // in which the answers stand
    int mine = 0, theirs = 0;
    double ends = 0;
    bool isOpen = false, isRevealed = false, isOver = false;

    int secondsLeft() const { return std::max(0, int(std::ceil(ends - gameTime()))); }
    static bool amHusband() { return home().myRole % 2; }

    Text words(size_t slot) const {
        int answer = order[slot];
        Text said = questions[now.question].answer(answer);
        if (answer == mine) said += Text{"，我的选择", ", my choice"};
        if (mine && answer == theirs) said += Text{"，对方的选择", ", their choice"};
        return said;
    }
    Routine show(CoupleQuestion::Reply asked) {
        double told = ToldAt();
        coming = asked;
        if (now.number) co_await wait(2), told += 2;    // so that the last answer is heard
        else PlayAudio(finishSound);
        if (!coming) co_return;
        now = *std::exchange(coming, {});
        mine = amHusband() ? now.husbands : now.wifes;
        theirs = amHusband() ? now.wifes : now.husbands;
        isRevealed = false, isOpen = !mine;
        ends = told + std::max(0, now.seconds - 2);
        for (size_t slot = 0; slot < order.size(); ++slot) std::swap(order[slot], order[size_t(Any(3))]);
        focus.JumpToLayer(elements, 1);
    }
    Routine choose(int answer) {
        if (mine) co_await Refuse({"不要重复选择答案", "You have chosen already"});
        if (!std::exchange(isOpen, false)) co_return;
        co_await attempt(net().ask<ChooseCoupleAnswer>({u8(answer)}, [number = now.number](auto& told) {
            auto* open = screens().GetSceneLayerController<CoupleQuestionLayer>();
            if (open && open->now.number == number) open->OnChooseAnswer(told);
        }));
        isOpen = !mine && gameTime() < ends;            // refused, one may choose once more
    }
    Routine end(int alike) {
        co_await wait(2);
        close();
        TellResult(Text{"默契考验结束，默契度{0}，增加亲密度{0}，获得情缘果1个",
                       "The test is over: harmony {0}. Your closeness grows by {0}, and you get 1 Love Fruit"}(alike),
            {"下次再来", "Come back next time"});
    }
    Routine quit() {
        co_await CreateMakeSure(Text{"默契考验还有{0}道题目可以作答，你确定要暂时离开吗？", "{0} question{s} left. Go away for now?"}(
            questionsInAll - now.number));
        net().tell<ChooseCoupleAnswer>({0});
        leave();
    }
};

void OnGetCoupleQuestion(const CoupleQuestion::Reply& asked) {
    if (!questions.has(asked.question)) return;
    auto find = [] { return screens().GetSceneLayerController<CoupleQuestionLayer>(); };
    auto ask = [=] { (find() ? *find() : screens().LoadScene<CoupleQuestionLayer>()).GetQuestion(asked); };
    find() ? PlayOn(ask) : OnceFree(ask);
}

// The practice world's matchmaker asks, once a day, and whom one has married answers as somebody does who listens

struct CoupleTest { std::vector<int> answered = {}; int alike = 0; };            // today's: whoever leaves it can go on with it

class CoupleMatch : public Match {
public:
    explicit CoupleMatch(const Role& role) : Match(role.get<Bonds>().SpouseRoleId) { ask(role); }

    void show(const Role& role, bool) const override {
        auto& [answered, alike] = role.get<CoupleTest>();
        auto [husbands, wifes] = role.kind % 2 ? std::pair(mine, theirs) : std::pair(theirs, mine);
        double seconds = std::max(0.0, turnEnds - onItsWay - gameTime());
        role.tell<CoupleQuestion>({u8(answered.size() + 1), u8(question), u8(husbands), u8(wifes), u8(alike), u8(seconds)});
    }
    bool isTheirs() const override { return !theirs; }
    void play(Role& role) override {                    // who has lived with the player for a while guesses right more often than not
        theirs = mine && Any(3) ? mine : 1 + Any(3);
        role.tell<ChooseCoupleAnswer>({ChooseCoupleAnswer::Reply::others, u8(theirs)});
        goOn(role);
    }
    void runOut(Role& role) override {
        LeaveTable(role);
        role.tell<ChooseCoupleAnswer>({ChooseCoupleAnswer::Reply::over, 0});
    }
    void choose(Role& role, int answer) {
        mine = answer;
        goOn(role);
    }

private:
    static constexpr int timeToAnswer = 47, onItsWay = 3;          // seconds, two of them for hearing the last answers; and for an answer to come
    int question = 0, mine = 0, theirs = 0;

    void ask(const Role& role) {
        std::vector<int> left;
        for (auto& row : questions.all())
            if (!std::ranges::count(role.get<CoupleTest>().answered, row.id)) left.push_back(row.id);
        question = left[size_t(Any(int(left.size())))];
        mine = theirs = 0;
        thinksUntil = gameTime() + 6 + Any(10), turnEnds = gameTime() + timeToAnswer + onItsWay;
    }
    void goOn(Role& role) {
        constexpr int loveFruit = 12419;
        if (!mine || !theirs) return;
        auto& [answered, alike] = role.get<CoupleTest>();
        answered.push_back(question), alike += mine == theirs;
        if (answered.size() < questionsInAll) return ask(role), show(role, false);
        LeaveTable(role);
        TellGains(role, {role.get<Bag>().Give(loveFruit, 1)});
    }
};

void beginTest(Role& role) {
    if (!role.get<Bonds>().SpouseRoleId) throw Refusal{{"默契考验是给夫妻的", "The test is for those who are married"}};
    auto& test = role.get<CoupleTest>();
    if (!role.get<Limits>().today("couple test")++) test = {};
    if (test.answered.size() == questionsInAll) throw Refusal{{"今天已经考过了，明天再来", "You have taken it today. Come back tomorrow"}};
    SitDown(role, std::make_shared<CoupleMatch>(role));
}
}

void coupleTest(Feature& f) {
    f.on<CoupleInvited>([](auto& invited) {
        AskedBy(invited.player, {Tamed(invited.name) + Text{"请您进行默契考验，是否接受？", " asks you to take the couple's test. Do you accept?"}, 0, {"接受", "Accept"}, {"拒绝", "Reject"}},
            [player = invited.player](bool accepts) { net().tell<AnswerCouple>({player, accepts}); });
    });
    f.on<CoupleQuestion>(OnGetCoupleQuestion);
    f.on<ChooseCoupleAnswer>([](auto& told, const ReplyFrame& frame) {
        if (!frame.serial) PlayOn<CoupleQuestionLayer>([told](auto& test) { test.OnChooseAnswer(told); });          // else who has asked hears it
    });
    f.offer(matchmaker, {"默契考验", "The couple's test"}, beginTest, 24);
    f.practice<ChooseCoupleAnswer>([](auto& chosen, Role& role) {
        auto match = std::dynamic_pointer_cast<CoupleMatch>(MatchOf(role));
        if (match) chosen.answer ? match->choose(role, chosen.answer) : LeaveTable(role);
        return ChooseCoupleAnswer::Reply{ChooseCoupleAnswer::Reply::own, chosen.answer};
    });
}
