// How battles begin and end, and what the server sends of them.
#include "battle/battle.hpp"
#include "battle/battles.hpp"
#include "battle/messages.hpp"
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "core/date.hpp"
#include "core/music.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "ui/dialogs.hpp"
#include "ui/typing.hpp"

namespace {
Battle* onScreen() { return screens().GetSceneLayerController<Battle>(); }

GameBase* ground() {                                    // what sleeps below a battle: the world, or where one practises without it
    auto* world = screens().find("MyWorld");
    return world ? world : screens().Lowest();
}

// What somebody says and the chat go on above a battle, and so does what one plays or writes. A list that one was reading waits below it,
// and so do answers, which nobody shall choose unaware, also if something that goes on stands above them.
bool waits(const GameBase& screen) { return screen.hasAnswers || !(screen.asks || screen.name == "ChatKq"); }

GameBase* beneath() {                                   // what a battle that begins now stands on
    auto *top = screens().Top(), *busy = Typing::instance() ? top : nullptr;
    bool isPlaying = IsPlayStory() || !conductor().limits.empty();       // a story, a lesson or a game
    if (isPlaying && top && !top->hasAnswers) busy = screens().Highest(waits);
    auto* below = screens().Highest([=](auto& screen) { return waits(screen) && &screen != busy; });
    return below ? below : ground();
}

// Nobody needs to go back to fight: neither who has heard what somebody said, nor who has written where his words would be lost.
Routine comeForward(GameBase& battle, GameBase& above) {
    bool isRemark = above.isRemark;
    if (!isRemark && !(Typing::instance() && waits(above))) co_return;
    auto isThere = [number = above.number] { return screens().Top()->number == number; };           // else he has left it himself
    if (isRemark) co_await Heard(conductor().say({.kind = Saying::told, .answersNobody = true}));
    co_await until([=] { return !Typing::instance() && isThere(); });
    isRemark ? above.leave() : screens().Show(battle);
}

void sayTip(const std::string& tip) {                   // somebody's word before the first blow: "%m5@Grrr"
    size_t at = tip.find('@');
    std::string speaker = at == tip.npos ? "" : tip.substr(0, at), words = at == tip.npos ? tip : tip.substr(at + 1);
    if (speaker.starts_with("%m"))
        if (auto id = wholeNumber(speaker.substr(2))) speaker = monsters[*id].name.str();
    Msg(Phrase::beforeBattle, true, {speaker, words});
    KeepChat(ChatChannel::team, {.senderName = speaker, .msg = words});
}

struct Coming {                                         // what has been told of battles that aren't on screen yet
    bool isReview = false;                              // one is collected first, then shown
    std::optional<BattlePack> review;
    std::optional<StartPack> next;                      // waits to begin
    std::vector<RoundPack> rounds;                      // what has happened in it meanwhile
};

// A battle begins once the role stands on its map, and the last one is over. Only a guest may practise without a map.
Routine begin(Coming& coming) {
    co_await until([] { return !onScreen() && (!home().isEntering || (!home().UserID && !screens().find("MyWorld"))); });
    if (!coming.next) co_return;
    auto start = *std::exchange(coming.next, {});
    if ((start.flag & StartPack::hasTip) && start.round == 1) sayTip(start.tip);
    LoadBattle(seen(std::move(start), home().RoleId, home<Battles>().WatchBattleRoleId), Replay::none, coming.rounds);
}

void review(Coming& coming, int state) {
    if (state == 0) coming.isReview = true, coming.review.reset();
    if (state != 1 || !std::exchange(coming.isReview, false) || !coming.review) return;
    afterBattle([pack = std::move(*coming.review)] { LoadBattle(pack, Replay::review); });
}

void hear(Coming& coming, const StartPack& start) {
    if (coming.isReview) return void(coming.review = seen(start, home().RoleId, home<Battles>().WatchBattleRoleId));
    auto* battle = onScreen();
    if (battle && start.battleUuid.empty()) {           // somebody else's, to look at
        if (battle->isOwn() && !battle->hasAll()) return net().tell<BattleQuitLook>();         // one fights by now: afterwards it would be over, too
        if (!battle->isOwn() && !battle->isHere()) QuitBattle();         // asked for again before it came: else it would be there twice
    } else if (battle) {
        if (battle->uuid() == start.battleUuid) return;
        if (!battle->isOwn()) Battle::QuitLook();       // to look on can't last longer than to be struck
    }
    coming.next = start, coming.rounds.clear();         // the newest counts
    auto load = [&coming] { runForRole(begin(coming)); };
    onScreen() ? afterBattle(load) : load();
}

void hear(Coming& coming, const RoundPack& round) {
    auto* battle = onScreen();
    if (coming.isReview) {
        if (coming.review) coming.review->rounds.push_back(seen(round, *coming.review, home().RoleId));
    } else if (coming.next && (!battle || battle->hasAll())) coming.rounds.push_back(round);
    else if (battle) battle->PlayRound(round);
}

void wake(const GameBase* before) {                     // the world, or what stands above it, says where one is, unless one was there before
    game().isInBattle = false;
    if (auto* asleep = ground()) asleep->hidden = false;
    if (auto* top = screens().Top(); top && top != before) screens().Show(*top);
}

// The server lets the player in again, or the battle is over.
Routine goBack() {
    net().tell<PullbackIntoBattle>();
    co_await until([end = gameTime() + Expected::patience] { return onScreen() || gameTime() >= end; });
    if (onScreen()) co_return;
    wake(screens().Top());
    Msg({"获取战斗数据失败", "The battle couldn't be loaded"});
}
}

