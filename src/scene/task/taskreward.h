// Amounts of gold, experience and gems side by side; those of 0 are left out.
#pragma once

#include "scene/base/baseui.h"

class taskReward : public baseCustomWidget {
public:
    static constexpr const char *_name = "taskReward", *_bindRes = "ui_task/n_taskReward";

    void setInfo(double gold, double exp, double token);
    void slideShow(bool enable); // in a frame for two, which a third amount passes by; else all stand side by side

private:
    void reset();
    Panel& clip() const { return getChildByName<Panel>("clip"); }
    int count_ = 0;
};
