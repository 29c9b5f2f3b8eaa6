// What was said in the main story so far, to be heard again.
#include "core/audio.hpp"
#include "core/captions.hpp"
#include "core/speech.hpp"
#include "core/spoken.hpp"
#include "core/tell.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "quests/quests.hpp"
#include "world/folk.hpp"

namespace {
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
    for (auto& line : LinesOf(quests[quest].words)) {
        if (!line.voice().empty())
            if (auto recording = PlayAudio("Voice/Npc/" + line.voice(), {.voice = true, .id = onlyOne}); IsHeard(recording)) {
                if (co_await recording) co_return;
                continue;
            }
        PlayTextSound(line.read());
        co_await wait(ReadingTime(line.read().str()));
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
        if (told().empty()) elements.Plain({"任务回忆列表为空", "No quest is done yet"});
        else elements.List({"任务回忆", "Quest Memories"}, told, std::identity(), say, [this](int quest) { telling.clear(), telling.start(tell(quest)); });
    }
    ~QuestMemoriesLayer() override { StopAudio(onlyOne); }
    void UpdateLogic() override { telling.tick(); }

private:
    Routines telling;
};
}

void questMemories(Feature& f) { f.screen<QuestMemoriesLayer>("TaskRem"); }
