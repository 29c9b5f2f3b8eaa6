// The examination: twenty questions against the clock, and what one has earned with them.
#include "games/examination.hpp"

#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/hours.hpp"
#include "companions/pets.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "core/date.hpp"
#include "core/music.hpp"
#include "data/check.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "games/offers.hpp"
#include "growth/skills.hpp"
#include "growth/titles.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "practice/limits.hpp"
#include "practice/role.hpp"
#include "ui/dialogs.hpp"

namespace {
constexpr int questionsInAll = Examination::questions;

struct GetQuestion {
    static constexpr int id = 2032;
    struct Request {};
    struct Reply {
        struct Choice { std::string words; };
        u8 number, seconds, streak, right;
        u16 score;
        std::string question;
        Rows<Choice, u8> choices;
    };
};
struct ChooseAnswer {
    static constexpr int id = 2031;
    struct Request { u8 number, answer; };              // the first is 1; 0: time was up
    struct Reply { u8 points, correct, streak, right; u16 score; };
};

struct Prize { int id, most, coins, exp, petExp, training, item1, count1, item2, count2, item3, count3; };
Table<Prize> prizes{"QuestionReward", {"ID", "FractionMax", "Money", "PlayerExp", "PetExp", "PracticeExp", "ItemID1", "ItemNumber1", "ItemID2", "ItemNumber2", "ItemID3", "ItemNumber3"}};
const Prize& PrizeFor(int score) {
    for (auto& prize : prizes.all())
        if (prize.most >= score) return prize;
    return prizes[0];
}
std::array<std::pair<int, int>, 3> thingsOf(const Prize& prize) { return {{{prize.item1, prize.count1}, {prize.item2, prize.count2}, {prize.item3, prize.count3}}}; }

Text summary(int questions, int right, int score) {
    auto& prize = PrizeFor(score);
    Text things;
    for (auto [item, count] : thingsOf(prize))
        if (item) things += Text{",{0}*{1}", ", {1} {0}{s}"}(items[item].name, count);
    Text pets = home<Pets>().FindBattlePet() ? Text{"宠物经验{0}，", "{0} experience for your pet, "}(home().RoleLv * prize.petExp + score) : Text();
    return Text{"答题结束，本阶段答题活动共回答{0}道题目，其中答对{1}题，获得分数{2}\n", "Done: {1} of {0} questions right, {2} point{s}\n"}(questions, right, score) +
           Text{"可获得奖励：人物经验{0}，", "You get {0} experience, "}(home().RoleLv * prize.exp + score) + pets +
           Text{"人物修炼经验{0}，仙币{1}{2}。", "{0} training experience and {1} Immortal Coins{2}."}(prize.training, prize.coins, things);
}

class QuestionLayer : public GameBase {
public:
    explicit QuestionLayer(const GetQuestion::Reply& first) {
        whileOpen<Undisturbed>(), whileOpen<Story>();
        auto& sums = elements.Plain({"详细统计", "Detailed Statistics"});
        sums.Plain([this] { return Text{"第{0}题", "Question {0}"}(now.number); });
        sums.Plain([this] { return Text{"连续答对：{0}", "{0} right in a row"}(now.streak); });
        sums.Plain([this] { return Text{"总答对：{0}", "{0} right in all"}(now.right); });
        sums.Plain([this] { return Text{"总分：{0}", "{0} point{s} in all"}(now.score); });
        sums.Plain([this] { return Text{"剩余时间：{0}", "Time left: {0}"}(secondsLeft()); });
        question = &elements.Plain([this] { return ParseServerString(now.question); });
        for (int i = 0; i < 4; ++i)
            elements.Plain([this, i] { return choice(i); }, [this, i] { return answer(i + 1); })
                .When([this, i] { return i < int(now.choices.size()); });
        further = &elements.Button({"下一题", "Next Question"}, [this] { return next(); }).Enabled([this] { return !ends && now.number < questionsInAll; });
        elements.Plain({"提示：1、答对得越快，得分越高。2、连续答对有额外加分。",
            "Quick answers bring more points, and so does each right one in a row."});
        elements.back = [this] { return quit(); };
        show(first);
    }
    void Init() override {
        say();
        run(finish());
    }
    void UpdateAlways() override {
        if (ends && gameTime() >= *ends) run(answer(0));
    }

private:
    GetQuestion::Reply now = {};
    std::optional<double> ends;                         // until when one can answer
    ScreenElement *question, *further;
    Said verdict;

    int secondsLeft() const { return ends ? std::max(0, int(std::ceil(*ends - gameTime()))) : 0; }
    Text choice(int i) const { return i >= 0 && i < int(now.choices.size()) ? ParseServerString(now.choices[size_t(i)].words) : Text(); }
    void focusOn(ScreenElement& element, bool isSaid) {
        Late anyway(false);                             // it goes on, however slow the server is
        auto at = std::ranges::find(elements.children, &element, &std::unique_ptr<ScreenElement>::get);
        focus.JumpToLayer(elements, int(at - elements.children.begin()), isSaid);
    }
    void say() {
        if (now.seconds) focusOn(*question, true);
    }
    void show(const GetQuestion::Reply& asked) {
        now = asked;
        ends = gameTime() + now.seconds;
    }

