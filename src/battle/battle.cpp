#include "battle/battle.hpp"

#include "battle/battles.hpp"
#include "battle/messages.hpp"
#include "common/voice_message.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/music.hpp"
#include "core/prefs.hpp"
#include "core/speech.hpp"
#include "core/tell.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "ui/fingers.hpp"
#include "world/guide.hpp"
#include "world/states.hpp"

namespace {
struct Fanfare {                                        // another music as long as it lasts
    std::string last = GetBgMusicName(), music;

    Fanfare() {
        PlayBgMusic(Text("Fight{0}")(1 + Any(6)).str());
        music = GetBgMusicName();
    }
    ~Fanfare() {
        if (GetBgMusicName() != music) return;          // whoever took the battle's place has music of his own
        last.empty() ? StopBgMusic() : PlayBgMusic(last);
    }
};
}

Battle::Battle(BattlePack pack, Replay isReplay) : GameBase(2), fight(std::move(pack), isReplay) {
    whileOpen<Fanfare>();
    if (isHere()) rounds.assign(fight.pack.rounds.begin(), fight.pack.rounds.end());
    addRoles();
    addGestures();
    addKeys();
    commands.OnQuitLook = QuitLook;
}

void Battle::QuitLook() {
    net().tell<BattleQuitLook>();
    QuitBattle();
}

void Battle::Init() {
    SetAudioListener({0, -6}, 0);                       // behind the own side
    run(play());
}

void Battle::UpdateAlways() {
    commands.tick();
    narrator.tick();
}

void Battle::PlayRound(const RoundPack& sent) {
    auto round = seen(sent, fight.pack, home().RoleId);
    auto isThis = [&](auto& before) { return before.round == round.round && body(before) == body(round); };
    if (std::ranges::any_of(fight.pack.rounds, isThis)) return;
    rounds.push_back(round);
    fight.pack.rounds.push_back(round);
    std::vector<HomeBagInfoItem> left;
    for (auto& [posId, uuid, free, limited] : rounds.back().usedItems)
        if (fight.pack.myPos && (posId == fight.pack.myPos || posId == fight.petPos())) left.push_back({uuid, 0, free, limited});
    home<Bag>().SetBagItemNum(left);
}

namespace {
Text howToHear() {                                      // once the first round of a newcomer has been told
    return Fingers::instance().areUsed ? Text{"想听清谁打了谁，就用两指左滑", "Slide two fingers left to hear who strikes whom"}
                                       : Text{"想听清谁打了谁，就按R", "Press R to hear who strikes whom"};
}
}

// The whole battle
Routine Battle::play() {
    co_await narrator.begin();
    fight.isCommanded() ? commands.ask(false) : commands.watch();
    bool isFirst = introduce();
    for (;;) {
        if (fight.isCommanded() && rounds.empty()) co_await command();
        if (rounds.empty()) co_await nextRound();
        if (rounds.empty()) co_return QuitBattle(isHere() ? Goes::home : Goes::back);
        auto round = std::move(rounds.front());
        rounds.pop_front();
        fight.curRound = round.round;
        if (fight.isCommanded()) commands.watch();
        co_await narrator.play(round);
        if (round.winner || fight.isLeft) co_return co_await finish(fight.isLeft ? 0 : round.winner);
        fight.curRound = round.round + 1;
        if (isHere()) co_await wait(2);
        else if (fight.isCommanded() && rounds.empty()) {
            co_await wait(1);
            commands.ask();
            if (std::exchange(isFirst, false) && !prefs().IsBattleDamage)
                conductor().say({.text = howToHear().str(), .kind = Saying::hint, .isBound = true, .matters = [known = hasSwitched] { return !*known; }});
        }
    }
}

// Whom one meets, and how one fights. True: it is a newcomer's first fight.
bool Battle::introduce() {
    auto isOn = [number = number] {                     // behind a long talk it may be over, and the next one have begun
        auto* battle = screens().GetSceneLayerController<Battle>();
        return battle && battle->number == number;
    };
    bool isOnTop = screens().Top() == this;             // else one hears to its end what is open above it
    conductor().say({.text = upper.Words().str(), .kind = Saying::told, .answersNobody = !isOnTop, .matters = isOn});
    Text how = fight.isCommanded() && isOnTop ? HowToFight() : Text();
    auto isAsked = [] {                                 // whoever has given his command knows how
        auto* battle = dynamic_cast<Battle*>(screens().Top());
        return battle && battle->commands.isAsked();
    };
    if (!how.empty()) conductor().say({.text = how.str(), .kind = Saying::hint, .isBound = true, .matters = isAsked});
    return !how.empty();
}

// Thirty seconds, of which the last ten are counted.
Routine Battle::command() {
    constexpr int all = 30, counted = 10, automatic = 28;
    for (int time = all; time > 0 && commands.isAsked() && rounds.empty(); --time) {
        if (home<Battles>().AutoSkill && time <= automatic) co_return commands.OnDoAuto();
        if (time <= counted) PlayAudio("Voice/Game/" + std::to_string(time), {.voice = true});
        co_await until([this, end = gameTime() + 1 - 1e-6] { return gameTime() >= end || !commands.isAsked() || !rounds.empty(); });
    }
    if (!commands.isAsked()) co_return;
    if (home().RoleLv < 20 && rounds.empty()) commands.OnDoAuto();
    else if (!home<Battles>().AutoSkill) commands.OnAuto();      // who doesn't command is taken to be away
}

// Comes soon, or never.
Routine Battle::nextRound() {
    constexpr double soon = 0.5, patience = 60;
    if (isHere()) co_return;
    auto comes = [this](double end) { return until([=, this] { return !rounds.empty() || gameTime() >= end; }); };
    if (!fight.isCommanded()) co_return co_await comes(1e9);
    commands.wait(false);
    co_await comes(gameTime() + soon);
    if (rounds.empty()) commands.wait(true);
    co_await comes(gameTime() + patience);
}

