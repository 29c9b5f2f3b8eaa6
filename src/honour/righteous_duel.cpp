// The Righteous Duel as one hears it: its rules, who leads, and waiting for an opponent.
#include "honour/righteous_duel.hpp"

#include "common/hours.hpp"
#include "common/reward.hpp"
#include "core/conductor.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"

namespace {
struct DuelSeason { GetBiwu::Reply own = {}; DuelRanking now = {}, before = {}; };          // what the player knows

const Text rules[] = {
    {"正气决规则介绍：", "The rules:"},
    {"参与时间：{0}，可提前10分钟入场。",
        "It takes place {0}. Players can enter 10 minutes in advance."},
    {"参与人数：单人参加，不能组队。", "Everybody fights alone."},
    {"等级要求：角色达到40级才能进入活动场地并参加匹配。", "From level 40 on."},
    {"参与方式：活动开始后，通过演武教头进入比武场。场内每两分钟自动匹配一次。",
        "Once it has begun, the drill master lets you in. Every two minutes opponents are matched."},
    {"参与次数：每天5场匹配战斗。", "5 fights a day."},
    {"积分规则：胜、负、平都有积分。连续两轮轮空也算一场平局，并得到相应积分。",
        "Wins, losses and draws all bring points. Two rounds in a row without an opponent count as a draw."},
    {"赛季时间（北京时间）：每两周为一个赛季，从第一周的周四0点到第三周的周四0点。第三周周四14点清空上赛季积分。",
        "A season lasts two weeks, from Thursday at midnight to Thursday at midnight. Its points are wiped that Thursday at 2 PM, Beijing time."},
    {"排行榜：显示玩家一个赛季内的积分排名，实时更新。赛季结束时按排名发放奖励。",
        "The leaderboard shows the season's scores as they are now. Rewards go by the places at its end."},
    {"连胜加分（连胜2场起计算）：连胜场数乘以5。", "A run of wins counts extra from the second on: 5 points for each win in it."},
    {"终结连胜加分（对方连胜2场以上才有）：被终结的连胜场数乘以5。",
        "Ending somebody's run of 2 or more brings 5 points for each win in it."},
    {"以弱胜强加分：对方赛前积分高于自己时，积分差乘以0.05，最多50分。",
        "Beating somebody who had more points than you brings a twentieth of the difference, 50 at most."},
    {"普通胜利得50分，平局得35分，失败得20分。", "A win brings 50 points, a draw 35, a loss 20."},
};
const Text rewards[] = {
    {"正气决奖励介绍：", "The rewards:"},
    {"赛季结束后，所有参与的玩家获得基础经验奖励（10个角色经验心得）和2000灵石。",
        "At the end of a season everybody who has fought gets 10 Experience Scrolls and 2000 Spirit Stones."},
    {"赛季结束时，每个门派积分最高的玩家获得“首席弟子”称号，为期2周。拥有此称号的玩家完成师门任务时奖励增加30%。",
        "At the end of a season the best of each faction becomes Chief Disciple for 2 weeks: faction quests then pay 30% more."},
    {"积分榜前三名分别额外获得60000灵石、40000灵石、20000灵石，以及演武状元、演武榜眼、演武探花称号。",
        "The first three also get 60000, 40000 and 20000 Spirit Stones, and the titles First, Second and Third on the Ground."},
    {"积分榜第4名到第10名额外获得10000灵石。", "Places 4 to 10 bring 10000 Spirit Stones more."},
    {"积分榜第11名到第50名额外获得4000灵石。", "Places 11 to 50 bring 4000 more."},
    {"每天参加满5场战斗可获得500灵石。", "Five fights a day bring 500 Spirit Stones."},
};

class BiwuLayer : public GameBase {
public:
    explicit BiwuLayer(const GetBiwu::Reply&) {
        auto& rule = elements.Button({"正气决规则", "Righteous Duel Rules"}, {}).Anew();
        for (auto& line : rules) rule.Plain(line(HoursOf(Hours::righteousDuel)));
        auto& reward = elements.Button({"正气决奖励", "Righteous Duel Rewards"}, {}).Anew();
        for (auto& line : rewards) reward.Plain(line);
        ranking<GetNewRank>({"正气榜", "Righteous Duel Leaderboard"}, &DuelSeason::now, {"当前排名：{0}", "Your place: {0}"});
        ranking<GetOldRank>({"上赛季正气榜", "Last Season's Leaderboard"}, &DuelSeason::before, {"上赛季排名：{0}", "Last season: {0}"});
        elements.Plain([] { return Text{"当前正气决场景玩家人数：{0}", "{0} taking part now"}(home<DuelSeason>().own.players); });
        elements.Plain([] {
            auto& own = home<DuelSeason>().own;
            return Text{"剩余参与次数：{0}、我的积分：{1}、本赛季结束时间：{2}", "{0} duel{s} left, {1} point{s}, the season ends on {2}"}(
                own.left, own.score, SaidTime(own.ends));
        });
    }

private:
    template <class M> void ranking(const Text& name, DuelRanking DuelSeason::* which, const Text& place) {
        auto& page = elements.Button(name, {}).Anew();
        page.Before([which]() -> Routine {              // what a season has come to doesn't change
            if (which == &DuelSeason::now || (home<DuelSeason>().*which).rows.empty()) co_await net().ask<M>();
        });
        page.List(name, [which]() -> auto& { return (home<DuelSeason>().*which).rows; }, &Duelist::id, say, [](auto& row) { open("ReqRoleInfo", row.id); });
        page.Plain([which, place] {
            int mine = (home<DuelSeason>().*which).place;
            return place(mine < 0 ? Text{"没有参加活动", "not placed"} : Text(std::to_string(mine)));
        });
    }
    static Text say(const Duelist& row) {
        return Text{"排名第{0}、姓名{1}、等级{2}、积分{3}、门派{4}", "{0}, {1}, level {2}, {3} point{s}, {4}"}(
            row.place(), row.name, row.level(), row.score(), GetSchoolNameBySchoolId(row.school()));
    }
};

class MatchingLayer : public GameBase {
public:
    MatchingLayer() {
        whileOpen<Undisturbed>();
        elements.Plain({"正在匹配中，正在为你匹配战斗对手，点击取消匹配可退出匹配队列！", "Looking for an opponent. Stop Looking ends it"});
        elements.Button({"取消匹配", "Stop Looking"}, [] { net().ask<LeaveDuelQueue>({}, [](auto&) { Msg({"取消匹配成功", "You have stopped looking"}); }); });
        elements.back = [this] { focus.ExecuteCurAction(); };
    }
    void UpdateAlways() override {
        if (game().isInBattle) close();
    }
};
void endMatching() {
    Late anyway(false);                                 // nothing else closes it
    if (auto* matching = screens().GetSceneLayerController<MatchingLayer>()) matching->leave();
}
}

