// Leads from a victory to its reward, or after a defeat back into the fight.
#pragma once

#include "plotevent/base/ploteventbase.h"

struct WayHome {
    bool tells = true;        // the server hears that a guide has led there
    bool opensSystems = true; // what the reward's level opens is seen at once ...
    bool quietly = false;     // ... without a flourish
    bool advises = false;     // after a defeat
};

class EndStage_1_1 : public plotEventBase {
public:
    explicit EndStage_1_1(WayHome way = {.opensSystems = false}) : way_(way) {}
    static Steps tryAgain(bool advises = false); // from the screen of a defeat: with a word about ultimates

protected:
    Steps getStepList() override;

private:
    WayHome way_;
};

// With a chest that now waits beside the road: by way of the map.
class EndStage_1_3_2 : public EndStage_1_1 {
    Steps getStepList() override;
};
