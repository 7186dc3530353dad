// Base class for the pages of the activity screen. The screen adds the page's layout beside its tabs. The page fills
// the layout, and calls `changed` after the player has taken or bought something.
#pragma once

#include "scene/activity/activemodule.h"
#include "scene/base/baseui.h"

class ActivityPage : public baseCustomWidget {
public:
    virtual void load() {}              // shows the page and requests new data from the server
    virtual void redraw() = 0;
    virtual bool hasClaimable() const = 0;     // whether the player can claim a reward now
    virtual bool isFinished() const { return false; } // whether nothing is left to take or to buy
    std::function<void()> changed = [] {};
};

// These functions create a page's layout and attach the page's class to it.
Ref<Widget> goalsPage(std::vector<GoalList> lists);
Ref<Widget> loginsPage(const GoalList& list);
Ref<Widget> offersPage(int type); // `type`: an ACTIVE_TYPE; returns null if this page does not sell offers
Ref<Widget> monthSignPage();
ActivityPage& bindMonthSign(Node& board); // attaches the sign-in page to a node that is part of another layout

// Opens a box in which the player chooses one of several items, and calls `picked` with the item's id. `items` is a
// list of {id, count}.
void pickReward(Node& page, const Value& items, std::function<void(const Value& id)> picked);