Duelist AsDuelist(u32 id, const std::string& name, int score, int place, int level, int school) {
    return {id, name, i64(score) | i64(place) << 52, u16(level | school << 12)};
}

Text DuelNews(const DuelOver::Reply& over) {
    Text points = Text{"获得{0}积分", "{0} point{s}"}(over.points);
    if (over.outcome == DuelOver::alone) {
        Text alone{"本轮轮空", "No opponent for you this round"};
        return over.points ? alone + Text{"，", ". "} + points : alone;
    }
    if (over.outcome == DuelOver::draw) return Text{"战平对手，", "A draw. "} + points;
    if (over.outcome == DuelOver::defeat) return Text{"战斗失败，", "You lost. "} + points;
    if (over.outcome > DuelOver::victoryOverStronger) return {};
    Text words;
    if (over.streak >= 2) words += Text{"{0}连胜，", "{0} wins in a row. "}(over.streak);
    if (over.outcome == DuelOver::victoryOverStronger) words += {"以弱胜强，", "You beat a stronger one. "};
    if (over.broken >= 2) words += Text{words.empty() ? "打破对方{0}连胜，" : "并打破对方{0}连胜，", "You ended a run of {0} wins. "}(over.broken);
    if (words.empty()) words = {"战斗胜利，", "You won. "};
    return words + points;
}

void righteousDuel(Feature& f) {
    f.screen<BiwuLayer, GetBiwu>("Biwu");
    f.on<GetBiwu>([](auto& told) {
        auto& known = home<DuelSeason>();
        if (known.own.ends != told.ends) known.before = {};            // another season is the last one now
        known.own = told;
    });
    f.on<GetNewRank>([](auto& told) { home<DuelSeason>().now = told; });
    f.on<GetOldRank>([](auto& told) { home<DuelSeason>().before = told; });
    f.on<MatchBegins>([](auto&) {
        auto* duels = screens().GetSceneLayerController<BiwuLayer>();
        if (!duels) return;
        screens().LoadScene<MatchingLayer>();
        duels->close();
    });
    f.on<LeaveDuelQueue>([](auto&) { endMatching(); });
    f.refused([](const Refused& no) {                   // it is over, so nobody waits any longer
        if (no.message == LeaveDuelQueue::id) endMatching();
        return false;
    });
    f.on<DuelOver>([](auto& over) {
        if (Text news = DuelNews(over); !news.empty()) Report().line(news).tell();
    });
}
