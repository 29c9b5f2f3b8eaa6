// A story that is told: as a new role sets out, and before a dungeon that has one.
#include "core/audio.hpp"
#include "core/captions.hpp"
#include "core/conductor.hpp"
#include "core/music.hpp"
#include "core/speech.hpp"
#include "core/spoken.hpp"
#include "core/tell.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "ui/dialogs.hpp"

namespace {
struct Dungeon {
    int id;
    Text story;
};
Table<Dungeon> dungeons{"Dungeon", {"ID", "Story"}};
constexpr int opening = 10000;              // the phrase that a new role sets out with, where no dungeon is named

struct StartAudioLayer : GameBase {
    static constexpr bool isEntrance = true;
    explicit StartAudioLayer(int dungeon)
        : text(dungeon ? dungeons[dungeon].story : phrases[opening].text),
          recording("Voice/Story/" + (dungeon ? "fuben" + std::to_string(dungeon) : "opening"), {.voice = true}) {
        whileOpen<Story>();
        elements.Plain(text).TouchOnly();               // seen; it is heard anyway
        elements.Button({"跳过", "Skip"}, [this] { close(); });
        operations[Back] = [this] {
            PlayAudio("Sound/System/back");
            run(skip());
        };
    }
    void Init() override {
        PlayAudio(finishSound);
        run(tell());
    }
    void UpdateLogic() override { Captions::instance().heard = text.str(); }            // read on the picture as well, whoever tells it

private:
    Text text;
    OwnSound recording;

    Routine tell() {
        bool isHeard = false;               // sounds may be switched off meanwhile
        co_await until([&] { return !(isHeard = IsHeard(*recording)) || recording->over(); });
        auto isOn = [this] { return screens().Listener() == this; };            // whoever is asked whether to skip answers first
        for (; !isHeard; co_await until(isOn)) {                                // and hears it anew if he stays
            auto read = Say(text, Saying::hint);
            double end = gameTime() + ReadingTime(text.str());
            co_await until([=] { return !isOn() || (gameTime() > end && (!read || read->isOver())); });
            isHeard = isOn();
        }
        co_await until(isOn);
        close();
    }
    Routine skip() {
        co_await CreateMakeSure({"你确定要跳过剧情吗？", "Skip the story?"});
        close();
    }
};
}

void startAudio(Feature& f) { f.screen<StartAudioLayer>("StartAudio"); }
