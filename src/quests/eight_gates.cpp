// What becomes of a dungeon's place while somebody is in it, and the two games among the eight gates. Both last a minute; left and
// right tell the time and the score.
#include "common/unasked.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "core/music.hpp"
#include "core/prefs.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "quests/dungeon.hpp"
#include "ui/coaching.hpp"
#include "ui/touch.hpp"
#include "world/my_world.hpp"
#include "world/orientation.hpp"

#include <algorithm>

namespace {
std::optional<Place> markHere(const std::string& key) {
    if (!World::exists() || home().CurMapId != MapId::dungeon) return {};
    auto& marks = world().map.file.marks;
    auto mark = std::ranges::find(marks, key, [](auto& mark) { return mark.key; });
    return mark == marks.end() ? std::nullopt : std::optional(mark->area.at);
}

void open(const SetScene::Reply& told) {                // each action opens a gate
    if (told.state != 1) return;
    for (auto& action : told.actions)
        if (auto gate = markHere("gate" + std::to_string(action.id))) PlayAudio("Sound/Surround/shiqiaoshengqi", {.at = gate, .reach = 200});
}

class TimedGame : public GameBase {
public:
    void UpdateLogic() override {
        if (!isThere()) return close();                 // the role has been sent elsewhere
        if (gameTime() < ends && score < most) return play();
        SendGameResult(game, score >= wins);
        close();
    }

protected:
    TimedGame(int game, int wins, int most, const Text& rules) : most(most), game(game), wins(wins) {
        whileOpen<Undisturbed>(), whileOpen<Story>();
        elements.Plain([rules] { return Coached(rules); });
        operations[FingerLeft] = [this] { PlayTextSound(Text{"剩余{0}秒", "{0} second{s} left"}(int(ends - gameTime()))); };
        operations[FingerRight] = [this] { PlayTextSound(Text{"当前得分{0}", "{0} point{s}"}(score)); };
        operations[Back] = [] { PlayAudio("Sound/System/back"); };            // nobody leaves before the end
    }
    virtual void play() = 0;                            // each tick
    bool isThere() const { return World::exists() && IsInDungeon(dungeon); }
    int score = 0;
    const int most;                                     // it ends with

private:
    const int game, wins, dungeon = home().FubenId;
    const double ends = gameTime() + 60;
};

// Rings spin in the air, one after the other, and one runs into them.
class RingHunt : public TimedGame {
public:
    static constexpr bool isEntrance = true;
    RingHunt() : TimedGame(StartGame::ringHunt, 15, 15, {"循着响声跑进光圈，三个就赢。像平时一样走，按左右光标听时间和得分", "Run into the ring that you hear. Three rings win. Walk as ever; left and right tell time and score"}) {
        controls = handControls();
        world().hands = [this] { return wishOf(*this, controls, moveDir); };
        for (auto [swipe, turn] : {std::pair{TwoFingersRight, 1}, {TwoFingersLeft, 2}, {TwoFingersRightII, 1}, {TwoFingersLeftII, 2}})
            operations[swipe] = [this, swipe = swipe, turn = turn] { prefs().IsTouchTts ? usual(swipe) : TouchCtrlTurn(turn); };
        keys["R"] = touches[TouchInput::code(1, TouchInput::HoldThreeStart)] = PlayForwardName;
        keys["X"] = [] { PlayTextSound(position()); };
    }
    ~RingHunt() override {
        if (World::exists()) world().hands = {};
    }

private:
    static constexpr int places = 9, worth = 5;
    static constexpr float near = 4;
    struct Ring { int number; Place at; OwnSound sound; };
    std::optional<Ring> ring;
    int moveDir = 0;

