// Shows amounts of gold, experience and gems side by side. Amounts of 0 are left out.
#pragma once

#include "scene/base/baseui.h"

class taskReward : public baseCustomWidget {
public:
    static constexpr const char *_name = "taskReward", *_bindRes = "ui_task/n_taskReward";

    void setInfo(double gold, double exp, double token);
    // True: the node has room for only two amounts, so three amounts scroll up and down. False: all amounts are side by
    // side.
    void slideShow(bool enable);

private:
    void reset();
    Panel& clip() const { return getChildByName<Panel>("clip"); }
    int count_ = 0;
};
