#pragma once
#include "data/table.hpp"
#include "net/wire.hpp"

// A game of cards between two sides, of which one hears every step.
struct Card {
    int id;
    Text name;
    int type, cost, attack, hp;
    std::string sound;
    enum Type { ownFigure, skill, partner, summoned };
};
inline Table<Card> cards{"Card", {"ID", "Name", "Type", "Cost", "Atk", "Hp", "Sound"}};

struct CardStep {
    enum Kind : u8 { start, turn, use, attack, draw, join, change, addState, removeState, magic, unknown };
    static constexpr int side = 8;                      // places below it belong to side 0; the first of each is its figure

    u8 kind = start;
    u8 camp = 0, count = 0;                             // of a draw: 0 is the player's own; how many cards
    Run<i16, u8> hand = {};                             // at the start
    i16 card = 0;
    std::vector<i16> drawn = {};
    u8 from = 0, to = 0, a = 0, b = 0, c = 0;           // places, and what the step tells of them

    void wire(auto& io) {
        io(kind);
        switch (kind) {
        case start: return io(camp, count, hand, a, b);              // a, b: the figures of both sides
        case turn: return io(camp);
        case use: return io(camp, card, to);
        case attack: return io(from, to, a, b);         // what it takes from whom it meets, and from itself
        case draw:
            io(camp, count);
            drawn.resize(camp ? 0 : count);
            for (i16& one : drawn) io(one);
            return io(a, b);                            // thrown away, since the hand is full; lost, since there are none left
        case join: return io(camp, card, a, b, c);      // attack, HP, most HP
        case change: return io(from, a, b, c);
        case addState: case removeState: return io(from, a);
        case magic: return io(camp, a, b);
        }
    }
};
struct CardGame {
    static constexpr int id = 3501;
    struct Reply { Run<CardStep, u8> steps; };
};
