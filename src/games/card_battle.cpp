// The card battle as it is heard: the server tells the steps, and one follows the other.
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "core/spoken.hpp"
#include "game/feature.hpp"
#include "games/cards.hpp"
#include "games/offers.hpp"
#include "player.hpp"
#include "world/places.hpp"

#include <algorithm>
#include <deque>

namespace {
constexpr size_t mostInHand = 10, mostPartners = 7;
constexpr double shown = 1.5;                           // seconds, for a card that is played

struct Fighter { Text name; int attack = 0, hp = 0; };

class CardGameLayer : public GameBase {
public:
    CardGameLayer() {
        whileOpen<Undisturbed>(Saying::chat);
        elements.Plain([this] { return standing(); }).When([this] { return seesPlaces; });
        elements.List({"手牌", "Hand"}, [this] { return hand; }, std::identity(), [](int card) { return cards[card].name; }, [](int card) { PlayTextSound(cards[card].name); });
        elements.List({"战况", "Events"}, [this] { return log; }, &Event::number, &Event::words, [](auto& event) { PlayTextSound(event.words); });
        run(play());
    }
    void Init() override { PlayAudio(finishSound); }    // what happens is what one hears
    void add(std::vector<CardStep> steps) { waiting.insert(waiting.end(), steps.begin(), steps.end()); }

private:
    struct Event { int number; Text words; };
    std::deque<CardStep> waiting;
    std::vector<Event> log;
    std::vector<int> hand;
    std::array<std::vector<Fighter>, 2> sides;          // in each the figure first, then its partners
    int mine = 0;
    const bool seesPlaces = IsPracticeWorld();          // how others number them, nobody says

    Text standing() const {
        if (sides[0].empty()) return {"牌发好了，听着就好", "The cards are dealt. Just listen"};
        auto hp = [](auto& side) { return side.empty() ? 0 : side[0].hp; };
        return Text{"你的血气{0}，对方{1}", "You have {0} HP, they have {1}"}(hp(sides[size_t(mine)]), hp(sides[size_t(1 - mine)]));
    }
    Until tell(const Text& words) {                     // one after the other, so that each is heard
        log.push_back({int(log.size()), words});
        PlayTextSound(words, Channel::chat);
        return wait(words.empty() ? 0 : ReadingTime(words.str()));
    }
    Fighter* at(int place) {
        auto& side = sides[size_t(place / CardStep::side % 2)];
        size_t number = size_t(place % CardStep::side);
        return number < side.size() ? &side[number] : nullptr;
    }
    bool isMine(int place) const { return place / CardStep::side == mine; }
    Text whose(int place) { return (isMine(place) ? Text{"你的{0}", "your {0}"} : Text{"对方的{0}", "their {0}"})(at(place)->name); }

    Routine play() {
        for (;; waiting.pop_front()) {
            co_await until([this] { return !waiting.empty(); });
            co_await attempt(take(waiting.front()));
        }
    }
    Routine take(CardStep step) {
        bool own = step.camp == mine;
        switch (step.kind) {
        case CardStep::start: co_await begin(step); break;
        case CardStep::turn: co_await tell(!own ? Text{"对方回合", "Their turn"} : Text{"你的回合", "Your turn"} + (seesPlaces ? Text{"，", ". "} + standing() : Text())); break;
        case CardStep::use: co_await use(step.card, own); break;
        case CardStep::draw: co_await draw(step); break;
        default: if (seesPlaces) co_await fight(step);
        }
    }
    Routine fight(CardStep step) {                      // where it matters who stands in which place
        switch (step.kind) {
        case CardStep::join: co_await join(step); break;
        case CardStep::attack:
            if (at(step.from) && at(step.to))
                co_await tell((isMine(step.from) ? Text{"你的{0}打中{1}，{2}点", "Your {0} hits {1} for {2}"} : Text{"对方的{0}打中{1}，{2}点", "Their {0} hits {1} for {2}"})(at(step.from)->name, whose(step.to), step.a));
            break;
        case CardStep::change: co_await change(step); break;
        }
    }

