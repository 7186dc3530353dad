/*
 * Runs the bottom bar: it opens features, shows which are unlocked, and displays counters, red
 * dots and experience. onAttach collects the buttons, their icons and the places in the row, on
 * which the other methods rely, so it must run first. After a gain of experience, addToExpAction
 * returns the number of new levels, which is what updateFunButton needs to tell new buttons from
 * old ones. PlayNewFunEffect holds back further layout changes while a new button is being
 * presented.
 */
#include "scene/maincity/mainbottomui.h"

#include "common/gotosw.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "refresh/refreshnode.h"
#include "rules/cells.h"
#include "rules/rewards.h"
#include "rules/systems.h"
#include "scene/bag/bagdata.h"
#include "scene/base/press.h"
#include "scene/common/catapult/catapult.h"
#include "scene/maincity/mainscene.h"
#include "scene/maincity/symbol.h"
#include "scene/scenefun.h"

#include <cmath>

namespace {

using System = OPEN_SYSTEM_LEVEL_TYPE;

// Rows of the table mainFunIcon, in the order of the enumeration `Button`.
constexpr const char* iconRows[] = {"1", "2", "3", "4", "5", "9", "6", "8", "7"};
// In the order of `Button` as well, so a new button needs an entry in both arrays.
constexpr const char* skeletons[] = {
    "ui_0438", "ui_0432", "ui_0440", "ui_0434", "ui_0424", "ui_0472", "ui_0436", "ui_0422", "ui_0426"};
constexpr const char *movingAnimation = "1", *idleAnimation = "2";
constexpr double moveTime = 0.5;

// Buttons count from 1 and the array from 0: Dig is 6, which gives iconRows[5], the row "9".
Value iconRow(int button) { return cfg("mainFunIcon", iconRows[button - 1]); }
bool isInRow(int button) { return button != mainBottomUI::Handbook && button != mainBottomUI::Dungeon; }

bool isAnyOpen(const Value& row, const Value& open)
{
    // One unlocked feature is enough. A row with an empty list never counts as open, so its button
    // stays hidden.
    return anyOf(row["sysFunList"], [&](const Value& id) { return !open[id].missing(); });
}

bool enter(int system, std::string_view screen)
{
    if (isCanClickSystemByType(system))
        return screens::push(screen);
    sceneFun.toast(getClickTextByType(system));
    return false;
}

// Plays an effect once, in the middle of a node.
void flash(Node& over, std::string_view effect, std::string_view animation)
{
    SP::playOnce(over, effect, animation, {over.width() / 2, over.height() / 2}, 10);
}

} // namespace

void mainBottomUI::onAttach()
{
    const Node& row = getChildByName("bottom_btn_node");
    for (int index = 1; index <= count; ++index) {
        Widget& button = child<Widget>(row, format("btn_%d", index));
        buttons_[static_cast<std::size_t>(index) - 1] = &button;
        button.setTag(index);
        symbols_[static_cast<std::size_t>(index) - 1] = &addSymbol(button, skeletons[index - 1], idleAnimation);
        // Handbook and Dungeon stand outside the row, so this collects seven places. They are
        // stored in button order, so the layout must have these buttons from left to right.
        if (isInRow(index))
            places_.push_back(button.position());
        onTapWithZoom(button, [this, index] { open(index); }, 1.2, index == Guild ? PVE_ENTER_SOUND : BUTTON_SOUND);
    }
    if (gPLAYER.isHorde()) {
        getChildByName<ImageView>("bar").setPicture("city/bar-horde.png");
        symbols_[Dungeon - 1]->setSkin("horde");
    }
    tips_ = &createWidget<catapult>(getChildByName("mess"));
    updateExpBar();
    // Comes after the loop, because it needs the buttons and places_.
    updateFunButton();
}

void mainBottomUI::open(int button)
{
    switch (button) {
    case Handbook: gotoTuJian(); break;
    case Growth: gotoRoleGrowByUidAndType({}, true); break;
    case Expedition: gotoYuanZheng(); break;
    case Arena: goArena(1); break;
    case Bag: enter(System::BAG, "bagScene"); break;
    case Dig: gotoArchaeology(); break;
    case Mall: enter(System::MALL, "mallScene"); break;
    // Players without a guild id get the screen for creating or joining one.
    case Guild: enter(System::UNION, gROLEDATA["DataBuff"]["GongHui"]["id"].id() ? "unionScene" : "createUnionScene"); break;
    case Dungeon: showDungeonDoor(); break;
    default: break;
    }
}

