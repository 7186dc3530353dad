/*
 * Holds two switches that other files reach through these functions, and builds the notice's
 * address from the current gConfig at each call.
 */
#include "data/gamesetting.h"

#include "core/config.h"

namespace {

bool newbieAni = false;
bool netSimulator = true;

} // namespace

void openNewbieAni() { newbieAni = true; }
void closeNewbieAni() { newbieAni = false; }
bool isNewbieAni() { return newbieAni; }

void setNetSimulatorState(bool on) { netSimulator = on; }
bool getNetSimulatorState() { return netSimulator; }

std::string PRE_NOTICE_URL() { return gConfig.SERVICE_URL + "/gonggao/android/load.php"; }
