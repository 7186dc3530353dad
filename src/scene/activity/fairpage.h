// A page of the fair. The scene puts its layout beside the tabs; the page fills it, and says when something has changed.
#pragma once

#include "scene/activity/activemodule.h"
#include "scene/base/baseui.h"

class FairPage : public baseCustomWidget {
public:
    virtual void load() {}              // asks the server for what may have changed
    virtual void redraw() = 0;
    virtual bool waits() const = 0;     // something can be taken now
    virtual bool over() const { return false; } // nothing is left to take
    std::function<void()> changed = [] {};
};

// Layouts with their pages.
Ref<Widget> goalsPage(std::vector<GoalList> lists);
Ref<Widget> loginsPage(const GoalList& list);
Ref<Widget> offersPage(int type); // ACTIVE_TYPE
Ref<Widget> monthSignPage();
FairPage& bindMonthSign(Node& board); // to a copy that stands in another layout

// Lets the player choose one of a goal's rewards.
void pickReward(Node& page, const Value& things, std::function<void(const Value& id)> picked); // [{id, count}, ...]
