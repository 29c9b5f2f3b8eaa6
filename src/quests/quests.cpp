// The quests as a screen: each is heard, followed, handed in or given up.
#include "quests/quests.hpp"

#include "core/audio.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"
#include "world/talks.hpp"
#include "world/team.hpp"
#include "world/travel.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
const Text kinds[] = {
    {"师门任务", "Faction quest"}, {"驱魔任务", "Exorcism quest"}, {"修炼任务", "Training quest"}, {"副本任务", "Dungeon quest"},
    {"主线任务", "Main quest"}, {"成就任务", "Achievement quest"}, {"赏金任务", "Bounty quest"}, {"宝图任务", "Treasure Map quest"},
};
constexpr int coldPool = 98, itsMap = 3;

// What the server says

void told(const QuestList::Reply& answer) {             // treasure maps and bounties first, the main story last
    auto& [all, MainTaskId] = home<Quests>();
    all = answer.quests;
    std::erase_if(all, [](auto& quest) { return !quests.has(quest.id); });          // nobody could say what they are
    std::ranges::stable_sort(all, {}, [](auto& quest) {
        return std::tuple(quest.kind != Quest::treasureMap, quest.kind != Quest::bounty, quest.kind == Quest::mainStory, quest.state == QuestState::taken);
    });
    for (auto& quest : all)                             // the one that the player has taken, or else the next one
        if (quest.id > 10000 && quest.id <= Quest::allIsTold) MainTaskId = quest.id;
}

void givenUp(int gone, const QuestState& now) {         // now: what can be taken in its place, mostly the same
    auto& all = home<Quests>().all;
    std::erase_if(all, [&](auto& quest) { return quest.id == gone || quest.id == now.id; });
    if (quests.has(now.id)) all.push_back(now);
    std::ranges::stable_sort(all, {}, [](auto& quest) { return quest.state == QuestState::taken ? -1 : int(quest.kind); });
}

// What is said of one

bool isToCome(const QuestState& quest) { return quest.quest().level > home().RoleLv; }
Text nameOf(const QuestState& quest) {
    return quest.quest().name + (isToCome(quest) ? Text{"，{0}级接着讲", ", goes on at level {0}"}(quest.quest().level) : Text());
}
Text progress(const QuestState& quest) {
    Text words = nameOf(quest);
    for (auto* bracket : {"（", "）"}) replaceAll(words.zh, bracket, "");
    int needs = quest.quest().needs;
    if (needs < 1) return words;
    words += Text{"，进度{0}分之{1}", ", {1} of {0}"}(needs, quest.done);
    return quest.done < needs ? words : words + Text{"，可提交", ", ready to hand in"};
}
Text about(const QuestState& quest) { return Text{"任务描述，{0}", "{0}"}(quest.quest().about); }
Text reward(const QuestState& state) {
    auto& quest = state.quest();
    Text words = Text{"任务奖励，角色经验:{0}，仙币:{1}", "It pays {0} experience, {1} Immortal Coins"}(
        quest.Exp(home().RoleLv, state.times), quest.Coins(home().RoleLv, state.times));
    for (auto& [item, count] : quest.things())
        if (count) words += Text{"，{0}：{1}", ", {1} {0}{s}"}(items[item].name, count);
    return words;
}
bool tellsReward(const QuestState& quest) {             // of the others one hears when one has it
    return quest.quest().kind >= Quest::dungeon && quest.quest().kind != Quest::bounty && quest.quest().kind != Quest::treasureMap;
}
Text kind(const QuestState& quest) {
    return quest.kind < std::size(kinds) ? Text{"任务类型，{0}", "{0}"}(kinds[quest.kind]) : Text();
}
bool isReady(const QuestState& quest) { return quest.quest().needs && quest.done >= quest.quest().needs; }

// What can be done with it

