// Small widgets that show a class, a race or a VIP level.
//
//   binding<job_Icon>(layoutNode).setJobId(row["job"]);
//   binding<baseNode>(layoutNode).autoJump();   // a tap opens the page with the rewards of VIP levels
#pragma once

#include "scene/base/baseui.h"

class job_Icon : public baseCustomWidget {
public:
    static constexpr const char *_name = "job_Icon", *_bindRes = "ui_common/n_job_icon";
    void setJobId(const Value& jobId);
};

class jobIcon : public job_Icon {
public:
    static constexpr const char *_name = "jobIcon", *_bindRes = "ui_common/n_jobicon";
};

class race_Icon : public baseCustomWidget {
public:
    static constexpr const char *_name = "race_Icon", *_bindRes = "ui_common/n_race_icon";
    void setRaceId(const Value& raceId);
};

class vipNode : public baseCustomWidget {
public:
    static constexpr const char *_name = "vipNode", *_bindRes = "ui_common/n_VIP";
    void setLevel(const Value& level);
};

// Shows a VIP level on a pedestal.
class baseNode : public baseCustomWidget {
public:
    static constexpr const char *_name = "baseNode", *_bindRes = "ui_common/n_VIP_dizuo";
    void setLevel(const Value& level);
    void autoJump();
};