    void play() override {
        if (!ring) place(0);
        if (!ring) return;
        float away = distance(home().at, ring->at);
        ring->sound->tune(std::max(0.7f, 1.5f - away / 100));           // higher the nearer it is
        if (away > near) return;
        score += worth;
        PlayTextSound(Text{"光圈已找到，获得{0}分", "Ring found, {0} point{s}"}(worth));
        if (score < most) place(ring->number);
    }
    void place(int last) {                              // never where the last one was
        int number = last ? (last + Any(places - 1)) % places + 1 : Any(places) + 1;
        auto at = markHere("ring" + std::to_string(number));
        if (at) ring.emplace(number, *at, OwnSound("Sound/Surround/ring", {.at = at, .loops = true, .reach = 200}));
    }
};

// Somebody walks by, from the left to the right, and one shoots straight ahead. Who is faster is worth more. Nobody wins who only
// shoots and shoots: after a miss the bow needs a while.
class Shooting : public TimedGame {
public:
    static constexpr bool isEntrance = true;
    Shooting() : TimedGame(StartGame::shooting, 20, 30, {"脚步从左边来。走到正前方时按上光标放箭，20分就赢。射空了，弓要歇三秒", "Steps come from the left. Press up to shoot when they are straight ahead. 20 points win. After a miss the bow rests for three seconds"}), before(home().at), heading(home().heading) {
        stand(markHere("stand").value_or(before), 0);
        operations[Press] = [this] { shoot(); };
    }
    ~Shooting() override {
        if (isThere()) stand(before, heading);
    }

private:
    static constexpr const char* steps[] = {"Sound/Pace/gravel1", "Sound/Pace/gravel2", "Sound/Pace/gravel3", "Sound/Pace/gravel4"};
    struct Target { int worth; Place at; double step; };
    static constexpr float inTime = 0.3f;               // seconds that one may be early or late
    const Place before;
    const float heading;
    const Place left = markHere("left").value_or(Place()), right = markHere("right").value_or(Place());
    std::vector<Target> targets;
    double next = gameTime() + 1, ready = 0;            // when the next one sets out · and when the next arrow can

    static void stand(Place at, float heading) {        // without a word of where that is
        world().role.SetRolePos(at, heading);
        if (auto* region = world().map.region(at)) home().region = region->name;
    }
    void play() override {
        if (gameTime() >= next) targets.push_back({Any(5) + 1, left, 0}), next += 3;
        for (auto& [worth, at, step] : targets) {
            at.x += pace(worth) / Clock::ticksPerSecond;
            if (gameTime() < step) continue;
            PlayAudio(steps[size_t(Any(4))], {.at = at, .pitch = 0.8f + 0.1f * float(worth), .reach = 100});
            step = gameTime() + 0.4;
        }
        std::erase_if(targets, [&](auto& target) { return target.at.x > right.x; });
    }
    static float pace(int worth) { return float(2 + worth); }
    void shoot() {
        if (gameTime() < ready) return void(Msg({"技能准备中", "That skill isn't ready yet"}, {.matters = within(ready - gameTime())}));
        PlayAudio("Sound/Skill/1001", {.at = home().at});
        auto target = std::ranges::find_if(targets, [](auto& target) { return std::abs(target.at.x - home().at.x) <= inTime * pace(target.worth); });
        ready = gameTime() + (target == targets.end() ? 3 : 1);
        if (target == targets.end()) return;
        score += target->worth;
        PlayAudio("Sound/Skill/1001_hit", {.at = target->at, .delay = 0.3});
        targets.erase(target);
    }
};

Routine start(StartGame::Reply told) {
    co_await AfterTyping();
    if (told.game == StartGame::shooting && markHere("stand")) ::open("Shoot");
    if (told.game == StartGame::ringHunt && markHere("ring1")) ::open("3DSherkMouse");
}
}

void eightGates(Feature& f) {
    f.screen<RingHunt>("3DSherkMouse");
    f.screen<Shooting>("Shoot");
    f.on<SetScene>([](auto& told) { afterBattle([=] { open(told); }); });
    f.on<StartGame>([](auto& told) { afterBattle([=] { game().routines.start(start(told)); }); });
}