void mainBottomUI::showDungeonDoor()
{
    scene_.add(screens::panel("dungeonDoorUI"), LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
}

// --- visibility and places of the buttons ---

void mainBottomUI::updateFunButton(int levelsGained)
{
    // During an effect a button is a child of the mask, and moving or hiding it now would disturb
    // the effect.
    if (PlayNewFunEffect)
        return;
    // Tries again every 0.1 seconds, with the same number of levels, until the bar is within one
    // unit of its base position.
    if (levelsGained > 0 && (node().position() - node().basePosition()).length() > 1) // waits until the bar has slid in
        return void(node().after(0.1, [this, levelsGained] { updateFunButton(levelsGained); }));
    const std::int64_t level = gPLAYER.getRoleLevel();
    const Value open = getOpenSysFunList(level);
    // At level 12 with 2 levels gained, this is the list for level 10. Without a gain both lists
    // are the same, so no visible button counts as new.
    const Value before = levelsGained > 0 ? getOpenSysFunList(level - levelsGained) : open;
    struct Entry {
        Widget* button;
        std::int64_t order;
        bool isNew;
    };
    std::vector<Entry> row;
    for (int index = 1; index <= count; ++index) {
        const Value icon = iconRow(index);
        // isNew is also true for buttons that are still locked; the check of `open` below sorts
        // those out.
        const Entry entry{&button(index), icon["posInfo"].integer(), !isAnyOpen(icon, before)};
        entry.button->setVisible(false);
        if (!isAnyOpen(icon, open))
            continue;
        if (isInRow(index))
            row.push_back(entry);
        else if (entry.isNew)
            playNewFunEffect(*entry.button);
        else
            entry.button->setVisible(true);
    }
    // The rank decides the place, not the number itself: buttons with posInfo 2, 5 and 7 take the
    // first three places.
    std::ranges::sort(row, {}, &Entry::order);
    for (std::size_t slot = 0; slot < row.size(); ++slot) {
        const auto& [button, order, fresh] = row[slot];
        // Stops a slide from an earlier call, which would pull the button to an outdated place.
        button->stopActions();
        // A new button goes straight to its place, as does every button when no level was gained.
        // After a gain, the old buttons slide there from where they are and make room.
        if (fresh || levelsGained <= 0)
            button->setPosition(places_[slot]);
        if (fresh) {
            // The button stays hidden here; the effect shows it at the right moment.
            playNewFunEffect(*button);
            continue;
        }
        button->setVisible(true);
        if (levelsGained > 0)
            button->run(moveTo(moveTime, places_[slot]));
    }
}

void mainBottomUI::playNewFunEffect(Widget& button)
{
    constexpr double darkTime = 0.1, flashTime = 0.6, restTime = 0.4;
    // Set before the sequence starts and cleared in its last step, about 1.1 seconds later.
    PlayNewFunEffect = true;
    mask_.setVisible(true);
    // Remembered before the move, because the button must return to this node at the end.
    Node& previousParent = *button.parent();
    button.moveInto(mask_, true);
    const Vec2 place = button.position();
    mask_.run(sequence({delay(darkTime), [this, place] {
                            // Leaves out only the sound and the flash. The sequence goes on, so
                            // the button still appears and the mask still closes.
                            if (gFun.plotEvent->isLockSysOpenSpineAni())
                                return;
                            UI_OPEN_SYS_ICON();
                            SP::playOnce(mask_, "ui_0213", "1", place, 10);
                        },
        delay(flashTime), [&button] { button.setVisible(true); }, delay(restTime), [this, &button, &previousParent] {
            // The button leaves the mask before the mask is hidden, or it would disappear with it.
            button.moveInto(previousParent, true);
            mask_.setVisible(false);
            PlayNewFunEffect = false;
        }}));
}

// --- red dots, counters and animated icons ---

void mainBottomUI::setMarked(int index, bool marked)
{
    // A button without a red dot still gets its animated icon.
    if (Node* dot = button(index).find("tishi"))
        dot->setVisible(marked);
    setSymbolMoving(index, marked);
}

void mainBottomUI::setSymbolMoving(int index, bool moving)
{
    playSymbol(*symbols_[static_cast<std::size_t>(index) - 1], moving ? movingAnimation : idleAnimation);
}

// The badge is hidden at 0 or below. `moving` is separate, because the dungeon button shows its
// number without ever moving.
void mainBottomUI::showCount(int index, double number, bool moving)
{
    Node& badge = childNode(button(index), "Image_bg");
    child<Label>(badge, "fbcount").setText(Value(number).toText());
    badge.setVisible(number > 0);
    setSymbolMoving(index, moving);
}

void mainBottomUI::updateBtnState()
{
    const Value buff = gROLEDATA["DataBuff"], open = getOpenSysFunList(gPLAYER.getRoleLevel());
    // Handbook and Dig are updated only once they are unlocked; the other buttons are updated
    // regardless.
    if (isAnyOpen(iconRow(Handbook), open))
        setMarked(Handbook, refreshRedPoint(MOD_TUJIAN));
    if (isAnyOpen(iconRow(Dig), open)) {
        const double left = buff["KaoGu"]["Count"].number();
        showCount(Dig, left, left > 0);
    }
    const bool canFight = refreshRedPoint(MOD_ARENA);
    // The stored points are subtracted from the maximum: with a maximum of 10 and 7 points, 3
    // fights are left.
    const double left = cfg("commondata", "JingJiChangZhanDouMaxPoint")["value"].number()
        - buff["JingJiChang"]["Points"].number();
    // The number needs the red point, but the movement needs only fights left and an unlocked
    // arena. The icon can therefore move without a badge.
    showCount(Arena, canFight ? left : 0, left > 0 && isCanClickSystemByType(System::ARENA));
    for (const auto& [index, dot] : {std::pair{Growth, MOD_ROLE}, {Expedition, MOD_YUAN_ZHENG}, {Guild, MOD_UNION}})
        setMarked(index, refreshRedPoint(dot));
    setMarked(Bag, refreshRedPoint(MOD_BAG) || BagData::hasOpenableGift());
    UpdateDowntownCount();
}

void mainBottomUI::UpdateDowntownCount()
{
    showCount(Dungeon, gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinCount"].number(), false);
}

// --- experience ---

void mainBottomUI::updateExpBar()
{
    const double exp = gROLEDATA["RoleData"]["Exp"].number();
    const std::int64_t level = getLeveByExp(exp);
    const double base = getExpByLevel(level), next = getExpByLevel(level + 1);
    // With 1000 for this level, 1500 for the next and 1250 now, the bar is at 50. If the next
    // level needs no more than this one, the bar is full, which also avoids a division by zero.
    const double percent = next > base ? std::clamp((exp - base) / (next - base) * 100, 0.0, 100.0) : 100;
    const Node& bar = getChildByName("exp_bar_node");
    child<LoadingBar>(bar, "exp_bar").setPercent(percent);
    // Rounded down, so 99.9 shows as 99% and the text does not reach 100% early.
    child<Label>(bar, "cur_exp_txt").setText(format("%d%%", static_cast<int>(std::floor(percent))));
}

int mainBottomUI::addToExpAction()
{
    flash(childNode(getChildByName("exp_bar_node"), "exp_bar"), "ui_0260", "1_3");
    const Value exp = gROLEDATA["RoleData"]["Exp"];
    // The old level must be read before it is overwritten below. A second call without new
    // experience therefore returns 0.
    const std::int64_t level = getLeveByExp(exp.number()), gained = level - gPLAYER.getMainRoleOldLevel();
    gPLAYER.setRoleLev(level, exp);
    gPLAYER.setMainRoleOldLevel(level);
    gPLAYER.setMainRoleOldExp(exp.number());
    updateExpBar();
    return static_cast<int>(gained);
}

void mainBottomUI::popTipText(std::string_view text) { tips_->pushElementText1(textBox(text)); }

void mainBottomUI::addToBagAction(const Ref<Node>& reward)
{
    constexpr double flight = 0.3;
    Node& layer = *scene_.ActionNode;
    reward->moveInto(layer, true);
    Widget& bag = button(Bag);
    // The bag and the reward have different parents, so the target goes through screen space into
    // the layer's coordinates.
    const Vec2 target = layer.fromScreen(bag.centreInScreenSpace());
    reward->run(sequence({together({moveTo(flight, target), scaleTo(flight, 0.5)}).ease(powerOut(0.5)),
        [reward = reward.get(), &bag] {
            reward->remove();
            flash(bag, "ui_0099", "1_1");
        }}));
}
