/*
 * Builds the small windows around the expedition panel and adds them to the current scene, above
 * its other content. Each open() creates a new window that the scene then holds, and a tap on the
 * mask closes it.
 */
#include "scene/dailytask/dailytaskpopups.h"

#include "common/screens.h"
#include "data/datadefine.h"
#include "scene/common/heroes/heroshow.h"
#include "scene/scenefun.h"
#include "tools/anitools.h"

dailytask_desc::dailytask_desc(Node& scene) : baseUI("ui_dailytask/dailytask_desc", &scene)
{
    SCALE_OPEN(getChildByName("bg"));
    closedBy(getChildByName("bg"), {"mask"});
}

void dailytask_desc::open()
{
    Node& scene = *sceneFun.getCurScene();
    scene.add(make<dailytask_desc>(scene), LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
}

monster_role_info::monster_role_info(Node& scene, const Value& roleId, const Value& skillId)
    : baseUI("ui_dailytask/l_monster_role_info", &scene)
{
    // The card is filled in the constructor, so its contents are ready before the opening
    // animation starts.
    binding<dailyRoleInfo>(getChildByName("ProjectNode_1")).setInfo(roleId, skillId);
    closedBy(getChildByName("ProjectNode_1"), {"PanelMask"});
}

void monster_role_info::open(const Value& roleId, const Value& skillId)
{
    Node& scene = *sceneFun.getCurScene();
    monster_role_info& card = scene.add(make<monster_role_info>(scene, roleId, skillId), LOCAL_ZORDER_SCENE_UI_TOP);
    card.showScaleEffect(&card.getChildByName("ProjectNode_1"));
}

// Registers the scene under its name during static initialisation, before any code asks for it.
const screens::Registered<dailyTaskScene> registered("dailyTaskScene");

dailyTaskScene::dailyTaskScene(const Value& layout)
    : baseScene(layout.isNull() ? "ui_dailytask/s_dailytaskscene" : layout.view())
{
    showCampBg();
    setName("dailyTaskScene");
}
