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
    // Returns whether the role can be improved with this feature, so that the button shows a red dot. If this is null,
    // the button never shows one.
    bool (*hasRedPoint)(const GrowRole& role);
    Ref<GrowPage> (*make)(roleGrowMainUI& screen);
};
const std::vector<GrowFunction>& growFunctions();
std::vector<const GrowFunction*> openGrowFunctions(const GrowRole& role); // in the order of their buttons

// Return whether the role's skills, glyphs or level can be improved now. The buttons then show a red dot.
bool isCanUpSkill(const GrowRole& role);
bool isCanUpGlyphs(const GrowRole& role);
bool isCanUpLevel(const GrowRole& role);
// Returns whether the role can be improved, so that its button shows a red dot. `growth` is the kind of improvement:
// "upStar" (the next star), "upStage" (the next quality stage), "fumo" (enchanted gear), "passivitySkill" (a new
// passive skill), or "" for any kind.
bool canGrow(const GrowRole& role, std::string_view growth);
