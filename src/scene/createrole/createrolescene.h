// Where an account makes its main role: a carousel of three heroes, and a name.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

#include <array>

namespace createrole {

class roleCreateUI : public baseUI {
public:
    roleCreateUI(const Ref<Widget>& root, baseScene& scene);
    void takeReply(const Value& reply);
    void onBegin();
    int current() const { return current_; } // 1 to 3
    void move(int by, bool swiped = false);  // above 0: to a later hero
    void select(int index);                  // and show who that is
    void leaveDetails();
    TextField& nameField() const;

private:
    struct Hero {
        int role;
        Ref<Widget> model;
    };
    Node& slot(int number) const;
    void watchSwipes();
    bool turnedBy(const Touch& touch); // when it was a swipe
    void showArrows();
    void refreshDetails();
    void fillDetails();
    void showCamp();
    void randomName();
    void showName();
    std::int64_t sex() const;

    baseScene& scene_;
    std::array<Hero, 3> heroes_;
    int current_ = 2, changes_ = 0;
    double travel_ = 0, sheetY_ = 0; // the details' place
    bool moving_ = false, sliding_ = false, details_ = false;
};

class createRoleScene : public baseScene {
public:
    createRoleScene();
    void update(double dt) override;

private:
    roleCreateUI* ui_ = nullptr;
};

} // namespace createrole
