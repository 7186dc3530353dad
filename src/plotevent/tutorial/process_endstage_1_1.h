// Leads from the first victory to its reward, or after a defeat back into the fight.
#pragma once

#include "plotevent/base/ploteventbase.h"

class EndStage_1_1 : public plotEventBase {
    Steps getStepList() override;
};
