// firstMainScene is the town on a new role's first evening: notices that want nobody like him, and
// then an invitation, which a tap accepts, or he does by himself. A tap on "skip" goes straight to the
// battle.
#pragma once

#include "scene/base/basescene.h"

class roleBase;

class firstMainScene : public baseScene {
public:
    explicit firstMainScene(const Value& record);

    void showUI();
    void closeUI();
    void showinviteUI();
    void loadOver();

private:
    Node& popUp(std::string_view picture, std::string_view sound, Vec2 place);
    void blowWind();
    void sighed();
    void accept();

    Ref<roleBase> role_;
    Node *left_ = nullptr, *right_ = nullptr, *invitation_ = nullptr;
    bool accepted_ = false, over_ = false;
};

// The button that ends a scene of the first evening, at the lower right of what the screen shows.
Button& addSkipButton(Node& scene, double z, std::function<void()> skip);
