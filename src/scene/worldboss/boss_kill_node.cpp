/*
 * Writes a name onto a plate with a looping light, and sends the request for a ranked player's
 * details.
 */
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
    // The tag marks the light, so repeated updates don't stack more.
    if (!ground.findTag(light))
        SP::loopInMiddle(ground, "ui_0503", "1", -1).setTag(light);
}

void boss_kill_node::requestPlayer(const Value& entry)
{
    gNet.SendPack(Value::record({{"cmd", CLI_GET_PLAYER_INFO}, {"dstId", entry["PlayerId"]}}));
}
