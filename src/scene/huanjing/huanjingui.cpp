/*
 * Draws the doors from the role data and leads the player from a door to a fight or to sleep. A
 * tap goes to open, which plays a burst of light and puts up HuanJingSaoDangUI. That box closes
 * itself first and then calls sleep or fight on the page. sleep asks the server, and OnZhanDou
 * shows the reply in huanjingresultUI, while fight moves on to the embattle screen. Doors count
 * from 1, but the lists in the record count from 0, hence the `door - 1` throughout.
 */
#include "scene/huanjing/huanjingui.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/dream.h"
#include "rules/prices.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/afford.h"
#include "scene/huanjing/huanjingresultui.h"
#include "scene/maincity/topbuttonbar.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include "base/random.h"

#include <algorithm>

namespace {

// Goes from a row of dreamland_level to its row in dreamland, which holds the pictures, animations
// and texts. showDream and open check the result with isRecord before they use it.
Value dreamOf(const Value& level) { return cfg("dreamland", level["dreamlandid"]); }
std::string pictureOf(const Value& name) { return "images/ui/huanjing/" + name.text(); }

} // namespace

const screens::Registered<HuanJingUI> registered("HuanJingUI");

Value HuanJingUI::record() { return gROLEDATA["DataBuff"]["HuanJing"]; }
Value HuanJingUI::dreamAt(int door) { return cfg("dreamland_level", record()["id"][door - 1]); }
// Attempts that the VIP level grants, less those used at this door. With 10 granted and 3 used, 7
// are left. If more are used than granted, the result is 0, not a negative number.
double HuanJingUI::attemptsLeft(int door)
{
    return std::max(0.0,
        gPLAYER.getVipValue()["dreamlandcount"].number() - record()["TiaoZhanCount"][door - 1].number());
}
double HuanJingUI::refreshCost() const
{
    return prices::dreamRefreshPrice(cfg("dreamland_refresh"), record()["ShuaXinCount"].number());
}

HuanJingUI::HuanJingUI(Node* city) : baseUI("ui_huanjing/l_huanjingui", city)
{
    for (int door = 1; door <= dream::dreamsPerDay; ++door)
        portal(door).onTap([this, door] {
            BUTTON_SOUND();
            open(door);
        });
    keepUpToDate(*this, [this] { UpdateView(); });
    Node& refreshPanel = getChildByName("shuaxin");
    refreshPanel.setVisible(false); // the button for new dreams is hidden, because the dreams change every day anyway
    child<Widget>(refreshPanel, "button").onTap([this] {
        BUTTON_SOUND();
        if (afford(OBJID::KEJIN, refreshCost()))
            gNet.request(*this, Value::record({{"cmd", CLI_HUANJING_SHUAXIN}}), [this](const Value& reply) {
                if (isSuccess(reply))
                    OnShuaXin();
            });
    });
}

// Refreshes the counts and the price on each call, but redraws a door only if the id of its dream
// has changed. Otherwise, each update would restart the door's animation and cut off a burst that
// is still playing.
void HuanJingUI::UpdateView()
{
    constexpr Colour some{138, 240, 122}, none{255, 138, 120};
    for (int door = 1; door <= dream::dreamsPerDay; ++door) {
        if (shownDreams_[door - 1].id() != record()["id"][door - 1].id())
            showDream(door);
        Label& times = child<Label>(portal(door), "num");
        times.setText(Value(attemptsLeft(door)).toText());
        times.setColour(attemptsLeft(door) > 0 ? some : none);
    }
    // The copy is needed because a Value shares its data. Without it, a change made in the record
    // would show up here too, and the comparison above would find no difference.
    shownDreams_ = record()["id"].clone();
    child<Label>(getChildByName("shuaxin"), "cost").setText(format("花费%d", refreshCost()));
}

void HuanJingUI::showDream(int door)
{
    const Value dream = dreamOf(dreamAt(door));
    if (!dream.isRecord())
        return;
    dynamic_cast<Sprite&>(portal(door)).setPicture(pictureOf(dream["icon"]));
    child<Sprite>(portal(door), "miaoshu").setPicture(pictureOf(dream["artword"]));
    Node& light = child(portal(door), "light");
    light.removeChildren();
    // removeChildren also takes away a burst that is still playing, and its onComplete can then no
    // longer reset the flag. Left set, the flag would keep the doors from opening.
    opening_ = false;
    light.add(SP::create(dream["effects"].view())).setAnimation(0, dream["ani1"].view(), true);
}

