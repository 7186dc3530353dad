#include "scene/maincity/mainscene.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "core/ahead.h"
#include "data/cfgloader.h"
#include "data/gameconfigdata.h"
#include "data/globaldefine.h"
#include "scene/maincity/power_timer_module.h"
#include "scene/recharge/chargemodule.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

mainScene::mainScene() : baseScene("ui_mainscene/S_MainScene")
{
    setName("mainScene");
    const Value role = gROLEDATA["RoleData"];
    const bool horde = cfg("rolelist", gPLAYER.getRoleID())["camp"].integer() == CAMP_TYPE::HORDE;
    getChildByName("horde").setVisible(horde);
    getChildByName("aliance").setVisible(!horde);
    const Node& card = getChildByName("Panel_role");
    child<Label>(card, "Text_name").setText(role["RoleName"].shown());
    child<Label>(card, "Text_level").setText(format("Lv.%d", role["Lev"].integer()));
    child<Label>(card, "Text_job").setText(gCon.RoleJobName(cfg("rolelist", gPLAYER.getRoleID())["job"].integer()));
    child<Label>(getChildByName("Panel_gold"), "Text").setText(role["Gold"].shown());
    child<Label>(getChildByName("Panel_kejin"), "Text").setText(role["KeJin"].shown());
    const Ref<SP> figure = SP::create(std::to_string(gPLAYER.getRoleID()), 0, true);
    figure->setScale(1.1);
    figure->setAnimation(0, "daiji", true);
    getChildByName("stand").add(figure);
    getChildByName<Widget>("Button_dungeon").onTap([] {
        BUTTON_SOUND();
        screens::push("pveDungeonScene", DUNGEON_TYPE::NORMAL);
    });
    fetchAhead({}); // what was held for the way here can go
    sceneFun.setJoinedMainScene();
    gCharge.begin();
    gPowerTimer.begin();
}
