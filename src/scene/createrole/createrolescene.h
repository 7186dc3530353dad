// The screen on which a player creates the main role: a carousel with three heroes, and a field for the name.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

#include <array>

namespace createrole {

class roleCreateUI : public baseUI {
public:
    roleCreateUI(const Ref<Widget>& root, baseScene& scene);
    void handleReply(const Value& reply);
    void onBegin();
    int current() const { return current_; } // number of the selected hero, from 1 to 3
    void move(int by, bool swiped = false);  // turns the carousel; `by` above 0: to the right
    void select(int index);                  // also shows the hero's details
    void hideDetails();
    TextField& nameField() const;

private:
    struct Hero {
        int role;
        Ref<Widget> model;
    };
    Node& slot(int number) const;
    void watchSwipes();
    bool handleSwipe(const Touch& touch); // if the touch was a swipe, selects another hero and returns true
    void showArrows();
    void refreshDetails();
    void fillDetails();
    void showCamp();
    void randomName();
    void showName();
    std::int64_t sex() const;

    std::array<Hero, 3> heroes_;
    int current_ = 2, typedChanges_ = 0;
    double swipeLength_ = 0; // length of the last swipe
    double detailsY_ = 0;    // y of the panels with details while they are shown
    bool moving_ = false, sliding_ = false, showsDetails_ = false;
};

class createRoleScene : public baseScene {
public:
    createRoleScene();
    void update(double dt) override;

private:
    roleCreateUI* ui_ = nullptr;
};

} // namespace createrole