void HuanJingUI::open(int door)
{
    // One flag serves both doors, so a second tap does nothing until the burst has ended.
    if (opening_)
        return;
    if (attemptsLeft(door) <= 0)
        return sceneFun.toast("挑战次数已耗尽,明日再战");
    const Value dream = dreamOf(dreamAt(door));
    if (!dream.isRecord())
        return;
    // Set only after the checks above. If one of them returned with the flag set, no burst would
    // follow to clear it.
    opening_ = true;
    GO_CLICK_SOUND();
    // Called by the animation's event and again when the animation ends, in case the event did not
    // come. Both handlers hold copies of this function, so they share isOpened through a pointer,
    // and only the first call counts, even if the page was hidden at that moment.
    const auto openBox = [this, door, isOpened = std::make_shared<bool>(false)] {
        if (std::exchange(*isOpened, true) || !visibleInTree()) // the player may have opened another page of the bar
            return;
        HuanJingSaoDangUI& box = owner()->add(make<HuanJingSaoDangUI>(owner()), LOCAL_ZORDER_SCENE_UI_TOP);
        box.setVisible(true);
        box.setInfo(*this, door, attemptsLeft(door));
        // A new day brings another dream and new attempts. The player must not use them up for a dream that the box has
        // not offered.
        onRoleReloaded(box, [&box, door, dream = dreamAt(door)["id"], attempts = attemptsLeft(door)] {
            if (!(dreamAt(door)["id"] == dream) || attemptsLeft(door) != attempts)
                box.close();
        });
    };
    SP& burst = child(portal(door), "light").add(SP::create(dream["effects"].view()));
    burst.setAnimation(0, dream["ani2"].view());
    burst.registerSpineEventHandler([openBox](const Skeleton::EventInfo& event) {
        if (event.name == "chuxian_1")
            openBox();
    }, SP::Event::Custom);
    // The burst goes last, because this handler belongs to it.
    burst.onComplete([this, openBox, shown = &burst] {
        openBox();
        opening_ = false;
        shown->remove();
    });
}

void HuanJingUI::sleep(int door)
{
    // The dream is read before the request. By the time the reply comes, the record may already
    // name another one, and OnZhanDou needs the texts of the dream that was slept.
    const Value dream = dreamOf(dreamAt(door));
    gNet.request(*this, Value::record({{"cmd", CLI_HUANJING_ZHANDOU}, {"id", record()["id"][door - 1]}}),
        [this, dream](const Value& reply) {
            if (isSuccess(reply))
                OnZhanDou(reply, dream);
        });
}

void HuanJingUI::OnZhanDou(const Value& reply, const Value& dream)
{
    UpdateView();
    topbuttonbarcontrl.updateAllButton();
    std::vector<huanjingresultUI::Attempt> dreams;
    // With SDCount 3, the amounts go in as count[2], count[1], count[0]. `crit` keeps its default
    // of 1, so no critical hit is shown.
    for (auto at = reply["SDCount"].integer(); at > 0; --at) // the last dream is shown first
        dreams.push_back({reply["count"][at - 1].number()});
    huanjingresultUI::open("梦里所得", "场梦", reply["rewardid"], std::move(dreams))
        .showMessage(dream[gameRandom().integer(0, 1) ? "sleep1" : "sleep2"].view());
}

void HuanJingUI::OnShuaXin()
{
    sceneFun.toast("刷新成功");
    UpdateView();
}

void HuanJingUI::fight(int door) const
{
    screens::push("embattle",
        Value::record({{"missionId", dreamAt(door)["enemyid"]}, {"huanjingId", record()["id"][door - 1]}}));
}

// --- the box at a door ---

HuanJingSaoDangUI::HuanJingSaoDangUI(Node* scene) : baseUI("ui_huanjing/l_huanjingsaodangui", scene)
{
    getChildByName<Widget>("mask").onTap([this] { closeThen({}); });
    showScaleEffect(&dialog());
}

// Runs `then` only after the hiding effect has ended and the box is gone, so that a new box or
// screen does not open underneath it. An empty `then` just closes the box.
void HuanJingSaoDangUI::closeThen(std::function<void()> then)
{
    hideScaleEffect(&dialog(), [this, then = std::move(then)] {
        // remove() may give up the last reference to this box, and `then` is still needed after
        // it.
        const Ref<Node> keepAlive(this);
        remove();
        if (then)
            then();
    });
}

void HuanJingSaoDangUI::setInfo(HuanJingUI& doors, int door, double attemptsLeft)
{
    Widget& sleep = child<Widget>(dialog(), "saodang10");
    child<Label>(sleep, "num").setText(Value(std::min(attemptsLeft, dream::maxSkippedFights)).toText());
    child<Sprite>(dialog(), "title").setPicture(pictureOf(cfg("dreamland", door)["popup"]));
    using Choice = std::function<void(HuanJingUI&)>;
    // Wires a button to an action on the page. The page may disappear while the box is still
    // closing, so it is held weakly and the action is dropped in that case.
    const auto onTapClose = [this, from = Weak<HuanJingUI>(&doors)](std::string_view button, Choice action) {
        child<Widget>(dialog(), button).onTap([this, from, action = std::move(action)] {
            closeThen([from, action] {
                if (from)
                    action(*from);
            });
        });
    };
    onTapClose("saodang10", [door](HuanJingUI& at) { at.sleep(door); });
    onTapClose("nosaodang", [door](HuanJingUI& at) { at.fight(door); });
    // Below the VIP level that allows sleep, the button is disabled and names the level that
    // unlocks it.
    if (gPLAYER.getVipValue()["dreamlandsweepon"].integer() != 1) {
        setButtonEnable(sleep, false);
        child(sleep, "num").setVisible(false);
        // Goes up from level 0 and stops at the first level that allows sleep. If levels 0 to 2
        // have 0 and level 3 has 1, the label names level 3. The levels in the table must have no
        // gaps, since a missing row ends the search.
        for (int level = 0; cfg("VIP", level).isRecord(); ++level)
            if (cfg("VIP", level)["dreamlandsweepon"].integer() == 1) {
                child<Label>(sleep, "label").setText(cfg("VIP", level)["name"].text() + "开启");
                break;
            }
    }
}
