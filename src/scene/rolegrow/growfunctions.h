// The functions of the growth screen: which there are, what opens them, and what marks them.
#pragma once

#include "scene/rolegrow/growpage.h"

struct GrowFunction {
    int type;            // of RoleGrowTypeEnum
    const char* button;  // in the lower bar
    int iconRow;         // of mainFunIcon: its order, and the system that opens it
    enum { Both, MainRole, Hero } who;
    enum Third { Unchanged, Essence, EvolveStones } third; // what the bar of currencies shows with it
    bool (*waits)(const GrowRole& role); // a red point
    Ref<GrowPage> (*make)(roleGrowMainUI& screen);
};
const std::vector<GrowFunction>& growFunctions();
std::vector<const GrowFunction*> openGrowFunctions(const GrowRole& role); // from the left

// What could be done now, for the red points.
bool isCanUpSkill(const GrowRole& role);
bool isCanUpGlyphs(const GrowRole& role);
bool isCanUpLevel(const GrowRole& role);
bool growWaits(const GrowRole& role, std::string_view growth); // "upStar", "upStage", "fumo", "passivitySkill"; "" for any
