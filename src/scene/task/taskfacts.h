// The information about a task that the panel of tasks shows: whether the task is finished, its stage, and its rewards.
#pragma once

#include "enginenames.h"

#include <vector>

struct TaskFacts {
    TaskFacts(int clueType, std::int64_t id);

    bool isDaily() const;
    bool isFinished() const;
    bool canGotoMission() const; // whether the task's stage is unlocked
    // Id of the stage that must be won first to unlock the task's own stage; 0: none.
    std::int64_t requiredStage() const;
    Value missingItem() const; // id of the first item of which the player has too few; null: none
    bool isChoice() const { return row["keXuan"].integer() == 1; } // the player chooses one item of the reward
    std::int64_t stage() const; // id of the stage in which the task is done; 0: none
    std::string icon() const;

    struct RewardItem {
        std::int64_t id;
        double count;
    };
    // Returns the items of the reward. Cards of heroes whom the player already has are replaced with shards. After the
    // reward has been given, the player has all these heroes, so `replacedCards` must then list the ids of the cards
    // that were really replaced.
    std::vector<RewardItem> rewardItems(const Value& replacedCards = {}) const;
    double gold() const { return row["jinBi"].number(); }
    double exp() const { return row["jingYan"].number(); }
    double token() const { return row["keJin"].number(); }

    int clueType;
    std::int64_t id;
    // row: the task's row in its table. progress: {id, conType, list}. `conType` is gCon.TaskConditionsType_role if the
    // player has to defeat enemies, or TaskConditionsType_prop for items. `list` has the conditions: {id of the enemy
    // or item: {have, need}}. If there are none, it is a number.
    Value row, progress;
};

// The current daily quest (`id`, or 0), how many daily quests the player has received today, and how many they can get
// in a day.
struct DailyQuest {
    DailyQuest();
    std::int64_t id;
    int receivedToday, maxPerDay;
    bool won;
    // Returns whether the player has no daily quest now, but can get another one today. This needs at least one hero.
    bool canGetAnother() const;
    // Returns how many daily quests the player can finish together without their fights, including the current one.
    int questsLeft() const;
};

// Returns the total reward of several daily quests as [{id, count}]: experience, gold and items.
Value rewardsOf(const Value& dailyQuests);

// Returns the lowest VIP level that includes a privilege, or 100 if no level includes it. `privilege` is the
// privilege's column in the table VIP.
std::int64_t lowestVipWith(std::string_view privilege);
