/*
 * Each constructor loads its own layout and hands the price and onBuy to setUpDialog, which
 * expects a bg_sp box with money_num and Button_GouMai inside.
 */
#include "scene/worldboss/dialogs.h"

#include "common/glocal.h"
#include "engine/label.h"
#include "tools/soundtools.h"

namespace {

void setUpDialog(baseUI& dialog, const Value& price, std::function<void()> onBuy)
{
    const Node& box = dialog.getChildByName("bg_sp");
    child<Label>(box, "money_num").setText(price.toText());
    // The button's handler owns onBuy and calls it before closing, while the box is still there.
    child<Widget>(box, "Button_GouMai").onTap([&dialog, onBuy = std::move(onBuy)] {
        BUTTON_SOUND();
        onBuy();
        dialog.close();
    });
    dialog.closedBy(*dialog.rootLayout(), {"Panel_Mask"});
    dialog.setVisible(true);
    dialog.showScaleEffect(&dialog.getChildByName("bg_sp"));
}

} // namespace

add_damage_dialog::add_damage_dialog(Node* scene, bool gold, const Value& price, std::function<void()> onBuy)
    : baseUI("ui_worldboss/add_damage_dialog", scene)
{
    const Node& box = getChildByName("bg_sp");
    child<Label>(box, "add_percent_txt").setText("5%伤害");
    // The layout's own texts and pictures serve for gold, so they are replaced only for the other
    // currency.
    if (!gold) {
        child<Label>(box, "tips_txt1").setText("100%几率成功");
        child<Sprite>(box, "icon").setPicture("images/ui/worldboss/bonus-gem.png");
        child<Sprite>(box, "huobi_sp").setPicture("images/ui/common/icon_kejin.png");
    }
    CheckBox& again = child<CheckBox>(box, "CheckBox");
    again.setChecked(gLocal.getCommParam({"SystemBaseConfig", "config_GouMai"}).boolean());
    // Saved on the tap itself, even if nothing is bought. askToBuyDamage reads the setting and
    // then skips this box.
    again.onChange([](bool checked) {
        BUTTON_SOUND();
        gLocal.setCommParam(checked, {"SystemBaseConfig", "config_GouMai"});
    });
    setUpDialog(*this, price, std::move(onBuy));
}

fuhuo_dialog::fuhuo_dialog(Node* scene, const Value& price, std::function<void()> onBuy)
    : baseUI("ui_worldboss/fuhuo_tip_dialog", scene)
{
    setUpDialog(*this, price, std::move(onBuy));
}
