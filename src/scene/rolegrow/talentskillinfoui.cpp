/*
 * Fills a box with the icon, the coloured name and the description of one talent, all looked up by
 * its id when the box is constructed.
 */
#include "scene/rolegrow/talentskillinfoui.h"

#include "common/screens.h"
#include "data/cfgloader.h"
#include "scene/common/heroes/skillicon.h"

// Constructed at program start, which makes the box known under this name before anything can ask
// for it.
const screens::Registered<talentskillinfoUI> registered("talentskillinfoUI");

talentskillinfoUI::talentskillinfoUI(Node* scene, const Value& talentId)
    : baseUI("ui_rolegrow/l_talentskillinfoui", scene)
{
    const Value row = cfg("talent", talentId), colour = row["namecolor"];
    Widget& box = getChildByName<Widget>("dlg");
    talentIcon& icon = binding<talentIcon>(childNode(box, "icon"));
    icon.setInfo(talentId);
    // The icon is only a picture here and does not react to taps.
    icon.setClickEnable(false);
    Label& name = child<Label>(box, "skillname");
    name.setText(row["name"].toText());
    name.setColour({static_cast<int>(colour[0].integer()), static_cast<int>(colour[1].integer()),
        static_cast<int>(colour[2].integer())});
    child<Label>(box, "text").setText(row["des"].toText());
    closedBy(box, {"PanelMask"});
    showScaleEffect(&box);
}
