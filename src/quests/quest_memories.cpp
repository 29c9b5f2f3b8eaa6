// What was said in the main story so far, to be heard again.
#include "core/audio.hpp"
#include "core/captions.hpp"
#include "core/speech.hpp"
#include "core/spoken.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "quests/quests.hpp"

namespace {
struct Line { int id, group, school; Text speaker, words; std::string boy, girl; };
Table<Line> lines{"NpcDialogue.bytes"};
constexpr int onlyOne = 1000;                           // the next one heard ends the one before

std::vector<int> told() {
    std::vector<int> all;
    for (auto& quest : quests.all())
        if (quest.IsMainStory() && quest.id < home<Quests>().MainTaskId) all.push_back(quest.id);
    return all;
}

// Recorded lines are played, the others read.
Routine tell(int quest) {
    StopAudio(onlyOne);
    for (auto& line : lines.all()) {
        if (line.group != quests[quest].words || (line.school && line.school != GetSchool(home().myRole))) continue;
        auto& voice = home().myRole % 2 ? line.boy : line.girl;
        if (!voice.empty() && voice != "0")
            if (auto recording = PlayAudio("Voice/Npc/" + voice, {.voice = true, .id = onlyOne}); recording.length() > 0) {
                if (co_await recording) co_return;
                continue;
            }
        Text words = Text{"{0}：{1}", "{0}: {1}"}(line.speaker.zh == "r" ? Text(home().RoleName) : line.speaker, line.words);
        PlayTextSound(words);
        co_await wait(ReadingTime(words.str()));
    }
}

class QuestMemoriesLayer : public GameBase {
public:
    QuestMemoriesLayer() {
        finishSound = "Sound/UI/Task";
        auto say = [](int quest) {
            auto all = told();
            return Text{"{0}，{1}，{2}", "{0}, {1}, {2}"}(std::ranges::find(all, quest) - all.begin() + 1, quests[quest].name, quests[quest].about);
        };
        if (told().empty()) elements.Plain({"任务回忆列表为空", "The quest memories list is empty"});
        else elements.List({"任务回忆", "Quest Memories"}, told, std::identity(), say, [this](int quest) { telling.clear(), telling.start(tell(quest)); });
    }
    ~QuestMemoriesLayer() override { StopAudio(onlyOne); }
    void UpdateLogic() override { telling.tick(); }

private:
    Routines telling;
};
}

void questMemories(Feature& f) { f.screen<QuestMemoriesLayer>("TaskRem"); }
