#pragma once
#include "companions/pets.hpp"
#include "core/routine.hpp"

// What the player does with a pet: each of it asks, pays and tells by itself.

struct DemonQuestions { bool areOver = false; };        // the player wants no more of them until the screen closes

Routine FightOrRest(HomePet pet);                       // in pet_care.cpp
Routine RenameThePet(HomePet pet);
Routine FeedLife(HomePet pet);
Routine FeedCore(HomePet pet);
Routine ReleasePet(HomePet pet);
Routine CarryMorePets();

Routine FeedExperience(HomePet pet);                    // in pet_growth.cpp
Routine RaiseDemonSpirit(HomePet pet);
Routine ResetDemonSpirit(HomePet pet);
Routine AddStar(HomePet pet);
Routine TurnYoung(HomePet pet);
Routine IncreaseAptitude(HomePet pet, int aptitude);    // of the list in kinds.hpp

Routine LearnCore(HomePet pet);                         // in pet_core.cpp
Routine SwitchCore(HomePet pet);

// Pets and children are raised by the same rules. What differs between them:
struct Kin {
    Text who, renamed;                                  // what one calls them · what is said when one has another name
    HomePet* (*find)(const std::string& uuid);
    int (*spirit)(const HomePet& one);                  // which thing a star takes beside earth pills
    bool asksOften;                                     // whether to raise its demon spirit, until one wants no more questions
    void (*learnMore)(const std::string& uuid);         // what has become of one
};
Routine Rename(HomePet one, const Kin* kin);
Routine AddStarTo(HomePet one, const Kin* kin);
Routine RaiseSpiritOf(HomePet one, const Kin* kin);
Routine ResetSpiritOf(HomePet one, const Kin* kin);
Routine PlayBonusSound(int times);                      // for aptitudes that are far better than usual

// The next star: how many spirits and pills it takes, and from which level on.
constexpr int mostStars = 10;
constexpr int StarCost(int stars) { return 20 * stars + 10; }
constexpr int StarLevel(int stars) { return 10 * stars + 30; }
void GainStar(Role& role, HomePet& one, int spirit);    // in the practice world; refused if it can't have one

// The potions that the next demon spirit level takes, and those that come back when it is reset.
constexpr int DemonPotions(int level) { return level / 10 + 2; }
constexpr int DemonRefund(int level) {
    int spent = 0;
    for (int each = 0; each < level; ++each) spent += DemonPotions(each);
    return spent * 7 / 10;
}
void DrawAptitudes(HomePet& pet);                       // in the practice world, when it is born and whenever it turns young
