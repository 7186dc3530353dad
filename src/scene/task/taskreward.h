// Amounts of gold, experience and gems side by side; those of 0 are left out.
#pragma once

#include "scene/base/baseui.h"

class taskReward : public baseCustomWidget {
public:
    static constexpr const char *_name = "taskReward", *_bindRes = "ui_task/n_taskReward";
    static constexpr double nextLine = 56; // where the third one stands

    void setInfo(double gold, double exp, double token);
    int getCount() const { return count_; }
    void slideShow(bool enable); // in a frame of one line, which a third amount passes by

private:
    void reset();
    Panel& clip() const { return getChildByName<Panel>("clip"); }
    int count_ = 0;
};
