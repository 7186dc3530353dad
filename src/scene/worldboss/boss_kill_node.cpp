#include "scene/worldboss/boss_kill_node.h"

#include "common/spine.h"
#include "engine/label.h"
#include "net/gnet.h"
#include "rules/commands.h"

void boss_kill_node::updateUIByData(std::string_view name)
{
    constexpr int light = 503;
    Node& ground = getChildByName("bg_sp");
    child<Label>(ground, "name_txt").setText(name);
    if (ground.findTag(light))
        return;
    SP& glow = ground.add(SP::create("ui_0503"), -1);
    glow.setTag(light);
    glow.setPosition(ground.width() / 2, ground.height() / 2);
    glow.setAnimation(0, "1", true);
}

void boss_kill_node::requestPlayer(const Value& entry)
{
    gNet.SendPack(Value::record({{"cmd", CLI_GET_PLAYER_INFO}, {"dstId", entry["PlayerId"]}}));
}
