/*
 * Writes two of the player's amounts into labels whenever updateInfo is called; onAttach connects
 * the tap but leaves both labels as they are.
 */
#include "scene/tujian/top_bar.h"

#include "common/userdata.h"
#include "scene/base/press.h"
#include "scene/common/helptips.h"

#include "engine/label.h"

void TopBar::onAttach()
{
    onTapWithSound(getChildByName("Panel_FenChen"), [] { openFenchenTips(); });
}

void TopBar::updateInfo()
{
    child<Label>(getChildByName("Panel_FenChen"), "Text_FenChen").setText(Value(gPLAYER.getArcaneStive()).toText());
    child<Label>(getChildByName("Panel_shengwang"), "Text_shengwang").setText(Value(gPLAYER.getShengWang()).toText());
}
