// firstMainScene is the town in which the opening story begins. First there are notices from teams that look for other
// players, then a team invites the player. A tap accepts the invitation; after some seconds, it is accepted without a
// tap. The "skip" button leads directly to the battle.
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
    void continueAfterSigh();
    void accept();

    Ref<roleBase> role_;
    Node *leftNotice_ = nullptr, *rightNotice_ = nullptr, *invitation_ = nullptr;
    bool accepted_ = false, over_ = false;
};

// Adds the button that skips a scene of the opening story, in the lower right corner of the visible area.
Button& addSkipButton(Node& scene, double z, std::function<void()> skip);
