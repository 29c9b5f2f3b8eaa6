#include "game/feature.hpp"
#include "player.hpp"

// Everything the game can do, one line each, room by room.
void allFeatures(Feature& feature) {
    newPlayer();
#define FEATURE(name) { void name(Feature&); name(feature); }
    FEATURE(bankPassword)
    FEATURE(rewards)
    FEATURE(claims)

    FEATURE(settingScreen)
    FEATURE(speechSettings)
    FEATURE(rechargeTransfer)
    FEATURE(startAudio)
    FEATURE(announcements)
    FEATURE(updates)
    FEATURE(bugReports)
    FEATURE(help)
    FEATURE(notices)
    FEATURE(feedback)
    FEATURE(playerReport)
    FEATURE(activityLog)
    FEATURE(translation)

    FEATURE(login)
    FEATURE(registration)
    FEATURE(roleSelection)
    FEATURE(roleCreation)
    FEATURE(roleEntry)
    FEATURE(roleInfo)
    FEATURE(schoolChange)
    FEATURE(security)
    FEATURE(guest)

    FEATURE(myWorld)
    FEATURE(worldDoors)
    FEATURE(talks)
    FEATURE(npcChanges)
    FEATURE(travel)
    FEATURE(otherPlayers)
    FEATURE(team)
    FEATURE(lines)
    FEATURE(strollers)
    FEATURE(arrivals)
    FEATURE(fly)
    FEATURE(mipMap)
    FEATURE(wandering)
    FEATURE(pool)
    FEATURE(roleStates)

    FEATURE(battle)
    FEATURE(practiceBattle)
    FEATURE(battleRecords)
    FEATURE(defeatAdvice)

    FEATURE(petList)
    FEATURE(petScreen)
    FEATURE(petCare)
    FEATURE(petGrowing)
    FEATURE(petCore)
    FEATURE(petBook)
    FEATURE(horses)
    FEATURE(horseDeeds)
    FEATURE(horseScreens)
    FEATURE(companions)

    FEATURE(titleBook)
    FEATURE(skillScreen)
    FEATURE(skillLists)
    FEATURE(innerForceTab)
    FEATURE(schoolSkillTab)
    FEATURE(talentTab)
    FEATURE(trainingTab)
    FEATURE(craftTab)
    FEATURE(production)
    FEATURE(skillPlans)
    FEATURE(schoolBook)

    FEATURE(carried)
    FEATURE(bag)
    FEATURE(itemUse)

    FEATURE(purse)

    FEATURE(chatMessages)
    FEATURE(chatScreen)
    FEATURE(voiceMessages)
    FEATURE(interaction)
    FEATURE(talkers)

    FEATURE(gangNews)
    FEATURE(gangBattleTable)

    FEATURE(mail)
    FEATURE(articles)

    FEATURE(currencyExchange)
    FEATURE(shopScreens)
    FEATURE(shopkeepers)
    FEATURE(tradingHouse)
    FEATURE(traders)
    FEATURE(auction)
    FEATURE(auctioneers)

    FEATURE(panda)
    FEATURE(points24)
    FEATURE(questList)
    FEATURE(questMemories)
    FEATURE(questRewards)

    FEATURE(inhabitants)
    FEATURE(town)
    FEATURE(sharedBattles)
    FEATURE(catching)
    FEATURE(storyThread)
    FEATURE(dailyErrands)
#undef FEATURE
}
