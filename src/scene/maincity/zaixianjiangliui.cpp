/*
 * Counts down to the gift for online time, and shows its contents in a box where it can be
 * claimed. zaixianjiangli() lowers the remaining time in the role's data, and the box's update()
 * reads it there to switch between clock and claim button. The constructor splits the merged
 * rewards into rows, which onEnter() reveals one after another. After a successful claim,
 * flyRewards() hands the rewards to the city's effect and closes the box.
 */
#include "scene/maincity/zaixianjiangliui.h"

#include "common/screens.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/systems.h"
#include "rules/timeutil.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/maincity/mainscene.h"
#include "scene/maincity/propawardmoveeffect.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"

#include <cmath>

namespace {

// Gives access to the live record: what zaixianjiangli() sets in it is what the box reads.
Value gift() { return gROLEDATA["DataBuff"]["ZaiXianJiangLi"]; }

// Returns the contents of the gift for online time as [{id, count}]. If `props` lists an item several times, its counts
// are added up.
Value merged(const Value& props)
{
    const Value all = Value::list();
    for (const Value& pair : props.items()) {
        Value known;
        // `known` refers to the record inside `all`, so adding to it changes the result. [[5, 2],
        // [7, 1], [5, 3]] becomes item 5 with count 5, then item 7 with count 1.
        for (const Value& entry : all.items())
            if (entry["id"] == pair[0])
                known = entry;
        const double count = pair[1].number();
        if (known.isRecord())
            known.add("count", count);
        else
            all.push(Value::record({{"id", pair[0]}, {"count", count}}));
    }
    return all;
}

} // namespace

// `passed` is in seconds, while the record's Time is in milliseconds. The time stops at 0, which
// means that the gift can be claimed. If the table has no row for the gift's id, nothing is
// counted.
void mainSceneModule::zaixianjiangli(double passed)
{
    const Value record = gift();
    if (isOpenBySystemType(OPEN_SYSTEM_LEVEL_TYPE::ONLINE_REWARD) && cfg("zaixianjiangli", record["id"]).isRecord())
        record.set("Time", std::max(0.0, record["Time"].number() - passed * 1000));
}

// --- a row ---

double zxjlItem::offsetFromMiddle(int index, int count, double itemDistance)
{
    // Fills the row from the middle outwards, alternating left and right. With a distance of 100,
    // three items get the offsets 0, -100, 100, and four get -50, 50, -150, 150. The integer
    // division gives both items of a pair the same number of steps.
    const double steps = count % 2 ? (index + 1) / 2 : index / 2 + 0.5;
    return steps * (index % 2 != count % 2 ? 1 : -1) * itemDistance;
}

void zxjlItem::setProps(const Value& props)
{
    constexpr double middle = 355;
    Node& base = getChildByName("PanelBase");
    // Must be read before the loop, which moves these two nodes.
    const double itemDistance = childNode(base, "Prop_2").x() - childNode(base, "Prop_1").x();
    const int count = std::min(maxItems, static_cast<int>(props.size()));
    for (int at = 0; at < count; ++at) {
        Node& place = childNode(base, format("Prop_%d", at + 1));
        place.setX(middle + offsetFromMiddle(at, count, itemDistance));
        propIconName& named = binding<propIconName>(place);
        named.setPropInfo(props[at]["id"], props[at]["count"]);
        propIcon& icon = named.PropIcon();
        icon.clickScaleEnable(true, false);
        icon.onTap([](const Value& id) { Prop_tips_UI::open(id); });
        // icons_[n] belongs to the node Prop_(n + 1); playItem() relies on this. A second call of
        // setProps() would append to the list and break it.
        icons_.push_back(&icon);
    }
}

void zxjlItem::playItem()
{
    constexpr double secondsBetween = 0.1, landing = 0.1;
    for (std::size_t at = 0; at < icons_.size(); ++at) {
        Node& place = childNode(getChildByName("PanelBase"), format("Prop_%d", at + 1));
        // Each item appears enlarged and faint, then shrinks into place. The third one starts
        // after 0.2 s.
        place.run(sequence({delay(secondsBetween * static_cast<double>(at)), [&place] {
                                place.setVisible(true);
                                place.setOpacity(50);
                                place.setScale(1.5);
                            },
            together({fadeIn(landing), scaleTo(landing, 1)})}));
    }
}

