// Everything that the simulated player can do, apart from improving heroes (growth.h). Functions with a result return
// whether the player has achieved something, because other activities may have become possible then.
#pragma once

#include "month/battles.h"

#include <functional>

// --- story, and battles in its stages (campaign.cpp) ---

bool doTasks(SimulatedPlayer& player, Battles& battles);
bool doQuests(SimulatedPlayer& player, Battles& battles); // the daily quests
// Wins at most one new stage. The caller then continues with the tasks, because one of them may need a fight in the
// next stage.
bool fightNewStage(SimulatedPlayer& player, Battles& battles);
// Repeats a stage that can be won several times a day. Stages with items that the heroes need come first, then those
// with the most experience.
bool repeatStages(SimulatedPlayer& player, Battles& battles, const HeroGrowth& growth);
// Fights in trials that do not have all stars yet, the hardest first, until one is won. If none can be won, sends
// heroes to harvest in the best trial that has been won. The harvest continues while the player is offline.
bool tryTrials(SimulatedPlayer& player, Battles& battles);

// --- side modes (sidemodes.cpp) ---

// Returns functions that play the arena, the guild and other modes that are independent of the story.
std::vector<std::function<void()>> sideModes(SimulatedPlayer& player, Battles& battles, const HeroGrowth& growth);

// Fights against the world boss, who appears late in the evening. With the option minutes=, the simulated player is
// offline at this time, so there is no fight.
void fightWorldBoss(SimulatedPlayer& player, Battles& battles); // worldboss.cpp

// --- activities without battles (errands.cpp) ---

// Collects the rewards of expeditions, and sends heroes on new expeditions, the most valuable ones first. Expeditions
// continue while the player does something else.
void sendExpeditions(SimulatedPlayer& player);
void forge(SimulatedPlayer& player, const HeroGrowth& growth);
// Wakes all old gods that can be woken, and improves them one after the other.
void improveOldGods(SimulatedPlayer& player, const HeroGrowth& growth);

// --- rewards (rewards.cpp) and shops (shopping.cpp) ---

void claimRewards(SimulatedPlayer& player); // claims the rewards of stages, maps, achievements and letters
void takeGifts(SimulatedPlayer& player); // claims the rewards of the day, the growth book and activities
// Takes everything that is free, and buys what the heroes need as long as plenty of money is left. Sells surplus items.
void goShopping(SimulatedPlayer& player, const HeroGrowth& growth);
