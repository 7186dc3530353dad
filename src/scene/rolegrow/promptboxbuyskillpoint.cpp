/*
 * Builds a confirmation box from the price and count in the caller's record and the purchase limit
 * in the player's VIP data, and sends the purchase command when the player confirms.
 */
#include "scene/rolegrow/promptboxbuyskillpoint.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "tools/soundtools.h"

const screens::Registered<promptBoxBuySkillPointUI> registered("promptBoxBuySkillPointUI");

promptBoxBuySkillPointUI::promptBoxBuySkillPointUI(Node* scene, const Value& purchase)
    : baseUI("ui_rolegrow/l_promptboxbuyskillpoint", scene)
{
    // A limit of 99999 or more counts as none: the number is hidden and TextTimeMax is shown
    // instead, while a limit of 10 is shown as 10.
    constexpr double unlimited = 99999;
    Widget& box = getChildByName<Widget>("Image_Bg");
    const Value maxPurchases = gPLAYER.getVipValue()["BuySkillFunction"];
    child<Label>(box, "TextNum").setText(purchase["cost"].toText());
    child<Label>(box, "TextTime").setText(purchase["bought"].toText());
    child<Label>(box, "TextTime2").setText(maxPurchases.toText());
    childNode(box, "TextTime2").setVisible(maxPurchases.number() < unlimited);
    childNode(box, "TextTimeMax").setVisible(maxPurchases.number() >= unlimited);
    closedBy(box, {"Panel_Mask", "close"});
    child<Widget>(box, "Button_Sure").onTap([this] {
        BUTTON_SOUND();
        gNet.SendPack(Value::record({{"cmd", CLI_BUY_SKILLPOINTS}}));
        close();
    });
    showScaleEffect(&box);
}
