#pragma once
#include "battle/commands.hpp"
#include "battle/narrator.hpp"

#include <deque>

// The screen of a battle, from the first fighter to the last blow. Part I gives the commands, part II tells who stands on either side.
class Battle : public GameBase {
public:
    explicit Battle(BattlePack pack, Replay isReplay = Replay::none);
    void Init() override;
    void UpdateAlways() override;
    void PlayRound(const RoundPack& sent);              // told once those before it have been; the same one only once
    const std::string& uuid() const { return fight.pack.start.battleUuid; }
    bool isHere() const { return fight.isReplay != Replay::none; }         // all of it: nothing more comes from the server
    bool hasAll() const { return !fight.pack.rounds.empty() && fight.pack.rounds.back().winner; }        // also its last round
    bool isOwn() const { return !uuid().empty(); }      // and goes on now: the player doesn't only look on
    static void QuitLook();

private:
    Fight fight;
    Narrator narrator{fight};
    Commands commands{fight, focus};
    std::deque<RoundPack> rounds;                       // that wait to be told
    ScreenElement *enemyRoles, *selfRoles;
    std::shared_ptr<bool> hasSwitched = std::make_shared<bool>(false);         // whether damage is read out: nobody tells the player how

    Routine play();
    bool introduce();
    Routine command();
    Routine nextRound();
    Routine finish(int winner);
    void addRoles();
    void addGestures();
    void addKeys();
    Text mine();
    Text pets();
    void switchDamage();
    void switchSide();
};

void LoadBattle(BattlePack pack, Replay isReplay = Replay::none, const std::vector<RoundPack>& sent = {});            // sent: its first rounds, if it has had to wait
enum class Goes { home, back };                         // back: the battle goes on, and the server is asked to let the player in again
void QuitBattle(Goes where = Goes::home);
