// The features of the growth screen, such as skills and talents. Each has a button, a page and a red dot, which the
// button shows when the role can be improved.
#pragma once

#include "scene/rolegrow/growpage.h"

struct GrowFunction {
    int type;           // a value of RoleGrowTypeEnum
    const char* button; // name of the feature's button in the lower bar
    int iconRow;        // id in `mainFunIcon`, which has the button's position and the unlock conditions
    enum { Both, MainRole, Hero } roles;
    // The third currency in the money bar at the top while this feature is open.
    enum ExtraCurrency { Unchanged, Essence, EvolveStones } extraCurrency;
    // Returns whether the button gets a red dot, because the role can be improved; null: never.
    bool (*hasRedPoint)(const GrowRole& role);
    Ref<GrowPage> (*make)(roleGrowMainUI& screen);
};
const std::vector<GrowFunction>& growFunctions();
std::vector<const GrowFunction*> openGrowFunctions(const GrowRole& role); // in the order of their buttons

// Return whether the role's skills, glyphs or level can be improved now. The buttons then show a red dot.
bool isCanUpSkill(const GrowRole& role);
bool isCanUpGlyphs(const GrowRole& role);
bool isCanUpLevel(const GrowRole& role);
// Returns whether the role has a red dot, because it can be improved. `growth` is the kind of improvement: "upStar",
// "upStage", "fumo" or "passivitySkill", or "" for any kind.
bool canGrow(const GrowRole& role, std::string_view growth);
