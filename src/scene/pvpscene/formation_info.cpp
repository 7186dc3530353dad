/*
 * Fills the box once, in the constructor, from the reply: name in its quality colour, battle
 * strength rounded down, guild and line-up. Nothing is kept or refreshed afterwards, so another
 * player's data need a new box.
 */
#include "scene/pvpscene/formation_info.h"

#include "rules/gameconfigdata.h"
#include "scene/pvpscene/lineupheads.h"

Formation_info::Formation_info(const Value& player) : baseUI("ui_pvp/l_formation_info")
{
    const Node& panel = getChildByName("Panel_main");
    Label& name = child<Label>(panel, "name");
    name.setText(player["RoleName"].toText());
    name.setColour(gCon.Role_qualityColor(player["QualityLv"].integer(1)));
    child<Label>(panel, "zhanli").setText(Value(std::floor(player["ZhanDouLi"].number())).toText());
    const std::string guild = player["GongHuiName"].text();
    child<Label>(panel, "Text_gonghui_name").setText(guild.empty() ? "无公会" : guild);
    showLineUp(childNode(panel, "Panel_formation"), "icon_%d", player, player["PVPEmabattleData"]);
    closedBy(panel, {"Panel_mask", "Button_back"});
}
