#include "scene/pvedungeon/missionroleinfo.h"

#include "data/datadefine.h"
#include "scene/common/heroshow.h"
#include "tools/soundtools.h"

missionRoleInfoUI::missionRoleInfoUI(Node* scene, const Value& roleId) : baseUI("ui_pvedungeon/l_missionroleinfoui", scene)
{
    binding<roleInfo>(getChildByName("ProjectNode")).setInfo(roleId);
    getChildByName<Widget>("PanelMask").onTap([this] { close(); });
}

void missionRoleInfoUI::open()
{
    owner()->add(Ref<Node>(this), LOCAL_ZORDER_SCENE_UI_TOP);
    showScaleEffect(&getChildByName("ProjectNode"));
}

void missionRoleInfoUI::close()
{
    if (std::exchange(closing_, true))
        return;
    BUTTON_SOUND();
    hideScaleEffect(&getChildByName("ProjectNode"), [this] { remove(); });
}
