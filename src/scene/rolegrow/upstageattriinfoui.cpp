/*
 * Fills the box by calculating the role's primary attributes twice, as they are now and as the
 * next star would make them, and showing the gain of each in whole numbers.
 */
#include "scene/rolegrow/upstageattriinfoui.h"

#include "engine/label.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"
#include "scene/rolegrow/starset.h"

#include <cmath>

upStageAttriInfoUI::upStageAttriInfoUI(Node* scene, const GrowRole& role)
    : baseUI("ui_rolegrow/l_upstageattriinfoui", scene)
{
    Node& panel = getChildByName("PanelBase");
    closedBy(panel, {"PanelMask", "Button_close"});
    showScaleEffect(&panel);
    const auto next = getNextStarAndStarStage(role.roleId(), starOf(role));
    childNode(panel, "Text_max").setVisible(!next);
    const RoleAttributeCalc now = attributesWith(role);
    // After the last star, the current one is used again, so the calculation still has a star; the
    // rows are hidden then.
    const StarStage star = next.value_or(starOf(role));
    // The next star consumes the equipment that the role wears for it.
    const RoleAttributeCalc later = attributesWith(role,
        {{"Star", star.star}, {"StarStage", star.stage}, {"UpStageEquip", Value::list({0, 0, 0, 0, 0, 0, 0, 0})}});
    for (std::size_t at = 0; at < now.getMainAttribute().size(); ++at) {
        Node& row = childNode(panel, format("attribute_%d", at + 1));
        row.setVisible(next.has_value());
        // Rounded down before the subtraction: from 10.9 to 12.1 the gain is 2 and not 1.2.
        const double gain = std::floor(later.getMainAttribute()[at].value)
            - std::floor(now.getMainAttribute()[at].value);
        child<Label>(row, "TextName").setText(gCon.AttriIdForName(static_cast<int>(at) + 1));
        child<Label>(row, "TextNum").setText("+" + Value(gain).toText());
        childNode(row, "ImageUp").setVisible(gain > 0);
    }
}
