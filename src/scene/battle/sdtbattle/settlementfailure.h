// settlementFailureUI is the result screen of a defeat. The player can try again, go back, or open one of the screens
// on which heroes become stronger.
#pragma once

#include "scene/base/baseui.h"
#include "scene/battle/resultscreen.h"

class settlementFailureUI : public baseUI, public ResultScreen {
public:
    settlementFailureUI(Node* scene, const Value& record);
    void onEnter() override;
    void pressPageButton() override { back(); }

private:
    void doMissionAgain();
    void back();
    void quit();
    void showTiles();
    // Sends `event` to the screen that started the battle, and returns to it.
    void returnToStage(std::string_view event);

    Value record_;
};
