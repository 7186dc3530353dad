// What the panel of tasks knows about one of them: whether it is done, where it leads, what it brings.
#pragma once

#include "house.h"

#include <vector>

struct TaskFacts {
    TaskFacts(int clueType, std::int64_t id);

    bool isDaily() const;
    bool isFinished() const;
    bool canGotoMission() const; // its stage has been reached
    std::int64_t stageBefore() const; // what to win first, while it has not; 0 where nothing leads on
    Value missingThing() const;       // the first that it wants brought, and more of it than there is
    bool isChoice() const { return row["keXuan"].integer() == 1; } // one of its things, as the player likes
    std::int64_t stage() const;  // where it is done; 0 for nowhere
    std::string icon() const;

    struct Thing {
        std::int64_t id;
        double count;
    };
    // A hero who is there already brings shards. `known` are the cards for which that was so when it was handed in.
    std::vector<Thing> things(const Value& known = {}) const;
    double gold() const { return row["jinBi"].number(); }
    double exp() const { return row["jingYan"].number(); }
    double token() const { return row["keJin"].number(); }

    int clueType;
    std::int64_t id;
    Value row, progress; // {id, conType, list}
};

// The quest of the day, and how many there are.
struct DailyQuest {
    DailyQuest();
    std::int64_t id;
    int drawn, most;
    bool won;
    bool canDraw() const; // once a first hero has joined
    int left() const; // that can still be finished at once, with this one
};

// What quests that were finished together have brought: experience, gold, things, as [{id, count}].
Value rewardsOf(const Value& dailyQuests);

std::int64_t lowestVipWith(std::string_view right); // a column of the table VIP; 100 where no level has it