    Routine begin(CardStep step) {
        mine = step.camp;
        if (step.hand.size() <= mostInHand) hand.assign(step.hand.begin(), step.hand.end());
        for (auto [side, figure] : {std::pair(0, step.a), {1, step.b}}) sides[size_t(side)] = {{cards[figure].name, 0, 30}};
        co_await tell(Text{"对方选择了{0}，你选择了{1}", "They chose the {0}, you the {1}"}(at((1 - mine) * CardStep::side)->name, at(mine * CardStep::side)->name));
    }
    Routine use(int id, bool own) {
        auto& card = cards[id];
        if (auto held = std::ranges::find(hand, id); own && held != hand.end()) hand.erase(held);
        PlayTextSound((own ? Text{"你出{0}", "You play {0}"} : Text{"对方出{0}", "They play {0}"})(card.name), Channel::chat);
        bool isSkill = card.type == Card::skill;
        Place beside = onward(home().at, home().heading + (own ? -90.0f : 90.0f), 1);
        if (!card.sound.empty() && card.sound != "0" && (isSkill || card.type == Card::ownFigure))
            PlayAudio((isSkill ? "Voice/Skill/" : "Sound/Skill/") + card.sound, {.voice = isSkill, .at = beside});
        co_await wait(shown);
    }
    Routine draw(CardStep step) {
        if (!step.camp) {
            if (hand.size() + step.drawn.size() <= mostInHand) hand.insert(hand.end(), step.drawn.begin(), step.drawn.end());
            co_return;
        }
        if (step.count) co_await tell(Text{"对方抽了{0}张牌", "They draw {0} card{s}"}(step.count));
        if (step.a) co_await tell(Text{"对方手牌已满，丢弃了刚抽到的{0}张牌", "Their hand is full, they throw away {0} card{s}"}(step.a));
        if (step.b) co_await tell(Text{"对方由于牌堆空了，失去{0}血气", "They have no cards left to draw, and lose {0} HP"}(step.b));
    }
    Routine join(CardStep step) {
        auto& side = sides[size_t(step.camp % 2)];
        if (side.empty() || side.size() > mostPartners) co_return;
        side.push_back({cards[step.card].name, step.a, step.b});
        co_await tell(Text{"攻击{0}，血气{1}", "Attack {0}, HP {1}"}(step.a, step.b));
    }
    Routine change(CardStep step) {
        auto* fighter = at(step.from);
        if (!fighter) co_return;
        fighter->attack = step.a, fighter->hp = step.b;
        if (fighter->hp) co_return;
        bool own = isMine(step.from), isFigure = step.from % CardStep::side == 0;
        Text name = fighter->name;
        auto& side = sides[size_t(step.from / CardStep::side % 2)];
        if (!isFigure) side.erase(side.begin() + step.from % CardStep::side);
        if (isFigure) PlayOutcome(!own);
        if (isFigure) co_await tell(own ? Text{"你失败了", "You have lost"} : Text{"你获胜了", "You have won"});
        else co_await tell((own ? Text{"你的伙伴{0}阵亡了", "Your partner {0} has fallen"} : Text{"对方伙伴{0}阵亡了", "Their partner {0} has fallen"})(name));
    }
};

void told(const CardGame::Reply& game) {
    std::vector<CardStep> steps(game.steps.begin(), game.steps.end());
    std::erase_if(steps, [](auto& step) { return step.kind >= CardStep::unknown; });
    auto isStart = [](auto& step) { return step.kind == CardStep::start; };
    bool isBroken = std::ranges::any_of(steps, [=](auto& step) { return isStart(step) && !(cards.has(step.a) && cards.has(step.b) && step.camp < 2); });
    if (isBroken) return;
    auto* screen = screens().GetSceneLayerController<CardGameLayer>();
    if (std::ranges::any_of(steps, isStart)) {
        if (screen) screen->close();
        screen = &screens().LoadScene<CardGameLayer>();
    }
    if (screen) screen->add(steps);
}
}

void cardBattle(Feature& f) { f.on<CardGame>([](auto& game) { OnceFree([=] { told(game); }); }); }
