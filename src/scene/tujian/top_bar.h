// This widget is not in use: no screen contains it.
// It shows the player's reputation and dust. A tap on the dust explains how to get more.
#pragma once

#include "scene/base/baseui.h"

class TopBar : public baseCustomWidget {
public:
    static constexpr const char *_name = "TopBar", *_bindRes = "ui_tujian/n_top_bar";
    void onAttach() override;
    void updateInfo();
};
