// The school asks what is worth knowing, and tells the right answer. Its pupils hush meanwhile.
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "ui/dialogs.hpp"
#include "world/world.hpp"

namespace {
struct Lesson { int question, subject; };
Table<Lesson> lessons{"Question", {"ID", "QuestionType"}};
enum Subject { mixed = -1, history = 1, language = 2, commonSense = 4, biology = 5 };

Question anyQuestion(int subject) {                     // an empty one if there is none
    std::vector<int> fitting;
    for (auto& lesson : lessons.all())
        if (subject == mixed || lesson.subject == subject) fitting.push_back(lesson.question);
    return fitting.empty() ? Question() : questions[fitting[size_t(Any(int(fitting.size())))]];
}
std::vector<Text> answersOf(const Question& question) { // in any order
    std::vector<Text> answers{question.answer, question.option1, question.option2, question.option3};
    for (int last = 3; last > 0; --last) std::swap(answers[size_t(last)], answers[size_t(Any(last + 1))]);
    return answers;
}

const struct { Text name; int subject; } subjects[] = {
    {{"混合", "Mix"}, mixed}, {{"历史", "History"}, history}, {{"语文", "Chinese"}, language}, {{"常识", "General knowledge"}, commonSense}, {{"生物", "Biology"}, biology}};
const Text otherSubject{"重选题型", "Choose another subject"};

Routine ask(int subject) {                              // until another subject is wanted
    for (;;) {
        auto question = anyQuestion(subject);
        if (question.question.empty()) {
            co_await CreateDialog({{"暂时没有该类型题目", "There are no questions of this kind now"}, {{otherSubject}}});
            co_return;
        }
        auto answers = answersOf(question);
        int chosen = co_await CreateDialog({question.question, {answers.begin(), answers.end()}});
        bool isRight = answers[size_t(chosen)] == question.answer;
        PlayAudio(isRight ? "Sound/Game/dadui" : "Sound/Game/dacuo");
        Text verdict = isRight ? Text{"恭喜您答对了！", "Right!"} : Text{"回答错误，正确答案是：{0}", "Wrong. The answer is: {0}"}(question.answer);
        if (co_await CreateDialog({verdict, {{{"下一题", "Next question"}}, {otherSubject}}})) co_return;
    }
}

Routine EnterSiShu() {                                  // until somebody goes back
    constexpr int ownWorld = int(std::size(subjects)), back = ownWorld + 1;
    std::vector<Option> options;
    for (auto& subject : subjects) options.push_back({subject.name});
    options.push_back({{"墨川", "Driftmoor"}});
    options.push_back({{"返回", "Return"}});
    for (;;) {
        int chosen = co_await CreateDialog({{"学习使人进步，请选择您想要练习的题型。", "Learning takes you further. Which subject shall it be?"}, options});
        if (chosen == back) co_return;
        if (chosen == ownWorld) co_await Refuse({"不许专门偷题！", "No stealing questions!"});
        co_await ask(subjects[chosen].subject);
    }
}

Routine OnSiShu() {
    for (;; co_await EnterSiShu())
        co_await CreateDialog({{"学如逆水行舟，不进则退！", "Learning is rowing upstream: stop, and you drift back!"}, {{{"学海无涯", "Sea of Learning"}}}});
}
}

void school(Feature& f) {
    f.door("TalkNpc93", [](auto&) { world().routines.start(OnSiShu()); });
}
