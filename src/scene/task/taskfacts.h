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
    // Returns the items of the reward. Cards of heroes whom the player already has are replaced with shards. If the
    // reward has already been given, the player has all heroes from it, so `replacedCards` must list the cards that
    // were replaced.
    std::vector<RewardItem> rewardItems(const Value& replacedCards = {}) const;
    double gold() const { return row["jinBi"].number(); }
    double exp() const { return row["jingYan"].number(); }
    double token() const { return row["keJin"].number(); }

    int clueType;
    std::int64_t id;
    Value row, progress; // row: the task's row in its table; progress: {id, conType, list}
};

// The current daily quest (`id`, or 0), how many daily quests the player has received today, and how many they can get
// in a day.
struct DailyQuest {
    DailyQuest();
    std::int64_t id;
    int receivedToday, maxPerDay;
    bool won;
    bool canGetAnother() const; // whether the player can get another daily quest today; needs at least one hero
    int questsLeft() const; // number of quests that quickFinishiUI can finish together, including the current one
};

// Returns the total reward of several daily quests as [{id, count}]: experience, gold and items.
Value rewardsOf(const Value& dailyQuests);

// Returns the lowest VIP level that has a right, or 100 if none has it. `right` is a column of the table VIP.
std::int64_t lowestVipWith(std::string_view right);
