// The peddler's cards in the practice world: they play by themselves, one side for the visitor, and who listens to the end is paid
// once a day.
#include "common/gain.hpp"
#include "common/messages.hpp"
#include "core/chance.hpp"
#include "game/feature.hpp"
#include "games/cards.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"

#include <algorithm>

namespace {
constexpr int prize = 30605, figures = 4;
constexpr double seconds[] = {5, 4, 1.5, 4.5, 0, 2, 0.5, 0, 0, 0};           // in which each kind of step is told

struct Fighter { int card, attack, hp; bool isFresh = true; };
struct Side {
    int figure, hp = 30;
    std::vector<int> deck = {}, hand = {};
    std::vector<Fighter> partners = {};
};

class Game {
public:
    Game() {
        int first = Any(figures);
        sides = {Side{1 + first}, Side{1 + (first + 1 + Any(figures - 1)) % figures}};
        for (auto& side : sides) {
            for (auto& card : cards.all())
                if (card.cost) side.deck.insert(side.deck.end(), card.cost < 5 ? 2 : 1, card.id);
            for (size_t i = side.deck.size(); i > 1; --i) std::swap(side.deck[i - 1], side.deck[size_t(Any(int(i)))]);
            side.hand.assign(side.deck.end() - 3, side.deck.end());
            side.deck.resize(side.deck.size() - 3);
        }
        CardStep begin{.kind = CardStep::start, .count = u8(sides[0].deck.size()), .a = u8(sides[0].figure), .b = u8(sides[1].figure)};
        begin.hand.assign(sides[0].hand.begin(), sides[0].hand.end());
        steps.push_back(begin);
    }
    std::vector<CardStep> turn(int camp) {              // all that one side does
        auto& own = sides[size_t(camp)];
        steps.push_back({.kind = CardStep::turn, .camp = u8(camp)});
        draw(own, camp);
        for (int magic = ++turns / 2 + 2; auto* card = best(own, magic);) {
            magic -= card->cost;
            own.hand.erase(std::ranges::find(own.hand, card->id));
            steps.push_back({.kind = CardStep::use, .camp = u8(camp), .card = i16(card->id)});
            if (card->type == Card::skill) strike(camp, 0, target(sides[size_t(1 - camp)], card->attack), card->attack);
            else if (own.partners.size() < 7) {
                own.partners.push_back({card->id, card->attack, card->hp});
                steps.push_back({.kind = CardStep::join, .camp = u8(camp), .card = i16(card->id), .a = u8(card->attack), .b = u8(card->hp), .c = u8(card->hp)});
            }
        }
        for (size_t i = 0; i < own.partners.size() && !isOver(); ++i) {
            auto& partner = own.partners[i];
            if (std::exchange(partner.isFresh, false)) continue;
            strike(camp, int(i) + 1, 0, partner.attack);
        }
        return std::exchange(steps, {});
    }
    bool isOver() const { return sides[0].hp <= 0 || sides[1].hp <= 0; }

private:
    std::array<Side, 2> sides = {Side{0}, Side{0}};
    std::vector<CardStep> steps;
    int turns = 0;

    static u8 place(int camp, int number) { return u8(camp * CardStep::side + number); }
    void draw(Side& side, int camp) {
        CardStep step{.kind = CardStep::draw, .camp = u8(camp), .count = u8(!side.deck.empty())};
        if (side.deck.empty()) step.b = 2;
        else {
            if (!camp) step.drawn.push_back(i16(side.deck.back()));
            side.hand.push_back(side.deck.back());
            side.deck.pop_back();
        }
        steps.push_back(step);
        if (step.b) hurt(side, camp, 0, step.b);
    }
    static const Card* best(const Side& side, int magic) {          // the dearest that can be played
        const Card* best = nullptr;
        for (int id : side.hand)
            if (auto& card = cards[id]; card.cost <= magic && (!best || card.cost > best->cost)) best = &card;
        return best;
    }
    static int target(const Side& side, int attack) {   // whoever falls at once, the strongest first; else the figure
        int best = 0;
        for (size_t i = 0; i < side.partners.size(); ++i)
            if (side.partners[i].hp <= attack && (!best || side.partners[i].attack > side.partners[size_t(best) - 1].attack)) best = int(i) + 1;
        return side.hp <= attack ? 0 : best;
    }
    void strike(int camp, int who, int whom, int attack) {
        steps.push_back({.kind = CardStep::attack, .from = place(camp, who), .to = place(1 - camp, whom), .a = u8(attack)});
        hurt(sides[size_t(1 - camp)], 1 - camp, whom, attack);
    }
    void hurt(Side& side, int camp, int whom, int by) {
        int& hp = whom ? side.partners[size_t(whom) - 1].hp : side.hp;
        hp = std::max(0, hp - by);
        steps.push_back({.kind = CardStep::change, .from = place(camp, whom), .a = u8(whom ? side.partners[size_t(whom) - 1].attack : 0), .b = u8(hp)});
        if (whom && !hp) side.partners.erase(side.partners.begin() + whom - 1);
    }
};

struct CardTable { int games = 0; };                    // that the role has listened to; another one ends the one before

Routine deal(u32 id, int number) {
    Game game;
    auto listener = [=] {
        auto* role = PlayedRole(id);
        return role && role->get<CardTable>().games == number ? role : nullptr;
    };
    for (int camp = 0; !game.isOver(); camp = 1 - camp) {
        auto* role = listener();
        if (!role) co_return;
        auto steps = game.turn(camp);
        CardGame::Reply told;
        told.steps.assign(steps.begin(), steps.end());
        role->tell<CardGame>(told);
        for (auto& step : steps) co_await wait(seconds[step.kind]);
    }
    auto* role = listener();
    if (!role || role->get<Limits>().today("cards")++) co_return;
    GiveReward(*role, prize);
    role->tell<Notice>({Text{"今天头一局牌打完了，彩头归你。", "That was your first game of cards today, and it pays."}.str()});
}
}

void cardTable(Feature& f) {
    f.offer(peddler, {"听一局牌", "Listen to a game of cards"}, [](Role& role) { practice().run(deal(role.id, ++role.get<CardTable>().games)); }, 10);
}
