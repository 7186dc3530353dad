/*
 * Shows the price and the lowest VIP level that speeds up sweeps for free. The button only sends
 * the request with `buy` set and closes the box; the waiting time itself is reset in
 * StageHost::receive, when the server reports success.
 */
#include "scene/pvedungeon/promptboxclearcooldowntime.h"

#include "data/datadefine.h"
#include "scene/pvedungeon/stagehost.h"
#include "scene/task/taskfacts.h"

promptBoxClearCoolDownTimeUI::promptBoxClearCoolDownTimeUI(StageHost& scene, double cost)
    : baseUI("ui_pvedungeon/l_promptboxclearcooldowntime", &scene)
{
    child<Label>(box(), "TextNum").setText(Value(cost).toText());
    child<Label>(box(), "TextInfo").setText(format("(达到VIP%d级以上可免费加速刷本)", lowestVipWith("missionAccelerationFree")));
    closedBy(box(), {"Panel_Mask"});
    child<Widget>(box(), "Button_Sure").onTap([this, &scene] {
        scene.sendShuaBenEnd(true);
        close();
    });
}

void promptBoxClearCoolDownTimeUI::open(StageHost& scene, double cost)
{
    promptBoxClearCoolDownTimeUI& shown = scene.add(make<promptBoxClearCoolDownTimeUI>(scene, cost),
        LOCAL_ZORDER_SCENE_UI_TOP);
    shown.showScaleEffect(&shown.box());
}
