/*
 * Shows harvested items twice: first in a scrolling list that reveals them one after another, then
 * as one centred group when the box closes. Both views are built in the constructor from the same
 * merged items, split into lines by itemsInLine() and positioned by itemX(). addLines() schedules
 * the reveal with timers, and lineItem plays it for a single line. close() swaps the list for the
 * group and delays the real closing until the effect has been seen.
 */
#include "scene/shilian/shilianlingqu.h"

#include "common/spine.h"
#include "rules/rewards.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"

#include <algorithm>

namespace shilian {

namespace {

constexpr int itemsPerLine = 5;

std::vector<Value> itemsInLine(const Value& all, int line)
{
    std::vector<Value> items;
    for (int at = line * itemsPerLine; at < std::min(static_cast<int>(all.size()), (line + 1) * itemsPerLine); ++at)
        items.push_back(all[at]);
    return items;
}
// Rounds up, so a partly filled line counts: 11 items give (11 + 4) / 5 = 3 lines, and no items
// give none.
int lineCount(const Value& all) { return (static_cast<int>(all.size()) + itemsPerLine - 1) / itemsPerLine; }

} // namespace

// An item goes to the left if its number and the count differ in parity. With 3 items, number 1 is
// in the middle, 2 one step to the left and 3 one step to the right. With 2 items, they are half a
// step to the left and right. `step` is a double, so the halves are not lost.
double itemX(int number, int count, double middle, double step)
{
    const bool left = number % 2 != count % 2;
    return middle + step * (left ? -number : number - 1) / 2;
}

void lineItem::setProps(const std::vector<Value>& items)
{
    Node& line = getChildByName("PanelBase");
    // The distance is measured from the layout before the loop moves the places. A second call on
    // the same line would measure the moved places instead.
    const Vec2 first = child(line, "Prop_1").position();
    const double step = child(line, "Prop_2").x() - first.x, middle = line.width() / 2;
    // Items beyond the fifth are ignored, and playItem() uses the same count, so unused places
    // stay hidden.
    count_ = std::min(itemsPerLine, static_cast<int>(items.size()));
    for (int at = 1; at <= itemsPerLine; ++at) {
        Node& place = child(line, format("Prop_%d", at));
        place.setVisible(false);
        if (at > count_)
            continue;
        place.setPosition(itemX(at, count_, middle, step), first.y);
        propIcon& icon = binding<propIcon>(place);
        const Value& item = items[static_cast<std::size_t>(at) - 1];
        icon.setPropInfo(item["id"], item["count"]);
        icon.clickScaleEnable(true, false);
        icon.onTap([](const Value& id) { Prop_tips_UI::open(id); });
    }
}

// Item n starts (n - 1) * 0.1 seconds after the call, so a full line has landed after 0.5 seconds.
// As itemX() numbers the items from the middle, they appear from the middle outwards.
void lineItem::playItem()
{
    constexpr double secondsBetween = 0.1, landSeconds = 0.1;
    for (int at = 1; at <= count_; ++at)
        node().after((at - 1) * secondsBetween, [&place = child(getChildByName("PanelBase"), format("Prop_%d", at))] {
            // Reads the scale from the layout when the item appears, so that it shrinks from 1.5
            // times its size back to exactly that size.
            const double scale = place.scale();
            place.setVisible(true);
            place.setOpacity(50);
            place.setScale(scale * 1.5);
            place.run(together({fadeIn(landSeconds), scaleTo(landSeconds, scale)}));
            TICK_SOUND();
        });
}

missionMapRewardUI::missionMapRewardUI(Node* scene, const Value& items)
    : baseUI("ui_shilian/l_lingquitemsui", scene), items_(mergedById(items))
{
    addLines();
    addAllItems();
    closedBy(getChildByName("PanelBase"), {"ButtonSure"});
    showScaleEffect(&getChildByName("PanelBase"));
}

// Adds every line at once with hidden items and starts one timer per line. Scrolling (0.2 seconds)
// and a full line (0.5 seconds) fit into the 0.8 seconds between lines, so a line is complete
// before the next one starts.
void missionMapRewardUI::addLines()
{
    constexpr double secondsBetween = 0.8, scrollSeconds = 0.2;
    ListView& list = child<ListView>(getChildByName("PanelBase"), "ListView");
    const int lines = lineCount(items_);
    for (int line = 0; line < lines; ++line) {
        const Ref<Widget> row = makeWidget<lineItem>();
        list.push(row);
        // The timers below keep a reference to this attachment, so the rows must stay in the list
        // while the timers are pending.
        lineItem& shown = *row->findAttachment<lineItem>();
        shown.setProps(itemsInLine(items_, line));
        after(line * secondsBetween, [this, &list, &shown, line, lines] {
            if (line > 0)
                list.scrollTo(0, 100.0 * line / (lines - 1), scrollSeconds);
            after(line > 0 ? scrollSeconds : 0, [&shown] { shown.playItem(); });
        });
    }
}

// Adds all items once more, in centred rows. They are shown together for a moment when the player closes the box.
void missionMapRewardUI::addAllItems()
{
    constexpr double middle = 640, columnDistance = 160, height = 360, lineDistance = 140, border = 80;
    Node& all = getChildByName("PanelAction");
    const int lines = lineCount(items_);
    // Centres the group vertically around `height`: three lines are at 500, 360 and 220, with the
    // border sprites at 580 and 140.
    const double top = height + (lines - 1) * lineDistance / 2;
    for (int line = 0; line < lines; ++line) {
        const std::vector<Value> items = itemsInLine(items_, line);
        for (int at = 0; at < static_cast<int>(items.size()); ++at) {
            propIcon& icon = createWidget<propIcon>(all);
            icon.setPropInfo(items[static_cast<std::size_t>(at)]["id"], items[static_cast<std::size_t>(at)]["count"]);
            icon.setItemCanEnable(false);
            icon.node().setAnchor(0.5, 0.5);
            icon.node().setPosition(itemX(at + 1, static_cast<int>(items.size()), middle, columnDistance),
                top - line * lineDistance);
            // close() recognises the icons by this tag and so leaves out the two border sprites,
            // which are children of the same node.
            icon.node().setTag(1);
        }
    }
    child(all, "Sprite_Top").setY(top + border);
    child(all, "Sprite_Bottom").setY(top - (lines - 1) * lineDistance - border);
}

// Replaces the immediate closing by an animation: the group grows for 0.2 seconds, then the sound
// and the effects start, and baseUI::close() follows 2 seconds later.
void missionMapRewardUI::close()
{
    constexpr double growSeconds = 0.2, shineSeconds = 2;
    Node& all = getChildByName("PanelAction");
    getChildByName("PanelBase").setVisible(false);
    all.setVisible(true);
    all.setScale(0.1);
    all.run(sequence({scaleTo(growSeconds, 1), [&all] {
        REWARD_SOUND();
        // Iterates over a copy of the children, because SP::playOnce() works on the same node and
        // may change its list of children.
        for (const Ref<Node>& icon : std::vector<Ref<Node>>(all.children()))
            if (icon->tag() == 1)
                SP::playOnce(all, "ui_0371", "1", icon->position(), 1);
    }}));
    after(growSeconds + shineSeconds, [this] { baseUI::close(); });
}

} // namespace shilian
