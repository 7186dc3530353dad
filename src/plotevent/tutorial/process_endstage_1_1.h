// Leads from the first victory to its reward, or after a defeat back into the fight.
#pragma once

#include "plotevent/base/ploteventbase.h"

class EndStage_1_1 : public plotEventBase {
protected:
    Steps getStepList() override;
};

// With a chest that now waits beside the road: by way of the map.
class EndStage_1_3_2 : public EndStage_1_1 {
    Steps getStepList() override;
};
