// An arrow button with which the player turns pages. It is brighter while it is pressed.
#pragma once

#include "scene/base/baseui.h"

class arrowNode : public baseCustomWidget {
public:
    static constexpr const char* _bindRes = "ui_common/n_arrow";

    void onAttach() override;
    void setCallbackFun(std::function<void(TouchPhase)> function) { function_ = std::move(function); }
    void setBlock(bool blocked) { isBlocked_ = blocked; }

private:
    std::function<void(TouchPhase)> function_;
    bool isBlocked_ = false;
};
