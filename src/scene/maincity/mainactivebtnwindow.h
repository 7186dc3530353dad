// This window is not in use: no code creates it.
#pragma once

#include "scene/base/baseui.h"

// A window with five buttons that drops in from above. Each button opens the window's panel "child_panel".
class mainActiveBtnWindow : public baseUI {
public:
    // `layout` contains "child_panel" and "bg". "bg" contains "model", and "model" the buttons "btn_1" to "btn_5".
    explicit mainActiveBtnWindow(const Ref<Widget>& layout, Node* scene = nullptr);
    bool isShow(); // opens the window, or closes it if it is open; returns whether it was open before

private:
    void openChildPanel();
    Node &bg_, &childPanel_;
    Vec2 bgPosition_, childPanelPosition_; // in the open window
    bool isOpen_ = false;
};
