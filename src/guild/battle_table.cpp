#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "guild/rivals.hpp"

// Who meets whom in a battle of guilds, and who has won.
namespace {
struct BattleTable {
    static constexpr int id = 3004;
    struct Request { u8 battle; static constexpr Keys keys{"ActivityType"}; };
    struct Pairing { std::string a; u16 aLevel; std::string b; u16 bLevel, aScore, bScore; };
    struct Reply { Rows<Pairing> pairings; };
};
using Pairing = BattleTable::Pairing;

Text title(int battle) {
    return battle == mirrorFate ? Text{"镜中缘对阵表", "Mirror Fate Match List"} : Text{"冰火战歌对阵表", "Matches of the Ice-Fire Battle"};
}

Text outcome(int battle, const Pairing& p) {
    bool isDecided = battle == mirrorFate ? p.aScore + p.bScore >= 150 : !p.aScore || !p.bScore;
    if (!isDecided && !BattlePeriod::Of(battle).IsOver()) return Text{"分数{0}比{1}", "Score {0} to {1}"}(p.aScore, p.bScore);
    if (p.aScore == p.bScore) return {"平局", "Draw"};
    return Text{"{0}胜", "{0} Wins"}(p.aScore > p.bScore ? p.a : p.b);
}

class GangBattleTableLayer : public GameBase {
public:
    GangBattleTableLayer(BattleTable::Reply first, BattleTable::Request asked) : table(std::move(first)), asked(asked) {
        auto say = [=](auto& p) {
            return Text{"{0}级帮派{1}对阵{2}级帮派{3}、", "Level {0}, {1}, against level {2}, {3}, "}(p.aLevel, p.a, p.bLevel, p.b) +
                   outcome(asked.battle, p);
        };
        elements.List(title(asked.battle), [this]() -> auto& { return table.pairings; }, &Pairing::a, say);
        elements.Button({"刷新对阵表", "Refresh Match List"}, [this] { return refresh(); });
    }

private:
    BattleTable::Reply table;
    BattleTable::Request asked;

    Routine refresh() {
        table = co_await net().ask<BattleTable>(asked);
        focus.JumpToLayer(elements, 0);
    }
};

// The practice world. Whoever is in a gang finds it at the top, with what it has reached.

const struct { int a, b; u16 aScore, bScore; } met[] = {{2, 1, 80, 69}, {4, 5, 60, 90}, {6, 3, 75, 75}, {7, 8, 5, 0}};          // by the gangs' numbers

BattleTable::Reply practiceTable(const BattleTable::Request& asked, Role& role) {
    BattleTable::Reply reply;
    auto& clan = role.get<Clan>();
    Text own, rival;
    if (clan.gang) {
        own = ClanOf(role).name, rival = RivalOf(clan).name;
        auto [ours, theirs] = asked.battle == mirrorFate ? MirrorScores(role) : FieldScores(role);
        reply.pairings.push_back({own.str(), u16(clan.level), rival.str(), u16(RivalOf(clan).LevelBeside(role)), u16(ours), u16(theirs)});
    }
    for (auto& [first, second, aScore, bScore] : met) {
        auto &a = gangs[size_t(first - 1)], &b = gangs[size_t(second - 1)];
        if (a.name != own && b.name != own && a.name != rival && b.name != rival)
            reply.pairings.push_back({a.name.str(), u16(a.LevelBeside(role)), b.name.str(), u16(b.LevelBeside(role)), aScore, bScore});
    }
    return reply;
}
}

void gangBattleTable(Feature& f) {
    f.screen<GangBattleTableLayer, BattleTable>("GangBattleTable");
    f.practice<BattleTable>(practiceTable);
}