class QuestLayer : public GameBase {
public:
    explicit QuestLayer(const QuestList::Reply&) {
        finishSound = "Sound/UI/Task";
        auto taken = elements.List({"已接任务", "Accepted Quests"}, [] { return home<Quests>().taken(); }, &QuestState::id, progress);
        taken.Detail({"查看已接任务的详细信息，对任务处理功能", "What you are doing now"});
        taken.Plain(about);
        taken.Plain(reward).When(tellsReward);
        taken.Plain(kind).When([](auto& quest) { return !kind(quest).empty(); });
        taken.Button({"放弃任务", "Give up quest"}, [this](QuestState quest) { return giveUp(quest); })
            .Detail({"放弃已经接取的当前任务", "You can take it again"})
            .When([](auto& quest) { return !quest.quest().isKept; });
        taken.Button({"追踪任务", "Track quest"}, [this](const QuestState& quest) { track(quest); })
            .Detail({"自动导航到任务点", "Walk there"});
        taken.Button({"提交任务", "Hand in quest"}, handIn).When(isReady);

        auto open = elements.List({"可接任务", "Available Quests"}, [] { return home<Quests>().open(); }, &QuestState::id, nameOf);
        open.Detail({"查看可接任务的详细信息，对任务处理功能", "What else there is to do"});
        open.Plain(about);
        open.Plain(reward).When(tellsReward);
        open.Button({"接取任务", "Accept Quest"}, [this](QuestState quest) { return accept(quest); })
            .Detail({"接取已选择的任务类型的任务", "It joins your accepted quests"});

        elements.Button({"任务回忆", "Quest memories"}, [this] {
            close();
            ::open("TaskRem");
        });

        auto follow = [this, taken](const char* sound) {
            auto all = home<Quests>().taken();
            if (all.empty()) return;
            PlayAudio(sound);
            track(taken.row().value_or(all[0]));
        };
        keys["R"] = [follow] { follow("Sound/System/click"); };
        operations[TwoFingersDown] = [follow] { follow("Sound/System/switch"); };
    }

private:
    Routine giveUp(QuestState quest) {
        co_await CreateMakeSure({"确定要放弃此任务吗？", "Give up this quest?"});
        co_await net().ask<GiveUpQuest>({quest.kind, quest.id}, [gone = quest.id](auto& now) { givenUp(gone, now); });
        close();
        PlayTextSound({"放弃任务成功", "You have given it up"});
    }
    void track(const QuestState& quest) {
        auto* pool = World::exists() && home().CurMapId == itsMap ? world().map.find(coldPool) : nullptr;
        if (pool && pool->isNear)
            return Msg(Text{"此处无法追踪任务，请先离开碧水寒潭", "No way can be found here. Leave the {0} first."}(pool->name));
        close();
        if (!isLed()) StartTraceNpc(quest.quest().place, OnDialogBtnFromServerNav);
    }
    Routine accept(QuestState quest) {
        co_await net().ask<AcceptQuest>({quest.kind, quest.id});
        close();
        if (!quest.quest().IsMainStory()) Msg(Text{"已接取{0}", "{0} accepted"}(quest.quest().name));            // the story is told by whoever waits
    }
    static Routine handIn(QuestState quest) {
        co_await net().ask<HandInQuest>({quest.kind, quest.id});
        net().ask<QuestList>({}, Wait::quiet);
    }
};
}

i64 amount(int value, int type, int level, int times) { return i64(value) * (type == 0 ? 1 : type == 1 ? level : type == 2 ? (times + 1) % 10 : 0); }
i64 Quest::Exp(int level, int times) const { return amount(exp, expType, level, times); }
i64 Quest::Coins(int level, int times) const { return amount(coins, coinsType, level, times); }

std::vector<QuestState> Quests::taken() const {
    std::vector<QuestState> some;
    std::ranges::copy_if(all, std::back_inserter(some), [](auto& quest) { return quest.state == QuestState::taken && quest.id != Quest::allIsTold; });
    return some;
}
std::vector<QuestState> Quests::open() const {
    std::vector<QuestState> some;
    std::ranges::copy_if(all, std::back_inserter(some), [](auto& quest) { return quest.state != QuestState::taken; });
    return some;
}

void questList(Feature& f) {
    f.screen<QuestLayer, QuestList>("Renwu");
    f.on<QuestList>(told);
}