namespace {
Routine advise() {                                      // whoever writes, answers or plays a game goes on with it; a minute or a battle later it is of no use
    co_await Until{[end = gameTime() + 60] {
        if (game().isInBattle || gameTime() > end) return Ready::never;
        return conductor().admits(Saying::news) ? Ready::yes : Ready::no;
    }};
    open("BattleLose");
}
}

Routine Battle::finish(int winner) {
    if (winner == 1) narrator.Log({"<color=#00ff00>战斗胜利！</color>", "Victory!"});
    if (winner == 2) narrator.Log({"<color=red>战斗失败！</color>", "Defeat!"});
    bool isSilent = winner && !IsHeard(PlayAudio(winner == 1 ? "Sound/Battle/win" : "Sound/Battle/defeat"));
    if (isSilent && fight.isCommanded()) PlayTextSound(winner == 1 ? Text{"战斗胜利", "You won the battle"} : Text{"战斗失败", "You lost the battle"});
    bool isLost = winner != 1 && fight.isCommanded() && !(fight.pack.start.flag & StartPack::isPvp) && home().RoleLv <= 40;
    if (fight.isReplay != Replay::record) home<Battles>().AddBattleRem(fight.log, fight.pack);
    if (winner) co_await wait(1);
    QuitBattle();
    if (fight.isCommanded()) TellWhatABattleLeft();
    if (isLost && screens().doors.contains("BattleLose")) afterBattle([] { runForRole(advise()); });
}

// Who stands where, and how they are

void Battle::addRoles() {
    auto side = [this](const Text& name, std::vector<int> Fight::*list, bool isEnemy) {
        auto say = [=, this](int posId) {
            return fight.at(posId)->maxHp > 0 ? fight.describe(posId, isEnemy || !fight.isCommanded()) : Text();
        };
        auto press = [this](int posId) {
            if (!commands.ClickFighter(posId)) upper.ExecuteCurAction();
        };
        auto& side = upper.root.List(name, [=, this]() -> auto& { return fight.*list; }, [](int posId) { return posId; }, say, press);
        side.control = [] { return Text{"空", ", Empty"}; };        // only then one hears its name alone
        return &side;
    };
    enemyRoles = side({"敌方列表", "Enemy list"}, &Fight::enemyTargetList, true);
    selfRoles = side({"我方列表", "Our list"}, &Fight::selfTargetList, false);
    upper.JumpToLayer(*enemyRoles, -1, false);
}

void Battle::switchSide() {
    auto* side = &upper.Level() == enemyRoles ? selfRoles : enemyRoles;
    upper.JumpToLayer(*side, -1, false);
    PlayTextSound(side->text() + Text{"，", ", "} + upper.Words());
}

Text Battle::mine() {
    auto* me = fight.myRole();
    if (!me) return {};
    return Text{"血气{0}真气{1}斗气{2}{3}", "HP {0}, MP {1}, rage {2}{3}"}(me->curHp, me->curMp, me->curEp, me->ReadAllBuff());
}

Text Battle::pets() {
    auto* pet = fight.myPet();
    if (!pet) return {"宠物未上场", "Your pet isn't in this battle."};
    return Text{"宠物血气{0}真气{1}{2}", "Pet HP {0}, MP {1}{2}"}(pet->curHp, pet->curMp, pet->ReadAllBuff());
}

// Gestures and keys

void Battle::addGestures() {
    auto add = [this](std::initializer_list<GestureOperation> gestures, const char* sound, const std::function<void()>& act) {
        for (auto gesture : gestures)
            operations[gesture] = [=] {
                PlayAudio(sound);
                act();
            };
    };
    add({Back}, "Sound/System/back", [this] {
        if (!commands.back() && !fight.isCommanded()) commands.OnQuitLook();
    });
    add({TwoFingersDown, TwoFingersDownII}, "Sound/System/back", [this] {
        if (fight.isCommanded()) commands.OnAuto();
    });
    add({ThreeFingersDown, ThreeFingersDownII}, "Sound/System/click", [this] { commands.SwitchSkillPlan(); });
    add({TwoFingersLeft}, "Sound/System/switch", [this] { switchDamage(); });
    add({TwoFingersRight}, "Sound/System/switch", [this] {
        Text me = mine();                               // who watches has none
        PlayTextSound(me.empty() ? pets() : me + (fight.myPet() ? Text{"，", ", "} + pets() : Text{"，宠物未上场", ", No pet"}));
    });
    add({FingerUpII, FingerDownII}, "Sound/System/switch", [this] { switchSide(); });
    add({TwoFingersLeftII}, "Sound/System/switch", [] { open("IsJoinTeamVoice"); });
    add({TwoFingersRightII}, "Sound/System/switch", [] { open("IsOpenTeamVoiceMic"); });
}

void Battle::addKeys() {
    commands.addKeys(keys);
    keys["R"] = [this] { switchDamage(); };
    keys["C"] = [this] { PlayTextSound(mine()); };
    keys["V"] = [this] { PlayTextSound(pets()); };
    addVoiceMessages(keys, touches);
    keys["Ctrl+F3"] = operations[TwoFingersLeftII];
    keys["Ctrl+F4"] = operations[TwoFingersRightII];
}

void Battle::switchDamage() {
    auto& on = prefs().IsBattleDamage;
    on = !on, *hasSwitched = true;
    Msg(on ? Text{"自动朗读伤害已开启", "Damage is read out"} : Text{"自动朗读伤害已关闭", "Damage isn't read out"});
}