void LoadBattle(BattlePack pack, Replay isReplay, const std::vector<RoundPack>& sent) {
    if (isReplay != Replay::none) {                     // nobody commands it again
        pack.start.battleUuid.clear();
        pack.myPos.reset();
    }
    if (auto* question = screens().GetSceneLayerController<MakeSelectLayer>(); question && !question->mustAnswer) question->close();
    auto *asleep = ground(), *below = beneath();
    game().isInBattle = true;
    PlayAudio("Sound/Battle/startFight");
    if (auto* bag = screens().find("Bag")) bag->close();            // else one would sell things while one fights
    for (auto& [name, goal] : screens().goals) goal.forget();       // a screen that is still on its way doesn't open above it
    if (asleep) asleep->hidden = true;
    auto battle = std::make_unique<Battle>(std::move(pack), isReplay);
    for (auto& round : sent) battle->PlayRound(round);
    if (auto* top = screens().Top()) battle->run(comeForward(*battle, *top));
    screens().add(std::move(battle), "Battle", "", below);
}

void QuitBattle(Goes where) {
    auto* battle = onScreen();
    if (!battle) return;
    if (!battle->uuid().empty()) net().tell<LeaveBattle>({battle->uuid()});
    auto* before = screens().Top();
    battle->close();
    if (where == Goes::back) runForRole(goBack());
    else wake(before);
}

void Battles::AddBattleRem(std::string content, BattlePack pack) {
    battleRemList.push_front(std::make_shared<BattleRemItem>(dated(platform().now(), "%H:%M:%S"), std::move(content), std::move(pack)));
    if (battleRemList.size() > 10) battleRemList.pop_back();
}

void battle(Feature& f) {
    auto coming = std::make_shared<Coming>();
    f.on<BattleStarts>([=](auto& start) { hear(*coming, start); });
    f.on<BattleRound>([=](auto& round) { hear(*coming, round); });
    f.on<BattleReview>([=](auto& now) { review(*coming, now.state); });
    f.door("PullbackIntoBattle", [=](auto&) {           // at each login: what the last line told is over, or comes anew
        *coming = {};
        net().tell<PullbackIntoBattle>();
    });
    f.lost([](Loss) {                                   // in a battle one can't wait for the server
        if (onScreen()) net().waitedInVain = true;      // its next round won't come
        QuitBattle();
        return false;
    });
    f.paused([](bool isPaused) {
        if (home().RoleName.empty()) return;            // nobody plays yet
        if (auto* battle = onScreen(); !isPaused && battle && !battle->isHere())
            QuitBattle(battle->isOwn() ? Goes::back : Goes::home);
        net().tell<ApplicationPause>({isPaused});
    });
    f.door("PracticeBattle", [](auto&) {
        if (home().RoleName.empty()) open("Guest");
        net().tell<StartBattle>();
    });
    f.door("BattleLook", [](auto& role) {
        if (auto* battle = onScreen(); battle && !battle->isOwn()) Battle::QuitLook();          // nobody looks at two
        home<Battles>().WatchBattleRoleId = u32(std::atoi(role.c_str()));
        net().tell<BattleLook>({i32(home<Battles>().WatchBattleRoleId)});
    });
}
