#pragma once
#include "battle/fight.hpp"
#include "core/conductor.hpp"

#include <cmath>

// Tells a battle: what happens is heard at its place, written into the log, and, if the player wants it, said in short. Each step
// takes as long as it sounds, and what it tells is from then on known to the fight.
class Narrator {
public:
    explicit Narrator(Fight& fight) : fight(fight) {}

    Routine begin();                                    // who fights
    Routine play(const RoundPack& round);
    void Log(const Text& line, bool isSeen = false);    // seen: it is shown as a message as well
    void tick();

private:
    Fight& fight;
    Routines besides;                                   // what goes on beside the story: flying blades, and who throws himself between
    int protecting = 0;
    bool hasLanded = false;                             // the present blow
    float level = 1;                                    // of what is heard at a fighter
    static float amongst(size_t many) { return 1 / std::sqrt(float(many)); }          // ten at once aren't louder than one
    int lastPlayThunderRound = -1;

    // Words
    Text who(int posId) const;
    void tell(int posId, const Text& what);

    // The same in short, if the player wants to hear that: who acts, whom it meets, and figures. Each waits for what was said before it
    // and for whoever cries out, and blows wait until it is known whom they meet.
    std::vector<Text> unsaid;
    double criesUntil = 0;
    Said last;                                          // who chats meanwhile doesn't hold it up
    double mayWait = 0;                                 // seconds that the story still may in this round: others who play wait, too
    int named = -1;                                     // whose place was said last
    void queue(const Text& text);
    void sayAll();
    void say(const Text& text);
    void name(int posId, const Text& more = {});
    void change(int posId, const Text& figure);
    void ShowDamage(int posId, int num);
    Routine untilHeard(double butFor = 0);              // seconds that may still be said

    void UpdateSayList(const Few<SayPack>& says, u8 when);

    // Sounds at a fighter
    void sound(const std::string& name, int posId);
    double voice(const std::string& kind, const std::string& name, int posId, bool reverb = false);            // how long it sounds
    void cry(const std::string& kind, const std::string& name, int posId);      // nothing is said meanwhile

    // Who stands there, and how
    Routine UpdateRoleList(const Few<RolePack>& roles);
    void CreateRole(const RolePack& pack);
    void DelRole(int posId);
    void welcomePet(const FightRole& role);
    Routine die(int posId);
    Routine revive(int posId, i32 hp);
    void SetMp(int posId, i32 mp, i32 ep);

    // States and skills that come and go
    void UpdateBuffChangeList(const Few<BuffChangePack>& changes, int source = -1);        // source: who has done it
    Routine UpdateBuffEffectList(const Few<BuffEffectPack>& effects);
    void changeWeather(const BuffEffectPack& effect);
    void UpdateSkillChangeList(const Few<SkillChangePack>& changes);

    // Actions
    using Targets = std::vector<ActionTargetPack>;
    Routine UpdateActionList(const Few<ActionPack>& actions);
    void remember(const ActionPack& action);
    void announce(const ActionPack& action, const Targets& targets);
    Routine act(const ActionPack& action);
    Routine useSkill(const ActionPack& action, const std::vector<Targets>& stages);
    Routine PlayStage(const ActionPack& action, const Targets& targets, int number, bool cries);
    Place inFrontOf(const ActionTargetPack& target, int place);
    Routine run(int posId, Place to, bool isHeard = true);
    Routine protect(int posId, int saved);
    Routine ShowSkillEffect(const ActionPack& action, const Targets& targets, int order);
    Routine fly(Playing sound, Place from, Place to);
    Routine result(const ActionPack& action, const ActionTargetPack& target);
    void hurt(const ActionTargetPack& target);
    Routine heal(const ActionPack& action, const ActionTargetPack& target);
    void settle(const ActionPack& action);              // the figures of one whose action ends early
    Routine flee(const ActionPack& action);
    Routine callPet(const ActionPack& action);
    void refuse(const ActionPack& action);
};
