/*
 * Fills the layout with the data of one role, closes on a tap on PanelMask, and opens above its
 * owner's other parts with a scale effect.
 */
#include "scene/pvedungeon/missionroleinfo.h"

#include "data/datadefine.h"
#include "scene/common/heroes/heroshow.h"

missionRoleInfoUI::missionRoleInfoUI(Node* scene, const Value& roleId)
    : baseUI("ui_pvedungeon/l_missionroleinfoui", scene)
{
    binding<roleInfo>(getChildByName("ProjectNode")).setInfo(roleId);
    closedBy(getChildByName("ProjectNode"), {"PanelMask"});
}

void missionRoleInfoUI::open()
{
    owner()->add(Ref<Node>(this), LOCAL_ZORDER_SCENE_UI_TOP);
    showScaleEffect(&getChildByName("ProjectNode"));
}
