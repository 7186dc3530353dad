/*
 * Looks up the buttons and creates their icons once in onAttach(); afterwards only visibility, red
 * dots, animations and the goal text change. Both public update methods read the game state afresh
 * on each call, so they can run as often as needed, but only after onAttach() has stored the icons
 * they use. Taps on the old gods and the growth book pass through enter(), which checks access at
 * the moment of the tap.
 */
#include "scene/maincity/mainrightui.h"

#include "common/screens.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "progress/goals.h"
#include "refresh/refreshnode.h"
#include "rules/systems.h"
#include "scene/base/press.h"
#include "scene/maincity/shopui.h"
#include "scene/maincity/symbol.h"
#include "scene/maincity/topbuttonbar.h"
#include "scene/scenefun.h"
#include "tools/dates.h"

namespace {

using System = OPEN_SYSTEM_LEVEL_TYPE;

// A visible button can still be refused here: the growth book is shown by isOpenBySystemType(),
// but entered by isCanClickSystemByType().
void enter(int system, std::string_view screen)
{
    if (isCanClickSystemByType(system))
        screens::push(screen);
    else
        sceneFun.toast(getClickTextByType(system));
}

// Returns the text of the first goal in the growth book that the player has not reached yet. Skips goals that can only
// be reached by paying.
std::string nextGoal()
{
    // Purchase follows Payments and is therefore 20. Both are compared with numbers from the
    // table, so the order matters.
    enum { Payments = 19, Purchase };
    const Value goals = cfg("target");
    // The ids must run from 1 without a gap, because the first missing one ends the search. With
    // rows 1, 2 and 4, row 4 would never be examined.
    for (int id = 1;; ++id) {
        const Value goal = goals[std::to_string(id)];
        if (goal.missing())
            return "";
        if (const auto type = goal["target_type"].integer();
            type != Payments && type != Purchase && !checkState(goal).reached)
            return goal["prompt"].toText();
    }
}

} // namespace

Widget& mainRightUI::entry(std::string_view name) const { return child<Widget>(getChildByName("panel"), name); }

void mainRightUI::onAttach()
{
    button1_ = &entry("Panel_btn1");
    onTapWithZoom(entry("shopNode"), [] { screens::show("shopUI"); });
    onTapWithZoom(entry("gushenNode"), [] { enter(System::OLD_GOD, "gushen"); });
    onTapWithZoom(entry("Panel_grow_book"), [] { enter(System::GROW_BOOK, "GrowBook_scene"); }, 1.04);
    onTapWithZoom(*button1_, [] { topbuttonbarcontrl.showTopBar(); });
    shops_ = &addSymbol(entry("shopNode"), "ui_0484", "2");
    gods_ = &addSymbol(entry("gushenNode"), "ui_0558", "2");
    goal_ = &childNode(entry("Panel_grow_book"), "Node_spine_pos").add(SP::create("ui_0017"));
    goal_->setAnimation(0, "1", true);
    // The updates come last because they use the icons created above.
    updateGoblinRedPoint();
    updateTopBar();
}

void mainRightUI::updateGoblinRedPoint()
{
    updateGrowBook();
    Widget &shops = entry("shopNode"), &gods = entry("gushenNode");
    shops.setVisible(isOpenBySystemType(System::SHANG_CHENG) && !shopUI::open().empty());
    // A hidden shop button gets neither a red dot nor the second animation.
    const bool refreshes = shops.visible() && refreshRedPoint(MOD_SHOP_SET);
    const bool godWaits = isCanClickSystemByType(System::OLD_GOD) && refreshRedPoint(MOD_GUSHEN);
    childNode(shops, "Image_red_point").setVisible(refreshes);
    playSymbol(*shops_, refreshes ? "2" : "1");
    gods.setVisible(isCanClickSystemByType(System::OLD_GOD));
    childNode(gods, "Image_red_point").setVisible(godWaits);
    playSymbol(*gods_, godWaits ? "2" : "1");
}

// Shows the growth book only in the first week after the server has opened, because its goals end with that week.
void mainRightUI::updateGrowBook()
{
    constexpr double day = 86400, week = 7;
    Widget& book = entry("Panel_grow_book");
    // The limit is 7 * 86400 = 604800 seconds, and that last second still counts.
    book.setVisible(isOpenBySystemType(System::GROW_BOOK) && getTimeFromOpenServerTimeOclockToNow() <= week * day);
    // Leaves the dot, the glow and the text as they were, since the hidden book covers them, and
    // saves the walk through the goals.
    if (!book.visible())
        return;
    const bool reached = refreshRedPoint(MOD_GROW_BOOK);
    childNode(book, "Image_red_point").setVisible(reached);
    goal_->setVisible(reached);
    child<Label>(book, "Text_desc").setText("目标:" + nextGoal());
}

void mainRightUI::updateTopBar()
{
    // Hides the button for the top bar while the bar is visible, because the bar covers its place.
    const TopButtonBarLayer* const bar = topbuttonbarcontrl.topBar();
    button1_->setVisible(gPLAYER.getRoleLevel() >= rule("NewbieEndLevel") && !(bar && bar->visible()));
    childNode(*button1_, "Image_red").setVisible(button1_->visible() && refreshRedPoint(MOD_TOP_FUNCTION_BAR));
}
