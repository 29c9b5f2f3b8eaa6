// A question that is heard: the sound plays in full, then whoever asked goes on.
#include "core/audio.hpp"
#include "core/music.hpp"
#include "game/feature.hpp"

namespace {
class AudioQuestionLayer : public GameBase {
public:
    explicit AudioQuestionLayer(const std::string& sound) : question(sound) {
        whileOpen<Story>();
        operations[Back] = [] {};                 // it can't be skipped
        run(listen());
    }
    void Init() override {}

private:
    OwnSound question;

    Routine listen() {
        co_await *question;                             // a missing one is over at once
        close();
    }
};
}

void audioQuestion(Feature& f) { f.screen<AudioQuestionLayer>("AudioQuestion"); }