// --- the box ---

const screens::Registered<zaixianjiangliUI> registered("zaixianjiangliUI");

zaixianjiangliUI::zaixianjiangliUI(Node* scene)
    : baseUI("ui_main/l_lingquzxjlui", scene),
      rewards_(merged(cfg("propsSet", cfg("zaixianjiangli", gift()["id"])["rewardId"])["props"]))
{
    closedBy(base(), {"PanelMask", "ButtonClose"});
    child<Widget>(base(), "ButtonSure").onTap([this] {
        BUTTON_SOUND();
        gNet.request(*this, Value::record({{"cmd", CLI_ZAIXIANJIANGLI_LINGQU}}), [this](const Value& reply) {
            if (isSuccess(reply))
                flyRewards();
        });
    });
    ListView& list = child<ListView>(base(), "ListView");
    // Each row takes the next maxItems rewards, and the last row takes what is left.
    for (std::size_t first = 0; first < rewards_.size(); first += zxjlItem::maxItems) {
        const Value rowRewards = Value::list();
        for (std::size_t at = first; at < std::min(first + zxjlItem::maxItems, rewards_.size()); ++at)
            rowRewards.push(rewards_[at]);
        const Ref<Widget> row = makeWidget<zxjlItem>();
        list.push(row);
        rows_.push_back(row->findAttachment<zxjlItem>());
        rows_.back()->setProps(rowRewards);
    }
    // Sets the clock and the buttons at once, so that the box does not first appear with the
    // layout's defaults.
    update(0);
}

void zaixianjiangliUI::onEnter()
{
    constexpr double secondsBetweenRows = 0.8;
    baseUI::onEnter();
    showScaleEffect(&base());
    for (std::size_t row = 0; row < rows_.size(); ++row)
        after(secondsBetweenRows * static_cast<double>(row), [this, row] { reveal(row); });
}

void zaixianjiangliUI::reveal(std::size_t row)
{
    constexpr double scrolling = 0.2;
    if (row == 0)
        return rows_[0]->playItem();
    // The position is a percentage: with three rows, row 1 scrolls to 50 and row 2 to 100. A
    // single row never gets here, so the divisor is at least 1.
    child<ListView>(base(), "ListView")
        .scrollTo(0, 100.0 * static_cast<double>(row) / static_cast<double>(rows_.size() - 1), scrolling);
    // The items wait until the scrolling has brought their row into view.
    after(scrolling, [this, row] { rows_[row]->playItem(); });
}

void zaixianjiangliUI::update(double)
{
    constexpr Colour soonColour{255, 84, 84};
    const double left = gift()["Time"].number() / 1000;
    if (left < 0) // the timer of this gift, zaixianjiangli(), sets a negative time to 0 within a second
        return;
    const HoursMinutesSeconds clock = trueTimeToHMS(left);
    Node& time = childNode(base(), "shengyushijian");
    time.setVisible(left > 0);
    child<Label>(time, "time1").setText(format("%02d:%02d:", clock.hours, clock.minutes));
    Label& seconds = child<Label>(time, "time2");
    seconds.setText(format("%02d", clock.seconds));
    // The warning colour is for the last minute: 65 s still has the normal colour, 59 s does not.
    seconds.setColour(left > 0 && clock.hours == 0 && clock.minutes == 0 ? soonColour : Colour());
    childNode(base(), "ButtonSure").setVisible(left <= 0);
    childNode(base(), "ButtonClose").setVisible(left > 0);
}

void zaixianjiangliUI::flyRewards()
{
    // propAwardEffect() matches positions and rewards by index, so the icons must be visited in
    // the order in which the constructor dealt out rewards_. Their positions are taken before
    // remove(), while the icons are still on the screen.
    std::vector<Vec2> starts;
    for (const zxjlItem* row : rows_)
        for (const propIcon* icon : row->getAllVisibleItem())
            starts.push_back(icon->node().centreInScreenSpace());
    // If the box belongs to another scene, it closes without the effect.
    if (const auto city = dynamic_cast<mainScene*>(owner()))
        propAwardEffect(*city, starts, rewards_);
    remove();
}
