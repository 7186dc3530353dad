#include "scene/maincity/mainrightui.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "refresh/refreshnode.h"
#include "rules/goals.h"
#include "scene/maincity/mainscene.h"
#include "scene/maincity/press.h"
#include "scene/maincity/topbuttonbar.h"
#include "scene/scenefun.h"
#include "tools/commontools.h"

namespace {

using System = OPEN_SYSTEM_LEVEL_TYPE;

void enter(int system, std::string_view screen)
{
    if (isCanClickSystemByType(system))
        screens::push(screen);
    else
        sceneFun.toast(getClickTextByType(system));
}

std::string nextGoal()
{
    const Value goals = cfg("target");
    for (int id = 1;; ++id) {
        const Value goal = goals[std::to_string(id)];
        if (goal.missing())
            return "";
        if (!checkState(goal).reached)
            return goal["prompt"].shown();
    }
}

} // namespace

Widget& mainRightUI::entry(std::string_view name) const { return child<Widget>(getChildByName("panel"), name); }

void mainRightUI::onAttach()
{
    button1_ = &entry("Panel_btn1");
    pressable(entry("shopNode"), [] { screens::show("shopUI"); });
    pressable(entry("gushenNode"), [] { enter(System::OLD_GOD, "gushen"); });
    pressable(entry("Panel_grow_book"), [] { enter(System::GROW_BOOK, "GrowBook_scene"); }, 1.04);
    pressable(*button1_, [] { topbuttonbarcontrl.showTopBar(); });
    updateGoblinRedPoint();
    updateTopBar();
}

void mainRightUI::updateGoblinRedPoint()
{
    updateGrowBook();
    Widget &shops = entry("shopNode"), &gods = entry("gushenNode");
    shops.setVisible(isOpenBySystemType(System::SHANG_CHENG));
    childNode(shops, "Image_red_point").setVisible(shops.visible() && redDot(MOD_SHOP_SET));
    gods.setVisible(isCanClickSystemByType(System::OLD_GOD));
    childNode(gods, "Image_red_point").setVisible(gods.visible() && redDot(MOD_GUSHEN));
}

// The growth book's goals count for a week after the server has opened.
void mainRightUI::updateGrowBook()
{
    constexpr double day = 86400, week = 7;
    Widget& book = entry("Panel_grow_book");
    book.setVisible(isOpenBySystemType(System::GROW_BOOK) && getTimeFromOpenServerTimeOclockToNow() <= week * day);
    if (!book.visible())
        return;
    childNode(book, "Image_red_point").setVisible(redDot(MOD_GROW_BOOK));
    child<Label>(book, "Text_desc").setText("目标:" + nextGoal());
}

void mainRightUI::updateTopBar()
{
    button1_->setVisible(gPLAYER.getRoleLevel() >= rule("NewbieEndLevel"));
    childNode(*button1_, "Image_red").setVisible(button1_->visible() && redDot(MOD_TOP_FUNCTION_BAR));
}
