/*
 * Shows the closing screen of a boss fight with its sound and animation, and replaces itself with
 * a DamageView that receives the same rewards.
 */
#include "scene/battle/worldbossbattle/worldbossoverui.h"

#include "common/screens.h"
#include "common/spine.h"
#include "data/datadefine.h"
#include "scene/battle/worldbossbattle/damageview.h"
#include "tools/soundtools.h"

const screens::Registered<worldBossOver> registered("worldBossOver");

worldBossOver::worldBossOver(Node* scene, const Value& props)
    : baseUI("ui_STDBattle/worldBossOverUI", scene), props_(props)
{
    SP& light = getChildByName("pos").add(SP::create("ui_0518"));
    REWARD_SOUND();
    light.setAnimation(0, "1");
    // Queued behind the first animation, so "1" plays once and "2" then repeats.
    light.addAnimation(0, "2", true);
    getChildByName<Widget>("ok").onTap([this] { showDamage(); });
}

void worldBossOver::showDamage()
{
    const auto ranking = make<DamageView>();
    ranking->setProps(props_);
    owner()->add(ranking, LOCAL_ZORDER_SCENE_UI_TOP);
    ranking->setVisible(true);
    // Comes last, because the lines above still need this screen's owner and `props_`.
    remove();
}
