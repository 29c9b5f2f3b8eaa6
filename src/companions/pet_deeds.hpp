#pragma once
#include "companions/pets.hpp"
#include "core/routine.hpp"

// What the player does with a pet: each of it asks, pays and tells by itself.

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

// The potions that the next demon spirit level takes, and those that come back when it is reset.
constexpr int DemonPotions(int level) { return level / 10 + 2; }
constexpr int DemonRefund(int level) {
    int spent = 0;
    for (int each = 0; each < level; ++each) spent += DemonPotions(each);
    return spent * 7 / 10;
}
void DrawAptitudes(HomePet& pet);                       // in the practice world, when it is born and whenever it turns young