    Routine next() {
        auto asked = co_await net().ask<GetQuestion>();
        conductor().takeBack(verdict);                  // it would sound like this one's answer
        show(asked);
        say();
    }
    Routine answer(int chosen) {
        if (!ends) co_return;
        auto until = std::exchange(ends, {});
        verdict = nullptr;
        co_await attempt(net().ask<ChooseAnswer>({now.number, u8(chosen)}, [number = now.number](auto& told) {
            auto* open = screens().GetSceneLayerController<QuestionLayer>();
            if (open && open->now.number == number) open->judge(told);
        }));
        if (!verdict && gameTime() < *until) ends = until;              // refused or late, one may choose once more
    }
    void judge(const ChooseAnswer::Reply& told) {
        ends.reset();
        now.streak = told.streak, now.right = told.right, now.score = told.score;
        PlayAudio(told.points ? "Sound/Game/dadui" : "Sound/Game/dacuo");
        verdict = MsgLatest(told.points ? Text{"回答正确，得分{0}", "Right, {0} point{s}"}(told.points)
                                        : Text{"回答错误，正确答案是{0}", "Wrong. The answer is: {0}"}(choice(told.correct - 1)), "Examination");
        focusOn(*further, false);
    }
    Routine finish() {                                  // it waits from the beginning: what a late verdict began would open nothing
        co_await until([this] { return verdict && !ends && now.number == questionsInAll; });
        co_await wait(2);
        close();
        TellResult(summary(now.number, now.right, now.score), {"下次再来", "Come back later"});
    }
    Routine quit() {
        co_await CreateMakeSure(Text{"当前活动还有{0}道题目可以作答，退出后可在活动时间内继续作答，你确定要暂时离开吗？",
            "{0} question{s} left, for as long as the examination lasts. Go for now?"}(
            questionsInAll - now.number));
        leave();
    }
};

// The practice world examines on Sundays, each role once a week

constexpr int timeToAnswer = 40;

const Check areAnswers{[] {                             // "114" would be heard as the text of that number
    for (auto& row : questions.all())
        for (auto& words : {row.answer, row.option1, row.option2, row.option3})
            for (auto& each : {words.zh, words.en})
                if (ParseServerString(each) != Text(each)) return Text("question {0}: {1} is the number of a text")(row.id, each).en;
    return std::string();
}};

GetQuestion::Reply ask(const GetQuestion::Request&, Role& role) {
    auto& mine = role.get<Examination>();
    int& begun = role.get<Limits>().thisWeek("examination");
    bool sitsThere = begun && RightNow() < mine.ends + std::chrono::minutes(5);        // at its end, and may finish
    if (!sitsThere && !IsOpen(Hours::examination)) throw Refusal{Text{"殿试{0}开考", "The examination is held {0}"}(HoursOf(Hours::examination))};
    if (!begun) mine = {};
    if (mine.isOver()) throw Refusal{{"本周的科举你已经考完了", "You have sat this week's examination"}};
    begun = 1;
    auto now = RightNow();
    if (!mine.question) {
        std::vector<int> left;
        for (auto& row : questions.all())
            if (!mine.asked.contains(row.id)) left.push_back(row.id);
        if (left.empty()) throw Refusal{{"没有题目了", "There are no questions left"}};
        mine.question = left[size_t(Any(int(left.size())))];
        mine.asked.insert(mine.question);
        mine.correct = 1 + Any(4);
        mine.ends = now + std::chrono::seconds(timeToAnswer);
    }
    auto& row = questions[mine.question];
    std::vector<Text> choices{row.option1, row.option2, row.option3};
    choices.insert(choices.begin() + mine.correct - 1, row.answer);
    GetQuestion::Reply reply{u8(mine.asked.size()), u8(std::max<i64>(0, (mine.ends - now).count())), u8(mine.streak), u8(mine.right), u16(mine.score), row.question.str(), {}};
    for (auto& choice : choices) reply.choices.push_back({choice.str()});
    return reply;
}

void pay(Role& role, int score) {
    auto& prize = PrizeFor(score);
    int level = role.level;
    Gain(role, Currency::experience, i64(level) * prize.exp + score);
    if (auto* pet = role.get<Pets>().FindBattlePet()) Grow(role, *pet, i64(level) * prize.petExp + score);
    TrainMain(role, prize.training);
    Gain(role, Currency::coins, prize.coins);
    std::vector<HomeBagInfoItem> stacks;
    for (auto [item, count] : thingsOf(prize))
        if (item) stacks.push_back(role.get<Bag>().Give(item, count));
    TellGains(role, stacks);
}

ChooseAnswer::Reply mark(const ChooseAnswer::Request& given, Role& role) {
    auto& mine = role.get<Examination>();
    if (!mine.question || given.number != mine.asked.size()) throw Refusal{{"这道题已经答过了", "That question has been answered"}};
    i64 left = std::max<i64>(0, (mine.ends - RightNow()).count());
    bool isRight = left && given.answer == mine.correct;
    mine.streak = isRight ? mine.streak + 1 : 0;
    int points = isRight ? int(8 + left / 4) + std::min(mine.streak - 1, 5) : 0;
    mine.right += isRight, mine.score += points, mine.question = 0;
    if (isRight) CountDeed(role, Deed::rightAnswer);
    if (mine.isOver()) Did(role, Hours::examination, 20), pay(role, mine.score);
    return {u8(points), u8(mine.correct), u8(mine.streak), u8(mine.right), u16(mine.score)};
}
}

void examination(Feature& f) {
    f.screen<QuestionLayer, GetQuestion>("Question");
    f.offer(examiner, {"参加科举", "Sit the examination"}, "Question", 20, Hours::examination);
    f.practice<GetQuestion>(ask);
    f.practice<ChooseAnswer>(mark);
}
